/*
 * Plays clips on numbered tracks and shows their sum on the objects below the skeleton. Play and
 * PlayEmpty change one track, Advance steps them all, and each then has Show build the pose anew
 * from every track. Skins and single pictures go into the set-up pose instead, beneath the clips.
 */
#include "engine/animation/Skeleton.h"

#include "engine/render/Sprite.h"

namespace Engine {

bool Skeleton::Play(std::string_view pClip, Options pOptions) {
    const Clip* clip = Clips ? Clips->Find(pClip) : nullptr;
    if (!clip) {
        return false;
    }
    if (pOptions.ResetPose) {
        ResetPose();
    }
    Track(pOptions.Track)
        .Play({clip, pOptions.StartTime, pOptions.Speed, pOptions.Loop, false, std::move(pOptions.OnComplete)},
              pOptions.Mix);
    // Shows the clip's first moment now and not only after the next Advance.
    Show();
    return true;
}

void Skeleton::PlayEmpty(float pMix, int pTrack) {
    Track(pTrack).Play({}, pMix);
    Show();
}

// Writes no pose: the nodes stay as they are until the next Show or ResetPose.
void Skeleton::ClearTracks() {
    for (ClipTrack& track : mTracks) {
        track.Clear();
    }
}

void Skeleton::ResetPose() {
    Pose().Reset();
}

float Skeleton::Length(std::string_view pClip) const {
    const Clip* clip = Clips ? Clips->Find(pClip) : nullptr;
    return clip ? clip->Length : 0;
}

bool Skeleton::SetSkin(std::string_view pName) {
    if (!Clips) {
        return false;
    }
    const auto skin = Clips->Skins.find(pName);
    if (skin == Clips->Skins.end()) {
        return false;
    }
    for (const auto& [path, sprite] : skin->second) {
        SetSprite(path, sprite);
    }
    return true;
}

void Skeleton::SetColor(const glm::vec4& pColor) {
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true)) {
        renderer->Block.Set("_Color", pColor);
    }
}

void Skeleton::SetVisible(bool pVisible) {
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true)) {
        renderer->Visible = pVisible;
    }
}

void Skeleton::SetOrder(int pOrder) {
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true)) {
        // Only the difference is added, so the template's order is kept: 3 becomes 13 with
        // SetOrder(10), then 7 with SetOrder(4).
        renderer->Order += pOrder - mOrder;
    }
    mOrder = pOrder;
}

void Skeleton::Advance(float pSeconds) {
    // A clip's event may destroy the skeleton. When Step returns false, no member may be touched
    // any more.
    const Handle<Skeleton> self = this;
    const std::function<bool()> alive = [&self] { return self != nullptr; };
    for (size_t i = 0; i < mTracks.size(); ++i) {
        if (!mTracks[i].Step(pSeconds, Events, alive)) {
            return;
        }
    }
    Show();
}

void Skeleton::Show() {
    Pose().Begin();
    // By number, so where two tracks switch the same node or picture, the later one wins.
    for (const ClipTrack& track : mTracks) {
        track.AddTo(Pose());
    }
    Pose().Apply();
}

void Skeleton::Describe(Fields& pFields) {
    Animated::Describe(pFields);
    pFields("clips", Clips);
    pFields("play", mStartClip);
    pFields("loop", mStartLoop);
}

void Skeleton::OnEnable() {
    Animated::OnEnable();
    // A clip that is already on track 0 is not replaced by the start clip.
    if (!mStartClip.empty() && (mTracks.empty() || !Current().Clip)) {
        Play(mStartClip, mStartLoop);
    }
}

void Skeleton::ResetState() {
    ClearTracks();
    ResetPose();
    SetOrder(0);
}

ClipTrack& Skeleton::Track(int pTrack) {
    const auto place = static_cast<size_t>(pTrack);
    if (place >= mTracks.size()) {
        // A deque that grows at its end leaves its elements in place, so a track whose event plays
        // on a new one can go on stepping. pTrack must not be negative.
        mTracks.resize(place + 1);
    }
    return mTracks[place];
}

}  // namespace Engine
