#pragma once

#include "config/Table.h"
#include "engine/render/Sprite.h"
#include "engine/ui/DebugGui.h"
#include "world/map/BuildMapMgr.h"

#include <array>
#include <map>
#include <string>
#include <vector>

namespace Tolvar::Build {

enum class BuildType { Node, Building, GlobalDecoration, Terrain, Cloud, Obstacles };

/// For those who design lands: stands on the template of a building, decoration, piece of terrain or obstacle, keeps it
/// on the cells, has its footprint painted with the mouse, and writes what was made into the rows of the tables. The
/// primary button paints, the secondary one erases, while BuildMapMgr::Editor says that this one is meant.
///
///     view.mRow = {&buildings, 4};           // of a table that belongs to the caller
///     view.mMetaAssetRow = {&pictures, 4};
///     view.Values["Cost"] = "200,400";
///     view.OnRefreshConfig();
class BuildingView : public Engine::DebugGui {
public:
    int Id = 0;
    int Scope = 0;  ///< cells to each side
    int Is3D = 0;
    BuildType BuildingTypeInt = BuildType::Node;
    int BuildingStateInt = 1;  ///< whose cells are painted: 1 to 3
    bool BrushEnable = false;  ///< shows the lattice in place of what can be touched

    /// What else its rows are to hold, by their columns; the picture's row has columns of its own.
    std::map<std::string, std::string> Values;
    struct Row {
        ZelFramework::Scheme::Table* Table = nullptr;
        size_t Index = 0;
    };
    Row mRow, mMetaAssetRow;
    void OnRefreshConfig();

    // ---- Its cells, in its own lattice

    void OnSetCells(int pScope, std::string_view pCells, int pState);
    std::string OnGetCells(int pState) const;
    void OnResetBrush();

    // ---- Where it is and how it looks

    CellPoint OnGetCellPoint() const { return mCellPoint; }
    void OnSetCellPoint(const CellPoint& pPoint);
    void OnChangePosByCellPoint(std::string_view pPoint);  ///< "x;y"
    void OnSetType(BuildType pType);
    void OnSetIs3D();
    /// Sets the picture; the area that can be touched becomes as large as the picture.
    void OnLoadTexture(std::shared_ptr<Engine::Sprite> pSprite);
    void OnSetSpriteScale(std::string_view pScale);  ///< "x;y;z"
    void OnSetTextureAxis(std::string_view pPoint);  ///< the same; nothing for the middle
    glm::vec3 OnGetTextureAxis() const;
    /// Replaces the effects that are shown; an effect that is shown already goes on playing.
    void OnLoadEffect(const std::string& pName) { ShowEffects({pName}); }
    /// Shows a building's effects. A decoration's first one is left out: the game plays it when it is put down.
    void OnLoadEffectList(const std::vector<std::string>& pNames);

    // ---- Where people stand. Points in the middle count as not set.

    using Lists = std::vector<std::vector<float>>;
    void OnSetBuildVisitorPos(const Lists& pPoints);  ///< each a place and angles
    std::string OnGetBuildVisitorPos() const;
    void OnSetInteraction(const Lists& pPoints);
    std::string OnGetInteraction();  ///< after moving them to the middles of their cells
    /// Copies a building's points to those points of the part inside it that are not set: the visitors' points, and the
    /// counter's if all of them are set. Waits 3 seconds first, in which the part may still be put together.
    static Engine::Task<> ChangeProperties(Engine::Handle<Engine::SceneObject> pPart);

    OVERRIDE_FIELDS(Id, Scope, Is3D, BuildingStateInt, BrushEnable, BuildingTypeInt)
    void OnWake() override;
    void OnUpdate() override;

private:
    void OnGui() override;
    void ShowEffects(const std::vector<std::string>& pNames);
    void Brush();
    void DrawCell(const CellPoint& pCell, const glm::vec4& pColor);
    void DrawEdge(const glm::vec2& pFrom, const glm::vec2& pTo, const glm::vec4& pColor);

    std::array<CellDic, 4> mCellDic;  // by state
    CellPoint mCellPoint;
    glm::vec2 mPointZero = glm::vec2(0);  // of its lattice on the map
    bool mActiveInput = false, BrushAddState = false;
    Engine::Handle<Engine::SpriteRenderer> mTexture;
    Engine::Handle<Engine::SceneObject> mBox, mEffectRoot;
    std::vector<Engine::Handle<Engine::SceneObject>> mBuildVisitorPos, mInteraction;
    std::map<std::string, Engine::Handle<Engine::SceneObject>> mEffects;  // shown effects, by their templates
};

}  // namespace Tolvar::Build
