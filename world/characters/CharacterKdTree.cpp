/*
 * Runs a repeating cycle over several frames: collect places in slices, sort them on a worker,
 * query the visible area on another, publish the result and start again. Update1() and Update2()
 * pass the cycle on through mBuild and mQuery, at most one of which is pending.
 */
#include "world/characters/CharacterKdTree.h"

#include "world/map/BuildMapMgr.h"

#include <algorithm>
#include <utility>

using Tolvar::Build::BuildMapMgr;

namespace Tolvar {

void CharacterKdTree::Add(int pId, Visitor::PathAgent& pAgent) {
    mAdded.push_back({pId, &pAgent});
}

void CharacterKdTree::Remove(int pId) {
    // An agent that no collection has taken up yet is simply dropped; others stay until the next
    // BeginCollection().
    if (std::erase_if(mAdded, [&](const Character& pOther) { return pOther.Id == pId; }) == 0) {
        mRemoved.insert(pId);
    }
}

std::optional<glm::vec4> CharacterKdTree::CalculateArea() {
    constexpr float Tolerance = 1;
    const Engine::Camera* camera = BuildMapMgr::Instance().Camera();
    if (!camera) {
        return std::nullopt;
    }
    const glm::vec3 low = camera->ScreenToWorld(glm::vec3(0)), high = camera->ScreenToWorld({camera->PixelSize(), 0});
    const float near = low.z + low.y;  // the ground below the screen's lower edge, seen at 45 degrees
    // With low at (0, 10, 0) and high at x 40, y 20, near is 10 and the area is (-1, 9, 41, 31).
    return glm::vec4(low.x - Tolerance, near - Tolerance, high.x + Tolerance, near + 2 * (high.y - low.y) + Tolerance);
}

/// Takes the places that were sorted since the last frame, and has them looked through.
void CharacterKdTree::Update1() {
    if (!Enable || UpdateFrameCount < 1 || !mBuild) {
        return;
    }
    std::exchange(mBuild, std::nullopt)->Complete();
    if (const std::optional<glm::vec4> area = CalculateArea()) {
        // A new list each time, so InArea() keeps its old result until Update2() publishes this
        // one.
        mNowSeen = std::make_shared<std::vector<glm::vec3>>();
        mQuery.emplace([tree = mTree, seen = mNowSeen, area = *area] { tree->QueryNeighborList(area, *seen); });
    }
}

void CharacterKdTree::Update2() {
    if (!Enable || UpdateFrameCount < 1 || !BuildMapMgr::Instance().Camera()) {
        return;
    }
    if (mQuery) {
        std::exchange(mQuery, std::nullopt)->Complete();
        mSeen = mNowSeen;
        mInAreaSet.clear();
        for (const glm::vec3& place : *mSeen) {
            mInAreaSet.insert(static_cast<int>(place.z));
        }
        BeginCollection();
    }
    --mFramesLeft;
    for (const size_t end = std::min(mNext + mPerFrame, mCharacters.size()); mNext < end; ++mNext) {
        if (const auto& [id, agent] = mCharacters[mNext]; agent) {
            const glm::vec3 place = agent->Owner().Position();
            mPlaces.emplace_back(place.x, place.z, static_cast<float>(id));
        }
    }
    if (mFramesLeft < 1 && !mBuild) {
        const auto tree = std::make_shared<KdTree>();
        mBuild.emplace([tree, places = std::exchange(mPlaces, {})] { tree->Build(places); });
        // Stored before sorting is done; TryGetValidKdTree() hides it while mBuild is set.
        mTree = tree;
    }
}

void CharacterKdTree::BeginCollection() {
    std::erase_if(mCharacters, [&](const Character& pOne) { return !pOne.Agent || mRemoved.contains(pOne.Id); });
    mRemoved.clear();
    mCharacters.insert(mCharacters.end(), mAdded.begin(), mAdded.end());
    mAdded.clear();
    mFramesLeft = UpdateFrameCount;
    mNext = 0;
    const auto frames = static_cast<size_t>(UpdateFrameCount);
    // Rounds up: 25 characters over 10 frames make 3 per frame. Update2() has ruled out a count
    // below 1.
    mPerFrame = (mCharacters.size() + frames - 1) / frames;
}

}  // namespace Tolvar
