/*
 * Moves or taps special pieces on drawn boards and compares the outcome, mostly by the wear of
 * wooden boxes. `After` and `AfterTap` draw, act, settle and read in one go. Tests about timing or
 * target choice instead step the board with `Run` and look into flying pieces, delayed triggers
 * and sweeps directly. The sweep test checks the computed times against the board's own
 * coordinates and settings.
 */
#include "board/rules/EliminateApi.h"
#include "board/rules/FlyTargets.h"
#include "board/rules/MagicTimes.h"
#include "board/rules/PropApi.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

using testing::AnyOf;

/// Special pieces among boxes, which show what has been hit, and how often: # + = and nothing.
struct Props : BoardFixture {
    Props() {
        Legend['#'] = "woodbox3";
        Legend['+'] = "woodbox2";
        Legend['='] = "woodbox1";
        Goals = R"("woodbox1 99")";
    }
    std::string After(const Rows& pRows, GridPosition pFrom, GridPosition pTo) {
        Draw(pRows);
        Swap(pFrom, pTo);
        Settle();
        return Read();
    }
    std::string AfterTap(const Rows& pRows, GridPosition pPlace) {
        Draw(pRows);
        Tap(pPlace);
        Settle();
        return Read();
    }
};

TEST_F(Props, EachHitsItsArea) {
    // The three middle rows and the three middle columns each give one hit, so the 3 by 3 centre
    // gets two. An offset of (1, 1) returns 2, (0, 3) returns 1 and (2, 2) returns 0.
    const auto threeLinesEachWay = [](int row, int column) {
        return (std::abs(row) < 2 ? 1 : 0) + (std::abs(column) < 2 ? 1 : 0);
    };
    const struct {
        std::string Pieces;  ///< the first is moved onto the second, in the middle
        int (*Hits)(int pRow, int pColumn);
        bool IsVertical = false;
    } cases[] = {
        {"-", [](int row, int) { return row == 0 ? 1 : 0; }},
        {"|", [](int, int column) { return column == 0 ? 1 : 0; }},
        {"b", [](int row, int column) { return std::abs(row) < 3 && std::abs(column) < 3 ? 1 : 0; }},
        {"--", [](int row, int column) { return row == 0 || column == 0 ? 1 : 0; }},
        {"|-", [](int row, int column) { return row == 0 || column == 0 ? 1 : 0; }},
        {"b-", threeLinesEachWay},
        {"-b", threeLinesEachWay},
        {"b|", threeLinesEachWay, true},
        {"bb", [](int, int) { return 1; }},
        {"rr", [](int, int) { return 1; }},
    };
    for (const auto& each : cases) {
        constexpr int Size = 7, Middle = Size / 2;
        const GridPosition middle{Middle, Middle};
        const GridPosition from = middle + (each.IsVertical ? GridPosition::Down : GridPosition::Left);
        Rows rows(Size, std::string(Size, '#')), expected = rows;
        for (int row = 0; row < Size; ++row) {
            for (int column = 0; column < Size; ++column) {
                // The number of hits picks the sign: 0 leaves '#', 1 gives '+', 2 gives '='. Text
                // rows run from the top, so row 0 goes to index 6.
                expected[static_cast<size_t>(Size - 1 - row)][static_cast<size_t>(column)] =
                    "#+="[each.Hits(row - Middle, column - Middle)];
            }
        }
        const auto put = [&](Rows& pRows, GridPosition pPlace, char pSign) {
            pRows[static_cast<size_t>(Size - 1 - pPlace.Row)][static_cast<size_t>(pPlace.Column)] = pSign;
        };
        put(rows, middle, each.Pieces.back());
        put(expected, middle, 'o');
        if (each.Pieces.size() == 2) {
            put(rows, from, each.Pieces.front());
            put(expected, from, 'o');
        }
        std::string text;
        for (const std::string& row : expected) {
            text += (text.empty() ? "" : "\n") + row;
        }
        // A pair is set off by moving the first piece onto the second, a single piece by a tap.
        // Either way the hits are centred on the middle grid, which is why `Hits` takes offsets
        // from there.
        EXPECT_EQ(each.Pieces.size() == 2 ? After(rows, from, middle) : AfterTap(rows, middle), text) << each.Pieces;
    }
}

