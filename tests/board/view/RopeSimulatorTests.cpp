/*
 * Hits a simulated rope from alternating sides and checks that its handle swings the right way at
 * once and later hangs still, for ropes of few and many points. The rope works on a small tree of
 * named objects built beforehand.
 */
#include "board/view/RopeSimulator.h"

#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

TEST(RopeSimulator, SwingsToTheSideOfItsForceAndComesToRest) {
    Engine::SceneObject& node = *Engine::SceneObject::Create("rope");
    // The simulator is given only the parent, so the parts have to be there, under these names,
    // before it is made.
    for (const char* cord : {"cord", "shadow"}) {
        Engine::SceneObject::Create(cord, &node)->Add<Engine::MeshRenderer>();
    }
    for (const char* handle : {"handler", "handlershadow"}) {
        Engine::SceneObject::Create(handle, &node)->Add<Engine::SpriteRenderer>();
    }
    RopeConfig cfg;
    cfg.ForceType = E_ForceType::Pingpong;
    RopeSimulator rope(cfg, node, Engine::Sprite());
    // Returns the frames until the rope is stable. 3600 means that it did not come to rest in
    // time.
    const auto rest = [&] {
        int frames = 0;
        for (; !rope.IsStable() && frames < 3600; ++frames) {
            rope.OnEngineUpdate();
        }
        return frames;
    };
    for (const int points : {4, 8, 30}) {
        rope.Init(points);
        EXPECT_TRUE(rope.IsStable()) << points;
        for (const float side : {1.0f, -1.0f}) {
            const float before = rope.GetHandlerPos().x;
            rope.PlayHitAnim();
            EXPECT_GT((rope.GetHandlerPos().x - before) * side, 0.05f);
            EXPECT_LT(rest(), 3600) << points;
            // Compares the sideways offset with the length: 0.05 aside at a depth of 2 is 0.025
            // and passes.
            EXPECT_LT(std::abs(rope.GetHandlerPos().x / rope.GetHandlerPos().y), 0.03f) << "nearly straight down";
        }
    }
    node.Destroy();
}

}  // namespace
}  // namespace Tolvar::Eliminate
