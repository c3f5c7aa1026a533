/*
 * Plays films on an interface image by moving each one through owning slots. Start runs Load,
 * which has Make build a film and puts it into mComing; its first picture lets Show move it to
 * mShown. For several films, OnLoopPoint leads from the appearing film to the idle ones, while
 * OnUpdate has Prewarm fill mStandby shortly before the end. Films that are replaced wait in mGone
 * until the next update, since they may be retired from within their own signals. The signals find
 * their film by comparing its pointer with the slots.
 */
#include "widgets/video/VideoLRawImage.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"
#include "ui/Feedback.h"

#include <algorithm>
#include <numbers>

using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {
namespace {

// OnUpdate begins to get the next film ready when this much of the shown one is left.
constexpr float PrewarmLeadSeconds = 0.5f;
constexpr int VideoTimePointInterval = 5, VideoTimePointMax = 30;

void Say(const std::string& pText) {
    Engine::Log::Warning("[VideoLRawImage] " + pText);
}

}  // namespace

void VideoLRawImage::Describe(Engine::Fields& pFields) {
    LRawImage::Describe(pFields);
    LIST_FIELDS(videoPathSource, clipMode, idlePlayMode, videoAssetPath, playOnStart, loop, segments, topArcBend,
                maskSprite, multiStateEnabled, appearVideoPath, idleVideoPaths);
}

// ---- One film

bool VideoLRawImage::ShouldUseUrl(const std::string& pPath) const {
    // In Auto, "video_garden" is an asset, while "/films/a.mp4" and anything with "://" go to the
    // player as an address.
    const bool isUrl = pPath.find("://") != std::string::npos || pPath.starts_with('/');
    return videoPathSource == VideoPathSource::Auto ? isUrl : videoPathSource == VideoPathSource::LocalUrl;
}

/// It plays or loads.
bool VideoLRawImage::IsBusyWith(const std::string& pPath) const {
    // The shown film counts only while nothing else loads. If B loads over a shown A, asking for A
    // again starts A, so the latest wish is not ignored. Callers rule out an empty path first,
    // because an empty mLoading would match it.
    return mLoading.Path == pPath || (mLoading == Item() && mShown && mShown->What.Path == pPath);
}

// The callback runs only if a load starts here; with an empty address, or one that plays or loads
// already, it is dropped.
void VideoLRawImage::LoadAsyncVideo(const std::string& pAddress, std::function<void(Clip)> pCallback) {
    if (pAddress.empty()) {
        Say("LoadAsyncVideo address is empty");
    } else if (!IsBusyWith(pAddress)) {
        Start({.Path = pAddress}, loop, std::move(pCallback));
    }
}

// Loads an asset clip at once and gives Start both path and clip: the clip spares Make the wait,
// the path lets IsBusyWith recognise the film later. The other cases go to LoadAsyncVideo, which
// warns, does nothing or takes the address.
void VideoLRawImage::LoadVideo(const std::string& pAddress) {
    if (pAddress.empty() || ShouldUseUrl(pAddress) || IsBusyWith(pAddress)) {
        LoadAsyncVideo(pAddress);
    } else if (Clip clip = ZelDriver::GlobalResSvc->LoadAsset<Engine::VideoClip>(pAddress)) {
        Start({.Path = pAddress, .Film = clip}, loop);
    } else {
        Say("LoadVideo failed to load: " + pAddress);
    }
}

void VideoLRawImage::PlayUrl(const std::string& pUrl) {
    mCodeUrl = pUrl;
    LoadAsyncVideo(pUrl);
}

// The item has no path, so IsBusyWith cannot match it, and giving the same clip again starts it
// afresh.
void VideoLRawImage::SetVideoClip(const Clip& pClip) {
    if (pClip) {
        Start({.Film = pClip}, loop);
    } else {
        Say("SetVideoClip clip is null");
    }
}

void VideoLRawImage::Release() {
    // Routines are stopped first, or a load that is still waiting could fill a slot after it has
    // been emptied.
    mRoutines.StopAll();
    CancelPrewarm();
    Retire(mComing);
    Retire(mShown);
    Texture = nullptr;
    mLoading = {};
    mIdle.clear();
    mListeners.clear();
    Data = {};
    mCodeUrl = mCodeAppear = mCodeAddress = "";
    mCodeIdle.clear();
}

void VideoLRawImage::Start(const Item& pItem, bool pLoop, std::function<void(Clip)> pCallback) {
    // Only one Load runs at a time. What is already in mComing stays there until the new Load has
    // its film or has failed.
    mRoutines.Stop(mLoad);
    mLoading = pItem;
    mLoad = mRoutines.Start(Load(pItem, pLoop, std::move(pCallback)));
}

// The item is taken by value because the coroutine outlives the caller's argument while it waits
// for the asset.
Engine::Task<VideoLRawImage::FilmPtr> VideoLRawImage::Make(Item pItem) {
    Engine::FilmSource source = {.Clip = pItem.Film};
    if (!source.Clip && ShouldUseUrl(pItem.Path)) {
        // Only LocalUrl gets here without a slash, as what Auto takes for an address contains one.
        // So "intro.mp4" is looked up through LocalFile, and "/films/intro.mp4" is used as it is.
        const bool isShort = pItem.Path.find('/') == std::string::npos;  // a file that ships
        source.Url = isShort ? IResService::LocalFile(pItem.Path).string() : pItem.Path;
    } else if (!source.Clip) {
        source.Clip = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<Engine::VideoClip>(pItem.Path);
    }
    if (!source.Clip && source.Url.empty()) {
        Say("failed to load: " + pItem.Path);
        co_return nullptr;
    }
    auto film = std::make_unique<Film>(source, pItem);
    film->Player.SetMute(Feedback::Get().IsMuted());
    // A film changes slots during its life, so the handler looks where it is at the time of the
    // failure. It retires the film instead of destroying it, since the player is still sending
    // this signal.
    film->Player.Failed.Add([this, failed = film.get()](const std::string& pWhy) {
        Engine::Log::Error("[VideoLRawImage] video url error, url=" + failed->What.Path + ", message=" + pWhy);
        // What was seen of it stays, and it can be played again.
        if (mStandby.get() == failed) {
            CancelPrewarm();
        } else if (mComing.get() == failed) {
            mLoading = {};
            Retire(mComing);
        } else if (mShown.get() == failed) {
            Retire(mShown);
        }
    });
    co_return std::move(film);
}

Engine::Task<> VideoLRawImage::Load(Item pItem, bool pLoop, std::function<void(Clip)> pCallback) {
    FilmPtr film = co_await Make(pItem);
    // The callback gets null when loading failed, but also when the film plays from an address,
    // which has no clip.
    const Clip clip = film ? std::const_pointer_cast<Engine::VideoClip>(film->Player.Source().Clip) : nullptr;
    Retire(mComing);
    if (film) {
        film->Player.Loop = pLoop;
        // Show empties mComing, so a later first frame of the same film finds no match and changes
        // nothing.
        film->Player.FirstFrame.Add([this, coming = film.get()] {
            if (mComing.get() == coming) {
                Show(std::move(mComing));
            }
        });
        mComing = std::move(film);
        // While the widget is not live the film waits unplayed in mComing, and OnEnable plays it.
        if (Live()) {
            mComing->Player.Play();
        }
    } else {
        mLoading = {};  // the next try may find it
    }
    Engine::Call(pCallback, clip);
}

// Expects a film, not null. The old one is given up only here, when the new one has a picture, so
// there is no gap between them.
void VideoLRawImage::Show(FilmPtr pFilm) {
    Retire(mShown);
    mShown = std::move(pFilm);
    // Listening begins only now, so films that are coming or standing by cannot move the states
    // on.
    mShown->Player.LoopPoint.Add([this, shown = mShown.get()] { OnLoopPoint(*shown); });
    mLoading = {};
    mHasCompletedFull = false;
    Texture = mShown->Player.Picture();
    if (isAutoSize) {
        SetNativeSizeCall();
    }
    TellTimePoint(0);
}

// Leaves the slot null and accepts a null one. The film is kept in mGone because it may be in the
// middle of a signal: its loop point can reach PlayIdle and Show, which retires that very film.
void VideoLRawImage::Retire(FilmPtr& pFilm) {
    if (pFilm) {
        pFilm->Player.Pause();
        mGone.push_back(std::move(pFilm));
    }
}

// ---- Several films

template <class T>
std::vector<VideoLRawImage::Item> VideoLRawImage::ItemsOf(T Item::*pField, const std::vector<T>& pValues) {
    // The member pointer selects which half of an item is filled: two paths become two items with
    // a Path and no Film, and clips the reverse.
    std::vector<Item> items(pValues.size());
    for (size_t i = 0; i < items.size(); ++i) {
        items[i].*pField = pValues[i];
    }
    return items;
}

void VideoLRawImage::PlayTemplate() {
    if (!multiStateEnabled) {
        if (!videoAssetPath.empty()) {
            LoadAsyncVideo(videoAssetPath);
        }
        return;
    }
    // An empty appearVideoPath makes an empty item, which StartStates takes as a sign to begin
    // with the idle films.
    StartStates({.Path = appearVideoPath}, ItemsOf(&Item::Path, idleVideoPaths));
}

/// One film, if there is one, and then the others for as long as this is seen.
void VideoLRawImage::StartStates(const Item& pAppear, std::vector<Item> pIdle) {
    mIdle = std::move(pIdle);
    if (pAppear == Item()) {
        return PlayIdle(true);
    }
    mState = VideoPlayState::Appear;
    // The appearing film does not loop; its end arrives at OnLoopPoint, which goes on to the idle
    // ones.
    Start(pAppear, false);
}

void VideoLRawImage::Play() {
    if (!mCodeUrl.empty()) {
        LoadAsyncVideo(mCodeUrl);
    } else if (!mCodeAppear.empty() && !mCodeIdle.empty()) {
        StartStates({.Path = mCodeAppear}, ItemsOf(&Item::Path, mCodeIdle));
    } else if (!mCodeAddress.empty() || !videoAssetPath.empty()) {
        LoadAsyncVideo(mCodeAddress.empty() ? videoAssetPath : mCodeAddress);
    } else {
        Say("Play: no valid code-set address configured");
    }
}

void VideoLRawImage::PlayMultiStateDirect(const Clip& pAppear, const std::vector<Clip>& pIdle) {
    if (!pAppear || pIdle.empty()) {
        Say(pAppear ? "PlayMultiStateDirect: idleClips is empty" : "PlayMultiStateDirect: appearClip is null");
        return;
    }
    StartStates({.Film = pAppear}, ItemsOf(&Item::Film, pIdle));
}

// mIdle must not be empty. A film chosen for prewarming is returned again, so PlayIdle neither
// skips one nor draws another than the one made ready. Otherwise the sequence wraps: with three
// films and mIdleIndex 2, (2 + 1) % 3 gives 0.
size_t VideoLRawImage::NextIdle(bool pIsFirst) {
    if (mPrewarmed && *mPrewarmed < mIdle.size()) {
        return mIdleIndex = *mPrewarmed;
    }
    if (idlePlayMode == IdlePlayMode::RandomFixed) {
        return static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(mIdle.size())));
    }
    return mIdleIndex = pIsFirst ? 0 : (mIdleIndex + 1) % mIdle.size();
}

