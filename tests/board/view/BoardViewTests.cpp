/*
 * Plays small boards written as JSON and checks what a player would see and hear of them. A
 * fixture opens a board, makes the rules or the view act, lets a number of frames pass and then
 * looks at pooled scene objects, sprites, skeleton clips or sounds. Several tests keep a view or
 * an entity from before the action and ask later where it lies. Frame counts are chosen around the
 * durations given to the view, so a change of timing can fail a test although the final picture is
 * right. A few tests need no board and check arithmetic or a single behaviour directly.
 */
#include "board/model/components/Records.h"
#include "board/pipeline/InputSystem.h"
#include "board/pipeline/LevelResConfigUtil.h"
#include "board/pipeline/LevelResData.pb.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/InputApi.h"
#include "board/view/PropEffects.h"
#include "board/view/ThrowBev.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/NamedEnum.h"
#include "engine/input/Input.h"
#include "engine/render/Sprite.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"
#include "tests/LogLines.h"
#include "tests/board/view/ShownBoard.h"

#include <gmock/gmock.h>
#include <glm/geometric.hpp>

namespace Tolvar::Eliminate {
namespace {

class BoardViewTest : public testing::Test, public ShownBoard {
protected:
    // Rows are written from the top down but counted from the bottom, and a position is row before
    // column. So the box in the third string lies at {1, 1}, and the other fifteen places hold
    // normal pieces.
    static constexpr const char* Plain =
        R"({"moves": 9, "colors": 4, "goals": ["normal1 9"], "legend": {"1": "normal1", "2": "normal2", "#": "woodbox3"},
            "board": ["1212", "2121", "1#12", "2121"]})";

    // Compares the view with the place the rules give for a grid position, not with where the
    // piece started. Small results mean that picture and rules agree.
    float DistanceTo(GridPosition pPosition, const IEliminateView* pView) {
        return glm::distance(Env->LogicApi->TransformGPos2HVec3(pPosition).ConvertViewVector3(), pView->GetPos());
    }
    /// The places of what is on the screen from a pool.
    std::vector<glm::vec3> Shown(std::string_view pPool) {
        std::vector<glm::vec3> places;
        for (const Engine::SceneObject* view : View->GetPool().Root()->Children()) {
            // Views that went back to a pool may still hang below its root, so being a child isn't
            // enough and Active has to be asked as well.
            if (view->Active() && view->Name == pPool) {
                places.push_back(view->Position());
            }
        }
        return places;
    }
};

TEST_F(BoardViewTest, EveryLevelCanBeSeen) {
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() != ".json") {
            continue;
        }
        SCOPED_TRACE(file.path().stem().string());
        Open(ShippedLevel(file.path().stem().string()));
        // A few frames have to pass without trouble before the picture is taken and the views are
        // looked at.
        Play(3, false);
        Picture(file.path().stem().string());
        for (Entity& cell : Env->Context.Each<Cell, ResourceInfo>()) {
            const IEliminateView* view = cell.Get<LogicView>().CellView;
            // This one asserts because the next line goes through the pointer, while a view
            // without an object may be reported and the loop goes on.
            ASSERT_TRUE(view) << cell.Get<CellCfg>().Id;
            EXPECT_TRUE(view->Go()) << cell.Get<CellCfg>().Id;
        }
        Close();
        // The next level is opened in the same process, so a renderer that outlives Close would
        // show up here under the name of the level that left it.
        EXPECT_TRUE(Engine::Renderer::All().empty());
    }
}

// Two kinds of lists decide how many views a pool holds: a common one for the whole game and a
// special one for a level. The same pool goes through levels 1, 2 and 3 and then a release, so
// each expectation depends on the calls before it.
TEST_F(BoardViewTest, PoolsHoldWhatTheLevelNeeds) {
    using Counts = std::vector<std::pair<int, int>>;
    std::map<std::string, std::string> files;
    const auto add = [&](auto pList, const std::string& pName, const Counts& pViews) {
        for (const auto& [pool, count] : pViews) {
            auto& entry = *pList.add_viewdata();
            entry.set_key(pool);
            entry.set_value(count);
        }
        // The lists are kept in memory under the addresses the loader asks for. Since at() throws
        // for an address that isn't in the map, a changed naming scheme can't pass as an empty
        // list.
        files["Assets/GameData/LevelMaps/ResConfig/" + pName] =
            ZelFramework::Utility::RuntimeUtil::SerializePB(pList, true);
    };
    using namespace EliPoolEnum;
    add(Files::LevelCommonResData(), "CommonResConfig.bytes",
        {{Normal1View, 1}, {Normal1View + 100, 3}, {Normal1View + 200, 5}, {Normal1View + 300, 7}});
    add(Files::LevelSpecialResData(), "SpecialResConfig_001.bytes", {{RowView, 6}, {Normal1View, 8}});
    add(Files::LevelSpecialResData(), "SpecialResConfig_002.bytes", {{ColView, 2}});
    const LevelDataLoader loader(
        {.Load = [&](const std::string& pAddress) { return std::optional(files.at(pAddress)); },
         .GetLevelEditorId = [](int pLevel) { return pLevel; }},
        *ShippedConfigs());
    const LevelResConfigUtil lists(loader);
    EliminatePool& pool = View->GetPool();
    const auto counts = [&](int pLevel) {
        // The common counts are taken by half, the special ones in full. Of 3, 5 and 7 remain 2, 2
        // and 4, as 1.5, 2.5 and 3.5 go to the even neighbour, while a common count of 1 still
        // leaves one view.
        pool.Prewarm(lists, pLevel, ELevelMode::Normal, 0.5f);
        // Prewarming may still be going on when Prewarm returns, so the sizes are read after this
        // wait.
        pool.WaitForPoolPrewarmCompletion();
        return pool.GetViewPoolsInfo();
    };
    using Sizes = std::map<int, size_t>;
    // Level 2 has no special count for 10100, which falls from 8 to 1. Pool 10900 stays known with
    // nothing in it, because the map keeps pools that an earlier level used.
    const Sizes second{{10100, 1}, {10200, 2}, {10300, 2}, {10400, 4}, {10900, 0}, {10901, 2}};
    EXPECT_EQ(counts(1), (Sizes{{10100, 8}, {10200, 2}, {10300, 2}, {10400, 4}, {10900, 6}}));
    EXPECT_EQ(counts(2), second);
    EXPECT_EQ(counts(3), second) << "a level without a list changes nothing";
    pool.ReleaseLevelPools();
    // After the release the common counts stand in full, 1, 3, 5 and 7, and both pools that came
    // from special lists are empty.
    EXPECT_EQ(pool.GetViewPoolsInfo(), (Sizes{{10100, 1}, {10200, 3}, {10300, 5}, {10400, 7}, {10900, 0}, {10901, 0}}));
}

