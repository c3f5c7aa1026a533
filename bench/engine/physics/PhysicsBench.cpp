/*
 * Times single steps of a physics world in two scenes: coins shoved by a kinematic pusher, and
 * marbles driven at constant speed among fixed blocks. Both set the world to Manual and step it
 * themselves by a fixed time, so the load does not depend on the machine's speed. One helper
 * builds the objects of both scenes.
 */
#include "engine/core/Clock.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Scene.h"

#include <benchmark/benchmark.h>

#include <cmath>

using namespace Engine;

namespace {

// Returns the collider; callers reach a moving object's body through the collider's owner or as
// the root's last child.
Collider& Add(SceneObject& pWorld, Collider::Form pShape, glm::vec3 pPosition, glm::vec3 pSize, bool pMoves = false) {
    SceneObject* object = SceneObject::Create("thing", &pWorld);
    object->SetLocalPosition(pPosition);
    auto& collider = object->Add<Collider>();
    collider.Shape = pShape;
    collider.Size = pSize;
    // Shape and Size are assigned directly, so the collider must be told afterwards. Later edits,
    // such as a marble's bounciness, need the same call.
    collider.Changed();
    if (pMoves) {
        object->Add<Body>();
    }
    return collider;
}

/// Coins on a shelf that a pusher shoves, all awake.
void Coins(benchmark::State& pState) {
    Clock::StartFixed();
    SceneObject& root = *SceneObject::Create("world");
    auto& world = root.Add<PhysicsWorld>();
    world.Manual = true;
    Add(root, Collider::Form::Box, {0, -0.5f, 0}, {3, 1, 3});
    for (float side : {-1.f, 1.f}) {
        Add(root, Collider::Form::Box, {side * 1.6f, 0.5f, 0}, {0.2f, 2, 3.4f});
        Add(root, Collider::Form::Box, {0, 0.5f, side * 1.6f}, {3.4f, 2, 0.2f});
    }
    Add(root, Collider::Form::Box, {0, 0.1f, 1.2f}, {3, 0.2f, 0.6f}, true);
    // Has to be fetched before the coins are added, while the pusher is still the last child.
    Body& pusher = *root.Children().back()->Get<Body>();
    pusher.SetKinematic(true);
    for (int i = 0; i < 300; ++i) {
        // Layers of 8 by 8: coin 100 is in layer 1, row 36 / 8 = 4, column 4. The 300 coins fill
        // four layers and 44 places of a fifth.
        const int layer = i / 64, row = i % 64 / 8, column = i % 8;
        Add(root, Collider::Form::Cylinder,
            glm::vec3(-1.3f, 0.3f, -1.4f) + glm::vec3(0.33f, 0.1f, 0.33f) * glm::vec3(column, layer, row),
            {0.3f, 0.07f, 0.3f}, true);
    }
    float time = 0;
    const auto step = [&] {
        time += 0.016f;
        // Starts at the pusher's own place, z = 1.2, so the first step brings no jump; it swings
        // to 0.6 and back.
        pusher.MoveTo({0, 0.1f, 1.2f - 0.3f * (1 - std::cos(time * 2))});
        world.Step(0.016f);
    };
    // 4.8 simulated seconds let the coins drop from their grid before timing starts.
    for (int i = 0; i < 300; ++i) {
        step();
    }
    for (auto _ : pState) {
        step();
    }
    World::Quit();
}
BENCHMARK(Coins)->Unit(benchmark::kMillisecond);

/// 40 marbles among 200 blocks, as fast as they get.
void Marbles(benchmark::State& pState) {
    Clock::StartFixed();
    SceneObject& root = *SceneObject::Create("world");
    auto& world = root.Add<PhysicsWorld>();
    world.Manual = true;
    world.Parts = 4;
    world.Gravity = glm::vec3(0);
    for (float side : {-1.f, 1.f}) {
        Add(root, Collider::Form::Box, {side * 5, 0, 0}, {2, 4, 20});
        Add(root, Collider::Form::Box, {0, 0, side * 8}, {12, 4, 2});
    }
    for (int i = 0; i < 200; ++i) {
        // Fifteen blocks to a row, by integer division: block 37 is in column 7 of row 2, at x =
        // -3.7 + 7 * 0.53 = 0.01.
        const glm::vec3 place(i % 15, 0, i / 15);
        Add(root, Collider::Form::Box, glm::vec3(-3.7f, 0, -5) + place * 0.53f, {0.5f, 1, 0.5f});
    }
    std::vector<Body*> marbles;
    for (int i = 0; i < 40; ++i) {
        // i / 10 is an integer division too, which gives four rows of ten at z = 3, 4, 5 and 6.
        Collider& marble = Add(root, Collider::Form::Sphere, {-3.6f + 0.8f * static_cast<float>(i % 10), 0, 3 + i / 10},
                               glm::vec3(0.38f), true);
        marble.Bounciness = 1;
        marble.Friction = 0;
        marble.Changed();
        marbles.push_back(marble.Owner().Get<Body>());
        marbles.back()->Moves = {1, 0, 1};
        marbles.back()->SetVelocity({static_cast<float>(i) - 20, 0, -15});
    }
    for (auto _ : pState) {
        for (Body* marble : marbles) {
            marble->Accelerate({0, 0, -5});
            // Brings the speed back to 25 whatever the collisions did. Normalising a zero vector
            // gives no valid direction; the small x part provides one for a marble at rest.
            marble->SetVelocity(glm::normalize(marble->Velocity() + glm::vec3(0.01f, 0, 0)) * 25.0f);
        }
        world.Step(0.02f);
    }
    World::Quit();
}
BENCHMARK(Marbles)->Unit(benchmark::kMillisecond);

}  // namespace
