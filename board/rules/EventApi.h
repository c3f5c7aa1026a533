#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// What the rules tell the rest of the game. Only the board that the game is about is heard.
class EventApi {
public:
    explicit EventApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    /// At once or late in the frame; to the whole game or to those around the board.
    void Publish(int pEventId, const ZelFramework::Value& pParam1 = {}, const ZelFramework::Value& pParam2 = {},
                 bool pImmediately = true, bool pIsGlobal = false) {
        if (mEnv.IsEnableEvent) {
            mEnv.Game.Publish(pEventId, pParam1, pParam2, pImmediately, pIsGlobal);
        }
    }
    void PublishGlobal(int pEventId, const ZelFramework::Value& pParam1 = {}) {
        Publish(pEventId, pParam1, {}, true, true);
    }

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