TEST_F(BoardViewTest, CoversSideBySideFormOneSurface) {
    Open(R"({"moves": 9, "colors": 4, "goals": ["newcloud1 2"], "legend": {"c": "newcloud1", "C": "newcloud2"},
             "board": ["****", "cC**", "CC*c"]})");
    // Writes down the visible joints of a cover as text: the part's name without "skin", then the
    // last letter of its sprite's name. A part "skinL" whose sprite ends in r gives "Lr ". The
    // plain skin and its shadow are left out since they belong to a cover that stands alone, too.
    const auto joints = [&](GridPosition pPlace) {
        std::string text;
        for (const Engine::SceneObject* part :
             GridAt(pPlace).CellIn<Top>()->Get<LogicView>().CellView->Go()->Children()) {
            const auto* picture = part->Get<Engine::SpriteRenderer>();
            // The names are tested first, so the renderer isn't touched for children that are no
            // skin parts.
            if (part->Name.starts_with("skin") && part->Name != "skin1" && part->Name != "skinShadow" &&
                picture->Enabled()) {
                text += part->Name.substr(4) + picture->Sprite->Name().back() + " ";
            }
        }
        return text;
    };
    using P = GridPosition;
    Play(1, false);
    // The four covers at the lower left form a square. Three have two layers and the one at {1, 0}
    // has one, so the sprite in the middle ends in 1.
    EXPECT_EQ(joints(P(0, 0)), "Center1 ") << "as thin as the thinnest of four";
    EXPECT_EQ(joints(P(0, 1)), "Lr LUu ");
    EXPECT_EQ(joints(P(1, 1)), "Lr Dd ");
    EXPECT_EQ(joints(P(0, 3)), "");
    // This takes away the thin cover with its single layer. The square is broken and loses its
    // middle, {1, 1} loses its joint to the left, and its joint downwards stays.
    Env->EliminateApi->EliminateGrid(GridAt(P(1, 0)), {.Reason = EliminateReason::Row});
    Play(2);
    EXPECT_EQ(joints(P(0, 0)), "");
    EXPECT_EQ(joints(P(1, 1)), "Dd ");
}

TEST_F(BoardViewTest, AGroupHasOneBorder) {
    const auto parts = [] {
        return std::ranges::count_if(Engine::Renderer::All(), [](const Engine::Renderer* pRenderer) {
            // An object without a parent has no border to belong to, and the parent is tested
            // before its name is read.
            const Engine::SceneObject* parent = pRenderer->Owner().Parent();
            return parent && parent->Name == "outline";
        });
    };
    Open(R"_({"moves": 9, "colors": 4, "goals": ["puffer1 4"], "legend": {"p": "puffer1(1)", "q": "puffer1(2)"},
              "board": ["****", "qppq", "*pp*"]})_");
    Play(1, false);
    // The four p form a square with 4 + 4 parts around it and 1 in the middle. The two q share a
    // group number but don't touch, so they have 4 parts apiece, which makes 17.
    EXPECT_EQ(parts(), 4 + 4 + 1 + 2 * 4) << "it is tied in its middle, too";
}

// The views are told to swap without the rules, so the grid positions stay as they are. That is
// why the views are remembered up front and compared with fixed places.
TEST_F(BoardViewTest, SwappedPiecesChangePlacesAndRefusedOnesComeBack) {
    Open(Plain);
    const GridPosition left{0, 0};
    const GridPosition right{0, 1};
    IEliminateView* first = ViewAt(left);
    IEliminateView* second = ViewAt(right);

    View->CellSwap(GridAt(left), GridAt(right), 0.3f, ViewCmdType::CellSwapPingPong);
    Play(9, false);
    // Nine frames into the swap the piece has to be well away from home. Without this check a
    // piece that never moved would pass the next one.
    EXPECT_GT(DistanceTo(left, first), 1);
    Play(12, false);
    EXPECT_LT(DistanceTo(left, first), 0.01f);

    View->CellSwap(GridAt(left), GridAt(right), 0.2f, ViewCmdType::CellSwap);
    Play(14, false);
    EXPECT_LT(DistanceTo(right, first), 0.01f);
    EXPECT_LT(DistanceTo(left, second), 0.01f);
    // A swap may change the size of the pieces on their way, so a piece that stays larger than its
    // partner afterwards fails here.
    EXPECT_EQ(first->Go()->LocalScale(), second->Go()->LocalScale());
}

