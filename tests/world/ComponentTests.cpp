/*
 * Builds small scenes in code, adds the components of the world to them and checks what they do
 * after some frames of fixed length or within a script. Many components look for their children by
 * path, so tests make the nodes first and add the component afterwards. Map, lights, timers,
 * resources, data folder and Lua environment are global: the fixture sets up the services and
 * quits the world after each test, while a test that changes something else puts it back or sets
 * it anew. Cells mean nothing until `BuildMapMgr` has been given its config, so tests that use
 * them call `OnInitConfig` first.
 */
#include "config/tables/HomeWorld.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/render/Properties.h"
#include "engine/scene/Scene.h"
#include "framework/core/ZelDriver.h"
#include "framework/timers/TimerService.h"
#include "lua/GCMgr.h"
#include "lua/LuaMgr.h"
#include "resources/AssetNames.h"
#include "resources/ResService.h"
#include "ui/text/TextAnimation.h"
#include "ui/text/TextAroundImage.h"
#include "world/Bindings.h"
#include "world/animator_override/AnimatorOverride.h"
#include "world/buildings/BuildPartView.h"
#include "world/buildings/BuildingView.h"
#include "world/buildings/LightSystemSetting.h"
#include "world/camera/BuildCameraView.h"
#include "world/camera/RenderScale.h"
#include "world/characters/CharacterController.h"
#include "world/characters/OtherView.h"
#include "world/characters/QueryTest.h"
#include "world/map/BrickStack.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/UISceneObjectPosUpdater.h"
#include "world/map/WorldLandView.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

using namespace Tolvar::Build;
using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace {

class WorldComponents : public testing::Test {
protected:
    WorldComponents() {
        // A clock that moves just by `Tick` makes times exact, whatever the speed of the machine.
        Engine::Clock::StartFixed();
        Engine::RegisterRenderers();
        Engine::Layers::Name(BuildMapMgr::Layer_3D, "3D");
        // New services for each test, so timers that one test leaves behind don't fire in the
        // next.
        ZelDriver::GlobalTimerSvc = std::make_shared<ZelFramework::Core::TimerService>();
        ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
    }
    ~WorldComponents() override { Engine::World::Quit(); }

    // One frame is 0.02 seconds, so 50 of them are one second. The clock goes first, so that
    // timers and components in the same frame see the new time.
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick(0.02);
            ZelDriver::GlobalTimerSvc->OnTimerUpdate();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    /// Makes what is missing on a path.
    static SceneObject* Make(SceneObject* pRoot, std::string_view pPath) {
        // Existing nodes are reused, so paths with a common beginning share their parents. After
        // the last name `find` gives `npos`, which is cut to the size of the path; `begin` then
        // lies one beyond it and ends the loop. For "Root/a" the names begin at 0 and 5, and 7
        // ends it. An empty path returns the root itself.
        for (size_t begin = 0; begin < pPath.size();) {
            const size_t end = std::min(pPath.find('/', begin), pPath.size());
            const std::string name(pPath.substr(begin, end - begin));
            SceneObject* next = pRoot->Find(name);
            pRoot = next ? next : SceneObject::Create(name, pRoot);
            begin = end + 1;
        }
        return pRoot;
    }
};

}  // namespace

