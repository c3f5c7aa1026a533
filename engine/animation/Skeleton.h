#pragma once

#include "engine/animation/Animated.h"
#include "engine/render/Renderer.h"

#include <glm/vec4.hpp>

#include <deque>

namespace Engine {

/// An object whose parts are the objects below it, moved by clips that code names: on several tracks, of which later
/// ones go over earlier ones.
///
///     skeleton.Play("trigger", {.OnComplete = [this] { Recycle(); }});
class Skeleton : public Animated {
public:
    std::shared_ptr<ClipSet> Clips;

    struct Options {
        bool Loop = false;
        float Speed = 1;
        bool ResetPose = false;
        float StartTime = 0;
        float Mix = 0;  ///< seconds to fade over from the last clip
        int Track = 0;
        /// Called at the end of the clip, and of each loop; not when it is replaced, cleared or switched off.
        std::function<void()> OnComplete;
    };
    /// False, and nothing changed, when there is no such clip.
    bool Play(std::string_view pClip, Options pOptions);
    bool Play(std::string_view pClip, bool pLoop = false) { return Play(pClip, Options{.Loop = pLoop}); }
    /// Fades a track to the set-up pose.
    void PlayEmpty(float pMix = 0, int pTrack = 0);
    void ClearTracks();
    void ResetPose();

    /// 0 for a missing clip.
    float Length(std::string_view pClip) const;
    bool Has(std::string_view pClip) const { return Clips && Clips->Find(pClip); }
    /// What plays on a track; its clip is null when nothing does.
    ClipTrack::Playing& Current(int pTrack = 0) { return Track(pTrack).Current(); }

    /// False for a missing one.
    bool SetSkin(std::string_view pName);
    void SetSprite(std::string_view pNode, std::shared_ptr<Sprite> pSprite) {
        Pose().SetSprite(pNode, std::move(pSprite));
    }

    // Colour, visibility and order change all renderers below the skeleton. Clips run on while it is invisible.
    void SetColor(const glm::vec4& pColor);
    void SetVisible(bool pVisible);
    /// Adds to the orders of the template.
    void SetOrder(int pOrder);

    void Advance(float pSeconds) override;
    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void ResetState() override;

private:
    ClipTrack& Track(int pTrack);
    void Show();

    std::deque<ClipTrack> mTracks;  // a clip's event may play something on a new one
    std::string mStartClip;
    bool mStartLoop = true;
    int mOrder = 0;
};

}  // namespace Engine