// Goes the whole way from a touch on the screen through the input system and the rules back to the
// views. The piece at {1, 3} moves one column to the left, which makes row 1 read 1113, a match of
// three.
TEST_F(BoardViewTest, AFingerSwapsAndTheBoardPlaysOn) {
    Open(
        R"({"moves": 9, "colors": 4, "goals": ["normal1 9"], "legend": {"1": "normal1", "2": "normal2", "3": "normal3"},
            "board": ["2323", "3232", "1131", "2312"]})");
    Play(30);
    InputSystem input(*Env);
    // The finger is given in screen pixels, so a grid place goes through the world and the camera
    // first.
    const auto pixel = [&](GridPosition pPosition) {
        return glm::vec2(Camera->WorldToScreen(Env->LogicApi->TransformGPos2HVec3(pPosition).ConvertViewVector3()));
    };
    Engine::InputFeed::Press(pixel({1, 3}));
    // Has to be looked up before the swap, since ViewAt goes by place and would give the other
    // piece afterwards.
    const IEliminateView* moved = ViewAt({1, 3});
    for (int frame = 0; frame < 12; ++frame) {
        // The finger rests on the piece for three frames before it moves on, so press and move
        // reach the input system in different frames.
        if (frame == 3) {
            Engine::InputFeed::Move(pixel({1, 2}));
        }
        Play(1);
        input.OnEngineUpdate(View->ReadTouch());
    }
    Engine::InputFeed::Release();
    EXPECT_LT(DistanceTo({1, 2}, moved), 1);

    Play(240);
    EXPECT_TRUE(Env->FallDownApi->State.IsBoardStable);
    // Once the board is at rest, cells that fell or were newly made must lie where the rules have
    // them, not just those that were swapped.
    for (Entity& cell : Env->Context.Each<Cell>()) {
        EXPECT_LT(DistanceTo(cell.Get<GridPos>().Value, cell.Get<LogicView>().CellView), 0.01f);
    }
}

// Swapping {1, 1} downwards makes row 0 read 1113. The 2 goes up to {1, 1}, the three 1 below
// vanish, and it falls back to where it came from. In a long frame the way up and the fall come
// together, and the swap mustn't have the last word on its place.
TEST_F(BoardViewTest, APieceThatFallsInTheFrameOfItsSwapIsSeenWhereItLies) {
    Open(R"({"moves": 9, "colors": 4, "goals": ["normal1 9"],
             "legend": {"1": "normal1", "2": "normal2", "3": "normal3", "4": "normal4"},
             "board": ["3434", "4143", "1213"]})");
    Play(30);
    const IEliminateView* falls = ViewAt({0, 1});
    Env->InputApi->ProcessOperation({1, 1}, GridPosition::Down);
    PlayInLongFrames(1, 60);
    EXPECT_EQ(ViewAt({0, 1}), falls);
    EXPECT_LT(DistanceTo({0, 1}, falls), 0.01f);
}

// The camera stands 10 in front of the plane at z 0. A point at z -5 is half as far away and looks
// 10 / 5 = 2 times as large. Its offset from the camera, (2, 4), doubles to (4, 8), and with the
// camera's own x of 1 this gives (5, 8, 0).
TEST(CameraViewController, WhatRisesComesNearer) {
    const glm::vec3 camera(1, 0, -10);
    EXPECT_EQ(CameraViewController::Scale2PerspectiveScale({3, 4, 0}, camera), 1);
    EXPECT_EQ(CameraViewController::Scale2PerspectiveScale({3, 4, -5}, camera), 2);
    EXPECT_EQ(CameraViewController::WorldPos2PerspectivePos({3, 4, -5}, camera), glm::vec3(5, 8, 0));
}

TEST_F(BoardViewTest, WhatIsThrownFliesAndTheThrowerStays) {
    Open(
        R"({"moves": 9, "colors": 4, "goals": ["popcorn1 3"], "legend": {"m": "popcornmachine3", "1": "normal1"},
            "board": ["111", "1m1", "111"]})");
    const GridPosition machine{1, 1};
    // The pieces of the board are live views as well, so the test compares with this number
    // instead of counting from zero.
    const size_t live = View->GetPool().CountLive();
    View->Tell(CellAt(machine), {.Cmd = ViewCmdType::ThrowingCell,
                                 .Duration = 0.3f,
                                 .Delay = 0.1f,
                                 .TargetPos = Env->LogicApi->TransformGPos2HVec3({2, 2}).ConvertViewVector3()});
    // The thrown view is taken from the pool within the call, before the delay of 0.1 has run.
    EXPECT_EQ(View->GetPool().CountLive(), live + 1);
    Play(15, false);
    // The command goes to the machine's own view, which has to stay in its place while something
    // else flies.
    EXPECT_LT(DistanceTo(machine, ViewAt(machine)), 0.01f);
    Play(15, false);
    EXPECT_EQ(View->GetPool().CountLive(), live);
}

// The flight takes 0.25 and the last wait 0.5, in frames of 0.25. The first frame ends the flight
// and already counts for the wait, the second brings it to exactly 0.5, which isn't enough, and
// the third exceeds it.
TEST(ThrowBev, EndsWhenItsLastWaitIsExceeded) {
    const ThrowBevConfig look;
    ThrowBev flight;
    std::string told;
    flight.OnFlyArrivedEvent = [&] { told += "arrived "; };
    // Whoever hears of the end may want to throw again, so the flight must no longer be busy when
    // it tells. The text holds the answer from inside the event.
    flight.OnFlyEndEvent = [&] { told += flight.IsBusy() ? "busy" : "end"; };
    flight.Throw(look, {}, {}, 0.25f, 0, 0.5f);
    for (const char* expected : {"arrived ", "arrived ", "arrived end"}) {  // the first frame counts for both
        flight.OnEngineUpdate(0.25f);
        EXPECT_EQ(told, expected);
    }
}

