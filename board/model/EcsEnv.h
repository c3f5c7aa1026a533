#pragma once

#include "board/model/LogicContext.h"

namespace Tolvar::Eliminate {

class AudioApi;
class ChargeApi;
class ChargeMatchUtil;
class DDAApi;
class EliminateApi;
class EliminateRand;
class EventApi;
class FallDownApi;
class GenerateApi;
class HintApi;
class InputApi;
class LogicApi;
class MatchApi;
class MatchUtil;
class MultiBoardApi;
class PropApi;
class RewardApi;
class SkillApi;
class SwapApi;
class VibrationApi;
class ViewApi;

enum class LevelProcessMode { FirstIn, SecondIn, Replay, Reshow, AutoPlay, ForceJump, FirstLogin, Recover };

/// One complete board: its entities and the services that know the rules. Services keep a reference to it and reach the
/// board and each other through it, so that any number of boards live side by side.
///
///     mEnv.LogicApi->GetGrid(position)      a service; its own header says what it can do
///     mEnv.Context.Each<Cell, IsMovable>()  entities
class EcsEnv {
public:
    LogicContext Context;

    // Made and owned by whoever puts the board together.
    Eliminate::EliminateRand* EliminateRand = nullptr;
    Eliminate::InputApi* InputApi = nullptr;
    Eliminate::LogicApi* LogicApi = nullptr;
    Eliminate::MultiBoardApi* MultiBoardApi = nullptr;
    Eliminate::SwapApi* SwapApi = nullptr;
    Eliminate::MatchUtil* MatchUtil = nullptr;
    Eliminate::MatchApi* MatchApi = nullptr;
    Eliminate::EliminateApi* EliminateApi = nullptr;
    Eliminate::DDAApi* DDAApi = nullptr;
    Eliminate::GenerateApi* GenerateApi = nullptr;
    Eliminate::FallDownApi* FallDownApi = nullptr;
    Eliminate::PropApi* PropApi = nullptr;
    Eliminate::SkillApi* SkillApi = nullptr;
    Eliminate::HintApi* HintApi = nullptr;
    Eliminate::ChargeApi* ChargeApi = nullptr;
    Eliminate::ChargeMatchUtil* ChargeMatchUtil = nullptr;
    Eliminate::RewardApi* RewardApi = nullptr;
    Eliminate::ViewApi* ViewApi = nullptr;
    Eliminate::AudioApi* AudioApi = nullptr;
    Eliminate::EventApi* EventApi = nullptr;
    Eliminate::VibrationApi* VibrationApi = nullptr;
};

}  // namespace Tolvar::Eliminate