TEST_F(WorldComponents, BricksLieInASpiralAndChangeSmoothly) {
    using Place = std::pair<int, int>;
    const auto places = [](int pWidth, int pHeight) {
        std::vector<Place> all;
        for (int i = 0; i < pWidth * pHeight; ++i) {
            all.push_back(BrickStack::SpiralPosition(i, pWidth, pHeight));
        }
        return all;
    };
    EXPECT_EQ(places(2, 2), (std::vector<Place>{{0, 0}, {0, 1}, {1, 1}, {1, 0}}));
    // No two bricks of a layer may share a place, not even in layers that are one brick wide,
    // where a spiral has no way back.
    for (const auto& [width, height] : {Place(3, 5), {4, 4}, {5, 3}, {1, 4}, {4, 1}}) {
        const std::vector<Place> all = places(width, height);
        EXPECT_EQ(std::set<Place>(all.begin(), all.end()).size(), all.size()) << width << " by " << height;
    }
    // The outer ring of 3 by 5 has 12 places, numbered 0 to 11, so number 12 is the first one
    // inside.
    EXPECT_EQ(places(3, 5)[12], Place(1, 1));

    SceneObject* object = SceneObject::Create("stack");
    SceneObject* content = Make(object, "Root/Content/BrickStack/BrickStackContent");
    const SceneObject* top = Make(object, "Root/Content/BrickStack/BrickStackTop");
    auto& stack = object->Add<BrickStack>();
    stack.OnUpdateStack(5);
    EXPECT_EQ(content->Children().size(), 5u);
    EXPECT_FLOAT_EQ(top->LocalPosition().y, 0.045f);
    // A number beyond the limit is refused as a whole; the pile is not filled up as far as it
    // would go.
    stack.OnUpdateStack(72);
    EXPECT_EQ(stack.OnGetCurrentBrickCount(), 5) << "no room";

    std::vector<int> counts;
    int done = 0;
    // While a smooth change runs, other changes have to wait, and just the latest of them is kept:
    // 3 is replaced by 2. The pile first grows to 10, tells that it is done and then takes the 2.
    stack.OnSmoothUpdateStack(
        10, 0.1f, false, [&] { ++done; }, [&](int, int) { counts.push_back(stack.OnGetCurrentBrickCount()); });
    stack.OnUpdateStack(3);
    stack.OnUpdateStack(2);
    EXPECT_EQ(done, 0);
    Frames(20);
    EXPECT_EQ(done, 1);
    // The waiting change must not show in between, so the numbers seen at the steps never fall.
    EXPECT_TRUE(std::ranges::is_sorted(counts));
    EXPECT_EQ(counts.back(), 10);
    EXPECT_EQ(stack.OnGetCurrentBrickCount(), 2) << "what had to wait comes, too";
    EXPECT_EQ(content->Children().size(), 2u);

    // Whoever hears of a change may ask for another one, which then counts.
    stack.OnSmoothUpdateStack(2, 0, true, [&] { stack.OnSmoothUpdateStack(9, 0.1f, true, {}, {}); }, {});
    // The first change has nothing to do and no time to take, and its callback asks for 9. This
    // request comes after it, so 4 is what remains.
    stack.OnUpdateStack(4);
    Frames(20);
    EXPECT_EQ(stack.OnGetCurrentBrickCount(), 4);
    // Here the request comes from within a step. It must neither be lost nor be overwritten by the
    // rest of the way to 10.
    stack.OnSmoothUpdateStack(10, 0.1f, true, {}, [&](int, int) { stack.OnUpdateStack(6); });
    Frames(20);
    EXPECT_EQ(stack.OnGetCurrentBrickCount(), 6);

    // Hiding the pile ends the change at once: it jumps to its target and calls back, without any
    // frame in between.
    stack.OnSmoothUpdateStack(12, 0.1f, false, [&] { ++done; }, {});
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(done, 2) << "a pile that was hidden in the middle of a change is not locked for good";
    EXPECT_EQ(stack.OnGetCurrentBrickCount(), 12);
}

TEST_F(WorldComponents, PartsOfABuildingAreFoundByTheirNames) {
    SceneObject* object = SceneObject::Create("part");
    // The nodes are made in a mixed order and with names that don't fit, so that neither the order
    // in the scene nor the beginning of a name is enough to pass.
    for (const char* path : {"Root/TakeoutNode/Takeout2", "Root/TakeoutNode/Takeout1", "Root/TakeoutNode/Takeout0",
                             "Root/TakeoutNode/TakeoutA", "Root/DineInNode/DineIn3/WaitingToDine1",
                             "Root/DineInNode/DineIn3/WaitingToDine3", "Root/PartNode/a/buildplayerRoot2",
                             "Root/PartNode/buildplayerRoot1", "Root/DownVisitorNode/DownVisitorNode1"}) {
        Make(object, path);
    }
    // The component collects its nodes as it is added, so all of them have to be there by now.
    const auto& part = object->Add<BuildPartView>();
    ASSERT_EQ(part.mTakeoutNodes.size(), 1u);
    // Two of the four nodes below TakeoutNode are taken. Takeout2 also serves as the upper point
    // of a visitor and is paired with DownVisitorNode1 as the lower one.
    EXPECT_EQ(part.mTakeoutNodes[0].size(), 2u);
    EXPECT_EQ(part.mUpVisitorPoints.at(0).UpPoint->Name, "Takeout2");
    EXPECT_EQ(part.mUpVisitorPoints.at(0).DownPoint->Name, "DownVisitorNode1");
    ASSERT_EQ(part.mWaitingToDineNodes.size(), 1u);
    // Of the two nodes below DineIn3, the one with the same number is taken.
    EXPECT_EQ(part.mWaitingToDineNodes[0]->Name, "WaitingToDine3");
    ASSERT_EQ(part.mBuildingPlayNodes.size(), 2u);
    // These nodes are found at any depth and sorted by their numbers: number 2 lies deeper and was
    // made first, yet it comes second.
    EXPECT_EQ(part.mBuildingPlayNodes[0]->Name, "buildplayerRoot1");
    // Even a part without nodes has one list, an empty place for the first entry, so reading index
    // 0 is valid.
    EXPECT_EQ(SceneObject::Create("empty")->Add<BuildPartView>().mTakeoutNodes.size(), 1u);
}

