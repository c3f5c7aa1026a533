#pragma once

#include "audio/haptics/HapticClips.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioClip.h"
#include "engine/ui/Controls.h"

namespace VeyraVibrations {

/// Shakes its object about where it stands.
class Shaker : public Engine::Component {
public:
    float Strength = 1;  ///< how far
    float Rate = 10;     ///< times a second
    void Shake(float pSeconds);
    void Stop() { mRest = 0; }
    void OnWake() override { mPlace = Owner().LocalPosition(); }
    void OnUpdate() override;

private:
    glm::vec3 mPlace = {};
    float mRest = 0, mNext = 0;
};

/// Draws how two values have been lately, as bars: the first by their height, the second by their colour.
class CurveDisplay : public Engine::Graphic {
public:
    void Add(float pAmplitude, float pFrequency);
    void Clear() { mValues.clear(); }
    void Draw(Engine::DrawList& pList, const Engine::UiState& pState) override;

private:
    static constexpr size_t Most = 60;
    std::vector<glm::vec2> mValues;
};

/// For designers, in a scene of their own that does not ship: plays a clip on a phone together with an animation, and
/// shows its strength and height meanwhile. The content may come from a server of the house; it passes the same checks
/// as any update.
class VibrationsEffectShow : public Engine::Component {
public:
    // Set in the scene; whatever is missing is not shown.
    std::string DownloadUrl;
    std::string ClipFolder = "Assets/GameData/Config/VibrateConfig/ANDROID/";
    std::string MediaFolder = "Assets/templates/";
    bool IsSimulation = false;  ///< nothing is downloaded
    std::string hapticClipName, mediaName = "Image", mediaClipName = "move";
    Engine::Handle<Engine::InputField> hapticNameInput, mediaNameInput, mediaClipNameInput;
    Engine::Handle<Engine::SceneObject> MediaRoot;
    Engine::Handle<Shaker> Logo, MediaRootShaker;
    Engine::Handle<Engine::Button> ContinuousButton, EmphasisButton;
    Engine::Handle<Engine::Slider> EmphasisAmplitudeSlider, EmphasisFrequencySlider;
    Engine::Handle<Engine::Label> ContinuousAmplitudeText, ContinuousFrequencyText, ContinuousDurationText,
        ContinuousButtonText, EmphasisAmplitudeText, EmphasisFrequencyText;
    Engine::Handle<CurveDisplay> TargetCurve, EmphasisTargetCurve;
    std::shared_ptr<Engine::AudioClip> DebugAudioEmphasis, DebugAudioContinuous;

    /// Begins a preview, or stops the one that runs.
    void ContinuousHapticsButton();
    void UpdateEmphasisHaptics();
    bool IsActive() const { return _continuousActive; }

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    Engine::Task<> StartPreview();
    Engine::Task<> UpdateAssets();
    void PlayHapticClip(const std::string& pName);
    void PlayMedia(const std::string& pName, const std::string& pState);
    std::string FindTemplate(const std::string& pName) const;
    void UpdateEmphasis();
    void ResetPlayState();

    bool _continuousActive = false, isChecking = false;
    size_t _amplitudeIndex = 0, _frequencyIndex = 0;
    float _playTime = 0, _playDuration = 0;
    float ContinuousAmplitude = 1, ContinuousFrequency = 1, EmphasisAmplitude = 1, EmphasisFrequency = 1;
    std::vector<Haptics::amplitudeItem> amplitudeList;
    std::vector<Haptics::frequencyItem> frequencyList;
    std::shared_ptr<Haptics::HapticClip> hapticAsset;
    Engine::Handle<Engine::SceneObject> mediaSceneObject;
    int mContinuousSound = -1;
    int mStopped = 0;
};

}  // namespace VeyraVibrations
