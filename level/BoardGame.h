#pragma once

#include "board/view/BoardView.h"
#include "presentation/level_success/LSAgent.h"
#include "replay/record/OperationRecorderMgr.h"

namespace ZelFramework::Core {
class SchemeMgr;
}

namespace Tolvar {

// What the board that the player plays, and those who follow it, ask of the game around them.

std::unique_ptr<Eliminate::LiveGame> MakeBoardGame();
/// What is heard of that board: everything, or only the end of what plays already.
Eliminate::AudioApi& GetBoardAudio(bool pIsHeard);
Eliminate::BoardView::Game AskedByView();
OperationRecorderMgr::Game AskedByRecorder();
LevelSuccess::LevelSuccessGame AskedByShow(const ZelFramework::Core::SchemeMgr& pTables);

}  // namespace Tolvar
