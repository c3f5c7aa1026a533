/*
 * Runs figures, atlases, mesh combining and clip overrides against small JSON files that the tests
 * write into a temporary folder. The fixture starts a fixed clock, registers the components, makes
 * a new resource service and points the engine's data folder at the temporary one. A test then
 * writes its assets, instantiates them by bare name and moves time on with Frames, after which it
 * checks positions, clip lengths or callbacks. Much of the input is damaged on purpose, to pin
 * down what still works around it.
 */
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "resources/AssetNames.h"
#include "resources/ResService.h"
#include "world/Bindings.h"
#include "world/animator_override/AnimatorOverride.h"
#include "world/camera/BuildCameraView.h"
#include "world/gpu_animation/GPUAnimationManager.h"
#include "world/map/BuildMapMgr.h"
#include "world/mesh_combine/CharacterMeshBakeController.h"
#include "world/texture_array/TextureArrayAtlas.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

using Engine::SceneObject;
using GPUAnimationLib::GPUAnimationComponent;
using ZelFramework::Core::ZelDriver;

namespace {

/// Figures of two parts, baked from files that a test writes. The hand goes from 0 to 1 within a second.
class Figures : public testing::Test {
protected:
    Figures() {
        Engine::Clock::StartFixed();
        Tolvar::RegisterWorld();
        Engine::RegisterRenderers();
        Engine::RegisterAnimation();
        ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        // The data folder moves before the first Write, because Write refreshes the asset names as
        // soon as its file is there.
        Engine::Folders::Get().Data = mFolder;
        Write("mesh", R"({"positions": [[0,0,0],[0,1,0],[1,0,0]], "triangles": [0,1,2]})");
        // Both clips have the same curve for the hand. Age differs in its length of 1e30 seconds,
        // which the test of unbakeable figures uses.
        Write("clips", R"({"clips": {"Rise": {"length": 1, "nodes": {"Hand": {"y": [[0, 0], [1, 1]]}}},
                                     "Age": {"length": 1e30, "nodes": {"Hand": {"y": [[0, 0], [1, 1]]}}}}})");
        Write("moves", R"({"clips": "clips.json", "start": "Rise",
                           "states": {"Rise": {"clip": "Rise"}, "Round": {"clip": "Rise", "loop": true}}})");
        Write("good", Template(R"("Animator": {"states": "moves.json"})", Hand));
    }
    // The world quits first, while the folder with its assets still exists; then the former data
    // folder is put back and the temporary one deleted.
    ~Figures() override {
        Engine::World::Quit();
        Engine::Folders::Get().Data = mShipped;
        std::filesystem::remove_all(mFolder);
    }

    static constexpr const char* Hand = R"({"name": "Hand", "Mesh": {"mesh": "mesh.json"}})";
    // Pastes both texts in unchanged. pMembers must hold at least one member, since a comma
    // follows it; pParts may be empty, which gives a root without parts.
    static std::string Template(const std::string& pMembers, const std::string& pParts) {
        return R"({"children": [{"name": "Root", )" + pMembers + R"(, "children": [)" + pParts + "]}]}";
    }
    void Write(const std::string& pName, const std::string& pText) {
        Engine::WriteFile(mFolder / (pName + ".json"), pText);
        assetpack::RefreshAssetNames();
    }
    /// Shows a figure that is baked from a template.
    GPUAnimationComponent& Show(const std::string& pSource) {
        // The wrapper that names the template as its source is written once per template, so later
        // calls for the same one just make another instance. The reference returned is good for as
        // long as that instance lives.
        if (!std::filesystem::exists(mFolder / (pSource + "_gpu.json"))) {
            Write(pSource + "_gpu", R"({"GPUAnimationComponent": {"source": ")" + pSource + "\"}}");
        }
        return *ZelDriver::GlobalResSvc->Instantiate(pSource + "_gpu")->Get<GPUAnimationComponent>();
    }
    // A frame is 0.02 seconds, so 50 of them play Rise once at normal speed.
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick(0.02);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }

private:
    // Member initialisers run before the constructor's body, so this still gets the folder that
    // was set before the body replaces it.
    const std::filesystem::path mShipped = Engine::Folders::Get().Data;
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "figures";
};

}  // namespace