void VideoLRawImage::PlayIdle(bool pIsFirst) {
    if (mIdle.empty()) {
        Say("idleVideoPaths is empty");
        return;
    }
    mState = VideoPlayState::Idle;
    const Item item = mIdle[NextIdle(pIsFirst)];
    // False just for the first film of a sequence. The later ones loop, so they keep moving until
    // their successor has its first picture.
    const bool loops = !pIsFirst || idlePlayMode == IdlePlayMode::RandomFixed;
    if (mStandby && mIsStandbyReady) {
        // Forgetting the choice lets OnUpdate prepare the film after this one.
        mPrewarmed.reset();
        mStandby->Player.Loop = loops;
        // Prewarm has muted the film and paused it at its first picture, so sound and playing are
        // restored here.
        mStandby->Player.SetMute(Feedback::Get().IsMuted());
        Show(std::move(mStandby));
        mShown->Player.Play();
    } else {
        CancelPrewarm();
        Start(item, loops);
    }
}

Engine::Task<> VideoLRawImage::Prewarm(Item pItem) {
    mIsStandbyReady = false;
    FilmPtr film = co_await Make(pItem);
    if (!film) {
        // OnUpdate can then choose again. In the Idle state this gives the film after the missing
        // one, as mIdleIndex has already moved to it.
        mPrewarmed.reset();
        co_return;
    }
    film->Player.SetMute(true);
    film->Player.FirstFrame.Add([this, warmed = film.get()] {
        // The exchange pauses the film at its first picture only, and once it has left mStandby
        // this no longer touches it.
        if (mStandby.get() == warmed && !std::exchange(mIsStandbyReady, true)) {
            warmed->Player.Pause();
        }
    });
    mStandby = std::move(film);
    mStandby->Player.Play();
}

