#pragma once

#include "engine/async/Jobs.h"
#include "engine/scene/Vectors.h"
#include "framework/collections/KdTree2D.h"
#include "world/characters/PathAgent.h"

#include <glm/vec4.hpp>

#include <memory>
#include <optional>
#include <unordered_set>
#include <vector>

namespace Tolvar {

/// Who walks where in the home world, by x and z, for those who look for neighbours. The places are collected over some
/// frames, a few in each; workers then sort them and find out who is in sight. So it tells how things stood a moment ago:
///
///     every frame        places.Update1(), and later in the frame places.Update2()
///     places.Tree()      points with x, z and the number of whom they belong to
class CharacterKdTree {
public:
    using KdTree = ZelCollections::Custom::KdTree2D;

    /// Counts from the next collection on.
    void Add(int pId, Visitor::PathAgent& pAgent);
    void Remove(int pId);

    /// Whether somebody was in sight; always true while this is off.
    bool CheckInArea(int pId) const { return !Enable || mInAreaSet.contains(pId); }
    const std::vector<glm::vec3>& InArea() const { return *mSeen; }
    /// Null until the first places are sorted, and while new ones are.
    std::shared_ptr<const KdTree> TryGetValidKdTree() const { return mBuild ? nullptr : mTree; }
    /// What the camera sees of the ground, and a little more: least x and z, greatest x and z.
    static std::optional<glm::vec4> CalculateArea();

    bool Enable = true;
    int UpdateFrameCount = 10;  ///< for a collection

    void Update1();
    void Update2();

private:
    struct Character {
        int Id;
        Engine::Handle<Visitor::PathAgent> Agent;
    };
    void BeginCollection();

    std::vector<Character> mAdded, mCharacters;
    std::unordered_set<int> mRemoved, mInAreaSet;

    std::vector<glm::vec3> mPlaces;
    size_t mNext = 0, mPerFrame = 0;  // of the characters
    int mFramesLeft = 10;

    std::shared_ptr<const KdTree> mTree;
    std::shared_ptr<std::vector<glm::vec3>> mSeen = std::make_shared<std::vector<glm::vec3>>(), mNowSeen;
    std::optional<Engine::Job> mBuild, mQuery;
};

}  // namespace Tolvar
