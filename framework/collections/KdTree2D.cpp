/*
 * Sorts points into a tree of bounding boxes and answers queries by passing over boxes that cannot
 * hold a match. Build reorders the points so that each node covers one unbroken range of them, and
 * children split the range of their parent. Queries around a point share VisitNear, which differs
 * only in what its visitor does with a hit; the query by rectangle walks the tree with a stack of
 * its own.
 */
#include "framework/collections/KdTree2D.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <utility>

namespace ZelCollections::Custom {

void KdTree2D::Build(std::vector<glm::vec3> pPoints) {
    if (!pPoints.empty()) {
        mPoints = std::move(pPoints);
        // BuildNode appends, so the old nodes must go first for the root to get slot 0, where the
        // queries start.
        mNodes.clear();
        BuildNode(0, static_cast<int32_t>(mPoints.size()));
    }
}

int32_t KdTree2D::BuildNode(int32_t pBegin, int32_t pEnd) {
    glm::vec2 least(3.4028235e38f), greatest(-3.4028235e38f);
    for (int32_t i = pBegin; i < pEnd; ++i) {
        const glm::vec2 point(mPoints[static_cast<size_t>(i)]);
        least = glm::min(least, point);
        greatest = glm::max(greatest, point);
    }
    // Kept as an index, since the calls for the children add to mNodes and may move its elements.
    const auto slot = static_cast<int32_t>(mNodes.size());
    mNodes.push_back({pBegin, pEnd, least, greatest});
    if (pEnd - pBegin <= mMaxLeafSize) {
        return slot;
    }

    const int axis = greatest.x - least.x > greatest.y - least.y ? 0 : 1;
    // Halfway along the longer side of the box, not at the median: with x from 0 to 10 and y from
    // 0 to 4, points up to x = 5 go left, however many they are.
    const float split = (greatest[axis] + least[axis]) * 0.5f;
    int32_t middle = pBegin;
    for (int32_t i = pBegin; i < pEnd; ++i) {
        if (mPoints[static_cast<size_t>(i)][axis] <= split) {
            std::swap(mPoints[static_cast<size_t>(i)], mPoints[static_cast<size_t>(middle++)]);
        }
    }
    // Points in one place cannot be divided.
    if (middle > pBegin && middle < pEnd) {
        // If one side were empty, the node would stay a leaf, even with more points than
        // mMaxLeafSize.
        const int32_t left = BuildNode(pBegin, middle);
        const int32_t right = BuildNode(middle, pEnd);
        mNodes[static_cast<size_t>(slot)].Left = left;
        mNodes[static_cast<size_t>(slot)].Right = right;
    }
    return slot;
}

/// Visits the points whose squared distance is below pLimit, which the visitor may lower; the nearer half first.
template <class Visit>
void KdTree2D::VisitNear(const Node& pNode, glm::vec2 pPoint, float& pLimit, Visit&& pVisit) const {
    if (pNode.Left < 0) {
        for (int32_t i = pNode.Begin; i < pNode.End; ++i) {
            const glm::vec2 way = glm::vec2(mPoints[static_cast<size_t>(i)]) - pPoint;
            if (const float distance = glm::dot(way, way); distance < pLimit) {
                pVisit(i, distance);
            }
        }
        return;
    }
    const Node& left = mNodes[static_cast<size_t>(pNode.Left)];
    const Node& right = mNodes[static_cast<size_t>(pNode.Right)];
    const auto distanceTo = [&](const Node& pChild) {
        // Clamping gives the point of the box that is nearest, or the point itself when it lies
        // inside, with distance 0. From (0, 0) to a box that starts at (3, 4) it is 25 squared.
        const glm::vec2 way = pPoint - glm::clamp(pPoint, pChild.Min, pChild.Max);
        return glm::dot(way, way);
    };
    std::pair near(distanceTo(left), &left);
    std::pair far(distanceTo(right), &right);
    if (near.first >= far.first) {
        std::swap(near, far);
    }
    for (const auto& [distance, child] : {near, far}) {
        // Tested only when its turn comes, because the visit to the nearer child may have lowered
        // pLimit enough to rule out the other.
        if (distance < pLimit) {
            VisitNear(*child, pPoint, pLimit, pVisit);
        }
    }
}

void KdTree2D::QueryNeighborList(glm::vec2 pPoint, float pRange, std::vector<glm::vec3>& pResults) const {
    if (!mNodes.empty()) {
        float limit = pRange * pRange;
        VisitNear(mNodes.front(), pPoint, limit,
                  [&](int32_t pPlace, float) { pResults.push_back(mPoints[static_cast<size_t>(pPlace)]); });
    }
}

int32_t KdTree2D::QueryNearest(glm::vec2 pPoint, float pRange) const {
    int32_t nearest = -1;
    if (!mNodes.empty()) {
        float limit = pRange * pRange;
        VisitNear(mNodes.front(), pPoint, limit, [&](int32_t pPlace, float pDistance) {
            nearest = pPlace;
            // VisitNear holds a reference to this limit, so each hit narrows the rest of the
            // search. A later point at the same distance does not replace the one found.
            limit = pDistance;
        });
    }
    return nearest;
}

void KdTree2D::QueryNeighborList(const glm::vec4& pRect, std::vector<glm::vec3>& pResults) const {
    std::vector<int32_t> open;
    if (!mNodes.empty()) {
        open.push_back(0);
    }
    while (!open.empty()) {
        const Node& node = mNodes[static_cast<size_t>(open.back())];
        open.pop_back();
        if (node.Max.x < pRect.x || node.Min.x > pRect.z || node.Max.y < pRect.y || node.Min.y > pRect.w) {
            continue;
        }
        if (node.Left >= 0) {
            // Left goes on top and is taken first, so the results come in the order of Points().
            open.insert(open.end(), {node.Right, node.Left});
            continue;
        }
        for (int32_t i = node.Begin; i < node.End; ++i) {
            const glm::vec3& point = mPoints[static_cast<size_t>(i)];
            if (point.x >= pRect.x && point.x <= pRect.z && point.y >= pRect.y && point.y <= pRect.w) {
                pResults.push_back(point);
            }
        }
    }
}

}  // namespace ZelCollections::Custom