void VideoLRawImage::CancelPrewarm() {
    // The routine goes first, or a load ending later would fill mStandby again.
    mRoutines.Stop(mPrewarm);
    mPrewarmed.reset();
    Retire(mStandby);
}

void VideoLRawImage::PlayPreviewVideo() {
    if (multiStateEnabled && mState == VideoPlayState::None && !mShown) {
        PlayTemplate();
    } else if (mShown && Live()) {
        mHasCompletedFull = false;
        mShown->Player.Play();
    }
}

void VideoLRawImage::PausePreviewVideo() {
    if (mShown) {
        mShown->Player.Pause();
    }
}

void VideoLRawImage::StopPreviewVideo() {
    if (mShown) {
        // Leaves mHasCompletedFull set, so loop points are ignored until the film is played again
        // through PlayPreviewVideo or OnEnable, or another is shown.
        Complete(VideoCompleteType::FullComplete);
        mShown->Player.Pause();
        mShown->Player.Rewind();
        CancelPrewarm();
    }
}

// ---- What others hear of it

void VideoLRawImage::OnLoopPoint(const Film& pFilm) {
    if (&pFilm != mShown.get() || mHasCompletedFull) {
        return;
    }
    // Told before the change, so listeners still see the state and the name of the film that has
    // ended.
    Complete(VideoCompleteType::SingleLoopComplete);
    if (multiStateEnabled && mState == VideoPlayState::Appear) {
        PlayIdle(true);
    } else if (multiStateEnabled && mState == VideoPlayState::Idle && idlePlayMode == IdlePlayMode::Sequential) {
        PlayIdle(false);
    }
}

