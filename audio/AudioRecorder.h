#pragma once

#include "engine/core/Clock.h"
#include "framework/core/Singleton.h"

#include <vector>

namespace Tolvar {

/// How long plays and stops of sounds take, for developers who want to know. Put around the call in question:
///
///     AudioRecorder::Instance().BeginRecode(sound, true);
///     const int id = audio.PlaySound(sound);
///     AudioRecorder::Instance().EndRecode(id, true);
class AudioRecorder : public ZelFramework::Utility::Singleton<AudioRecorder> {
public:
    struct Data {
        int Sound;
        int SoundId = 0;     ///< of the play
        double UseTime = 0;  ///< milliseconds
    };

    /// Begins a new list of plays, or of stops.
    void BeginRecode(int pSound, bool pIsPlay) {
        Of(pIsPlay).DataList.push_back({pSound});
        Of(pIsPlay).Start = Engine::Clock::RealTime();
    }
    void EndRecode(int pSoundId, bool pIsPlay) {
        Recoder& recoder = Of(pIsPlay);
        if (!recoder.DataList.empty()) {
            recoder.DataList.back().SoundId = pSoundId;
            recoder.DataList.back().UseTime = (Engine::Clock::RealTime() - recoder.Start) * 1000;
        }
    }
    void RemoveLast(bool pIsPlay) {
        if (!Of(pIsPlay).DataList.empty()) {
            Of(pIsPlay).DataList.pop_back();
        }
    }
    void Clear() { mPlayRecoder = mStopRecoder = {}; }
    const std::vector<Data>& DataList(bool pIsPlay) { return Of(pIsPlay).DataList; }

private:
    struct Recoder {
        std::vector<Data> DataList;
        double Start = 0;
    };
    Recoder& Of(bool pIsPlay) { return pIsPlay ? mPlayRecoder : mStopRecoder; }

    Recoder mPlayRecoder, mStopRecoder;
};

}  // namespace Tolvar