TEST_F(BoardViewTest, RocketsGoWhereTheRulesSteerThem) {
    Open(Plain);
    // The wooden box is passed as the rocket. The calls that create, steer and end the trail are
    // given the same entity, which is what they have in common.
    Entity& rocket = CellAt({1, 1});
    const HMath::HVector3 target = Env->LogicApi->TransformGPos2HVec3({2, 2});
    View->EliminateBigRocket(CellAt({0, 0}), {&rocket}, Env->LogicApi->TransformGPos2HVec3({0, 0}));
    View->RocketPosSync(rocket, target);
    Play(120, false);
    // Compares without tolerance: there is a single trail, and it has ended up exactly on the
    // target, not just near it.
    EXPECT_EQ(Shown("RocketCellTrailEffectView"), std::vector{target.ConvertViewVector3()});
    View->RocketHitAndDestroy(rocket, target);
    // No frame is played after the hit, so the trail has to go and the explosion has to appear
    // within the call itself.
    EXPECT_TRUE(Shown("RocketCellTrailEffectView").empty());
    EXPECT_EQ(Shown("RocketCellBoomEffectView"), std::vector{target.ConvertViewVector3()});
}

TEST_F(BoardViewTest, AHammerStrikesWhenThePieceBreaks) {
    Open(Plain);
    View->MagicTrigger_Hammer({0, 0});
    Play(30, false);
    // The hammer is seen long before it strikes. The hit belongs between frame 30 and frame 38,
    // and a different length of the swing shows up in one of these two checks.
    EXPECT_EQ(Shown("HammerEffectView").size(), 1u);
    EXPECT_TRUE(Shown("HammerHitEffectView").empty());
    Play(8, false);
    EXPECT_EQ(Shown("HammerHitEffectView").size(), 1u);
    Play(90, false);
    EXPECT_TRUE(Shown("HammerEffectView").empty() && Shown("HammerHitEffectView").empty());
}

TEST_F(BoardViewTest, ABoxShowsEachLayerAndWhatBreaksOff) {
    Open(Plain);
    Entity& box = CellAt({1, 1});
    const auto picture = [&] {
        return ViewAt({1, 1})->Go()->Find("skin1")->Get<Engine::SpriteRenderer>()->Sprite->Name();
    };
    EXPECT_EQ(picture(), "sprite_elicell_woodbox3");
    // The view is told of the loss directly and the rules keep their own count. The sprite changes
    // to the layers that are left, while the effect is named after the layer that broke, 3.
    View->OnHpChanged(box, 2, -1);
    EXPECT_EQ(picture(), "sprite_elicell_woodbox2");
    EXPECT_EQ(Shown("Woodbox3DestroyEffectView").size(), 1u);
    Play(120, false);
    EXPECT_TRUE(Shown("Woodbox3DestroyEffectView").empty());
}

TEST_F(BoardViewTest, ChargesAreAimedAndArrive) {
    Open(Plain);
    const size_t live = View->GetPool().CountLive();
    View->ChargeLockArea({{.CombinePoint = {3, 1}, .MatchedPoints = {{3, 0}, {3, 1}, {3, 2}}}});
    // Three places side by side have an outline of 3 above, 3 below and 1 at either end, so 8
    // lines are drawn and none between neighbours.
    EXPECT_EQ(Shown("ChargeAreaLineEffectView").size(), 8u);
    EXPECT_EQ(Shown("ChargeAimEffectView").size(), 1u);
    View->ChargeItemFly({3, 1}, 0.3f);
    EXPECT_EQ(Shown("Normal8View").size(), 1u);
    Play(25, false);
    EXPECT_TRUE(Shown("Normal8View").empty());
    EXPECT_EQ(Shown("ChargeHitEffectView").size(), 1u);
    Play(180, false);
    // Lines, aim, flying item and hit must all have gone back to the pool, also those that aren't
    // asked for by name above.
    EXPECT_EQ(View->GetPool().CountLive(), live);
}

// Remembers which sounds are on. The sound's id is returned as the id of the playing, so StopSound
// can find it again. A sound that is started twice is held once, and a single stop removes it.
struct Ears : AudioApi {
    std::set<int> Playing;
    int PlaySound(int pId) override {
        Playing.insert(pId);
        return pId;
    }
    void StopSound(int pPlayId) override { Playing.erase(pPlayId); }
};

TEST_F(BoardViewTest, ObstaclesAreHeardWhenTheyAreHitAndBroken) {
    Ears audio;
    Env->EnableAudio(&audio);
    Open(R"({"moves": 9, "colors": 4, "goals": ["normal1 9"], "legend": {"x": "coco2"},
            "board": ["*****", "**x**", "*****"]})");
    for (const int sound : {2048, 2047}) {
        EXPECT_FALSE(audio.Playing.contains(sound));
        // The sound's number is used as the index of the elimination too, which gives the two hits
        // different indices. The first hit must be heard as 2048 and the second, which breaks the
        // obstacle, as 2047.
        Env->EliminateApi->EliminateGrid(GridAt({1, 2}), {.Reason = EliminateReason::Row, .EliIndex = sound});
        Play(30);
        EXPECT_TRUE(audio.Playing.contains(sound));
    }
    // The ears are a local variable and are gone before the fixture is torn down, so the
    // environment has to let go of them here.
    Env->EnableAudio(nullptr);
}

