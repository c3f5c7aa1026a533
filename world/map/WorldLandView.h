#pragma once

#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "world/map/CellPoint.h"

#include <string>
#include <vector>

namespace Tolvar::Wrold {

/// A land on the map of all lands. It always stands in the middle of a cell: wherever it is put, it jumps there in the
/// next frame.
class WorldLandView : public Engine::Component {
public:
    int Id = 0, LandId = 0, RewardId = 0;
    int WorldLandTypeInt = 1;
    std::string SpriteName, SpritePos, Effect;
    // The numbers as they are now: "x,y" and "x,y,z".
    std::string CellPoint, Scale;

    /// Lists that are too short change nothing.
    void OnSetCellPoint(const std::vector<int>& pCellPoint);
    Build::CellPoint OnGetCellPoint() const { return mCellPoint; }
    void OnSetScale(const std::vector<float>& pScale);
    /// The picture's place within the land: "x,y,z", or nothing for the middle.
    void OnSetTextureAxis(const std::string& pPoint);
    void OnSetTextureAxis(const glm::vec3& pPoint);
    glm::vec3 OnGetTextureAxis() const;
    void OnLoadSprite(std::shared_ptr<Engine::Sprite> pSprite);
    /// Unless it has the one of that name already.
    void OnLoadEffect(const Engine::SceneObject* pTemplate);

    OVERRIDE_FIELDS(Id, LandId, RewardId, WorldLandTypeInt, SpriteName, SpritePos, Effect)
    void OnWake() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::SpriteRenderer> mSpriteRenderer;
    Engine::Handle<Engine::SceneObject> mEffectRoot;
    Build::CellPoint mCellPoint;
};

}  // namespace Tolvar::Wrold
