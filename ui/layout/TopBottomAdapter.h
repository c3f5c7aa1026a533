#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace Tolvar {

/// Shares the height of a node between an upper and a lower region, and draws their contents larger on higher screens:
/// each region keeps its place while its contents have the ratio of the height to the usual one.
class TopBottomAdapter : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> globalRect;
    // The two regions: direct children of globalRect, stretched both ways.
    Engine::Handle<Engine::SceneObject> topRect;
    Engine::Handle<Engine::SceneObject> bottomRect;

    float standardHeight = 1920;
    float bottomRatio = 0.5f;                    ///< of the height
    bool autoSetPivot = true;                    ///< the regions grow from the line between them
    glm::vec2 topInitialMargins = glm::vec2(0);  ///< left and right
    glm::vec2 bottomInitialMargins = glm::vec2(0);
    enum class AdapterRefreshMode { Awake, OnEnable, OnDisable, Update } refreshMode = AdapterRefreshMode::Update;

    /// False, with the reason once in the log, when the regions cannot be laid out.
    bool TryRefresh();

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override { RefreshIn(AdapterRefreshMode::Awake); }
    void OnEnable() override { RefreshIn(AdapterRefreshMode::OnEnable); }
    void OnDisable() override { RefreshIn(AdapterRefreshMode::OnDisable); }
    void OnUpdate() override;
    void OnRectChanged() override { mRefreshPending = true; }

private:
    /// How a region was before it was laid out for the first time.
    struct Baseline {
        Engine::Handle<Engine::SceneObject> Region;
        glm::vec2 Vertical;  // margins: bottom and top
        glm::vec2 Pivot;
        glm::vec3 Scale;
    };
    /// What the last layout followed from.
    struct Settings {
        glm::vec2 GlobalSize = glm::vec2(0);
        float StandardHeight = 0, BottomRatio = 0;
        bool AutoSetPivot = false;
        glm::vec2 TopMargins = glm::vec2(0), BottomMargins = glm::vec2(0);
        bool operator==(const Settings&) const = default;
    };

    void RefreshIn(AdapterRefreshMode pMoment);
    Settings Now() const;
    const char* ValidateConfig() const;
    void Prepare(Engine::SceneObject& pRegion, Baseline& pBaseline, const glm::vec2& pMargins, float pPivot) const;
    void Layout(Engine::SceneObject& pRegion, const glm::vec2& pSides, const glm::vec2& pVertical, float pScale) const;

    Baseline mTop, mBottom;
    Settings mLast;
    bool mRefreshPending = true;
    std::string mLastError;
};

}  // namespace Tolvar