// Opens boards with some settings of the looks replaced, for tests that depend on a setting's
// value. The numbers are picked so that the change can be told from the outside, and these boards
// aren't drawn.
class ChangedLooks : public testing::Test, public ShownBoard {
protected:
    ChangedLooks() : ShownBoard(false, Changes) { DrawsFrames = false; }

    // Takes a fresh index for each hit, so that two hits in a row don't count as one elimination.
    void Hit(GridPosition pPlace) {
        Env->EliminateApi->EliminateGrid(
            GridAt(pPlace), {.Reason = EliminateReason::Row, .EliIndex = Env->EliminateApi->NextEliminateIndex()});
    }
    /// What is seen below the root of the pools, by the names of views and nodes in them.
    bool IsSeen(std::string_view pView, std::string_view pNode = "") {
        return std::ranges::any_of(View->GetPool().Root()->Children(), [&](const Engine::SceneObject* pObject) {
            const Engine::SceneObject* node = pNode.empty() ? pObject : pObject->Find(pNode);
            return pObject->Name == pView && node && node->Active();
        });
    }

    // This is static because the base class receives it in the constructor, before members of the
    // object itself exist. Pairs such as [0.5, 0.5] have equal ends, so there is no spread and the
    // tests know the exact value.
    static inline const nlohmann::json Changes = nlohmann::json::parse(R"({
        "BoardView.json": {"RainbowTarget": {"IsEnableRainbowLinkTargetShakeRandom": false}},
        "kinds/Nest.json": {"Bird_HitAnimDelay": [0.5, 0.5]},
        "kinds/Bird.json": {"Hit": {"Duration": 0.4,
            "PosY": {"Amount": [0.2, 0.2], "Course": [[0, 0], [0.5, 1], [1, 0]]},
            "ScaleX": {"Amount": [2, 2], "Course": [[0, 0.5], [0.5, 1], [1, 0.5]]}}},
        "kinds/Sandwich.json": {"ThrowCellAddTime": 3},
        "kinds/Mermaid.json": {"DelayPlayDestroyEffectTime": 0.2}})");
};

TEST_F(ChangedLooks, BirdsInANestHopAndStretchInTheirSeats) {
    Open(R"~({"moves": 9, "colors": 4, "goals": ["bird 9"], "legend": {"n": "nest4(1,1)"},
            "board": ["****", "*nn*", "*nn*", "****"]})~");
    Play(10);
    const Engine::SceneObject& nest = *Env->Context.EntityOf<BigCell>()->Get<LogicView>().CellView->Go();
    const Engine::SceneObject& seat = *nest.Find("root/birdRoot/birdRoot0");
    // These are copies, whereas the seat is a reference and shows the current state later on.
    const glm::vec3 place = seat.LocalPosition(), size = seat.LocalScale();
    Hit({1, 1});
    // The hop waits for 0.5, so the seat is still at rest after these frames. It lasts 0.4 and is
    // highest halfway, at 0.7, where the width has gone from 2 * 0.5 = 1 to 2 * 1 = 2 times its
    // size.
    Play(28);
    EXPECT_EQ(seat.LocalPosition(), place);
    Play(14);
    EXPECT_GT(seat.LocalPosition().y, place.y + 0.1f);
    EXPECT_GT(seat.LocalScale().x, size.x * 1.5f);
    Play(30);
    EXPECT_EQ(seat.LocalPosition(), place);
    EXPECT_EQ(seat.LocalScale(), size);
}

TEST_F(ChangedLooks, HalvesOfASandwichFlyLonger) {
    Open(R"({"moves": 9, "colors": 4, "goals": ["sandwich1 9"], "legend": {"s": "sandwich2"},
            "board": ["****", "*s**", "****", "****"]})");
    Play(10);
    Hit({2, 1});
    // The settings add 3 to the time of the throw, so both halves must still be seen here and must
    // be gone 240 frames later.
    Play(180);
    EXPECT_TRUE(IsSeen("SandwichView", "l/skin") && IsSeen("SandwichView", "r/skin"));
    Play(240);
    EXPECT_FALSE(IsSeen("SandwichView", "l/skin") || IsSeen("SandwichView", "r/skin"));
}

TEST_F(ChangedLooks, AMermaidIsHeardWhenWhatWokeHerIsSeen) {
    Ears audio;
    Env->EnableAudio(&audio);
    Open(R"~({"moves": 9, "colors": 4, "goals": ["mermaid 1"], "legend": {"m": "ice1 mermaid(1,1)"},
            "board": ["****", "*mm*", "****"]})~");
    // The view gets the command directly, without the rules. The changed delay of 0.2 lies between
    // the two looks below, and effect and sound have to be absent together and then present
    // together.
    Env->Context.EntityOf<BigCell>()->Get<LogicView>().CellView->ProcessViewCmd(
        {.Cmd = ViewCmdType::CollectGoal, .Duration = 0.5f});
    for (const bool isAwake : {false, true}) {
        Play(10, false);
        EXPECT_EQ(IsSeen("MermaidHDestroyEffectView"), isAwake);
        EXPECT_EQ(audio.Playing.contains(Sound::MermaidCollect), isAwake);
    }
    Env->EnableAudio(nullptr);
}

TEST_F(ChangedLooks, PiecesThatARainbowLiftsTurnToTheSameSide) {
    Open(R"({"moves": 9, "colors": 4, "goals": ["normal1 9"], "board": ["********"]})");
    const auto angleOf = [&](int pColumn) { return ViewAt({0, pColumn})->Go()->Find("skin1")->LocalAngles().z; };
    for (int column = 0; column < 8; ++column) {
        View->Tell(CellAt({0, column}), {.Cmd = ViewCmdType::BeSelectedByRainbow});
    }
    Play(3, false);
    // Shows that the pieces have turned at all, as eight angles of zero would be equal, too. If
    // the side were left to chance between two, eight pieces would share this one about once in
    // 256 runs.
    EXPECT_GT(angleOf(0), 0);
    for (int column = 1; column < 8; ++column) {
        EXPECT_EQ(angleOf(column), angleOf(0));
    }
}

