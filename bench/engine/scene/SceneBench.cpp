/*
 * Measures three basic costs of the scene tree: a frame of moving objects, copying and destroying
 * a small template, and finding a component by its type. The first two end each round with
 * World::EndFrame, so the work done there is part of their time.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

#include <benchmark/benchmark.h>

namespace Engine {
namespace {

struct Mover : Component {
    void OnUpdate() override { Owner().SetLocalPosition(Owner().LocalPosition() + glm::vec3(0.1f, 0, 0)); }
};

struct Look : Component {
    std::string Picture = "pictures/cell.svg";
    float Size = 1;
    // Ties the fields to their JSON keys. The template below gives Look an empty object, so it
    // sets neither.
    void Describe(Fields& pFields) override {
        pFields("picture", Picture);
        pFields("size", Size);
    }
};

/// A frame of 2,000 moving objects below one node, world matrices included.
void MovingObjects(benchmark::State& pState) {
    Clock::StartFixed();
    SceneObject* root = SceneObject::Create("root");
    for (int i = 0; i < 2000; ++i) {
        SceneObject::Create("object", root)->Add<Mover>();
    }
    for (auto _ : pState) {
        Clock::Tick();
        World::Update();
        // Asks for each matrix, so that its cost is counted even if it is worked out only on
        // demand; DoNotOptimize keeps the unused results from being dropped.
        for (const SceneObject* child : root->Children()) {
            benchmark::DoNotOptimize(child->WorldMatrix());
        }
        World::EndFrame();
    }
    root->DestroyNow();
    World::EndFrame();
}
BENCHMARK(MovingObjects)->Unit(benchmark::kMicrosecond);

/// One object of five nodes made from a loaded template, and destroyed.
void CopiedTemplate(benchmark::State& pState) {
    // Must come before the parse, because the template refers to the component by this name.
    RegisterComponent<Look>("Look");
    SceneObject* original = Templates::Parse(R"({"name": "cell", "Look": {}, "children": [
        {"name": "a", "Look": {}}, {"name": "b", "Look": {}}, {"name": "c", "Look": {}}, {"name": "d", "Look": {}}]})",
                                             "cell");
    for (auto _ : pState) {
        // The copy is destroyed within the same round, so copies do not pile up and the time
        // covers both halves of its life.
        Templates::Copy(*original)->DestroyNow();
        World::EndFrame();
    }
    original->DestroyNow();
}
BENCHMARK(CopiedTemplate)->Unit(benchmark::kMicrosecond);

void FoundComponent(benchmark::State& pState) {
    SceneObject* object = SceneObject::Create("object");
    object->Add<Look>();
    // Added second, so the lookup is not for the object's first component.
    object->Add<Mover>();
    for (auto _ : pState) {
        benchmark::DoNotOptimize(object->Get<Mover>());
    }
    object->DestroyNow();
}
BENCHMARK(FoundComponent);

}  // namespace
}  // namespace Engine
