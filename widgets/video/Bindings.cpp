/*
 * Hands the film widget to scripts: its methods, its completion event and the values they may read
 * are listed once, under the names scripts call. Most entries go straight to a member, and lambdas
 * step in where the script side needs another form.
 */
#include "engine/script/Script.h"
#include "widgets/video/VideoLRawImage.h"

namespace Tolvar::Eliminate {

void BindVideo(Engine::Script& pScript) {
    using Film = VideoLRawImage;
    // TryBeginLoad takes no address but passes videoAssetPath to LoadAsyncVideo, so it does
    // nothing while that path plays or loads. CurrentState reaches scripts as a number: 0 for
    // None, 1 for Appear, 2 for Idle.
    pScript.Class<Film, LRawImage>("VideoLRawImage")
        .Method("TryBeginLoad", [](Film& pFilm) { pFilm.LoadAsyncVideo(pFilm.videoAssetPath); })
        .Method("LoadAsyncVideo", &Film::LoadAsyncVideo)
        .Method("LoadVideo", &Film::LoadVideo)
        .Method("PlayUrl", &Film::PlayUrl)
        .Method("SetVideoClip", &Film::SetVideoClip)
        .Method("Release", &Film::Release)
        .Method("SetVideoUrl", &Film::SetVideoUrl)
        .Method("SetAppearVideoPath", &Film::SetAppearVideoPath)
        .Method("SetIdleVideoPaths", &Film::SetIdleVideoPaths)
        .Method("SetShortAddress", &Film::SetShortAddress)
        .Method("Play", &Film::Play)
        .Method("PlayMultiStateDirect", &Film::PlayMultiStateDirect)
        .Method("PlayPreviewVideo", &Film::PlayPreviewVideo)
        .Method("PlayPreviewVideo", &Film::SetVideoClip)
        .Method("PausePreviewVideo", &Film::PausePreviewVideo)
        .Method("StopPreviewVideo", &Film::StopPreviewVideo)
        .Method("AddVideoTimePointListener", &Film::AddVideoTimePointListener)
        .Method("RemoveVideoTimePointListener", &Film::RemoveVideoTimePointListener)
        .Method("ClearVideoTimePointListeners", &Film::ClearVideoTimePointListeners)
        .Method("SetData", [](Film& pFilm, const Engine::ScriptRef& pData) { pFilm.Data = pData; })
        .Event("OnVideoComplete", &Film::OnVideoComplete)
        .Property("CurrentState", [](Film& pFilm) { return static_cast<int>(pFilm.CurrentState()); })
        .Property("currentVideoName", &Film::currentVideoName)
        .Fields();
    pScript.Class<Engine::VideoClip>("VideoClip").Property("Name", [](Engine::VideoClip& pClip) { return pClip.Name; });
    // The listener is static, so this is a function with a dotted name and no film is passed. A
    // second call replaces the listener of the first.
    pScript.Function("VideoLRawImage.SetGlobalVideoTimePointListener",
                     [](const Engine::ScriptRef& pListener) { Film::GlobalVideoTimePointListener = pListener; });
}

}  // namespace Tolvar::Eliminate