TEST_F(Props, FliesFindWhatIsWorthIt) {
    EXPECT_EQ(AfterTap({"f...1..+"}, {0, 0}), "o...1..=") << "obstacles before pieces";
    EXPECT_EQ(After({"ff......+"}, {0, 0}, {0, 1}), "oo......o") << "no more than it takes, the third goes elsewhere";
    // Row 0 has three boxes and row 2 only one, so the fly carries its row to the bottom. In the
    // next case the right column has two boxes against one on the left, and after that the bomb
    // goes for the four boxes that lie together.
    EXPECT_EQ(After({"f-.....", "......+", ".......", "+..+..+"}, {3, 0}, {3, 1}), "oo.....\n......+\n.......\n=..=..=")
        << "a row, where most is hit";
    EXPECT_EQ(After({"f|.....", "......+", ".......", "+.....+"}, {3, 0}, {3, 1}),
              "oo.....\n......=\n.......\n+.....=");
    EXPECT_EQ(After({"bf.....", ".......", "+....++", ".....++"}, {3, 0}, {3, 1}),
              "oo.....\n.......\n+....==\n.....==");
}

TEST_F(Props, FliesTurnAwayFromWhatAnotherOneWillFinish) {
    Draw({"f.f......+.1"});
    Entity& box = *Grid({0, 9}).CellIn<Mid>();
    // Counts the flies in the given stage whose target is still this very box. The target is
    // looked up anew for each fly, so one that has turned elsewhere drops out.
    const auto heading = [&](int pStage) {
        int flies = 0;
        for (const Entity& fly : Env->Context.Each<FlyFlyingData>()) {
            const auto& flight = fly.Get<FlyFlyingData>();
            flies += flight.Stage == pStage && Env->Context.Find(flight.Target) == &box;
        }
        return flies;
    };
    // Gives up after 200 ticks, so a fly that never arrives fails the check instead of hanging the
    // test. A failed ASSERT_EQ leaves only this lambda; the test body goes on.
    const auto runUntil = [&](int pStage, int pFlies) {
        for (int tick = 0; tick < 200 && heading(pStage) < pFlies; ++tick) {
            Run(1);
        }
        ASSERT_EQ(heading(pStage), pFlies);
    };
    Tap({0, 0});
    Run(1);
    Tap({0, 2});
    runUntil(2, 2);
    // The box takes two hits, enough for both flies. This extra one leaves a single hit to give,
    // so once one fly reaches stage 3, none in stage 2 may still be heading here.
    Env->EliminateApi->EliminateGrid(
        Grid({0, 9}), {.Reason = EliminateReason::Row, .EliIndex = Env->EliminateApi->NextEliminateIndex()});
    runUntil(3, 1);  // it lands
    EXPECT_EQ(heading(2), 0);
}

TEST_F(Props, FliesCanLookForFootclothToLay) {
    Legend['F'] = "normal2 footcloth";
    Goals = R"("footcloth 99")";
    Draw({"FFFFF11", "FFFFF11", "FF1FF11"});
    Run(1);
    Entity& fly = Env->Context.CreateEntity();
    fly.Add<FlyCfgData>({&Env->Settings->Skill(SkillName::FlyBomb).SkillSeqLst.back()});
    // Taken relative to the drawn board's corner, because `PlaceOf` maps drawn places to board
    // positions. Column 4 is the last one with footcloth, next to the bare columns 5 and 6.
    const auto column = [&] {
        return FlyTargets(*Env).FindTarget_FlyAreaStrategy1(fly)->Get<GridPos>().Value.Column - PlaceOf({0, 0}).Column;
    };
    EXPECT_EQ(column(), 4) << "on footcloth, which it spreads to the most";
    fly.Add<FootclothTempTag>({99});
    EXPECT_GT(column(), 4) << "or beside it, when it brings its own";
}

