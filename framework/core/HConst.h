#pragma once

#include "engine/core/NamedEnum.h"

#include <array>
#include <utility>

namespace ZelFramework::HConst {

/// Lua owns the windows.
inline constexpr bool USE_LUA = true;

namespace CommonConst {
inline constexpr int LOGIC_FRAME_COUNT = 30;
inline constexpr int VIEW_FRAME_COUNT = 60;
inline constexpr float LogicDeltaTime = 1.0f / LOGIC_FRAME_COUNT;
/// Frames a second that the game asks of the engine; set once, before the driver is made.
inline int ApplicationFrameCount = 60;
}  // namespace CommonConst

namespace UIConst {
/// Sorting order of the lowest window of each HEnum::UILayer.
inline constexpr std::array LayerOrders = {1000, 2000, 5000, 6000, 6500, 7000, 8000, 9000, 10000};
}  // namespace UIConst

/// What templates and cameras call the layers of scene objects. 17, 18 and 30 are taken, too, by their numbers alone.
inline constexpr std::pair<int, const char*> LayerNames[] = {
    {5, "UI"},           {6, "3D"},         {7, "Build"},     {8, "GameHall"},
    {9, "PostProcess"},  {10, "MapView"},   {11, "RankView"}, {12, "TeamView"},
    {13, "CardView"},    {14, "LevelView"}, {15, "Coin3D"},   {16, "CoinPusherTapCollider"},
    {19, "3DCoinPusher"}};

/// The interface's camera shows UI and one of those after it, see LuaUIMgr::SetCurrentBottomLayer.
NAMED_NUMBERS(SortingLayer, Default = 0, UI = 5, GameHall = 8, MapView = 10, RankView, TeamView, CardView, LevelView);

}  // namespace ZelFramework::HConst
