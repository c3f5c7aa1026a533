/*
 * Mixes all playing clips into one stereo stream for the SDL audio device. Callers add and change
 * entries of a list, while SDL has Mix read them on its own thread; a mutex guards the list, the
 * muted buses and the limiter. Most changes only set the target of a glide, which Mix then follows
 * frame by frame. The sum passes through the limiter last. A sound leaves the list when its clip
 * ends, when it has faded after a stop, when a new one needs its place, or at Close.
 */
#include "engine/audio/Mixer.h"

#include "engine/core/Application.h"
#include "engine/core/Log.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <list>
#include <mutex>
#include <set>

namespace Engine {
namespace {

// A change at once would click.
constexpr float Softly = 0.01f;
constexpr size_t MostPlaying = 64;
// Also the size of the buffer in Playing::Add, which must not be given more frames than this.
constexpr int Piece = 256;  ///< frames that are mixed in one go

/// A value on its way to another one.
struct Glide {
    float Now = 0, Target = 0, Step = 0;
    void To(float pTarget, float pSeconds) {
        Target = pTarget;
        // From 0 to 1 in 0 seconds is stretched to 0.01 seconds: 320 frames with a step of 1/320.
        Step = std::abs(pTarget - Now) / (std::max(pSeconds, Softly) * AudioClip::Rate);
    }
    // The last step is just what is left, so the value does not swing past its target.
    float Next() { return Now += std::clamp(Target - Now, -Step, Step); }
};

struct Playing {
    int Id;
    AudioClip::Reader Clip;
    Playback Way;
    int64_t Delay;  ///< frames
    Glide Volume;
    Glide Open;         ///< 0 while it or its bus is muted
    bool Ends = false;  ///< when it has become silent
    // The two frames of the clip between which it is, for pitches other than 1.
    AudioFrame Last = {}, Next = {};
    // Beginning with 1 makes the first step load a frame of the clip.
    float Between = 1;

    /// False at the end of a clip that does not loop.
    bool Read(std::span<AudioFrame> pFrames) {
        // A looping clip that is shorter than the span is rewound as often as it takes to fill it.
        while (!pFrames.empty()) {
            const size_t count = Clip.Read(pFrames);
            pFrames = pFrames.subspan(count);
            if (!pFrames.empty()) {
                if (!Way.Loop) {
                    std::ranges::fill(pFrames, AudioFrame());
                    return false;
                }
                Clip.Rewind();
            }
        }
        return true;
    }
    bool ReadPitched(std::span<AudioFrame> pFrames) {
        bool more = true;
        for (AudioFrame& frame : pFrames) {
            // With a pitch of 1.5 and Between at 0.25, the sum is 1.75: one frame is read and 0.75
            // remains as the place between Last and Next.
            for (Between += Way.Pitch; Between >= 1; --Between) {
                Last = Next;
                // Read stands first so that it is called even after more has become false.
                more = Read({&Next, 1}) && more;
            }
            frame = {std::lerp(Last.Left, Next.Left, Between), std::lerp(Last.Right, Next.Right, Between)};
        }
        return more;
    }

