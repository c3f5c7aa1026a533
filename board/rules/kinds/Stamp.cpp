/*
 * Sends hit stamps flying to free places in albums and finishes an album once all its stamps have
 * landed. HitStamp reserves a place through FlyToAlbum and queues a Collect hit on it, which
 * arrives at HitStampAlbum carrying the stamp entity. The two sides share StampAlbumCtrl:
 * RemainEmptyList shrinks at launch, while StampList grows on landing. SetUpStampAlbum has to fill
 * the group before any stamp can fly.
 */
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"
#include "config/tables/Board.h"
#include "framework/logging/HLog.h"

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {
namespace {

// Album points at the group's own component, so a change made through it reaches the album itself.
struct Slot {
    StampAlbumCtrl* Album;
    GridPosition Place;
};

/// Those that are still free in the albums to be filled first.
std::vector<Slot> FreeSlots(const Hit& pHit, bool& pHasAlbums) {
    // A lower Priority number is filled first. With free albums of priority 2, 1 and 1, the second
    // drops the slots of the first and the third adds its own. Slots of one album stay next to
    // each other, which ChooseSlot relies on.
    std::vector<Slot> slots;
    pHasAlbums = false;
    for (Entity& entity : pHit.Env.Context.Each<StampAlbumCtrl>()) {
        StampAlbumCtrl& album = entity.Get<StampAlbumCtrl>();
        pHasAlbums = true;
        // A full album must not clear the list, since it has no slots to offer in exchange.
        if (!album.RemainEmptyList.empty() && !slots.empty() && album.Priority < slots[0].Album->Priority) {
            slots.clear();
        }
        if (slots.empty() || album.Priority == slots[0].Album->Priority) {
            for (const GridPosition place : album.RemainEmptyList) {
                slots.push_back({&album, place});
            }
        }
    }
    return slots;
}

// Needs at least one slot: every branch picks from the list without checking. Distance is counted
// in rows plus columns.
Slot ChooseSlot(const Hit& pHit, const std::vector<Slot>& pSlots) {
    auto& rand = pHit.Env.EliminateRand.Rand;
    const auto distance = [here = pHit.Place()](const Slot& pSlot) {
        const GridPosition way = pSlot.Place - here;
        return std::abs(way.Row) + std::abs(way.Column);
    };
    switch (pHit.Cfg.Cells.StampCfg.SelectStampAlbumType) {
        case ESelectStampAlbumType::MaxDistance: return *std::ranges::max_element(pSlots, {}, distance);
        case ESelectStampAlbumType::RandomMaxDistance: {
            int total = 0;
            for (const Slot& slot : pSlots) {
                total += distance(slot);
            }
            // The chance grows with distance. For distances 1 and 3 the draw is 1 to 4: 1 picks
            // the first slot, while 2 to 4 become 1 to 3 and pick the second.
            int drawn = rand.GetInt(1, total + 1);
            for (const Slot& slot : pSlots) {
                if (distance(slot) >= drawn) {
                    return slot;
                }
                drawn -= distance(slot);
            }
            // A draw between 1 and the total always ends inside the loop; this is left for a total
            // of 0.
            return pSlots.back();
        }
        default: {
            // The album is drawn first and its place second, so albums weigh the same however full
            // they are. With 1 and 4 free places, the lone place has a chance of 1/2 and each of
            // the others 1/8.
            std::vector<StampAlbumCtrl*> albums;
            for (const Slot& slot : pSlots) {
                // Comparing with the last entry is enough, because the slots come grouped by
                // album.
                if (albums.empty() || albums.back() != slot.Album) {
                    albums.push_back(slot.Album);
                }
            }
            StampAlbumCtrl* album = albums[static_cast<size_t>(rand.GetInt(0, static_cast<int>(albums.size())))];
            const auto& places = album->RemainEmptyList;
            return {album, places[static_cast<size_t>(rand.GetInt(0, static_cast<int>(places.size())))]};
        }
    }
}

struct StampFlight {
    int Time = 0;  ///< milliseconds
    HVector3 CtrlPoint;
};

/// The flight of a stamp, in a bow over what lies between.
StampFlight CalculateFlyToTime(const Hit& pHit, GridPosition pTarget) {
    const StampConfig& cfg = pHit.Cfg.Cells.StampCfg;
    const HVector3 begin = pHit.Logic.TransformGPos2HVec3(pHit.Place());
    const HVector3 end = pHit.Logic.TransformGPos2HVec3(pTarget);
    const HInt ratio = HInt(cfg.FlyCtrlRatio) / 1000;
    // Points from the target back to the start, so adding it to the start leads away from the
    // target.
    const HVector3 way = begin - end;
    // No distance to cover, so the time is 0 and even FlyTimeMin is not applied.
    if (pHit.Place() == pTarget) {
        return {0, begin};
    }
    // In the same column the stamp first swings back: from y 4 to y 0 with a ratio of 0.5, the
    // control point is at 4 + 4 * 0.5 = 6.
    HVector3 ctrl = begin + way * ratio;
    if (pHit.Place().Column != pTarget.Column) {
        const HInt height = HMath::HMathUtil::Max(HMath::HMathUtil::Abs(way.x), HMath::HMathUtil::Abs(way.y)) * ratio;
        // Sideways the point lies the ratio's share along the way: from x 0 to x 4 at 0.25 it is 4
        // - 4 * 0.75 = 1. Vertically it moves away from the target, by a share of the longer side.
        ctrl = {end.x + way.x * (1 - ratio), begin.y + (way.y >= 0 ? height : -height), begin.z};
    }
    // The vertical way through the control point: from 4 up to 6 and down to 0 makes 2 + 6 = 8.
    const HInt climb = HMath::HMathUtil::Abs(ctrl.y - begin.y) + HMath::HMathUtil::Abs(ctrl.y - end.y);
    HInt distance;
    switch (cfg.CalculateFlyTimeType) {
        case ECalculateFlyTimeType::UseCurveDistance:
            distance = BezierCurveUtil::CalculateBezier2Distance(begin, ctrl, end, 8);
            break;
        case ECalculateFlyTimeType::UseDirectDistance: distance = way.magnitude(); break;
        case ECalculateFlyTimeType::UseHeightDistance: distance = climb; break;
        case ECalculateFlyTimeType::UseXYDistance: distance = climb + HMath::HMathUtil::Abs(way.x); break;
    }
    // Velocity is in thousandths per second and time in milliseconds: a distance of 6 at 12000
    // gives 6000 / 12 = 500.
    const int time = (1000 * distance / (HInt(cfg.FlyVelocity) / 1000)).RawInt();
    // The minimum is applied last, so it wins if the two limits ever cross.
    return {std::max(std::min(time, cfg.FlyTimeMax), cfg.FlyTimeMin), ctrl};
}

/// False when there is no place for it.
bool FlyToAlbum(const Hit& pHit) {
    bool hasAlbums = false;
    const std::vector<Slot> slots = FreeSlots(pHit, hasAlbums);
    if (slots.empty()) {
        if (hasAlbums) {  // some levels have spare ones
            HLog::Warning("邮票飞行到邮票集错误! 缺少有空位的邮票集");
        } else {
            HLog::Error("邮票飞行到邮票集错误! 缺少邮票集");
        }
        return false;
    }
    const Slot slot = ChooseSlot(pHit, slots);
    // Reserved at launch rather than on landing, so that a stamp hit in the meantime cannot choose
    // the same place.
    std::erase(slot.Album->RemainEmptyList, slot.Place);
    const StampFlight flight = CalculateFlyToTime(pHit, slot.Place);
    pHit.Tell({.Cmd = ViewCmdType::FlyTo,
               .Duration = static_cast<float>(flight.Time) / 1000,
               .TargetPos = pHit.Logic.TransformGPos2HVec3(slot.Place).ConvertViewVector3(),
               .Vec3Arg = flight.CtrlPoint.ConvertViewVector3()});

    EliData landing = pHit.NewHit(EliminateReason::Collect, EliType::StampCollect);
    // HitStampAlbum stores this reference to find the stamp again when the album is finished.
    landing.SrcEntity = pHit.Cell;
    pHit.Env.EliminateApi->DelayEliminateGrid(*pHit.Logic.GetGrid(slot.Place), landing,
                                              pHit.Ticks(pHit.Cfg.Cells.StampCfg.StampCollectTime + flight.Time) + 1);
    return true;
}

// A stamp that cannot fly leaves like an ordinary cell. One that flies gets no DestroyCell here,
// because its entity is still needed until HitStampAlbum disposes of it.
bool HitStamp(Hit& pHit) {
    if (!pHit.Accept() || !pHit.Damage()) {
        return false;
    }
    if (!pHit.Cell.Has<LogicView>() || !FlyToAlbum(pHit)) {
        return pHit.Leave(pHit.DestroyTicks());
    }
    // It goes with its album.
    pHit.Logic.OnCellHpZero(pHit.Cell);
    pHit.Logic.OnCellDestroy(pHit.Cell, false);
    pHit.AddToFootclothFilter();
    return true;
}

bool HitStampAlbum(Hit& pHit) {
    pHit.Count(false);
    StampAlbumCtrl& album = pHit.GroupOf<StampAlbumCtrl>();
    album.StampList.push_back(pHit.Data.SrcEntity);
    // An empty RemainEmptyList only says that every place is claimed. With four places and two
    // stamps still in the air, 2 differs from 4 and the album waits.
    if (!album.RemainEmptyList.empty() || album.IsDestroy || album.StampList.size() != album.Children.size()) {
        return false;
    }
    const StampAlbumConfig& cfg = pHit.Cfg.Cells.StampAlbumCfg;
    const int destroyTicks =
        pHit.Ticks(cfg.StampAlbumDelayDestroyTime + cfg.DestroyAnimTime + cfg.AfterDestroyAnimTime);
    const int lockTicks = pHit.Ticks(cfg.StampAlbumCollectCompleteLockGridTime);
    // Keeps a later hit from finishing the same album twice.
    album.IsDestroy = true;
    glm::vec3 middle(0);
    for (const GridPosition place : album.Children) {
        // Each place adds its share, so the sum ends as the mean of all positions, where stamps
        // and parts are told to gather.
        middle +=
            pHit.Logic.TransformGPos2HVec3(place).ConvertViewVector3() / static_cast<float>(album.Children.size());
    }
    for (const EntityRef ref : album.StampList) {
        // A stamp whose entity no longer exists is skipped.
        if (Entity* stamp = pHit.Env.Context.Find(ref)) {
            stamp->Replace<DestroyCell>({.TargetFrame = destroyTicks});
            pHit.Env.ViewApi->Tell(*stamp, {.Cmd = ViewCmdType::CellDestroy_StampAlbum, .TargetPos = middle});
        }
    }
    // Done once for the album, outside the loop over its parts, so the goal does not move once per
    // place.
    pHit.Logic.OnCellHpZero(pHit.Cell);
    pHit.Env.ViewApi->RefreshGoal(pHit.Cell.Get<CellCfg>().Cfg->GoalId, -1);
    for (const GridPosition place : album.Children) {
        Entity& grid = *pHit.Logic.GetGrid(place);
        // Fetched before the grid's Top is reset, since the grid no longer leads to the part
        // afterwards.
        Entity& part = *grid.CellIn<Top>();
        grid.Replace<Top>();
        part.Replace<DestroyCell>({.TargetFrame = destroyTicks});
        pHit.Logic.OnCellDestroy(part, false);
        pHit.Logic.LockGrid(grid, GridLockReason::StampAlbumCollectComplete, lockTicks);
        // The flag is true for the first place only, so one part alone carries it.
        pHit.Env.ViewApi->Tell(
            part,
            {.Cmd = ViewCmdType::CellDestroy_StampAlbum, .TargetPos = middle, .BoolArg = place == album.Children[0]});
    }
    pHit.Vibrate();
    return true;
}

/// They want a stamp for each of their places.
void AskForStamps(EcsEnv& pEnv, const LevelData& pLevel) {
    for (const BoardData& board : pLevel.BoardDatas) {
        for (const auto& [place, grid] : board.GridDatas) {
            if (grid.IsValid && !grid.IsHideGrid && KindOf(grid.Top) == CellType::StampAlbum) {
                int& stamps = pEnv.Context.Get<GoalMgr>().Data[LogicApi::StampGoal];
                // Adds one per visible album place, but leaves a goal of Forever as it is.
                stamps += stamps != LogicApi::Forever;
            }
        }
    }
}

// The first cell to join sets the priority for the whole album. JoinGroup has just appended this
// cell's place, so the last child is the one that starts out free.
void SetUpStampAlbum(EcsEnv& pEnv, Entity& pCell) {
    const auto [index, priority] = ParamsOf(pCell);
    StampAlbumCtrl& album = JoinGroup<StampAlbumCtrl>(pEnv, pCell, index);
    if (album.Children.size() == 1) {
        album.Priority = priority;
    }
    album.RemainEmptyList.push_back(album.Children.back());
}

// With a score of 10, a SumHp of 4, 3 stamps, 6 free places and a goal count of 5, the result is
// 40 + 10 * (5 - 3) * 2 = 80. Without a shortage of stamps it stays 40.
int CountLayersOfStamps(EcsEnv& pEnv, const GoalLeft& pGoal) {
    const int score = LayerScores(pEnv).StampScore;
    int stamps = 0;
    int empty = 0;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) { stamps += LogicApi::MidType(pGrid) == CellType::Stamp; });
    for (const Entity& album : pEnv.Context.Each<StampAlbumCtrl>()) {
        empty += static_cast<int>(album.Get<StampAlbumCtrl>().RemainEmptyList.size());
    }
    return SumHp<Mid>(pEnv, CellType::Stamp) * score + (stamps < empty ? score * (pGoal.Count - stamps) * 2 : 0);
}

}  // namespace

constinit const KindRules StampRules = {.Hit = HitStamp, .KnowsConversion = false};
constinit const KindRules StampAlbumRules = {.Hit = HitStampAlbum,
                                             .KnowsConversion = false,
                                             .Prepare = AskForStamps,
                                             .SetUp = SetUpStampAlbum,
                                             .IsEndless = true,
                                             .CountLayers = CountLayersOfStamps};

}  // namespace Tolvar::Eliminate