TEST_F(WorldComponents, ScriptsAreCleanedUpInTheHallAndNotInLevels) {
    Tolvar::GameHall::GCMgr memory;
    int slices = 0, all = 0;
    // Counters take the place of the real work, so the test sees when memory would be cleaned up
    // without needing a Lua environment.
    memory.Slice = [&] { ++slices; };
    memory.Collect = [&] { ++all; };
    memory.StartIncrementalGCTime();
    EXPECT_EQ(slices, 1);
    // Starting again while it runs must not add a second timer. In the two seconds that follow
    // there are ten more slices, one in 0.2 seconds; two timers would give twice as many.
    memory.StartIncrementalGCTime();
    Frames(100);
    EXPECT_EQ(slices, 11);
    // From here on everything is refused, the forced kinds and a new start included, until it is
    // enabled again.
    memory.OnDisableGC();
    memory.OnForceGC();
    memory.OnForceHardGC();
    memory.StartIncrementalGCTime();
    Frames(100);
    EXPECT_EQ(slices, 11);
    // Enabling makes one slice right away, and disabling directly afterwards stops the timer
    // before it makes another.
    memory.OnEnableGC();
    memory.OnDisableGC();  // the hall was left at once
    EXPECT_EQ(slices, 12);
    memory.OnEnableGC();
    memory.OnForceHardGC();
    // Just the last call counts. The hard collection that was asked for while disabled has not
    // been made up for later.
    EXPECT_EQ(all, 1);
    // `memory` is declared before the counters and so outlives them at the end of the scope. It is
    // disposed of here, while the functions it holds still refer to living variables.
    memory.OnDispose();
}

TEST_F(WorldComponents, DesignersWriteBuildingsIntoTheirTables) {
    BuildMapMgr::Instance().OnInitConfig(25.6f, 80);
    SceneObject* object = SceneObject::Create("house");
    for (const char* path :
         {"SpriteRoot/Texture", "BuildVisitorPos/1", "BuildVisitorPos/2", "InteractionRoot/InteractionNode1"}) {
        Make(object, path);
    }
    object->Find("SpriteRoot/Texture")->Add<Engine::SpriteRenderer>();
    auto& view = object->Add<BuildingView>();
    view.OnSetCellPoint({5, 2});
    Frames(1);
    // The view does not keep the cell as it was set: after one frame 5,2 has become 6,2. This
    // moved cell is also what goes into the table below.
    EXPECT_EQ(view.OnGetCellPoint(), (CellPoint{6, 2}));

    ZelFramework::Scheme::BuildingScheme buildings;
    // `Begin` is told the number of rows and their size before the rows are added. There are two
    // of them, so that a write into the wrong one is noticed.
    buildings.BuildingList.Begin(2, sizeof(ZelFramework::Scheme::BuildingItem));
    buildings.BuildingList.Add();
    buildings.BuildingList.Add();
    // The view refers to its row by table and index, and the index is checked when it writes.
    view.mRow = {&buildings, 1};
    view.Id = 7;
    view.Scope = 2;
    view.OnSetType(BuildType::Building);
    // A scope of 2 means 2 by 2 cells, one character for each.
    view.OnSetCells(2, "0110", 3);
    // Each value is text and is converted to the type of its column: Land becomes a number, Cost
    // stays text. A name without a column is skipped and does not stop the others.
    view.Values = {{"Cost", "200,400"}, {"Land", "100"}, {"NoSuchColumn", "1"}};
    view.OnRefreshConfig();
    const auto& row = buildings.BuildingList[1];
    EXPECT_EQ(row.Id, 7);
    EXPECT_EQ(row.Land, 100);
    EXPECT_EQ(row.Cost, "200,400");
    EXPECT_EQ(row.DoneCells, "0110");
    // Nobody has set these cells, but the text still gets its full length of four zeros.
    EXPECT_EQ(row.TodoCells, "0000");
    EXPECT_EQ(row.CellPoint, "6,2");
    EXPECT_EQ(buildings.BuildingList[0].Id, 0);
    // The table has the rows 0 and 1.
    view.mRow.Index = 9;
    view.OnRefreshConfig();
    EXPECT_EQ(buildings.BuildingList.size(), 2u) << "nothing is written beside a table";

    EXPECT_EQ(view.OnGetBuildVisitorPos(), "") << "all in the middle";
    // A point is six numbers, three for the position and three for the angles. The second one has
    // just two, so it is treated as unset and written as zeros. Positions are written with two
    // decimals, angles without.
    view.OnSetBuildVisitorPos({{1, 0, -0.5f, 0, 90, 0}, {1, 2}});
    EXPECT_TRUE(view.OnGetBuildVisitorPos().starts_with("1.00,0.00,-0.50,0,90,0|0.00,0.00,0.00,0,0,0|"))
        << view.OnGetBuildVisitorPos();

    SceneObject* part = Make(object, "PartRoot/cafe");
    SceneObject* table = Make(part, "Root/BuildVisitorNode/1");
    SceneObject* counter = Make(part, "Root/TakeoutNode/1");
    // Runs as a routine over several frames, so the test waits four seconds. It pairs the nodes of
    // a part with the points of the building by number: visitor node 1 takes over 1, 0, -0.5 from
    // the first point.
    part->Add<BuildPartView>().StartRoutine(BuildingView::ChangeProperties(part));
    Frames(200);
    EXPECT_EQ(table->LocalPosition(), glm::vec3(1, 0, -0.5f)) << "from the building's first point";
    EXPECT_EQ(counter->LocalPosition(), glm::vec3(0)) << "the building has none for it";
}

