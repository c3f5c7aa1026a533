/*
 * Tests the clouds over locked areas by driving one CloudFogView through frames of a fixed clock
 * and reading CoverAt, where 0 is clear and 1 is covered. SetLandInfo shows a land at once with
 * its unlocked areas open, while UnLoackAreaBtn begins a dissolve that needs frames to go on. The
 * cases share the view, so each SetLandInfo also shows that nothing is left of the land before.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "world/fog/CloudFogView.h"

#include <gtest/gtest.h>

using Tolvar::Build::CloudFog::CloudFogView;

TEST(CloudFogView, CoversWhatIsLockedAndDissolves) {
    Engine::Clock::StartFixed();
    Engine::SceneObject* object = Engine::SceneObject::Create("fog");
    const auto& renderer = object->Add<Engine::MeshRenderer>();
    auto& fog = object->Add<CloudFogView>();
    CloudFogView::AreaCells areas;
    for (int x = 0; x < 80; ++x) {
        for (int y = 0; y < 80; ++y) {
            areas[x < 40 ? 1 : 2].emplace_back(x, y);
        }
    }
    const auto wait = [](int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    };
    fog.SetLandInfo(areas, {80, 80}, 7, {1, 99});  // one that the land does not have
    EXPECT_TRUE(renderer.Enabled());
    // The second argument is the cell's x: 10 lies in the unlocked area 1, 60 in the locked area
    // 2.
    EXPECT_EQ(fog.CoverAt(30, 10), 0);
    EXPECT_EQ(fog.CoverAt(30, 60), 1);
    EXPECT_GT(fog.CoverAt(30, 39), 0) << "edges are soft";
    EXPECT_LT(fog.CoverAt(30, 40), 1);
    EXPECT_EQ(fog.CoverAt(0, 60), 0) << "the frame";

    fog.UnLoackAreaBtn(5);  // does nothing but tell
    fog.UnLoackAreaBtn(2);
    wait(15);
    EXPECT_GT(fog.CoverAt(30, 60), 0.2f);
    EXPECT_LT(fog.CoverAt(30, 60), 0.9f);
    // Another land in the middle of it is whole.
    fog.SetLandInfo(areas, {80, 80}, 8, {});
    wait(90);
    EXPECT_EQ(fog.CoverAt(30, 60), 1);
    fog.UnLoackAreaBtn(1);
    fog.UnLoackAreaBtn(2);
    wait(130);
    EXPECT_EQ(fog.CoverAt(30, 60), 0);
    EXPECT_FALSE(renderer.Enabled());

    // What stays covered keeps its soft edge.
    const auto covers = [&] {
        std::vector<float> found;
        for (int pixel = 0; pixel < 80 * 80; ++pixel) {
            found.push_back(fog.CoverAt(pixel % 80, pixel / 80));
        }
        return found;
    };
    // Both areas were clear, and the same land number has to bring their clouds back.
    fog.SetLandInfo(areas, {80, 80}, 8, {});
    fog.UnLoackAreaBtn(1);
    wait(130);
    const std::vector<float> dissolved = covers();
    fog.SetLandInfo(areas, {80, 80}, 8, {1});
    EXPECT_EQ(dissolved, covers());

    // A level begins while the clouds go.
    fog.SetLandInfo(areas, {80, 80}, 9, {1});
    fog.UnLoackAreaBtn(2);
    wait(10);
    // No frame passes before the check, so the switch itself has to end the dissolve.
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(fog.CoverAt(30, 60), 0);
    Engine::World::Quit();
}