TEST_F(Props, OneHitMayClearTheRest) {
    const auto clears = [&](const Rows& pRows, int pRange) {
        Draw(pRows);
        Run(1);
        const FlyTargets targets(*Env);
        return targets.CheckOnlyObstaclesClearableInOneRangeHit(
            targets.FillTargets(true), {.AreaSelector = SkillAreaSelector::Rectangle, .AreaRange = pRange});
    };
    // The boxes here are 2 columns apart, which a range of 2 still covers. In the next two rows
    // they are 3 apart, so 2 is too little and 3 is enough.
    EXPECT_TRUE(clears({"=1=.1"}, 2));
    EXPECT_FALSE(clears({"=1.=1"}, 2)) << "too far apart";
    EXPECT_TRUE(clears({"=1.=1"}, 3));
    EXPECT_FALSE(clears({"11.22"}, 3)) << "nothing to clear";
}

TEST_F(Props, AFlyThatComesTooLateHoldsNothing) {
    Draw({"1.2"});
    Entity& fly = Env->Context.CreateEntity();
    const SkillSequence& skill = Env->Settings->Skill(SkillName::Fly).SkillSeqLst.back();
    fly.Add<FlyCfgData>({&skill});
    fly.Add<LogicEffect>();
    fly.Add<Position>();
    Entity& target = *Grid({0, 0}).CellIn<Mid>();
    // The order makes the fly late: the target is locked and the hit is scheduled while the piece
    // exists, then the piece goes before the next tick. The trigger must still release the grid's
    // lock and retire the fly, though it has nothing left to hit.
    Env->PropApi->LockGridBeAttackByFly(target);
    Env->PropApi->CreateDelaySkillTrigger(0, fly, 0, target, skill);
    // The grid lets go of the cell before the entity is destroyed, so it does not refer to one
    // that is gone.
    Grid({0, 0}).Replace<Mid>();
    target.Destroy();
    Run(2);
    EXPECT_FALSE(Grid({0, 0}).Has<LockingGrid>());
    EXPECT_FALSE(fly.IsEnabled());
}

TEST_F(Props, ASkillOnItsWayCanBeCalledOff) {
    Draw({"#.#"});
    const SkillSequence& skill = Env->Settings->Skill(SkillName::Row).SkillSeqLst.front();
    // The column also serves as the elimination index, which lets the loop below tell the two
    // triggers apart: index 0 is switched off, index 2 stays and turns its box from '#' to '+'.
    for (const int column : {0, 2}) {
        Env->PropApi->CreateDelaySkillTrigger(5, {}, column, Grid({0, column}), skill);
    }
    for (Entity& entity : Env->Context.Each<DelaySkillTrigger>()) {
        auto& trigger = entity.Get<DelaySkillTrigger>();
        trigger.Enable = trigger.EliIndex != 0;
    }
    Run(1);
    EXPECT_EQ(Env->Context.Count<DelaySkillTrigger>(), 1u);
    Settle();
    EXPECT_EQ(Read(), "#.+");
}

TEST_F(Props, HitsTellWhereTheyComeFrom) {
    Draw({"-1"});
    const auto textOf = [&](EntityRef pSource) {
        return Env->EliminateApi->ToString({.EliType = EliType::Prop, .SrcEntity = pSource, .EliIndex = 7});
    };
    EXPECT_EQ(textOf({}), "EliType : Prop --- 7 --- 有效\nSrcEntity is null\n");
    EXPECT_EQ(textOf(*Grid({0, 0}).CellIn<Mid>()), "EliType : Prop --- 7 --- 有效\nSrcEntity is cell, Row--None\n");
    // A grid as the source gets no line of its own, unlike a missing source or a cell.
    EXPECT_EQ(textOf(Grid({0, 0})), "EliType : Prop --- 7 --- 有效\n");
}

