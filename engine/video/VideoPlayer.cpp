/*
 * Drives a film from a coroutine: workers open it, unpack its sound and read its pictures, and
 * between those waits the texture is written and the signals go out. Sound and pictures both
 * follow Time(), which counts from mBegan while playing and rests at mPausedAt otherwise. Rewind
 * leaves the reader alone and raises mIsRewound, which Show passes on with its next read.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/async/Jobs.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"

#include <algorithm>

namespace Engine {

VideoPlayer::VideoPlayer(FilmSource pSource) : mSource(std::move(pSource)) {
    mRoutines.Start(Run());
}

VideoPlayer::~VideoPlayer() {
    Mixer::Stop(mSoundId);
}

float VideoPlayer::Time() const {
    return mIsPlaying && mTexture ? static_cast<float>(Clock::UnscaledTime() - mBegan) : mPausedAt;
}

void VideoPlayer::Play() {
    if (!mIsPlaying) {
        mBegan = Clock::UnscaledTime() - mPausedAt;
        mIsPlaying = true;
        PlaySound();
    }
}

void VideoPlayer::Pause() {
    mPausedAt = Time();
    mIsPlaying = false;
    Mixer::Stop(mSoundId);
}

void VideoPlayer::Rewind() {
    mIsRewound = mIsFirstFrame = true;
    mPausedAt = 0;
    mBegan = Clock::UnscaledTime();
    PlaySound();
}

void VideoPlayer::SetMute(bool pMute) {
    mIsMute = pMute;
    Mixer::SetMute(mSoundId, pMute);
}

void VideoPlayer::PlaySound() {
    Mixer::Stop(mSoundId);
    // The cast cuts to whole frames before doubling, so the start is even and the two channels
    // cannot swap.
    const size_t from = 2 * static_cast<size_t>(std::max(Time(), 0.0f) * AudioClip::Rate);
    mSoundId = mIsPlaying && mTexture && from < mSound.size()
                   ? Mixer::Play(AudioClip::Create({mSound.begin() + static_cast<ptrdiff_t>(from), mSound.end()}),
                                 {.Mute = mIsMute})
                   : -1;
}

Task<> VideoPlayer::Run() {
    std::string error;
    try {
        const auto open = [source = mSource] {
            auto film = std::make_shared<FilmReader>(source);
            return std::pair(film, film->ReadSound());
        };
        auto [film, sound] = co_await OnWorker(open);
        mSound = std::move(sound);
        mLength = film->Length();
        mTexture = Texture::Create(film->Size().x, film->Size().y);
        // Time() stood at mPausedAt while there was no texture; starting the clock here keeps the
        // loading time from skipping pictures.
        mBegan = Clock::UnscaledTime() - mPausedAt;
        PlaySound();
        Prepared();
        co_await Show(film);
    } catch (const std::exception& exception) {
        error = exception.what();
    }
    // Show never returns, so only an exception leads here.
    Failed(error);
}

Task<> VideoPlayer::Show(std::shared_ptr<FilmReader> pFilm) {
    for (;;) {
        const bool isBegin = std::exchange(mIsRewound, false);
        const auto read = [pFilm, isBegin, time = Time()] {
            if (isBegin) {
                pFilm->Rewind();
            }
            return pFilm->Next(isBegin ? 0 : time);
        };
        const std::optional<FilmReader::Picture> picture = co_await OnWorker(read);
        if (!picture && isBegin) {
            throw std::runtime_error("the film has no pictures");
        }
        // With mIsRewound set during the read, this end belongs to the earlier pass; the empty
        // picture is then skipped below too.
        if (!picture && !mIsRewound) {
            // Rewind sets mIsFirstFrame, which would make FirstFrame fire on each loop.
            const bool isFirst = mIsFirstFrame;
            Rewind();
            mIsFirstFrame = isFirst;
            if (!Loop) {
                Pause();
                // Pause has just stored Time(), perhaps slightly above zero.
                mPausedAt = 0;
            }
            LoopPoint();
            continue;
        }
        // A paused player holds its picture here until Play or Rewind.
        while (!mIsRewound && !(mIsPlaying && Time() >= picture->Time)) {
            co_await NextFrame();
        }
        if (!mIsRewound) {
            mTexture->Write(picture->Pixels);
            if (std::exchange(mIsFirstFrame, false)) {
                FirstFrame();
            }
        }
    }
}

}  // namespace Engine
