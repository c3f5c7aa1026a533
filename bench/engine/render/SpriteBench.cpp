/*
 * Times a whole frame of many moving sprites: clock tick, world update, camera render and end of
 * frame, in that order. Five textures are shared among the sprites, and the draw orders are mixed,
 * so the renderer does not receive them sorted.
 */
#include "engine/core/Clock.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

#include <benchmark/benchmark.h>

namespace Engine {
namespace {

// Shifts its object in each update, so that no frame finds the sprites where the last one left
// them.
struct Mover : Component {
    void OnUpdate() override { Owner().SetLocalPosition(Owner().LocalPosition() + glm::vec3(0.001f, 0, 0)); }
};

/// A frame of 2,000 moving sprites of 20 orders and 5 textures: all of the program's own work, and with an argument of
/// 1 the graphics device's, too.
void MovingSprites(benchmark::State& pState) {
    Clock::StartFixed();
    if (pState.range(0)) {
        Display::Open(false);
    }
    auto& camera = SceneObject::Create("camera")->Add<Camera>();
    camera.Owner().SetPosition({0, 0, -10});
    std::vector<std::shared_ptr<Sprite>> sprites;
    for (int i = 0; i < 5; ++i) {
        sprites.push_back(Sprite::Create(Texture::Create(64, 64)));
    }
    SceneObject* root = SceneObject::Create("root");
    for (int i = 0; i < 2000; ++i) {
        SceneObject* object = SceneObject::Create("sprite", root);
        object->SetLocalPosition({static_cast<float>(i % 45) * 0.1f - 2, static_cast<float>(i) * 0.002f - 2, 0});
        object->Add<Mover>();
        auto& sprite = object->Add<SpriteRenderer>();
        sprite.Sprite = sprites[static_cast<size_t>(i) % 5];
        // 7 and 20 share no factor, so 20 sprites in a row get 20 different orders: 0, 7, 14, 1
        // and so on. Sprites of equal order are 20 apart and so share a texture, too.
        sprite.Order = i * 7 % 20;
    }
    for (auto _ : pState) {
        Clock::Tick();
        World::Update();
        camera.Render();
        World::EndFrame();
    }
    World::Quit();
}
BENCHMARK(MovingSprites)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