TEST_F(WorldComponents, LandsOnTheMapStandInTheMiddleOfCells) {
    BuildMapMgr& map = BuildMapMgr::Instance();
    map.OnInitConfig(25.6f, 10);
    SceneObject* object = SceneObject::Create("land");
    Make(object, "SpriteRoot/Texture")->Add<Engine::SpriteRenderer>();
    Make(object, "Effect");
    auto& land = object->Add<Tolvar::Wrold::WorldLandView>();
    // Slightly beside the middle of the cell. The land finds the cell it lies in and then moves
    // itself to the exact middle within one frame.
    object->SetPosition(map.OnCellePointTo3D(3, 4) + glm::vec3(0.1f, 0, 0.1f));
    Frames(1);
    EXPECT_EQ(land.CellPoint, "3,4");
    EXPECT_EQ(object->Position(), map.OnCellePointTo3D(3, 4));
    land.OnSetTextureAxis("1,2,3");
    // Two numbers are no axis, so the text is refused and the former value stays.
    land.OnSetTextureAxis("7,7");
    EXPECT_EQ(land.OnGetTextureAxis(), glm::vec3(1, 2, 3));
    SceneObject* effect = SceneObject::Create("smoke");
    land.OnLoadEffect(effect);
    const SceneObject* first = object->Find("Effect/smoke");
    // Loading the same effect again keeps the object that is already there.
    land.OnLoadEffect(effect);
    EXPECT_EQ(object->Find("Effect/smoke"), first);
}

TEST_F(WorldComponents, NobodyDoesTheSameTooOftenInARow) {
    // Counts how often `pWhat` comes in a row, at its longest, among 300 picks. The limits belong
    // to the animations by their index: the first is for "a", the second for "b".
    const auto longestRun = [](std::vector<int> pLimits, const std::string& pWhat) {
        SceneObject* object = SceneObject::Create("idler");
        // Switched off while it is filled, so the view does not start before its lists are there.
        object->SetActive(false);
        auto& view = object->Add<Tolvar::Visitor::OtherView>();
        view.Idles = pLimits.size() == 1 ? std::vector<std::string>{"a"} : std::vector<std::string>{"a", "b"};
        view.IdlesAnimPlayCountLimit = std::move(pLimits);
        object->SetActive(true);
        int run = 0, longest = 0;
        for (int i = 0; i < 300; ++i) {
            run = view.GetIdleAnimationName() == pWhat ? run + 1 : 0;
            longest = std::max(longest, run);
        }
        return longest;
    };
    // With a limit of 1 for both, they have to take turns.
    EXPECT_EQ(longestRun({1, 1}, "a"), 1);
    EXPECT_EQ(longestRun({2, 0}, "a"), 2);
    // A limit of 0 means none, so "b" may go on for as long as it likes.
    EXPECT_GT(longestRun({2, 0}, "b"), 2);
    // With a single animation there is nothing to change to, and its limit is ignored.
    EXPECT_EQ(longestRun({1}, "a"), 300);
}

TEST_F(WorldComponents, PlaceholdersAreFilledByTheNamesOfClips) {
    const auto states = std::make_shared<Engine::AnimatorStates>();
    states->Clips = std::make_shared<Engine::ClipSet>();
    // Both clips last 9 seconds, so a shorter time shows that another clip has been put in.
    states->Clips->Clips = {{.Name = "guest_PET_cat_IdleA", .Length = 9}, {.Name = "idlea", .Length = 9}};
    states->States = {{"Nod", {"guest_PET_cat_IdleA"}}, {"Other", {"idlea"}}};
    auto& animator = SceneObject::Create("cat")->Add<Engine::Animator>();
    animator.States = states;
    auto& overrides = animator.Owner().Add<AnimatorOverrideTool::AnimatorOverrideBehaviour>();
    const auto lengthOf = [&](const char* pState) {
        animator.Play(pState);
        return animator.CurrentLength();
    };
    // A clip is replaced if its name contains the wanted one, upper and lower case alike:
    // "guest_PET_cat_IdleA" does. "idlea" is just a piece of the wanted name and keeps its clip.
    EXPECT_TRUE(overrides.ApplyClipNameSync("pet_cat_idlea"));
    EXPECT_LT(lengthOf("Nod"), 3);
    EXPECT_EQ(lengthOf("Other"), 9);
    EXPECT_FALSE(overrides.ApplyClipNameSync("pet_dog_idlea")) << "nothing is called like that";
}