TEST_F(Props, RainbowsTakeOneColour) {
    // The 1 lies on the board twice, the others once. In the next case the 1 is again the most
    // frequent, but the rainbow is moved onto a 2, and that decides.
    EXPECT_EQ(AfterTap({"r.1.2.1.3"}, {0, 0}), "o.o.2.o.3") << "the most frequent";
    EXPECT_EQ(After({"r2.1.2.1.1"}, {0, 0}, {0, 1}), "oo.1.o.1.1") << "that of the piece it is moved onto";
    // The 1s in columns 3 and 7 become bombs, and the 2 in column 5 goes with them because it is
    // two grids from either.
    EXPECT_EQ(After({"rb.1.2.1"}, {0, 0}, {0, 1}), "oo.o.o.o") << "all become bombs";
    // The first nine signs leave out the box at the end and the whole lower row, so this does not
    // pin down how often the boxes are hit.
    EXPECT_EQ(After({"-r..1..1.#", "+...+..+.."}, {1, 0}, {1, 1}).substr(0, 9), "oo..o..o.") << "lines";
    // Two 1s and the fly itself make three flies, exactly what the woodbox3 at the end takes.
    EXPECT_EQ(After({"fr.1.1.....#"}, {0, 0}, {0, 1}), "oo.o.o.....o") << "three flies";
}

TEST_F(Props, SuperRainbowsDoItTwice) {
    const auto after = [&](const char* pRow, auto pMove) {
        Draw({pRow});
        for (const GridPosition place : {GridPosition{0, 0}, GridPosition{0, 1}}) {
            // Some rows have a gap in column 1, where there is no grid to mark. A grid that does
            // exist must have a piece on it, since its cell is used unchecked.
            if (Entity* grid = Env->LogicApi->GetGrid(PlaceOf(place))) {
                grid->CellIn<Mid>()->Replace<IsSuperProp>({true});
            }
        }
        pMove();
        Settle();
        return Read();
    };
    const auto tap = [&] { Tap({0, 0}); };
    const auto swap = [&] { Swap({0, 0}, {0, 1}); };
    EXPECT_EQ(after("r.1.1.2.2.3", tap), "o.o.o.o.o.3") << "two colours";
    EXPECT_EQ(after("rr.#", swap), "oo.=");
    // The 1 in column 5 becomes a bomb that reaches the box in column 7. Marked pieces hit it
    // twice, from '#' to '='; the unmarked pair below hits it once, to '+'.
    EXPECT_EQ(after("rb...1.#", swap), "oo...o.=") << "each bomb";
    EXPECT_EQ(After({"rb...1.#"}, {0, 0}, {0, 1}), "oo...o.+") << "a plain one";
}

TEST_F(Props, BoostersNeedAPlaceThatTakesThem) {
    Legend['c'] = "chain1";
    const Rows rows = {"#.1.o", "2.#.#", "#.1.1"};
    // Draws the board afresh for each use, so the cases do not affect one another. An empty result
    // from `Trigger_PropEffect` counts as a refusal.
    const auto use = [&](SkillName pBooster, GridPosition pPlace) {
        Draw(rows);
        const bool isUsed = Env->PropApi->Trigger_PropEffect(pBooster, PlaceOf(pPlace)).has_value();
        Settle();
        return isUsed ? Read() : "refused";
    };
    EXPECT_EQ(use(SkillName::Hammer, {0, 0}), "#.1.o\n2.#.#\n+.1.1");
    EXPECT_EQ(use(SkillName::Hammer, {2, 4}), "refused") << "nothing there";
    EXPECT_EQ(use(SkillName::Hammer, {9, 9}), "refused") << "off the board";
    EXPECT_EQ(use(SkillName::MagicRow, {0, 4}), "#.1.o\n2.#.#\n+.o.o");
    EXPECT_EQ(use(SkillName::MagicCol, {0, 0}), "+.1.o\no.#.#\n+.1.1");
    EXPECT_EQ(use(SkillName::RandomPropBox, {0, 0}), "refused") << "not a piece";
    // Which special piece comes out is left to chance, so any of the five signs will do. The dots
    // of the pattern match any sign, including the gaps.
    EXPECT_THAT(use(SkillName::RandomPropBox, {1, 0}), testing::MatchesRegex("#.1.o\n[-|fbr].#.#\n#.1.1"));
    for (const char* prop : {"-", "|", "f", "b", "r"}) {
        Draw({prop});
        ASSERT_TRUE(Env->PropApi->Trigger_PropEffect(SkillName::RandomPropBox, PlaceOf({0, 0})));
        Settle();
        EXPECT_THAT(Read(), testing::AllOf(testing::MatchesRegex("[-|fbr]"), testing::Ne(prop))) << "another kind";
    }
}