    /// False when it is over.
    bool Add(std::span<AudioFrame> pFrames) {
        // With 100 frames of delay left and 256 asked for, the first 100 stay untouched and the
        // clip fills the other 156.
        const auto wait = std::min(Delay, static_cast<int64_t>(pFrames.size()));
        Delay -= wait;
        pFrames = pFrames.subspan(static_cast<size_t>(wait));
        // A stopped sound is over once its volume has come down to 0, or at once if its delay
        // still lasts, since nothing of it was heard.
        if (Ends && (Volume.Now <= 0 || Delay > 0)) {
            return false;
        }
        std::array<AudioFrame, Piece> read;
        const std::span<AudioFrame> mine(read.data(), pFrames.size());
        const bool more = Way.Pitch == 1 ? Read(mine) : ReadPitched(mine);
        for (size_t i = 0; i < mine.size(); ++i) {
            const float volume = Volume.Next() * Open.Next();
            pFrames[i].Left += mine[i].Left * volume;
            pFrames[i].Right += mine[i].Right * volume;
        }
        return more;
    }
};

/// Looks a little ahead, and turns the volume down in time for what would be too loud.
class Limiter {
public:
    // Takes in one frame and gives back the one from 160 frames, or 5 milliseconds, before. A peak
    // of 1.9 wants a volume of 0.5; from 1 that is a step of 0.5 / 160, so the volume is there
    // when the loud frame comes out. The hold keeps it down until then, and afterwards it climbs
    // back to 1 within 8000 frames.
    void operator()(AudioFrame& pFrame) {
        const float peak = std::max(std::abs(pFrame.Left), std::abs(pFrame.Right));
        if (peak > Loudest) {
            const float wanted = Loudest / peak;
            // While several peaks are in the line, the steepest step and the lowest volume count,
            // so a smaller peak cannot undo the work for a greater one.
            mStep = std::max(mStep, (mVolume - wanted) / Ahead);
            mWanted = std::min(mWanted, wanted);
            mHold = Ahead;
        } else if (mHold > 0) {
            --mHold;
        } else {
            mWanted = 1;
            mStep = 0;
        }
        mVolume = mVolume > mWanted ? std::max(mWanted, mVolume - mStep) : std::min(mWanted, mVolume + Recovery);
        std::swap(pFrame, mLine[mAt]);
        mAt = (mAt + 1) % mLine.size();
        pFrame.Left *= mVolume;
        pFrame.Right *= mVolume;
    }

private:
    static constexpr int Ahead = AudioClip::Rate / 200;
    static constexpr float Loudest = 0.95f, Recovery = 2.0f / AudioClip::Rate;
    std::array<AudioFrame, Ahead> mLine = {};
    size_t mAt = 0;
    float mVolume = 1, mWanted = 1, mStep = 0;
    int mHold = 0;
};

std::mutex sMutex;  // for all below
std::list<Playing> sPlaying;
std::set<std::string, std::less<>> sMutedBuses;
Limiter sLimiter;
// Counted up before use, so the first sound is 0 and -1 never finds one.
int sLastId = -1;

SDL_AudioDeviceID sDevice = 0;
std::atomic<int64_t> sTaken = 0;  // frames

/// Calls pChange for the sound of this number, if it still plays.
template <class Change>
bool With(int pId, Change pChange) {
    // pChange runs under the lock, so it must not call With or any other method that takes sMutex.
    const std::scoped_lock lock(sMutex);
    const auto playing = std::ranges::find(sPlaying, pId, &Playing::Id);
    if (playing == sPlaying.end()) {
        return false;
    }
    pChange(*playing);
    return true;
}

bool IsSilenced(std::string_view pBus) {
    return std::ranges::any_of(sMutedBuses, [=](const std::string& pMuted) {
        // Only whole parts of the path match: "bus:/SFX" silences "bus:/SFX/Board" but not
        // "bus:/SFXtra".
        return pBus.starts_with(pMuted) &&
               (pBus.size() == pMuted.size() || pMuted.ends_with('/') || pBus[pMuted.size()] == '/');
    });
}

void UpdateMute(Playing& pPlaying) {
    pPlaying.Open.To(pPlaying.Way.Mute || IsSilenced(pPlaying.Way.Bus) ? 0.0f : 1.0f, 0);
}

}  // namespace

bool Mixer::Open() {
    SDL_AudioSpec wanted = {};
    wanted.freq = AudioClip::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = BufferFrames;
    wanted.callback = [](void*, Uint8* pBytes, int pSize) {
        Mix({reinterpret_cast<AudioFrame*>(pBytes), static_cast<size_t>(pSize) / sizeof(AudioFrame)});
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        // The last 0 allows no other format, so SDL converts where needed and the callback can
        // count on pairs of floats.
        sDevice = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    }
    if (!sDevice) {
        Log::Info(std::string("There is no sound: ") + SDL_GetError());
        return false;
    }
    // SDL opens a device paused.
    SDL_PauseAudioDevice(sDevice, 0);
    Application::Get().Paused.Add([](bool pPaused) { SDL_PauseAudioDevice(sDevice, pPaused); });
    return true;
}

bool Mixer::IsOpen() {
    return sDevice != 0;
}
double Mixer::Time() {
    return static_cast<double>(sTaken) / AudioClip::Rate;
}

// The device goes first: once it is closed SDL no longer calls Mix, which would otherwise use the
// list while it is cleared.
void Mixer::Close() {
    if (sDevice) {
        SDL_CloseAudioDevice(std::exchange(sDevice, 0));
    }
    sPlaying.clear();
    sMutedBuses.clear();
    sLimiter = {};
}

int Mixer::Play(std::shared_ptr<const AudioClip> pClip, Playback pPlayback) {
    AudioClip::Reader reader(std::move(pClip));  // may take a moment for music, which others need not wait for
    const std::scoped_lock lock(sMutex);
    if (sPlaying.size() == MostPlaying) {
        // The oldest one makes room, but music and what else goes on for long stays.
        const auto oldest = std::ranges::find(sPlaying, false, [](const Playing& pOther) { return pOther.Way.Loop; });
        // New sounds are added at the back, so the first match is the oldest. When all of them
        // loop, the front one goes.
        sPlaying.erase(oldest == sPlaying.end() ? sPlaying.begin() : oldest);
    }
    const auto delay = static_cast<int64_t>(std::max(pPlayback.Delay, 0.0f) * AudioClip::Rate);
    const float volume = pPlayback.Volume;
    Playing& playing = sPlaying.emplace_back(
        Playing{++sLastId, std::move(reader), std::move(pPlayback), delay, {volume, volume, 0}, {1, 1, 0}});
    UpdateMute(playing);
    // Skips the glide, or a sound that starts on a muted bus would be heard for a moment.
    playing.Open.Now = playing.Open.Target;
    return sLastId;
}

void Mixer::Stop(int pId) {
    With(pId, [](Playing& pPlaying) {
        pPlaying.Volume.To(0, 0);
        // The entry stays in the list until Mix has faded it out, but IsPlaying is false from now
        // on.
        pPlaying.Ends = true;
    });
}

void Mixer::SetVolume(int pId, float pVolume, float pSeconds) {
    With(pId, [=](Playing& pPlaying) { pPlaying.Volume.To(pVolume, pSeconds); });
}

void Mixer::FadeIn(int pId, float pVolume, float pSeconds) {
    With(pId, [=](Playing& pPlaying) {
        pPlaying.Volume.Now = 0;
        pPlaying.Volume.To(pVolume, pSeconds);
    });
}

void Mixer::SetMute(int pId, bool pMute) {
    With(pId, [=](Playing& pPlaying) {
        pPlaying.Way.Mute = pMute;
        UpdateMute(pPlaying);
    });
}

void Mixer::SetPitch(int pId, float pPitch) {
    With(pId, [=](Playing& pPlaying) { pPlaying.Way.Pitch = std::clamp(pPitch, 0.1f, 4.0f); });
}

bool Mixer::IsPlaying(int pId) {
    bool ends = false;
    return With(pId, [&](const Playing& pPlaying) { ends = pPlaying.Ends; }) && !ends;
}

float Mixer::Position(int pId) {
    int64_t at = 0;
    With(pId, [&](const Playing& pPlaying) { at = pPlaying.Clip.Position(); });
    return static_cast<float>(at) / AudioClip::Rate;
}

void Mixer::MuteBus(std::string_view pBus, bool pMute) {
    const std::scoped_lock lock(sMutex);
    if (pMute) {
        sMutedBuses.emplace(pBus);
    } else if (const auto muted = sMutedBuses.find(pBus); muted != sMutedBuses.end()) {
        sMutedBuses.erase(muted);
    }
    // Every sound is worked out anew, because lifting one mute must not open a sound that is muted
    // itself or by another bus.
    std::ranges::for_each(sPlaying, &UpdateMute);
}

bool Mixer::IsBusMuted(std::string_view pBus) {
    const std::scoped_lock lock(sMutex);
    // Looks for this very name: a bus that is silent only because of one above it gives false.
    return sMutedBuses.contains(pBus);
}

void Mixer::Mix(std::span<AudioFrame> pFrames) {
    sTaken += static_cast<int64_t>(pFrames.size());
    const std::scoped_lock lock(sMutex);
    // SDL's buffer may hold old data, and Add only adds to what is there.
    std::ranges::fill(pFrames, AudioFrame());
    for (size_t at = 0; at < pFrames.size(); at += Piece) {
        const std::span<AudioFrame> piece = pFrames.subspan(at, std::min<size_t>(Piece, pFrames.size() - at));
        std::erase_if(sPlaying, [=](Playing& pPlaying) { return !pPlaying.Add(piece); });
    }
    // Passed by reference, because a copy would lose the delayed frames and the volume between
    // calls.
    std::ranges::for_each(pFrames, std::ref(sLimiter));
}

}  // namespace Engine