TEST_F(WorldComponents, CharactersAreAsBrightAsTheirPlaces) {
    SceneObject* lamp = Make(SceneObject::Create("lights"), "lamp");
    lamp->SetPosition({3, 0, 4});
    lamp->SetLocalScale({6, 1, 1});
    auto& light = lamp->Parent()->Add<Tolvar::LightSystemSetting>();
    light.PointLightDataList = {{lamp, {1, 0.5f, 0, 1}, 2}};
    light.SetLightSystem(true);
    using Tolvar::LightSystemSetting;
    // Light is added to a brightness of 1, as color times strength: 1 + 2 * (1, 0.5, 0) = (3, 2,
    // 1). Where no lamp reaches, 1 remains, which leaves colors as they are.
    EXPECT_EQ(LightSystemSetting::LightAt({3, 0, 4}), glm::vec3(3, 2, 1));
    // The scale of 6 gives a radius of 3. At 3.4 from the lamp there is still some light, at 3.6
    // there is none.
    EXPECT_GT(LightSystemSetting::LightAt({3, 0, 7.4f}).x, 1) << "half its width, and how far a figure reaches";
    EXPECT_EQ(LightSystemSetting::LightAt({3, 0, 7.6f}), glm::vec3(1));
    SceneObject* figure = SceneObject::Create("figure");
    figure->Add<Tolvar::LitParts>();
    // The renderer sits on a child and is made after `LitParts` was added, and it is still found.
    const auto& part = Make(figure, "arm")->Add<Engine::MeshRenderer>();
    for (const auto& [x, color] : {std::pair(3.0f, glm::vec4(3, 2, 1, 1)), {9.0f, glm::vec4(1)}}) {
        figure->SetPosition({x, 0, 4});
        Frames(1);
        EXPECT_EQ(part.Block.Get("_Color", glm::vec4(1)), color);
    }
    // Each shadow has a strength of 0.5 and halves the brightness. Six are given but four count,
    // so 0.5 to the fourth is 1/16. The height of 9 is out of the lamp's reach, so its light does
    // not mix into the result.
    light.PointShadowDataList.assign(6, {lamp, {0, 0, 0, 0.5f}, 1});
    // The lists are taken over by this call, so it has to follow each change to them.
    light.SetLightSystem(true);
    EXPECT_EQ(LightSystemSetting::LightAt({3, 9, 4}), glm::vec3(1 / 16.0f)) << "four of them, whatever the height";
    light.SetEnabled(false);
    EXPECT_EQ(LightSystemSetting::LightAt({3, 0, 4}), glm::vec3(1));
    EXPECT_EQ(Engine::Properties::Global().Get<glm::vec4>("_GDarkColorAndRampThreshold").w, -2);
}

TEST_F(WorldComponents, TextsFlowAroundPictures) {
    SceneObject* text = SceneObject::Create("text");
    text->AddRect().SetSize({400, 300});
    SceneObject* picture = SceneObject::Create("picture", text);
    picture->AddRect().SetSize({200, 100});
    // The picture covers 0 to 200 across and 50 to 150 upwards, which leaves the left half for
    // text beside it.
    picture->SetLocalPosition({100, 100, 0});  // the upper right quarter
    auto& label = text->Add<Engine::Label>();
    label.Style.Size = 40;
    auto& flow = text->Add<TextAroundImage>();
    flow.imageRect = picture;
    flow.SetText("one two three four five six seven eight nine ten eleven twelve");
    // The flow breaks the text itself and writes the breaks into the label, so the lines can be
    // read back from there.
    std::istringstream lines(label.Text());
    std::vector<size_t> lengths;
    for (std::string line; std::getline(lines, line);) {
        lengths.push_back(line.size());
    }
    ASSERT_GE(lengths.size(), 4u) << label.Text();
    // With letters of 40, the first two lines stand beside the picture, which is 100 high, and
    // have half the width. The third may touch its lower edge and is not checked.
    EXPECT_LT(std::max(lengths[0], lengths[1]), 12u) << "beside it: " << label.Text();
    EXPECT_GT(lengths[3], 14u) << "below it: " << label.Text();
}

TEST_F(WorldComponents, BubblesWithoutVisiblePartsRest) {
    SceneObject* bubble = SceneObject::Create("bubble");
    SceneObject* part = SceneObject::Create("part", bubble);
    // The listeners have to be in the list before the marker starts, so the bubble is switched on
    // after they are set.
    bubble->SetActive(false);
    auto& marker = bubble->Add<UISceneObjectPosUpdater>();
    marker.sceneObjectPosUpdaterType = UISceneObjectPosUpdater::ESceneObjectPosUpdaterType::VisitorBubble;
    marker.visitorChildNodeStateListeners = {&part->Add<Tolvar::UIStateListener>()};
    bubble->SetActive(true);
    EXPECT_EQ(marker.GetVisibleChildNodeCount(), 1);
    part->SetActive(false);
    // The listeners report at once, so the number is right without a frame in between.
    EXPECT_EQ(marker.GetVisibleChildNodeCount(), 0);
    part->SetActive(true);
    EXPECT_EQ(marker.GetVisibleChildNodeCount(), 1);
}

