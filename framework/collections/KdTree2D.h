#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <cstdint>
#include <vector>

namespace ZelCollections::Custom {

/// Finds points of a plane by their place. Only x and y count; z goes along, for example as an id. Once built, any
/// number of threads may ask.
class KdTree2D {
public:
    explicit KdTree2D(int32_t pMaxLeafSize = 8) : mMaxLeafSize(pMaxLeafSize) {}

    /// Keeps the points, in an order of its own. Without points the tree stays as it is.
    void Build(std::vector<glm::vec3> pPoints);
    const std::vector<glm::vec3>& Points() const { return mPoints; }

    /// Adds the points that are nearer than pRange to the results.
    void QueryNeighborList(glm::vec2 pPoint, float pRange, std::vector<glm::vec3>& pResults) const;
    /// Adds those within a rectangle, edges included: least x and y, greatest x and y.
    void QueryNeighborList(const glm::vec4& pRect, std::vector<glm::vec3>& pResults) const;
    /// The place of the nearest in Points(), or -1 when none is nearer than pRange.
    int32_t QueryNearest(glm::vec2 pPoint, float pRange) const;

private:
    struct Node {
        int32_t Begin, End;  // its points
        glm::vec2 Min, Max;
        int32_t Left = -1, Right = -1;  // both or none
    };

    int32_t BuildNode(int32_t pBegin, int32_t pEnd);
    template <class Visit>
    void VisitNear(const Node& pNode, glm::vec2 pPoint, float& pLimit, Visit&& pVisit) const;

    int32_t mMaxLeafSize;
    std::vector<Node> mNodes;  // the root first
    std::vector<glm::vec3> mPoints;
};

}  // namespace ZelCollections::Custom