// The hit on the bed at {2, 2} has two consequences to be heard: the bed breaks, and grass spreads
// from the piece beside it at {2, 0}.
TEST_F(BoardViewTest, GrassThatGrowsOutOfAFlowerBedIsHeard) {
    Ears audio;
    Env->EnableAudio(&audio);
    Open(R"({"moves": 9, "colors": 4, "goals": ["purplegrass1 9"],
            "legend": {"x": "parterre1", "g": "normal1 purplegrass1"}, "board": ["****", "gxx*", "*xx*", "****"]})");
    Env->EliminateApi->EliminateGrid(GridAt({2, 2}), {.Reason = EliminateReason::Row, .EliIndex = 999});
    Play(60);
    EXPECT_TRUE(audio.Playing.contains(Sound::ParterreDestroy_01));
    EXPECT_TRUE(audio.Playing.contains(Sound::ParterreGrass2_01));
    Env->EnableAudio(nullptr);
}

TEST_F(BoardViewTest, WhatFliesIsHeardUntilItIsGone) {
    Ears audio;
    Env->EnableAudio(&audio);
    Open(Plain);
    auto& fly = View->GetPool().Spawn<FlyEffectView>(EliPoolEnum::FlyEffectView);
    fly.ProcessViewCmd({ViewCmdType::FlyFlying});
    EXPECT_TRUE(audio.Playing.contains(2009));
    // The sound has to end with the view that made it. If it didn't, it would go on after the view
    // is back in its pool.
    fly.DespawnSelf();
    EXPECT_FALSE(audio.Playing.contains(2009));
    Env->EnableAudio(nullptr);
}

TEST_F(BoardViewTest, StrengthTestersShowTheirPrize) {
    Open(R"~({"moves": 9, "colors": 4, "goals": ["punchstrengthtester1 1"],
        "legend": {"x": "punchstrengthtester4(0,1)"}, "board": ["xxx**", "xxx**", "*****"]})~");
    Play(30);
    Entity& tester = *Env->Context.EntityOf<BigCell>();
    // Asks for the view and the node anew with each call, so it doesn't hold on to an object that
    // a hit might replace.
    const auto prize = [&] { return tester.Get<LogicView>().CellView->Go()->Find("root/target1/scene"); };
    for (int hit = 1; hit <= 2; ++hit) {  // the cover, then a target
        EXPECT_FALSE(prize()->Active());
        // The index is 999 for the first hit and 1000 for the second, so they count as two.
        Env->EliminateApi->EliminateGrid(GridAt(tester.Get<GridPos>().Value),
                                         {.Reason = EliminateReason::Row, .EliIndex = 998 + hit});
        Play(30);
    }
    EXPECT_TRUE(prize()->Active());
}

// Moves the piece at {3, 2} one column to the right into the center and checks which outline
// appears and where. Arms are the other places of the match, seen from the center, and Middle is
// the center of the box around them.
TEST_F(BoardViewTest, HintsOutlineWhatTheMoveMakes) {
    Open(R"({"moves": 9, "colors": 4, "goals": ["normal1 9"],
            "board": ["*******", "*******", "*******", "*******", "*******", "*******", "*******"]})");
    Env->AllowHintAnim = true;
    using P = GridPosition;
    const P center{3, 3};
    struct Case {
        HintType Type;
        std::vector<P> Arms;
        const char* Effect;
        glm::vec2 Middle;  // column and row of the outline
    };
    const Case cases[] = {
        {HintType::Synthetise_Fly, {P::Up, P::Right, P::UpRight}, "HintEffectFlyView", {3.5, 3.5}},
        {HintType::Synthetise_Fly, {P::Down, P::Left, P::DownLeft}, "HintEffectFlyView", {2.5, 2.5}},
        {HintType::Synthetise_Bomb, {P::Up, P::Up * 2, P::Right, P::Right * 2}, "HintEffectBomb2View", {4, 4}},
        {HintType::Synthetise_Bomb, {P::Down, P::Down * 2, P::Right, P::Right * 2}, "HintEffectBomb2View", {4, 2}},
        {HintType::Synthetise_Bomb, {P::Down, P::Down * 2, P::Left, P::Left * 2}, "HintEffectBomb2View", {2, 2}},
        {HintType::Synthetise_Bomb, {P::Up, P::Down, P::Right, P::Right * 2}, "HintEffectBomb1View", {4, 3}},
        {HintType::Synthetise_Rainbow, {P::Left, P::Left * 2, P::Right, P::Right * 2}, "HintEffectRainbowView", {3, 3}},
        {HintType::Synthetise_Rainbow, {P::Up, P::Up * 2, P::Down, P::Down * 2}, "HintEffectRainbowView", {3, 3}},
        {HintType::Trigger_Line2, {}, "HintEffectCombineView", {2.5, 3}},
        {HintType::Synthetise_Normal, {P::Up, P::Down}, nullptr, {}},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(Engine::NameOf(one.Type));
        HintData hint{.CurPos = center + P::Left, .Dir = P::Right, .HintType = one.Type};
        for (P arm : one.Arms) {
            hint.Points.push_back(center + arm);
        }
        Entity& cell = CellAt(hint.CurPos);
        View->HintAnim(cell, hint, true);
        if (one.Effect) {
            const auto places = Shown(one.Effect);
            ASSERT_EQ(places.size(), 1u);
            const float size = Env->RuntimeEliLogicCfg->EliSize.RawFloat();
            // Turns a place in the world back into column and row. Column 0 lies half a cell left
            // of the world's origin, so a place of 2.5 cells is column 3.
            EXPECT_LT(glm::distance(glm::vec2(places[0]) / size + 0.5f, one.Middle), 0.01f)
                << places[0].x / size + 0.5f << " " << places[0].y / size + 0.5f;
        } else {
            EXPECT_TRUE(Shown("HintEffectRowColView").empty());
        }
        // Several cases share an effect, so the outline must be gone before the next case expects
        // exactly one.
        View->HintCancel(cell);
        EXPECT_TRUE(!one.Effect || Shown(one.Effect).empty());
    }
}

