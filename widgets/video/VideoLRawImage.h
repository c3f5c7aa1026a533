#pragma once

#include "engine/script/Script.h"
#include "engine/video/VideoPlayer.h"
#include "widgets/images/AddressedImages.h"

#include <optional>

namespace Tolvar::Eliminate {

enum class VideoPathSource { Auto, AssetPackVideoClip, LocalUrl };
enum class VideoPlayState { None, Appear, Idle };
enum class VideoCompleteType { SingleLoopComplete, FullComplete };
enum class ClipMode { None, SimpleMesh, SpriteMask };
enum class IdlePlayMode { Sequential, RandomFixed };

/// Shows films in the interface: one of them, or one that appears and then others for as long as it is seen. What was
/// seen stays until the next film has its first picture, and the next of several is got ready before the last one ends.
///
///     film.LoadAsyncVideo("video_garden");
class VideoLRawImage : public LRawImage {
public:
    // ---- What templates say

    /// A path is a file or an address on the net when it is rooted or has "://", or always, or never.
    VideoPathSource videoPathSource = VideoPathSource::Auto;
    std::string videoAssetPath;
    bool playOnStart = true;
    bool loop = true;
    ClipMode clipMode = ClipMode::SimpleMesh;  ///< a window with an arch, or the shape of a sprite
    int segments = 64;                         ///< of the arch
    float topArcBend = 1;                      ///< 0 is a flat top, 1 an arch from the middle up
    std::shared_ptr<Engine::Sprite> maskSprite;
    bool multiStateEnabled = false;
    std::string appearVideoPath;
    std::vector<std::string> idleVideoPaths;
    IdlePlayMode idlePlayMode = IdlePlayMode::Sequential;  ///< or one of them, drawn anew each time

    // ---- One film

    using Clip = std::shared_ptr<Engine::VideoClip>;
    /// What plays or loads already goes on.
    void LoadAsyncVideo(const std::string& pAddress, std::function<void(Clip)> pCallback = {});
    void LoadVideo(const std::string& pAddress);
    void PlayUrl(const std::string& pUrl);
    void SetVideoClip(const Clip& pClip);
    /// Ends everything and forgets what scripts have set.
    void Release();

    // ---- Several films. Play() takes the first of these that scripts have set: an address on the net, an appearing
    // film with others, a single one; else that of the template.

    void SetVideoUrl(const std::string& pUrl) { mCodeUrl = pUrl; }
    void SetAppearVideoPath(const std::string& pPath) { mCodeAppear = pPath; }
    void SetIdleVideoPaths(const std::vector<std::string>& pPaths) { mCodeIdle = pPaths; }
    void SetShortAddress(const std::string& pAddress) { mCodeAddress = pAddress; }
    void Play();
    void PlayMultiStateDirect(const Clip& pAppear, const std::vector<Clip>& pIdle);
    VideoPlayState CurrentState() const { return mState; }

    void PlayPreviewVideo();
    void PausePreviewVideo();
    void StopPreviewVideo();

    // ---- What others hear of it

    Engine::Signal<VideoCompleteType> OnVideoComplete;
    /// Functions of scripts that are told the seconds, 0 at the first picture and then 5, 10 … 30, the film's name and
    /// what SetData has set.
    void AddVideoTimePointListener(const Engine::ScriptRef& pListener);
    void RemoveVideoTimePointListener(const Engine::ScriptRef& pListener) { std::erase(mListeners, pListener); }
    void ClearVideoTimePointListeners() { mListeners.clear(); }
    static inline Engine::ScriptRef GlobalVideoTimePointListener;  ///< for all films
    Engine::ScriptRef Data;
    std::string currentVideoName() const;
    const Engine::VideoPlayer* Player() const { return mShown ? &mShown->Player : nullptr; }

    void Draw(Engine::DrawList& pList, const Engine::UiState& pState) override;
    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void ResetState() override;

private:
    /// A film by its path, or as scripts have given it.
    struct Item {
        std::string Path;
        Clip Film;
        bool operator==(const Item&) const = default;
    };
    struct Film {
        Film(Engine::FilmSource pSource, Item pItem) : Player(std::move(pSource)), What(std::move(pItem)) {}
        Engine::VideoPlayer Player;
        const Item What;
    };
    using FilmPtr = std::unique_ptr<Film>;

    bool ShouldUseUrl(const std::string& pPath) const;
    bool IsBusyWith(const std::string& pPath) const;
    template <class T>
    static std::vector<Item> ItemsOf(T Item::*pField, const std::vector<T>& pValues);
    void PlayTemplate();
    void StartStates(const Item& pAppear, std::vector<Item> pIdle);
    void Start(const Item& pItem, bool pLoop, std::function<void(Clip)> pCallback = {});
    Engine::Task<> Load(Item pItem, bool pLoop, std::function<void(Clip)> pCallback);
    void PlayIdle(bool pIsFirst);
    size_t NextIdle(bool pIsFirst);
    Engine::Task<> Prewarm(Item pItem);
    void CancelPrewarm();
    /// Null, with a line in the log, when there is no such film. Its failure later on is logged, too.
    Engine::Task<FilmPtr> Make(Item pItem);
    void Show(FilmPtr pFilm);
    void Retire(FilmPtr& pFilm);
    void OnLoopPoint(const Film& pFilm);
    void Complete(VideoCompleteType pType);
    void TellTimePoint(int pSeconds);

    FilmPtr mShown, mComing, mStandby;
    std::vector<FilmPtr> mGone;  // may still be telling something
    Engine::Routines mRoutines;
    Item mLoading;
    int mLoad = 0, mPrewarm = 0;
    std::optional<size_t> mPrewarmed;  // which of the idle ones
    bool mIsStandbyReady = false;

    VideoPlayState mState = VideoPlayState::None;
    std::vector<Item> mIdle;
    size_t mIdleIndex = 0;
    bool mHasCompletedFull = false;
    int mLastTimePoint = -1;

    std::vector<Engine::ScriptRef> mListeners;
    std::string mCodeUrl, mCodeAppear, mCodeAddress;
    std::vector<std::string> mCodeIdle;
};

/// What scripts can do with films.
void BindVideo(Engine::Script& pScript);

}  // namespace Tolvar::Eliminate