TEST_F(WorldComponents, TextsAreTypedLetterByLetter) {
    SceneObject* text = SceneObject::Create("text");
    text->AddRect().SetSize({400, 300});
    auto& label = text->Add<Engine::Label>();
    auto& typing = text->Add<TextAnimation>();
    typing.OnPlay("abc");
    // After 0.2 seconds no letter is seen yet, and after 0.56 seconds there is one.
    Frames(10);
    EXPECT_EQ(label.MaxVisible, 0);
    Frames(18);
    EXPECT_EQ(label.MaxVisible, 1);
    Frames(20);
    // At 0.96 seconds the typing is over. The limit is then lifted far beyond the three letters
    // and not left at 3, which would cut off whatever the label shows next.
    EXPECT_GT(label.MaxVisible, 1000) << "a longer text that follows is seen whole";
}

TEST_F(WorldComponents, ScriptsPlaceThingsOnLandsAndReadTheirTexts) {
    const auto shipped = Engine::Folders::Get().Data;
    const auto folder = std::filesystem::temp_directory_path() / "world-scripts";
    // The folder is global, so the old one is kept and put back at the end. The scripts of this
    // test live in a temporary folder of their own.
    Engine::Folders::Get().Data = folder;
    // Modules without content are enough for `Init`, as the test brings its own script.
    for (const char* module : {"TqReporter", "GMHelper", "LuaDriver"}) {
        Engine::WriteFile(folder / "Lua" / (std::string(module) + ".lua"), "-- nothing");
    }
    // Has to follow the writing of the files, so that the names are collected from the new folder.
    assetpack::RefreshAssetNames();
    Tolvar::RegisterWorld();
    Tolvar::LuaMgr scripts;
    scripts.Init();
    // Cells are written as text, index x + y * scope: in a scope of 2, cell 1,0 from the first
    // list puts a 1 at index 1, and 0,1 from the second puts a 2 at index 2, hence "0120". The way
    // from a cell to a place and back has to end at the same cell. With an offset this holds just
    // if both directions get the same one. `EXPECT_NO_THROW` keeps an error in the script from
    // skipping the cleanup below.
    EXPECT_NO_THROW(Tolvar::LuaMgr::LuaEnv->Run(R"(
        BuildMapMgr.OnInitConfig(25.6, 10)
        local text = BuildMapMgr.OnGetLandCells(2, {["1_0"] = CellPoint(1, 0)}, {["0_1"] = CellPoint(0, 1)}, {}, {})
        assert(text == "0120", text)
        local cells = BuildMapMgr.OnGetLandCellDic(2, text, EBrushType.Visitor)
        assert(cells["1_0"].x == 1 and not cells["0_1"])
        assert(BuildMapMgr.OnGetBuildingCells(2, {["0_0"] = CellPoint(0, 0)}, nil) == "1000")
        local pixel = BuildMapMgr.OnCellPointToMaskPixel(9, 0, 5.12, 5.12, 512, 512)
        assert(pixel.x == 486 and pixel.y == 26)
        pixel = BuildMapMgr.On3DPointToMaskPixel(CellPoint(9, 0), 5.12, 5.12, 512, 512)
        assert(pixel.x == 486 and pixel.y == 26)
        local place = BuildMapMgr.OnCellePointTo3D(CellPoint(3, 4))
        assert(BuildMapMgr.RhomChange3DToPoint(BuildMapMgr.OnRevised3DPos(place)):OnCompare(CellPoint(3, 4)))
        local ownLattice = BuildMapMgr.OnCellePointTo3D(3, 4, Vector2(100, 0))
        assert(BuildMapMgr.On3DToCellPoint(ownLattice, Vector2(100, 0)):OnCompare(CellPoint(3, 4)))
        assert(not BuildMapMgr.On3DToCellPoint(ownLattice):OnCompare(CellPoint(3, 4)))
        local function new(component) return LuaHelper.GetOrCreateComponent(SceneObject.Create("new"), component) end
        local article = new(BuildingFreeArticleComponent)
        article.m_ReferenceCollector = new(ReferenceCollector)
        assert(article.m_ReferenceCollector and not article:GetRootNode())
        BuildMapMgr.Editor().BrushScope = 3
        assert(BuildMapMgr.Editor().BrushScope == 3)
    )",
                                                "lands"));
    // The manager goes before the environment it uses, and the folder is put back before its
    // temporary replacement is deleted.
    scripts.Dispose();
    Tolvar::LuaMgr::DisposeLuaEnv();
    Engine::Folders::Get().Data = shipped;
    std::filesystem::remove_all(folder);
}