TEST_F(Figures, WhatCannotBeBakedIsNotShownAndHoldsNobodyUp) {
    const std::string moves = R"("Animator": {"states": "moves.json"})";
    Write("noStates", R"({"clips": "clips.json", "start": "", "states": {}})");
    Write("endless", R"({"clips": "clips.json", "start": "Age", "states": {"Age": {"clip": "Age"}}})");
    // Each template lacks or spoils one thing that a bake needs. The last one is not even complete
    // JSON.
    const std::map<std::string, std::string> templates = {
        {"noRoot", R"({"children": []})"},
        {"noAnimator", Template(R"("scale": 1)", Hand)},
        {"noMachine", Template(R"("Animator": {})", Hand)},
        {"emptyMachine", Template(R"("Animator": {"states": "noStates.json"})", Hand)},
        {"noParts", Template(moves, "")},
        {"noMesh", Template(moves, R"({"name": "Hand", "Mesh": {}})")},
        {"tooLong", Template(R"("Animator": {"states": "endless.json"})", Hand)},
        {"noTemplate", "{"},
    };
    for (const auto& [name, text] : templates) {
        Write(name, text);
        EXPECT_FALSE(GPUAnimationLib::BakedFigure::Of(name)) << name;
        GPUAnimationComponent& figure = Show(name);
        bool isTold = false;
        figure.PlayAnimation("Rise", 0, [&] { isTold = true; });
        // Two frames are 0.04 seconds, far less than the second that Rise takes, so the callback
        // cannot stem from a clip that ran to its end.
        Frames(2);
        EXPECT_TRUE(isTold) << name;
        EXPECT_EQ(&figure.Anchor("Hand"), &figure.Owner());
    }
    // The counterpart: with the same files and an intact template the bake succeeds, so the
    // failures above come from the templates.
    EXPECT_TRUE(GPUAnimationLib::BakedFigure::Of("good"));
}

TEST_F(Figures, DamagedSettingsLeaveOutWhatTheyName) {
    // The padding is the largest 32-bit signed integer, so adding to it in that type would
    // overflow. The atlas must still load and merely lack the missing sprite.
    Write("atlas", R"({"sprites": ["gone.svg"], "padding": 2147483647})");
    const auto atlas = TextureArrayBuilder::TextureArrayStore::LoadAtlas("atlas");
    ASSERT_TRUE(atlas);
    EXPECT_FALSE(atlas->TryGetEntryByName("gone"));
    // Here the settings themselves are unusable, by a page width of zero, a negative padding or an
    // array in place of an object, and the whole atlas is refused.
    for (const char* damaged : {R"({"pageSize": [0, 5]})", R"({"padding": -1})", "[]"}) {
        Write("damaged", damaged);
        EXPECT_FALSE(TextureArrayBuilder::TextureArrayStore::LoadAtlas("damaged")) << damaged;
        // The next round loads other text under the same name, so what the store holds is let go
        // first.
        TextureArrayBuilder::TextureArrayStore::ReleaseAll();
    }

    Write("group", R"({"Key": "all", "SceneObjectNameList": ["pair"], "SingleMeshCombinedTemplate": "gone.json"})");
    // The first config in the list does not exist and the second names a missing template; neither
    // may keep the pair from being combined.
    Write("combiner", R"({"CharacterMeshBakeController": {
        "Enable": true, "TargetFPS": 0, "CharacterBakerConfigList": ["gone.json", "group.json"]}})");
    auto& combiner =
        *ZelDriver::GlobalResSvc->Instantiate("combiner")->Get<MeshCombineLib::CharacterMeshBakeController>();
    Frames(1);
    SceneObject& pair = *SceneObject::Create("pair");
    for (const char* part : {"a", "b"}) {
        SceneObject::Create(part, &pair)->Add<Engine::MeshRenderer>().Mesh = Engine::Mesh::Cube();
    }
    combiner.BakeSingleInstance(pair);
    Frames(1);
    EXPECT_FALSE(pair.Find("b")->Get<Engine::MeshRenderer>()->Visible) << "it is combined all the same";
}

