/*
 * Lays out the rows of the tables behind windows and their texts, with a name and a list of
 * columns for each. A type in such a list holds for the names after it, up to the semicolon. Some
 * tables borrow the columns of another, either all of them or all but those listed, and that other
 * table has to stand further up. Borrowing forms chains: Permission2 follows Permission1, which
 * leaves out SpawnEffect, while Permission3 and Permission4 follow Permission itself and keep it.
 * A column added to Permission therefore reaches the four others as well.
 */
#pragma once

#include "config/Table.h"

/// Windows and the texts in them.
namespace ZelFramework::Scheme {

// Id is a number here and in LocalStrPlace, but a Text in LocalizationData, LocalStrReplace and
// UIType, so code that looks up rows can't treat them all alike. Tables that borrow with omissions
// share only part of their columns: of the 19 in SecondaryUIPopUICfg, eight are struck out for
// SecondaryUIPopUIConfi, and code meant for both can use just the other 11. ToTemplate likewise
// keeps six of the eight in TopTemplate.
TABLE(Loading, int Id; Text DescKey, Icon, Size; int TipType; Text BgName; int PatternType;)
TABLE(LocalizationData, Text Id, English;)
TABLE(LocalStrPlace, int Id; Text LocalKey, KeyReplace;)
TABLE(LocalStrReplace, Text Id, KeyReplace;)

TABLE(Permission,
      int Id; Text Name, ContentType, GeneratePath, LockConditions, Opportunity, PosDelta; float ItemScale;
      Text ReasonPosDelta, ReasonSize; int StyleType; Text LockEffect, SpawnEffect;)

TABLE_WITHOUT(Permission1, Permission, SpawnEffect)
TABLE_LIKE(Permission2, Permission1)
TABLE_LIKE(Permission3, Permission)
TABLE_LIKE(Permission4, Permission)
TABLE(RedDot, Text NodeName, Desc; int RedPointStyle; Text SubNode;)

TABLE(RewardUIConfig,
      int StyleType; Text ItemSize, Desc, ItemBgImgConfig, RewardImgConfig, RewardSkeletalNodeConfig, NumTextConfig,
      NumBgConfig, NumBgBarConfig, NumBgLeftArrowConfig, NumBgRightArrowConfig, NameTextConfig, NameBgImgConfig,
      NewStateImgConfig, CardPackBottomBarImgCfg, CardQualityIconCfg, CardPackInfoTextcfg; bool NeedShowInfoBtn;
      Text InfoImgCfg;)

TABLE(SchemeToolsConfig, Text NameSpace, ExcelFolder, OutputFolder, SchemeOption; bool WriteXMLAttribute;)

TABLE(SecondaryUIPopUICfg,
      int StyleType; bool NeedConfirmBtn; Text ConfirmImgConfig; bool NeedConfirmContent; Text ConfirmContentConfig;
      bool NeedCancelBtn; Text CancelImgConfig; bool NeedCancelContent; Text CancelContentConfig; bool NeedCloseBtn;
      Text CloseImageConfig, TitleContent; bool TitleContentLocalization; Text TitleContentConfig, TipContentConfig,
      ImageContentConfig; bool NeedMask; Text MainBgImgConfig, TopBgImgConfig;)

TABLE_WITHOUT(SecondaryUIPopUIConfi, SecondaryUIPopUICfg, NeedCancelContent, NeedCloseBtn, CloseImageConfig,
              TitleContentLocalization, ImageContentConfig, NeedMask, MainBgImgConfig, TopBgImgConfig)

TABLE(Skin, int ID; Text FunctionName, ViewType, ViewName, Node; int NodeType; Text ResNames;)
TABLE(SkinRes, Text FunctionTheme, FunctionName; int SubpackageID; Text SkinType; int ActivityType;)

TABLE(ThreeCombineOneConfig,
      int StyleType; Text Desc, RootSize, Item1Config, Item2Config, Item3Config, NumBgConfig, NumBgBarConfig,
      NumBgLeftArrowConfig, NumBgRightArrowConfig, NumTextConfig;)

TABLE(ThreePartInfoGuide,
      int ID; Text Commit, Title, Subtitle; int ContentSpacing; Text Step1, Step1FontStyle, Step1TextSize,
      Step1TextPosition, Step2, Step2FontStyle, Step2TextSize, Step2TextPosition, Step3, Step3FontStyle, Step3TextSize,
      Step3TextPosition, Step4, Step4FontStyle, Step4TextSize, Step4TextPosition, Step5, Step5FontStyle, Step5TextSize,
      Step5TextPosition, Icon1, Icon1Setting, BottomBgPos1; bool HideBottomBg1; Text Icon2, Icon2Setting, BottomBgPos2;
      bool HideBottomBg2; Text Icon3, Icon3Setting, BottomBgPos3; bool HideBottomBg3; Text Icon4, Icon4Setting,
      BottomBgPos4; bool HideBottomBg4; Text Icon5, Icon5Setting, BottomBgPos5; bool HideBottomBg5; Text IconPlayer,
      BottomDesc; bool BottomShowUserInfo; Text BottomImg, BottomSize; float BottomTextSize; Text BottomPos, Multistep,
      Introduction; int StepAudio;)

TABLE(TopTemplate, int Buy; Text Title, Template, Show, LayerUp; int RootPosX, Anim; Text Other;)
TABLE_WITHOUT(ToTemplate, TopTemplate, LayerUp, RootPosX)

TABLE(UIType,
      Text Id, Name; bool IsShowMask, ClickMaskClose; int SubpackageId; Text ModuleName, UIName; int SceneStatus,
      HallStatus, Bgm;)

}  // namespace ZelFramework::Scheme