TEST_F(WorldComponents, WhoWalksPassesOthersWithoutBumping) {
    using Tolvar::ORCAController;
    using Walker = Tolvar::Visitor::PathAgent::Walker;
    ORCAController avoidance;
    avoidance.NeighborFieldRange = 3;
    avoidance.AgentTimeHorizon = 1;
    struct Begin {
        glm::vec2 Place, Velocity;
    };
    struct {
        const char* Name;
        std::vector<Begin> Walkers;
    } meetings[] = {
        {"towards each other", {{{-3, 0}, {1, 0}}, {{3, 0}, {-1, 0}}}},
        {"crossing", {{{-3, 0}, {1, 0}}, {{0, -3}, {0, 1}}}},
        {"from behind", {{{-3, 0}, {1, 0}}, {{-2, 0}, {0.3f, 0}}}},
        {"one stands", {{{-3, 0}, {1, 0}}, {{0, 0}, {0, 0}}}},
        {"four meet", {{{-3, 0}, {1, 0}}, {{3, 0}, {-1, 0}}, {{0, -3}, {0, 1}}, {{0, 3}, {0, -1}}}},
    };
    for (const auto& meeting : meetings) {
        ORCAController::Walkers walkers;
        for (const Begin& begin : meeting.Walkers) {
            // The key is computed before the new entry is inserted, so walkers are numbered from
            // 0. They begin at the velocity they want to keep.
            walkers[static_cast<int>(walkers.size())] = {begin.Place, begin.Velocity, begin.Velocity, 0.2f};
        }
        // Larger than any distance at the start, which is 6 at most.
        float nearest = 9;
        for (int step = 0; step < 100; ++step) {
            std::vector<glm::vec3> places;
            for (const auto& [number, walker] : walkers) {
                // The third coordinate carries the walker's number, so a point of the tree can be
                // traced back to its walker.
                places.emplace_back(walker.Place, number);
            }
            Tolvar::CharacterKdTree::KdTree tree;
            tree.Build(places);
            // All velocities are worked out from the same moment before anybody moves, so the
            // order of the walkers does not matter. Who is missing from the result has nobody to
            // avoid and walks as wanted.
            const auto velocities = avoidance.SafeVelocities(tree, walkers);
            for (auto& [number, walker] : walkers) {
                walker.Velocity = velocities.contains(number) ? velocities.at(number) : walker.Wanted;
                walker.Place += walker.Velocity * 0.1f;
                // Avoiding may slow a walker down or turn it, but must not make it faster than it
                // wants to be.
                EXPECT_LE(glm::length(walker.Velocity), glm::length(walker.Wanted) + 1e-4f) << "nobody runs";
            }
            for (const auto& [number, walker] : walkers) {
                for (const auto& [other, who] : walkers) {
                    // `number < other` takes each pair once and leaves out a walker's distance to
                    // itself, which is 0.
                    nearest = number < other ? std::min(nearest, glm::distance(walker.Place, who.Place)) : nearest;
                }
            }
        }
        // Two walkers of 0.2 each touch at 0.4; a little less is allowed, because time moves in
        // steps of 0.1.
        EXPECT_GT(nearest, 0.37f) << meeting.Name;
        const Walker& first = walkers[0];
        // A hundred steps of 0.1 at speed 1 would lead 10 units ahead. Standing still would avoid
        // everybody, too, so at least 8 of them are asked for.
        EXPECT_GT(glm::dot(first.Place - meeting.Walkers[0].Place, first.Wanted), 8) << meeting.Name << ": it gets on";
    }

    // A character that looks no time ahead does not avoid others who are still far away.
    avoidance.AgentTimeHorizon = 0;
    for (const glm::vec2 other : {glm::vec2(1, 1), glm::vec2(1, -1), glm::vec2(-1, 0.5f), glm::vec2(1, 0)}) {
        Tolvar::CharacterKdTree::KdTree tree;
        tree.Build({{0, 0, 0}, {other, 1}});
        const ORCAController::Walkers walkers = {{0, {{0, 0}, {1, 0}, {1, 0}, 0.2f}},
                                                 {1, {other, {0, 0}, {0, 0}, 0.2f}}};
        // An empty result means that both keep the velocity they want, even with the other
        // straight ahead at a distance of 1.
        EXPECT_TRUE(avoidance.SafeVelocities(tree, walkers).empty()) << other.x << " " << other.y;
    }

    // Only characters that a config names avoid others.
    SceneObject* guest = SceneObject::Create("7");
    guest->Add<Tolvar::Visitor::PathAgent>();
    // The list may contain an empty entry, which has to be skipped, as the search for "boat" goes
    // through all of them.
    avoidance.Configs = {std::make_shared<Tolvar::ORCAConfig>(), nullptr};
    avoidance.Configs[0]->Map = {"girl", "boy"};
    EXPECT_FALSE(avoidance.TryAddAvoidanceAgent(*guest, "boat"));
    EXPECT_FALSE(ORCAController::RemoveAvoidanceAgent(*guest));
    EXPECT_TRUE(avoidance.TryAddAvoidanceAgent(*guest, "boy"));
    // Removing tells whether there was something to remove, so it succeeds once for each adding.
    EXPECT_TRUE(ORCAController::RemoveAvoidanceAgent(*guest));
    EXPECT_FALSE(ORCAController::RemoveAvoidanceAgent(*guest));
}