TEST_F(Figures, ShowNewPosesLessOftenFromFarAway) {
    GPUAnimationComponent& figure = Show("good");
    const SceneObject& hand = figure.Anchor("Hand");
    auto& map = Tolvar::Build::BuildMapMgr::Instance();
    SceneObject *rig = SceneObject::Create("rig"), *eye = SceneObject::Create("3DCamera", rig);
    auto& camera = eye->Add<Engine::Camera>();
    map.OnSetBuildCamera(&rig->Add<Tolvar::Build::BuildCameraView>());
    // Pairs a camera size with the new poses expected in 12 frames: 12 means every frame, 6 every
    // second and 4 every third. Size 99 gives 4 like size 15, so the rate does not drop further.
    for (const auto& [size, poses] : {std::pair(6.0f, 12), {12.0f, 6}, {15.0f, 4}, {99.0f, 4}}) {
        camera.OrthographicSize = size;
        figure.PlayAnimation("Rise", 0);
        Frames(6);
        int changes = 0;
        for (int i = 0; i < 12; ++i) {
            const float before = hand.LocalPosition().y;
            Frames(1);
            // The hand rises evenly and is still short of its end after 18 frames, so each new
            // pose changes its height and counting changes counts poses.
            changes += hand.LocalPosition().y == before ? 0 : 1;
        }
        EXPECT_EQ(changes, poses) << size;
        // 18 frames make 0.36 seconds. With a pose every third frame the hand may lag two frames,
        // or 0.04, which the tolerance covers.
        EXPECT_NEAR(hand.LocalPosition().y, 18 * 0.02, 0.07) << "time goes on as usual";
    }
    // At double speed from 0.25, 18 frames lead to 0.25 + 0.72 = 0.97, just short of the end. The
    // 60 frames after that run well past it.
    figure.PlayAnimation("Rise", 0, {}, 2, 0.25f);
    Frames(18);
    EXPECT_NEAR(hand.LocalPosition().y, 0.25 + 2 * 18 * 0.02, 0.1);
    Frames(60);
    EXPECT_NEAR(hand.LocalPosition().y, 1, 0.01) << "the last pose stays";
}