TEST_F(Props, SweepsHitEachGridAsTheyPassIt) {
    using namespace MagicTimes;
    EXPECT_FLOAT_EQ(CalculateMoveTime(-10, 5, 0), 2);
    // The arguments are distance, speed and acceleration: 5t + 5t² = 10 gives t = 1. In the next
    // case 5t - t²/2 = 10 has two solutions, about 2.764 and 7.236, and the earlier one counts.
    // With speed 1 and acceleration -1 the way ends at 0.5, and the result is then plain distance
    // by speed, 10 / 1.
    EXPECT_FLOAT_EQ(CalculateMoveTime(10, 5, 10), 1);
    EXPECT_NEAR(CalculateMoveTime(10, 5, -1), 2.764f, 0.001f) << "when it comes by for the first time";
    EXPECT_FLOAT_EQ(CalculateMoveTime(10, 1, -1), 10) << "it would never get there";
    EXPECT_EQ(CalculateMoveTime(0, 5, 10), 0);

    Draw({"#.1.2.1.#", "#.2.1.2.#"});
    for (const SkillName booster : {SkillName::MagicRow, SkillName::MagicCol}) {
        const bool isRow = booster == SkillName::MagicRow;
        const GridPosition first = PlaceOf(isRow ? GridPosition{0, 0} : GridPosition{1, 2});
        const Sweep sweep = SweepOf(*Env, booster, first);
        const HMath::HVector3 place = Env->LogicApi->TransformGPos2HVec3(first);
        // A row sweep moves towards larger x and a column sweep towards smaller y, hence the sign.
        // Start plus speed times `Reach` must end at the coordinate of the first grid.
        const float reached = sweep.Begin + (isRow ? 1 : -1) * sweep.Velocity * sweep.Reach;
        EXPECT_NEAR(reached, (isRow ? place.x : place.y).RawFloat(), 0.001f);
        const auto delay = Env->PropApi->Trigger_PropEffect(booster, first);
        // The delay is in milliseconds and the sweep in seconds. The tolerance of 0.51 leaves room
        // for rounding to a whole millisecond.
        EXPECT_NEAR(delay->RawFloat(), (sweep.DelayShowTime + sweep.Reach) * 1000, 0.51f);
        Settle();
    }

    // The offsets are changed on a copy, so the shipped settings stay as they are for other
    // boards.
    auto later = std::make_shared<BoardSettings>(*ShippedSettings());
    later->Sweep.MagicRowBeginTriggerGPosOffset = 2;
    later->Sweep.MagicColBeginTriggerGPosOffset = -1;
    for (const auto& [booster, grids] : {std::pair(SkillName::MagicRow, 2), std::pair(SkillName::MagicCol, 1)}) {
        Env->Settings = ShippedSettings();
        const Sweep usual = SweepOf(*Env, booster, PlaceOf({0, 0}));
        Env->Settings = later;
        // Beginning 2 or 1 grids later must lengthen `Reach` by the time the sweep needs for that
        // many grid sizes. The column's offset is negative because it sweeps downwards.
        EXPECT_NEAR(SweepOf(*Env, booster, PlaceOf({0, 0})).Reach - usual.Reach,
                    static_cast<float>(grids) * Env->RuntimeEliLogicCfg->EliSize.RawFloat() / usual.Velocity, 0.001f);
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate
