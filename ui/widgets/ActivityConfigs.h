#pragma once

#include "engine/core/Curve.h"
#include "ui/ConfigAsset.h"

namespace Tolvar {

/// How scripts let cards go round. What else the screens of activities are tuned with is in AllActivityConfig.json,
/// which they get from LuaHelper.LoadSettingsAssetConfig.
struct CardCirculationConfig : ConfigAsset<CardCirculationConfig> {
    float CardMoveInterval = 0, CardHeight = 0, CardMoveXDuration = 0, CardMoveYDuration = 0, CardScaleMin = 0,
          CardRota = 0, CardAlpha = 0;
    Engine::Curve CardMoveXCurve, CardMoveYCurve, CardScaleXCurve, CardScaleYCurve, CardRotaCurve, CardAlphaCurve;
    FIELDS(CardMoveInterval, CardHeight, CardMoveXDuration, CardMoveXCurve, CardMoveYDuration, CardMoveYCurve,
           CardScaleMin, CardScaleXCurve, CardScaleYCurve, CardRota, CardRotaCurve, CardAlpha, CardAlphaCurve)
};

}  // namespace Tolvar
