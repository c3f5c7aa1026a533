#pragma once

#include "engine/core/Curve.h"
#include "ui/ConfigAsset.h"

#include <optional>

/// What the screens of activities are tuned with. Their scripts read it.
namespace Tolvar {

/// Cards that go round.
struct CardCirculationConfig : ConfigAsset<CardCirculationConfig> {
    float CardMoveInterval = 0, CardHeight = 0, CardMoveXDuration = 0, CardMoveYDuration = 0, CardScaleMin = 0,
          CardRota = 0, CardAlpha = 0;
    Engine::Curve CardMoveXCurve, CardMoveYCurve, CardScaleXCurve, CardScaleYCurve, CardRotaCurve, CardAlphaCurve;
    FIELDS(CardMoveInterval, CardHeight, CardMoveXDuration, CardMoveXCurve, CardMoveYDuration, CardMoveYCurve,
           CardScaleMin, CardScaleXCurve, CardScaleYCurve, CardRota, CardRotaCurve, CardAlpha, CardAlphaCurve)
};

/// A way of three or six levels: each part leads up, left or right, with a speed for the mark and one for its board.
struct EndlessSaleConfig : ConfigAsset<EndlessSaleConfig> {
    Engine::Curve ThreeLevelCurve, SixLevelCurve_Up, SixLevelCurve_Left, SixLevelCurve_Right;
    float ThreeLevel_First_Up_Speed = 0, ThreeLevel_Second_Up_Speed = 0, ThreeLevel_First_Board_Up_Speed = 0,
          ThreeLevel_Second_Board_Up_Speed = 0, ThreeLevel_Third_Board_Up_Speed = 0, SixLevel_First_Left_Speed = 0,
          SixLevel_Second_Up_Speed = 0, SixLevel_Third_Right_Speed = 0, SixLevel_Forth_Up_Speed = 0,
          SixLevel_Fiveth_Left_Speed = 0, SixLevel_First_Board_Left_Speed = 0, SixLevel_Second_Board_Up_Speed = 0,
          SixLevel_Third_Board_Right_Speed = 0, SixLevel_Forth_Board_Up_Speed = 0, SixLevel_Fiveth_Board_Left_Speed = 0,
          ThreeLevel_Init_Board_EarlyPlay_Time = 0, SixLevel_Init_Board_EarlyPlay_Time = 0;
    FIELDS(ThreeLevelCurve, SixLevelCurve_Up, SixLevelCurve_Left, SixLevelCurve_Right, ThreeLevel_First_Up_Speed,
           ThreeLevel_Second_Up_Speed, ThreeLevel_First_Board_Up_Speed, ThreeLevel_Second_Board_Up_Speed,
           ThreeLevel_Third_Board_Up_Speed, SixLevel_First_Left_Speed, SixLevel_Second_Up_Speed,
           SixLevel_Third_Right_Speed, SixLevel_Forth_Up_Speed, SixLevel_Fiveth_Left_Speed,
           SixLevel_First_Board_Left_Speed, SixLevel_Second_Board_Up_Speed, SixLevel_Third_Board_Right_Speed,
           SixLevel_Forth_Board_Up_Speed, SixLevel_Fiveth_Board_Left_Speed, ThreeLevel_Init_Board_EarlyPlay_Time,
           SixLevel_Init_Board_EarlyPlay_Time)
};

/// Activities whose look can change with the season.
enum class SkinActivityType { Kestrun, SailBoat };
enum class SkinThemeType { Default, Christmas };
struct SkinConfig : ConfigAsset<SkinConfig> {
    SkinActivityType Activity = SkinActivityType::SailBoat;
    SkinThemeType Theme = SkinThemeType::Christmas;
    void Describe(Engine::Fields& pFields) {
        pFields("Activity", Activity, {"Kestrun", "SailBoat"});
        pFields("Theme", Theme, {"Default", "Christmas"});
    }
};

/// The type of an activity by its number elsewhere; nothing for those without skins.
inline std::optional<SkinActivityType> ToSkinActivityType(int pActivityType) {
    return pActivityType == 15   ? std::optional(SkinActivityType::Kestrun)
           : pActivityType == 22 ? std::optional(SkinActivityType::SailBoat)
                                 : std::nullopt;
}
inline const char* ToSkinTypeString(SkinThemeType pTheme) {
    return pTheme == SkinThemeType::Christmas ? "Christmas" : "Default";
}

}  // namespace Tolvar
