/*
 * Bakes guests made of cubes into combined meshes and takes them out again, counting vertices to
 * see who is in. A request to CharacterMeshBakeController shows in the mesh only after a frame, so
 * the tests call Frames between a request and its check. The units are found in the scene under
 * CombinedRoot/guests, after the Key of the fixture's one config. The last two tests need no
 * scene: they check how MeshCombineRecorder reckons frame time and how the tool's settings fill
 * gaps.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "resources/ResService.h"
#include "world/mesh_combine/CharacterMeshBakeController.h"
#include "world/mesh_combine/RoleModelCombine.h"

#include <gtest/gtest.h>

#include <random>

using namespace MeshCombineLib;
using Engine::SceneObject;

namespace {

/// Calls Said when its guest is destroyed.
struct Farewell : Engine::Component {
    std::function<void()> Said;
    void OnDestroy() override { Said ? Said() : void(); }
};

// The members at the end are initialised before the constructor's body, so the controller already
// exists when the config is filled and handed to it. The frame that ends the body passes before a
// test begins, and the destructor quits the world so that the next test starts with its own.
class CombinedMeshes : public testing::Test {
protected:
    CombinedMeshes() {
        Engine::Clock::StartFixed();
        Engine::RegisterRenderers();
        ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        Config->Key = "guests";
        Config->SceneObjectNameList = {"guest"};
        Config->SingleCombinedInitialSize = 1;
        Config->EnableAutoDestroyCombined = true;
        Config->AutoDestroyCombinedTime = 1;
        Controller.Enable = true;
        Controller.CharacterBakerConfigList = {Config};
        Frames(1);
    }
    ~CombinedMeshes() override { Engine::World::Quit(); }

    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick(0.02);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    static SceneObject& NewGuest(int pParts) {
        SceneObject* guest = SceneObject::Create("guest");
        for (int i = 0; i < pParts; ++i) {
            SceneObject::Create("part", guest)->Add<Engine::MeshRenderer>().Mesh = Engine::Mesh::Cube();
        }
        return *guest;
    }
    // The first part stands for all of them, so the guest needs at least one.
    static bool DrawsItself(const SceneObject& pGuest) {
        return pGuest.Children().front()->Get<Engine::MeshRenderer>()->Visible;
    }
    /// Of all units.
    static std::vector<int> Vertices() {
        std::vector<int> vertices;
        // An empty unit counts too, as a 0. The root has to exist, which is not so after
        // DestroyGroup.
        for (const SceneObject* unit : Engine::Scene::Find("CombinedRoot/guests")->Children()) {
            vertices.push_back(unit->Get<MeshCombiner>()->VertexCount());
        }
        return vertices;
    }

    const std::shared_ptr<CharacterBakerConfig> Config = std::make_shared<CharacterBakerConfig>();
    CharacterMeshBakeController& Controller = SceneObject::Create("Controller")->Add<CharacterMeshBakeController>();
    const int Cube = static_cast<int>(Engine::Mesh::Cube()->Positions.size());
};

}  // namespace

TEST_F(CombinedMeshes, ACharacterHasAUnitForAsLongAsItIsThere) {
    SceneObject &one = NewGuest(3), &simple = NewGuest(1);
    Controller.BakeSingleInstance(one);
    // Asking twice must not bake twice: the check below expects 3 cubes, not 6.
    Controller.BakeSingleInstance(one);
    Controller.BakeSingleInstance(simple);
    EXPECT_TRUE(DrawsItself(one)) << "until the mesh has it";
    Frames(1);
    EXPECT_EQ(Vertices(), std::vector<int>{3 * Cube});
    EXPECT_FALSE(DrawsItself(one));
    EXPECT_TRUE(DrawsItself(simple)) << "one part gains nothing";
    // False means that the controller does not take care of it, so whoever asked still has to
    // destroy it.
    EXPECT_FALSE(Controller.DestroyInstance(simple));

    const Engine::Handle<SceneObject> there = &one;
    EXPECT_TRUE(Controller.DestroyInstance(one));
    EXPECT_TRUE(there) << "its parts are still in the mesh";
    // The guest goes only when the mesh no longer holds its parts, so true above does not yet mean
    // gone.
    Frames(2);
    EXPECT_FALSE(there);
    EXPECT_EQ(Vertices(), std::vector<int>{0}) << "one unit is kept";

    Controller.BakeSingleInstance(NewGuest(2));
    Controller.BakeSingleInstance(NewGuest(2));
    Frames(1);
    EXPECT_EQ(Vertices().size(), 2u);
}

TEST_F(CombinedMeshes, ACrowdIsOneMeshAndUnitsThatNobodyNeedsGo) {
    std::vector<SceneObject*> guests;
    for (int i = 0; i < 5; ++i) {
        guests.push_back(&NewGuest(2));
        Controller.BakeMultiInstance(*guests.back(), "pier");
    }
    EXPECT_TRUE(Controller.DestroyInstance(*guests[4])) << "it has never been in the mesh";
    Frames(1);
    // The 0 is the unit kept for single characters; the crowd's unit has four guests of two cubes
    // each, as the fifth left before the frame.
    EXPECT_EQ(Vertices(), (std::vector<int>{0, 8 * Cube}));
    guests[0]->Destroy();  // by somebody else
    for (int i = 1; i < 4; ++i) {
        EXPECT_TRUE(Controller.DestroyInstance(*guests[static_cast<size_t>(i)]));
    }
    Frames(3);
    EXPECT_EQ(Vertices().back(), 0);
    // At 0.02 seconds a frame, 60 frames are 1.2 seconds, more than the AutoDestroyCombinedTime of
    // 1.
    Frames(60);
    EXPECT_EQ(Vertices().size(), 1u);
    EXPECT_TRUE(Controller.DestroyGroup("guests"));
    Frames(1);
    EXPECT_FALSE(Engine::Scene::Find("CombinedRoot/guests"));
}

TEST_F(CombinedMeshes, CharactersComeAndGoAtRandom) {
    for (unsigned seed = 0; seed < 30; ++seed) {
        std::mt19937 random(seed);
        // The guests' callbacks refer to these locals, so the guests must be gone before the
        // seed's round ends.
        std::vector<Engine::Handle<SceneObject>> guests(10);
        bool isOver = false;
        for (int i = 0; i < 200; ++i) {
            auto& guest = guests[random() % guests.size()];
            if (!guest) {
                guest = &NewGuest(static_cast<int>(random() % 4));
                guest->Add<Farewell>().Said = [&] {
                    auto& next = guests[random() % guests.size()];
                    // Once isOver is set a leaving guest brings no new one, or the clean-up below
                    // might leave somebody behind.
                    if (isOver || random() % 3 > 0) {
                        return;
                    }
                    if (!next) {
                        next = &NewGuest(2);
                    }
                    random() % 2 ? Controller.BakeSingleInstance(*next) : Controller.BakeMultiInstance(*next, "boat");
                    if (random() % 9 == 0) {
                        Controller.DestroyGroup("guests");
                    }
                };
            }
            switch (random() % 8) {
                case 0:
                case 1: Controller.BakeSingleInstance(*guest); break;
                case 2:
                case 3: Controller.BakeMultiInstance(*guest, random() % 2 ? "pier" : "street"); break;
                case 4: Controller.DestroyInstance(*guest); break;
                case 5: guest->Destroy(); break;  // the controller is not told
                case 6:
                    if (!guest->Children().empty()) {
                        // The part goes at once, though the mesh or a waiting request may still
                        // count on it.
                        guest->Children().front()->DestroyNow();
                    }
                    break;
                default:
                    if (random() % 9 == 0) {
                        Controller.DestroyGroup("guests");
                    }
            }
            // With 0 frames, several requests meet within one frame.
            Frames(static_cast<int>(random() % 3));
        }
        isOver = true;
        for (const auto& guest : guests) {
            if (guest && !Controller.DestroyInstance(*guest)) {
                guest->Destroy();
            }
        }
        Frames(5);
        for (const auto& guest : guests) {
            EXPECT_FALSE(guest) << seed;
        }
        if (Engine::Scene::Find("CombinedRoot/guests")) {
            for (const int vertices : Vertices()) {
                EXPECT_EQ(vertices, 0) << seed;
            }
        }
    }
}

TEST(MeshCombineRecorder, LateFramesHaveTheLeastTime) {
    Engine::Clock::StartFixed();
    MeshCombineRecorder recorder;
    recorder.Update();
    EXPECT_EQ(recorder.PredictUseTime(1000), 0) << "nobody knows yet";
    // A frame of 0.02 leaves 1/30 - 0.02 = 0.0133 seconds; one of 0.04 is already longer than
    // 1/30, so the given minimum of 0.002 counts.
    for (const auto& [frame, free] : {std::pair(0.02, 1 / 30.0 - 0.02), {0.04, 0.002}}) {
        Engine::Clock::Tick(frame);
        recorder.Update();
        EXPECT_NEAR(recorder.GetFreeTime(30, 0.002f), free, 1e-5);
    }
    recorder.Record(2000, 0.004f);
    // 0.004 seconds for 2000 are 0.000002 for each, and 500 times that is 0.001.
    EXPECT_FLOAT_EQ(recorder.PredictUseTime(500), 0.001f);
}

TEST(RoleModelCombine, SettingsBeginAsTheToolExpects) {
    using namespace RoleModelCombine;
    RoleModelCombineSettings settings;
    EXPECT_EQ(settings.OutputRootFolder(), "Assets/GameData/MeshCombineModel");
    settings.outputBaseFolderName = "Guests";
    EXPECT_EQ(settings.OutputRootFolder(), "Assets/GameData/MeshCombineModel/Guests");
    RoleModelCombineBatchManager manager;
    // A version of nothing but white space counts as none; otherwise just its ends are trimmed.
    manager.version = " \n";
    EXPECT_EQ(manager.Version(), RoleModelCombineBatchManager::DefaultVersion);
    manager.version = " v2 ";
    EXPECT_EQ(manager.Version(), "v2");
}