void VideoLRawImage::Complete(VideoCompleteType pType) {
    // A full completion is told once until the flag is cleared: being disabled while playing and
    // then destroyed sends one signal, not two. Single loops always pass.
    if (pType != VideoCompleteType::FullComplete || !std::exchange(mHasCompletedFull, true)) {
        OnVideoComplete(pType);
    }
}

void VideoLRawImage::AddVideoTimePointListener(const Engine::ScriptRef& pListener) {
    if (pListener && std::ranges::find(mListeners, pListener) == mListeners.end()) {
        mListeners.push_back(pListener);
    }
}

std::string VideoLRawImage::currentVideoName() const {
    const auto& clip = mShown ? mShown->Player.Source().Clip : nullptr;
    return clip ? clip->Name : mShown ? mShown->What.Path : "";
}

void VideoLRawImage::TellTimePoint(int pSeconds) {
    mLastTimePoint = pSeconds;
    const std::string name = currentVideoName();
    // Goes through a copy, since a listener may add or remove listeners while it is called.
    for (const Engine::ScriptRef& listener : std::vector(mListeners)) {
        listener.Send(pSeconds, name, Data);
    }
    GlobalVideoTimePointListener.Send(pSeconds, name, Data);
}

// ---- Its life

void VideoLRawImage::OnEnable() {
    if (mShown) {
        mHasCompletedFull = false;
        mShown->Player.Rewind();
        mShown->Player.Play();
        // The points from 5 seconds on are told again after the rewind, but 0 is not.
        mLastTimePoint = 0;
    } else if (mComing) {
        mComing->Player.Play();
    } else if (playOnStart && mLoading == Item()) {
        PlayTemplate();
    }
}

void VideoLRawImage::OnUpdate() {
    // Stands before the early return so that retired films are freed even when nothing plays.
    mGone.clear();
    if (!mShown || !mShown->Player.IsPlaying()) {
        return;
    }
    const Engine::VideoPlayer& player = mShown->Player;
    // Whole division rounds down to a step: 12.7 seconds become 12, then 2 * 5 = 10. Later loops
    // tell nothing twice, because a point must exceed the last one.
    const int point =
        std::min(static_cast<int>(player.Time()) / VideoTimePointInterval * VideoTimePointInterval, VideoTimePointMax);
    if (point > mLastTimePoint) {
        TellTimePoint(point);
    }
    // An idle film of RandomFixed loops by itself and has no successor to prepare.
    const bool hasNext = mState == VideoPlayState::Appear || idlePlayMode == IdlePlayMode::Sequential;
    // An empty mPrewarmed limits this to one start per film. The length must be above 0, or the
    // time test would pass at once; a film of 8 seconds passes it at 7.5.
    if (multiStateEnabled && hasNext && !mIdle.empty() && !mPrewarmed && player.Length() > 0 &&
        player.Time() >= player.Length() - PrewarmLeadSeconds) {
        mPrewarmed = NextIdle(mState == VideoPlayState::Appear);
        mPrewarm = mRoutines.Start(Prewarm(mIdle[*mPrewarmed]));
    }
}

