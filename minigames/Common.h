#pragma once

#include "engine/core/Random.h"
#include "engine/core/Signal.h"
#include "engine/scene/Poolable.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/script/Script.h"
#include "framework/Value.h"
#include "ids/VibrateType.h"

#include <glm/vec3.hpp>

#include <algorithm>
#include <array>
#include <random>
#include <vector>

/// What the mini-games share.
namespace Tolvar::MiniGames {

/// Decides what chance decides in them. Seeded, the same touches give the same game.
class Chance {
public:
    static void Seed(uint32_t pSeed) { Source().seed(pSeed); }
    /// A number from pMin up to pMax.
    static float Range(float pMin, float pMax) {
        return pMin + (pMax - pMin) * static_cast<float>(Source()() >> 8) / static_cast<float>(1 << 24);
    }
    /// A number from pMin on and below pMax; pMin where there is none.
    static int Range(int pMin, int pMax) {
        return pMax <= pMin ? pMin : pMin + static_cast<int>(Source()() % static_cast<uint32_t>(pMax - pMin));
    }

private:
    /// Begins with what the program's own source draws, so headless runs are equal here, too.
    static std::mt19937& Source() {
        static std::mt19937 sRandom(static_cast<uint32_t>(Engine::Random::Next()));
        return sRandom;
    }
};

/// Returns the play's number; nothing is heard of a number below 1.
int PlaySound(int pSound);
void Vibrate(VibrateType pType);

/// Takes an object from the pools, below a parent and with an untouched local pose; null without such a template.
Engine::SceneObject* Spawn(std::string_view pTemplate, Engine::SceneObject* pParent);
void Release(Engine::SceneObject* pObject);

/// Lets the camera beside it show as much at the sides on screens taller than 9:16, and more above and below.
class WholeWidth : public Engine::Component {
public:
    void OnWake() override;
};

/// An event that scripts join with their functions. One that joined twice is called twice, and leaves with its latest.
template <class... Args>
class ScriptSignal : public Engine::Signal<Args...> {
public:
    void Join(Engine::ScriptRef pFunction) {
        const int id = this->Add([pFunction](Args... pArgs) { pFunction.Send(pArgs...); });
        mJoined.emplace_back(std::move(pFunction), id);
    }
    /// Has one function hear the signal in place of all that have joined; an empty one leaves none.
    void Set(Engine::ScriptRef pFunction) {
        for (const auto& [function, id] : std::exchange(mJoined, {})) {
            this->Remove(id);
        }
        if (pFunction) {
            Join(std::move(pFunction));
        }
    }
    void Leave(const Engine::ScriptRef& pFunction) {
        for (size_t i = mJoined.size(); i-- > 0;) {
            if (mJoined[i].first == pFunction) {
                this->Remove(mJoined[i].second);
                mJoined.erase(mJoined.begin() + static_cast<ptrdiff_t>(i));
                return;
            }
        }
    }

private:
    std::vector<std::pair<Engine::ScriptRef, int>> mJoined;
};

/// Something without a fixed type, as scripts have it: a whole number is read from any number, or from a text that is
/// one; everything else is pOtherwise.
int ToInt(const ZelFramework::Value& pValue, int pOtherwise = 0);
/// A script's list, or one of C++ (a shared std::vector<Value>). Nothing for anything else.
std::vector<ZelFramework::Value> ToList(const ZelFramework::Value& pValue);
/// The first three of a list; none for what is missing.
std::array<ZelFramework::Value, 3> ToTriple(const ZelFramework::Value& pValue);

}  // namespace Tolvar::MiniGames
