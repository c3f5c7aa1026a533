#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// What the rules tell the rest of the game. Only the board that the game is about is heard.
class EventApi {
public:
    explicit EventApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    /// Tells those around the board.
    void Publish(int pEventId, const ZelFramework::Value& pParam1 = {}, const ZelFramework::Value& pParam2 = {}) {
        if (mEnv.IsEnableEvent) {
            mEnv.Game.Publish(pEventId, pParam1, pParam2);
        }
    }
    /// Tells the whole game.
    void PublishGlobal(int pEventId, const ZelFramework::Value& pParam1 = {}, const ZelFramework::Value& pParam2 = {}) {
        if (mEnv.IsEnableEvent) {
            mEnv.Game.PublishGlobal(pEventId, pParam1, pParam2);
        }
    }

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
