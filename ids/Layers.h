#pragma once

#include "engine/core/NamedEnum.h"

#include <utility>

namespace ZelFramework::HConst {

/// What templates and cameras call the layers of scene objects. 17, 18 and 30 are taken, too, by their numbers alone.
inline constexpr std::pair<int, const char*> LayerNames[] = {
    {5, "UI"},           {6, "3D"},         {7, "Build"},     {8, "GameHall"},
    {9, "PostProcess"},  {10, "MapView"},   {11, "RankView"}, {12, "TeamView"},
    {13, "CardView"},    {14, "LevelView"}, {15, "Coin3D"},   {16, "CoinPusherTapCollider"},
    {19, "3DCoinPusher"}};

/// The interface's cameras show UI and one of those after it, see LuaUIMgr::SetCurrentBottomLayer.
NAMED_NUMBERS(SortingLayer, Default = 0, UI = 5, GameHall = 8, MapView = 10, RankView, TeamView, CardView, LevelView);

}  // namespace ZelFramework::HConst