void VideoLRawImage::OnDisable() {
    if (mShown && mShown->Player.IsPlaying()) {
        Complete(VideoCompleteType::FullComplete);
        mShown->Player.Pause();
    }
    CancelPrewarm();
}

void VideoLRawImage::OnDestroy() {
    if (mShown) {
        // Must come before Release, which drops the film and the data listeners may ask for.
        Complete(VideoCompleteType::FullComplete);
    }
    Release();
}

void VideoLRawImage::ResetState() {
    LRawImage::ResetState();
    Release();
}

// ---- Its shape

void VideoLRawImage::Draw(Engine::DrawList& pList, const Engine::UiState& pState) {
    if (!Texture) {
        return;
    }
    if (clipMode == ClipMode::SpriteMask && maskSprite && !Material) {
        Material = Engine::Material::FromShader("UI/VideoLRawImage-Mask");
        if (Material) {
            Material->Set("_MaskTex", maskSprite->Texture);
            // Scale in xy and offset in zw: with size (0.25, 0.5) and minimum (0.5, 0), the corner
            // (1, 1) falls on (0.75, 0.5) of the sprite's texture.
            Material->Set("_MaskTex_ST", glm::vec4(maskSprite->Uv.Size, maskSprite->Uv.Min));
        }
    }
    if (clipMode != ClipMode::SimpleMesh) {
        LRawImage::Draw(pList, pState);
        return;
    }
    const Engine::Rectangle& rect = Rect();
    if (rect.Size.x <= 0 || rect.Size.y <= 0) {
        return;
    }
    // A rectangle, and half an ellipse on it as a fan.
    const int count = std::max(3, segments);
    const float top = rect.Min.y + rect.Size.y * 0.999f, middle = rect.Min.y + rect.Size.y / 2;
    // For a height of 100 from 0, a bend of 1 gives a base of 50 and an arch 50 high; a bend of 0
    // gives 99.9 and an arch of 0.1, practically flat.
    const float base = top + (middle - top) * std::clamp(topArcBend, 0.0f, 1.0f);
    const glm::vec2 radius = {rect.Size.x / 2, rect.Min.y + rect.Size.y - base};
    const glm::vec2 center = {rect.Min.x + radius.x, base};
    std::vector<glm::vec2> places = {
        rect.Min, {rect.Min.x + rect.Size.x, rect.Min.y}, {rect.Min.x + rect.Size.x, base}, {rect.Min.x, base}, center};
    std::vector<uint16_t> indices = {0, 1, 2, 0, 2, 3};
    // Places count + 1 points from right to left. With 3 segments they stand at 0, 60, 120 and 180
    // degrees and have the indices 5 to 8. Each triangle joins the centre, index 4, to a point and
    // the next one, which is why the last point starts none.
    for (int i = 0; i <= count; ++i) {
        const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / static_cast<float>(count);
        places.push_back(center + radius * glm::vec2(std::cos(angle), std::sin(angle)));
        if (i < count) {
            const auto last = static_cast<uint16_t>(places.size() - 1);
            indices.insert(indices.end(), {uint16_t{4}, last, static_cast<uint16_t>(last + 1)});
        }
    }
    const auto vertices = pList.AddTriangles(LookOf(Texture.get(), pState), places.size(), indices);
    const Engine::Color32 color = Seen(pState);
    for (size_t i = 0; i < places.size(); ++i) {
        // Texture coordinates follow the place in the whole rectangle, so the arch cuts the
        // picture without squeezing it.
        vertices[i] = {glm::vec3(Owner().WorldMatrix() * glm::vec4(places[i], 0, 1)),
                       (places[i] - rect.Min) / rect.Size, color};
    }
}

}  // namespace Tolvar::Eliminate