TEST_F(BoardViewTest, CloudsAreSeenWhereTheyGrowAgain) {
    Open(R"~({"moves": 9, "colors": 4, "goals": ["cloud1 9"],
             "legend": {"c": "normal1 cloud1(1,1)", "C": "normal2 cloud1(2,1)"}, "board": ["cCcc"]})~");
    // The clouds are set up by hand after the board is open, and this has to come before the first
    // frame that moves them.
    Env->LogicApi->InitCloudCtrls();
    Play(1);
    const auto sizeOf = [&](int pColumn, const char* pSkin) {
        const Entity& cloud = *GridAt({0, pColumn}).CellIn<Top>();
        return cloud.Get<LogicView>().CellView->Go()->Find(pSkin)->LocalScale().x;
    };
    // The cloud in column 1 uses another skin node than its neighbours, so the sizes are compared
    // across nodes.
    EXPECT_EQ(sizeOf(1, "skin2"), sizeOf(0, "skin1")) << "the middle is as large as the others";
    // Refers to the entity and not to its place, as the same cloud is expected at the other end of
    // the row afterwards.
    Entity& last = *GridAt({0, 3}).CellIn<Top>();
    Env->EliminateApi->EliminateGrid(GridAt({0, 0}), {.Reason = EliminateReason::Row});
    Play(60);
    // Asks for the move directly instead of waiting until the rules want one.
    Env->Context.Get<CloudsCtrl>().IsNeedMove = true;
    Play(240);
    EXPECT_EQ(last.Get<GridPos>().Value, (GridPosition{0, 0}));
    EXPECT_LT(DistanceTo({0, 0}, last.Get<LogicView>().CellView), 0.01f);

    ZelFramework::HLog::Setup({});
    const Engine::LogLines errors(Engine::LogLevel::Error);
    // The cloud already lies at {0, 0}, so growing there has no distance to cover. This must give
    // exactly one error line, and the collector has to exist before the command is sent.
    View->Tell(last, {.Cmd = ViewCmdType::CloudGrow,
                      .TargetPos = Env->LogicApi->TransformGPos2HVec3({0, 0}).ConvertViewVector3()});
    EXPECT_THAT(errors, testing::ElementsAre(testing::StartsWith("CloudGrow error, fromPos == toPos")));
    ZelFramework::HLog::Dispose();
}

TEST_F(BoardViewTest, StampsAreSeenInTheirAlbum) {
    Open(R"~({"moves": 9, "colors": 4, "goals": ["stampalbum 1"],
             "legend": {"s": "stamp1", "a": "normal1 stampalbum(1,1)"}, "board": ["s*aa"]})~");
    Entity& stamp = CellAt({0, 0});
    Env->EliminateApi->EliminateGrid(GridAt({0, 0}), {.Reason = EliminateReason::Row});
    Play(240);
    // Either place of the album will do, so the smaller of the two distances counts.
    EXPECT_LT(std::min(DistanceTo({0, 2}, stamp.Get<LogicView>().CellView),
                       DistanceTo({0, 3}, stamp.Get<LogicView>().CellView)),
              0.01f);
}

TEST_F(BoardViewTest, AThrownRewardHasATailAndLandsWithASparkle) {
    Open(Plain);
    const HMath::HVector3 start = Env->LogicApi->TransformGPos2HVec3({3, 3});
    View->GenRewardPropPunchStrengthTesterDeathFly({0, 0}, CellType::Row, start, 0.2f, 0.4f, true);
    // Counts active views whose tail is active, too. The tail hangs on the view from the start and
    // is switched on later, so finding it isn't enough.
    const auto tails = [&] {
        int count = 0;
        for (const Engine::SceneObject* view : View->GetPool().Root()->Children()) {
            const Engine::SceneObject* tail = view->Find("template_effecteli_ltemdelivery_tail_blue");
            count += view->Active() && tail && tail->Active();
        }
        return count;
    };
    // The durations 0.2 and 0.4 follow each other: no tail in the first part, one in the second,
    // and after both the reward is replaced by its sparkle.
    Play(6, false);
    EXPECT_EQ(tails(), 0);
    Play(12, false);
    EXPECT_EQ(tails(), 1);
    Play(24, false);
    EXPECT_EQ(Shown("SparkleEffectView").size(), 1u);
    EXPECT_TRUE(Shown("GenRewardPropEffectView").empty());
}