TEST_F(Figures, HaveClipsOfTheirOwnInASharedMachine) {
    using namespace AnimatorOverrideTool;
    Write("machine", R"({"clips": "places.json", "start": "Idle", "states": {
        "Idle": {"clip": "idle"}, "Nod": {"clip": "nod"}, "Sit": {"clip": "sit"}, "Lie": {"clip": "lie"}}})");
    // The placeholders last 9 seconds and the clips of its own 1 or 2, so a length tells which
    // clip a state plays.
    Write("places",
          R"({"clips": {"idle": {"length": 9}, "nod": {"length": 9}, "sit": {"length": 9}, "lie": {"length": 9}}})");
    for (const char* seconds : {"1", "2"}) {
        Write(std::string("own") + seconds, std::string(R"({"clips": {"own": {"length": )") + seconds + "}}}");
    }
    const auto entry = [](const char* pSlot, const char* pPath, const char* pClip) {
        return std::string(R"({"slotKey": ")") + pSlot + R"(", "statePath": ")" + pPath +
               R"(", "extractedClipPath": ")" + pClip + R"(", "clipName": "own"})";
    };
    // The controller name differs from the file machine.json in case, and some paths have a Base/
    // prefix or a trailing slash. The lengths expected below need these to match all the same.
    Write("manifest", R"({"controllerName": "MACHINE", "entries": [)" + entry("idle", "Base/Idle", "own1") + "," +
                          entry("idle", "Base/Idle", "own2") + "," + entry("sit", "Sit", "missing") + "," +
                          entry("nobody", "Base/Nod/", "own1") + "," + entry("nod", "Base/Nod", "own1") + "," +
                          entry("lie", "Lie", "") + "]}");
    Write("AnimatorOverrideManifestRegistry", R"({"manifests": ["manifest.json"]})");
    Write("pet", R"({"Animator": {"states": "machine.json"}, "AnimatorOverrideBehaviour": {}})");
    SceneObject& pet = *ZelDriver::GlobalResSvc->Instantiate("pet");
    auto& animator = *pet.Get<Engine::Animator>();
    auto& overrides = *pet.Get<AnimatorOverrideBehaviour>();
    const auto lengthOf = [&](const char* pState) {
        animator.Play(pState);
        return animator.CurrentLength();
    };
    EXPECT_EQ(lengthOf("Idle"), 1) << "the first entry for a state";
    EXPECT_EQ(lengthOf("Nod"), 1);
    EXPECT_EQ(lengthOf("Sit"), 9);
    EXPECT_TRUE(overrides.ApplyStateNameSync("Sit")) << "not asked for again";
    EXPECT_EQ(lengthOf("Lie"), 9);
    EXPECT_FALSE(overrides.ApplyStateNameSync("Lie")) << "it has no clip of its own";
    EXPECT_TRUE(overrides.ApplyStateSync("Base/Idle"));
    EXPECT_EQ(lengthOf("Idle"), 2) << "the last entry for a path";
    // Four of the six entries name a clip file that exists, yet two is expected, so this is no
    // plain count of usable entries.
    EXPECT_EQ(overrides.ApplyAllSync(), 2);
    animator.CrossFade("Nod", 1);
    overrides.ClearOverrides();  // an overriding clip still fades out
    // Three frames are 0.06 seconds of a fade that lasts one, so the overrides are cleared while
    // both clips are still in use.
    Frames(3);
    EXPECT_EQ(animator.CurrentLength(), 9);
    // The manifest spells this state with Base/ in front; a hash made from the bare name must find
    // it too.
    EXPECT_TRUE(overrides.ApplyStateHashSync(AnimatorOverrideClipEntry{.statePath = "Nod"}.StateHash()));
    EXPECT_EQ(animator.CurrentLength(), 1);

    auto& other = SceneObject::Create("other")->Add<Engine::Animator>();
    // Both animators share one machine, so an override written into the machine itself would show
    // up in the other one.
    other.States = animator.States;
    overrides.Configure(other, nullptr, nullptr, false);
    EXPECT_EQ(animator.CurrentLength(), 9) << "it has its placeholders again";
    int loaded = -1;
    Engine::Forget(overrides.ApplyAllAsync([&](int pCount) { loaded = pCount; }));
    // The pet, which owns the overrides, goes while the loading is under way. The callback must
    // still come, with the one clip loaded by then.
    pet.Destroy();
    Frames(5);
    EXPECT_EQ(loaded, 1) << "nobody needs the second one any more";
    other.Play("Idle");
    EXPECT_EQ(other.CurrentLength(), 9);
}

TEST_F(Figures, ComeAndGoWhileOthersAreToldOfTheirEnd) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        // A seed per round makes a failing round repeatable; the check below prints it.
        std::mt19937 random(seed);
        std::vector<Engine::Handle<GPUAnimationComponent>> figures(12);
        int told = 0;
        // Passes itself on as the callback for the end of an animation, so it also runs from
        // inside the figures' own update and may destroy, release or restart the very figure that
        // is reporting.
        const std::function<void()> act = [&] {
            ++told;
            for (int i = 0; i < 3; ++i) {
                auto& figure = figures[random() % figures.size()];
                if (!figure) {
                    figure = &Show("good");
                }
                switch (random() % 6) {
                    case 0: figure->Owner().DestroyNow(); break;
                    case 1: figure->Owner().Destroy(); break;
                    case 2:
                        ZelDriver::GlobalResSvc->ReleaseInstance(&figure->Owner());
                        // A released instance has been given back, so the handle is cleared by
                        // hand and the next pick shows a new figure.
                        figure = nullptr;
                        break;
                    case 3: figure->Owner().SetActive(!figure->Owner().Active()); break;
                    default:
                        // The last argument is the speed: 0, 1 or 2, where 0 stands still.
                        figure->PlayAnimation(random() % 2 ? "Rise" : "Round", 0.1f, act,
                                              static_cast<float>(random() % 3));
                }
            }
        };
        for (int i = 0; i < 60; ++i) {
            act();
            Frames(static_cast<int>(random() % 20));
        }
        // The loop itself calls act 60 times, so a higher count proves that callbacks arrived as
        // well.
        EXPECT_GT(told, 60) << seed;
        for (const auto& figure : figures) {
            if (figure) {
                figure->Owner().Destroy();
            }
        }
        // Lets the pending destruction happen while the locals that act refers to still exist.
        Frames(1);
    }
}