TEST_F(WorldComponents, CharactersKnowWhoIsNearAndWhoIsSeen) {
    BuildMapMgr& map = BuildMapMgr::Instance();
    map.OnInitConfig(25.6f, 80);
    SceneObject *rig = SceneObject::Create("rig"), *eye = SceneObject::Create("3DCamera", rig);
    eye->Add<Engine::Camera>();  // sees 10 units of height
    eye->SetAngles({BuildMapMgr::CAMERA_ANGLE, 0, 0});
    eye->SetPosition({0, 48.82f, -48.82f});
    // The map asks this view for the camera, and by it `CheckInArea` knows what is seen.
    map.OnSetBuildCamera(&rig->Add<BuildCameraView>());

    Tolvar::CharacterKdTree places;
    std::vector<Tolvar::Visitor::PathAgent*> agents;
    for (int i = 0; i < 25; ++i) {
        agents.push_back(&SceneObject::Create("agent")->Add<Tolvar::Visitor::PathAgent>());
        agents.back()->Owner().SetPosition({i, 0, 0});
        places.Add(i, *agents.back());
    }
    // This comes before the first update, while the added characters still wait to be taken in. So
    // the loop below waits for 24 points and not for 25.
    places.Remove(24);  // it was never in there
    size_t found = 0;
    int frames = 0, whileSorting = 0;
    for (; found < 24 && frames < 60; ++frames) {
        places.Update1();
        // The tree is not there while it is being sorted, so whoever asks has to cope with null,
        // also between the two updates of one frame.
        found = places.TryGetValidKdTree() ? places.TryGetValidKdTree()->Points().size() : 0;
        places.Update2();
        whileSorting += places.TryGetValidKdTree() ? 0 : 1;
    }
    EXPECT_EQ(frames, 21) << "ten frames without anybody, then ten in which they are collected";
    EXPECT_GE(whileSorting, 2);
    EXPECT_TRUE(places.CheckInArea(1));
    EXPECT_FALSE(places.CheckInArea(20)) << "beyond the edge";
    // Switched off, the check lets everybody pass, even those out of sight.
    places.Enable = false;
    EXPECT_TRUE(places.CheckInArea(20));

    Tolvar::CharacterController::Instance();  // has places of its own
    auto& test = SceneObject::Create("test")->Add<Tolvar::QueryTest>();
    test.QueryRange = 2.5f;
    // The tree of the controller also takes some frames until it is filled, so the question is
    // repeated until there is an answer.
    for (int i = 0; i < 60 && test.Neighbors.empty(); ++i) {
        Frames(1);
        test.Test();
    }
    // The test stands at 0, and the agents stand one unit apart. Within 2.5 are those at 0, 1 and
    // 2.
    EXPECT_EQ(test.Neighbors.size(), 3u);
    // Those found are shrunk to half their size as a mark, which goes away again after a while.
    EXPECT_EQ(agents[2]->Owner().LocalScale().x, 0.5f);
    Frames(110);
    EXPECT_EQ(agents[2]->Owner().LocalScale().x, 1);
}

TEST_F(WorldComponents, TheLandCanBeDrawnWithFewerPixels) {
    using Converter = Tolvar::ResolutionConverter;
    Engine::Device& device = Engine::Device::Get();
    device.ScreenWidth = 1081;
    device.ScreenHeight = 2340;
    SceneObject* object = SceneObject::Create("camera");
    auto& camera = object->Add<Engine::Camera>();
    auto& converter = object->Add<Converter>();
    converter.Apply(Converter::Resolution::Low);
    // Low is 0.4 of the screen: 1081 gives 432.4 and 2340 gives 936. The odd width is chosen to
    // show that sizes are rounded down, as with 540.5 below.
    EXPECT_EQ(converter.GetRenderSize(), glm::ivec2(432, 936));
    converter.SetResolutionSizeByRatio(0.5f);
    EXPECT_EQ(converter.GetRenderSize(), glm::ivec2(540, 1170));
    EXPECT_EQ(camera.PixelSize(), glm::vec2(1081, 2340)) << "places on the screen stay";
}