TEST_F(BoardViewTest, WhatIsNewBeginsWithAClipOfItsOwn) {
    const auto plays = [](const Engine::SceneObject* pView, const char* pClip) {
        auto& skeleton = *pView->Find("skeletal1")->Get<Engine::Skeleton>();
        // Compares the clip that is running with the one of that name in the same skeleton's set.
        return skeleton.Clips->Find(pClip) == skeleton.Current().Clip;
    };
    Open(R"({"moves": 9, "colors": 4, "goals": ["sandwich1 3"], "legend": {"s": "sandwich1", "S": "sandwich2"},
             "board": ["***", "*s*", "*S*"]})");
    const auto sandwich = [&](int pRow) { return ViewAt({pRow, 1})->Go(); };
    // No frame is played between Open and these checks, so the very first clip is still running.
    // The small sandwich comes in with a clip of its own and changes to idle later, while the big
    // one idles at once.
    EXPECT_TRUE(plays(sandwich(1), "small_down"));
    EXPECT_TRUE(plays(sandwich(0), "big_idle"));
    View->Tell(CellAt({0, 1}), {.Cmd = ViewCmdType::OnHpChanged, .CurHp = 1});
    EXPECT_TRUE(plays(sandwich(0), "small_idle"));
    Play(120, false);
    EXPECT_TRUE(plays(sandwich(1), "small_idle"));

    for (const CellType prop : {CellType::Rainbow, CellType::Fly}) {
        View->GenRewardProp({2, 2}, prop, glm::vec3(0), false);
        // The newest view is the last child of the root. Of the two props, just the fly has a clip
        // for being made.
        EXPECT_EQ(plays(View->GetPool().Root()->Children().back(), "generate"), prop == CellType::Fly);
    }
}

TEST_F(BoardViewTest, ARocketLeavesTheScreenOnBothSides) {
    Open(Plain);
    const glm::vec3 middle = Camera->ViewportToWorld({0.5f, 0.5f, 0});
    // Half the height of the screen in world units. The rocket starts half of that above the
    // middle, so the upper edge is 0.5 away and the lower one 1.5.
    const float half = Camera->ViewportToWorld({0.5f, 1, 0}).y - middle.y;
    FireRocket(View->GetPool(), false, {middle.x, middle.y + half / 2, 0});
    const auto hits = [&](int pFrames) {
        Play(pFrames, false);
        std::vector<float> places;
        for (const glm::vec3& place : Shown("RocketEdgeHitEffectView")) {
            // Rounds a hit to 1 for the upper edge and -1 for the lower one, whatever the size of
            // the screen.
            places.push_back(std::round((place.y - middle.y) / half));
        }
        return places;
    };
    EXPECT_THAT(hits(12), testing::ElementsAre(1)) << "the nearer one first";
    EXPECT_THAT(hits(12), testing::UnorderedElementsAre(1, -1));
}

TEST_F(BoardViewTest, OnlyWhatFliesToAGoalIsCountedThere) {
    Open(Plain);
    const HMath::HVector3 place = Env->LogicApi->TransformGPos2HVec3({0, 0});
    // The same piece flies twice. The first flight goes to a place on the board and must leave the
    // goals untouched, the second names a goal and lowers its number by one on arrival.
    View->Collect(place, Env->LogicApi->TransformGPos2HVec3({3, 3}), 0.2f, 0, 0, CellAt({0, 1}));
    Play(120, false);
    EXPECT_TRUE(Game.Goals.empty());
    View->CollectToGoal(1'010'101, place, 0, 0, CellAt({0, 1}));
    Play(120, false);
    EXPECT_EQ(Game.Goals[1'010'101], -1);
}

TEST_F(BoardViewTest, WhatComesLateFindsTheNextLevelUntouched) {
    Open(Plain);
    // Starts three things that take time and closes the level before a frame has passed. Nothing
    // of them may arrive in the level that is opened next.
    View->Tell(CellAt({0, 0}), {ViewCmdType::RowTrigger});
    View->CollectToGoal(1'010'101, Env->LogicApi->TransformGPos2HVec3({0, 0}), 0, 0, CellAt({0, 0}));
    FireRocket(View->GetPool(), true, {1, 1, 0});
    Close();
    Open(Plain);
    Play(120, false);
    EXPECT_TRUE(Shown("RocketEdgeHitEffectView").empty());
    // Sixteen places less the box. A piece still flying from the closed level would make it more.
    EXPECT_EQ(Shown("Normal1View").size() + Shown("Normal2View").size(), 15u);
}

TEST(LightSimulatorTest, WhatRisesGrowsAndItsShadowMovesAway) {
    LightSimulatorConfig cfg{.LightDir = {0, 1, 0},
                             .ScaleSkin_Height_Ratio = 0.5f,
                             .IsEnableScaleShadow = true,
                             .ScaleShadow_Height_Ratio = 1,
                             .DisShadow_Height_Ratio = 2,
                             .IsEnableShadowAlpha = true,
                             .MinShadowAlpha_Height = 2,
                             .MinShadowAlpha = 0.1f,
                             .MaxShadowAlpha = 0.5f};
    // At height 4 the skin grows by 4 * 0.5 = 2 and the shadow moves 4 * 2 = 8 against the light.
    // The alpha has its minimum from height 2 on, so it stays at 0.1, and below the ground it
    // stays at the maximum of 0.5.
    const LightSimulator high = LightSimulator::Calculate(cfg, 4);
    EXPECT_FLOAT_EQ(high.SkinScale, LightSimulator::CellSkinScale + 2);
    EXPECT_FLOAT_EQ(high.ShadowScale, 4 - LightSimulator::CellSkinScale);
    EXPECT_EQ(high.ShadowOffset, glm::vec3(0, -8, 0));
    EXPECT_FLOAT_EQ(high.ShadowAlpha, 0.1f);
    EXPECT_FLOAT_EQ(LightSimulator::Calculate(cfg, -1).ShadowAlpha, 0.5f);
}

}  // namespace
}  // namespace Tolvar::Eliminate
