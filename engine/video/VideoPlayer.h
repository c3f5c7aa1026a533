#pragma once

#include "engine/async/Task.h"
#include "engine/core/Signal.h"
#include "engine/render/Texture.h"
#include "engine/video/FilmReader.h"

namespace Engine {

/// Plays a film into a texture, unpacked by other threads: pictures that come too late are left out.
///
///     VideoPlayer player({.Clip = clip});
///     player.FirstFrame.Add([&] { picture.Texture = player.Picture(); });
///     player.Play();
class VideoPlayer {
public:
    explicit VideoPlayer(FilmSource pSource);
    ~VideoPlayer();

    bool Loop = false;

    Signal<> Prepared;
    Signal<> FirstFrame;  ///< of each playing from the beginning, but for loops
    Signal<> LoopPoint;   ///< the end was reached; without Loop it rests at the beginning
    Signal<const std::string&> Failed;

    /// Also before it is prepared.
    void Play();
    void Pause();
    void Rewind();
    void SetMute(bool pMute);

    bool IsPlaying() const { return mIsPlaying; }
    float Time() const;
    float Length() const { return mLength; }
    /// The picture, as large as the film; null until it is prepared.
    const std::shared_ptr<Texture>& Picture() const { return mTexture; }
    const FilmSource& Source() const { return mSource; }

private:
    Task<> Run();
    Task<> Show(std::shared_ptr<FilmReader> pFilm);
    void PlaySound();

    const FilmSource mSource;
    std::shared_ptr<Texture> mTexture;
    std::vector<int16_t> mSound;
    int mSoundId = -1;
    bool mIsMute = false;
    bool mIsPlaying = false;
    bool mIsRewound = true;     // the reader does not know yet
    bool mIsFirstFrame = true;  // the next picture is
    double mBegan = 0;          // when its first picture was due, while it plays
    float mPausedAt = 0;
    float mLength = 0;
    Routines mRoutines;
};

}  // namespace Engine
