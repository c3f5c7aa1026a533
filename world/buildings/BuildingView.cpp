/*
 * Lets designers edit a building in the scene: where it stands, which cells it occupies in each
 * state, its picture, its effects and its points for visitors and interactions. OnWake finds the
 * template's nodes by path, and the later methods work on those handles. OnUpdate snaps the object
 * to a cell, derives mPointZero from it and then runs the brush, so painting and drawing measure
 * cells from the same corner. Painted cells live in mCellDic by state; OnRefreshConfig turns them
 * into text in Values and writes that into the table rows. Points travel as lists of numbers on
 * the way in and as joined text on the way out.
 */
#include "world/buildings/BuildingView.h"

#include "config/Scalars.h"
#include "config/SchemeMgr.h"
#include "engine/async/Task.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"
#include "world/buildings/Building3DView.h"
#include "world/map/NumberUtil.h"

#include <cstring>
#include <iomanip>
#include <set>
#include <sstream>

using Engine::Input;
using Engine::SceneObject;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::Core::ZelDriver;
using namespace ZelFramework::Scheme;

namespace Tolvar::Build {

/// Three numbers, or nothing.
static std::optional<glm::vec3> VectorOf(std::string_view pText) {
    // Numbers past the third are ignored. With fewer, the caller gets nullopt and chooses its own
    // fallback.
    const std::vector<float> numbers = SchemeMgr::Trans2ArrayT<float>(pText);
    return numbers.size() < 3 ? std::nullopt : std::optional(glm::vec3(numbers[0], numbers[1], numbers[2]));
}

void BuildingView::OnWake() {
    mTexture = Owner().Find<Engine::SpriteRenderer>("SpriteRoot/Texture");
    if (!mTexture) {
        ZelFramework::HLog::Error("======> 物体结构不对 ..Texture节点下找不到 SpriteRenderer");
    }
    mBox = Owner().Find("Box");
    mEffectRoot = Owner().Find("Effect");
    const auto find = [&](const std::string& pPath) { return Engine::Handle<SceneObject>(Owner().Find(pPath)); };
    constexpr int VisitorPoints = 10, Interactions = 5;
    // A node that is not found still takes its slot as an empty handle, so index i keeps meaning
    // number i + 1 in the lists and texts below.
    for (int i = 1; i <= VisitorPoints; ++i) {
        mBuildVisitorPos.push_back(find("BuildVisitorPos/" + std::to_string(i)));
    }
    // The five nodes come first and their five child positions after them. OnGetInteraction relies
    // on these halves, and the lists given to OnSetInteraction follow the same order.
    for (const bool isPlace : {false, true}) {
        for (int i = 1; i <= Interactions; ++i) {
            const std::string number = std::to_string(i);
            mInteraction.push_back(
                find("InteractionRoot/InteractionNode" + number + (isPlace ? "/InteractionPos" + number : "")));
        }
    }
}

void BuildingView::OnUpdate() {
    // The cell is read back from the object's position, so moving the object in the scene is
    // enough to change its cell, and a position between cells is pulled onto one.
    OnSetCellPoint(Map().On3DToCellPoint(Owner().Position()).Even());
    const glm::vec2 middle = Map().On3DTo2D(Owner().Position());
    const float height = Map().CellHeight();
    // Scope / 2 is a whole-number division: for a Scope of 4 or 5 and a height h, the corner lies
    // 4h + h = 5h below the middle.
    mPointZero = {middle.x, middle.y - 2 * height * static_cast<float>(Scope / 2) - height};
    const BuildMapMgr::EditorSettings& editor = Map().Editor;
    if (mTexture && (BuildingTypeInt == BuildType::Building || BuildingTypeInt == BuildType::Terrain)) {
        mTexture->Owner().SetActive(BuildingTypeInt == BuildType::Building ? editor.ShowBuilding : editor.ShowTerrain);
    }
    if (auto* touched = mBox ? mBox->Get<Engine::Collider>() : nullptr) {
        touched->SetEnabled(!editor.IsWorldBrushCell);  // who paints the world touches the ground below buildings
    }
    if (Input::ButtonDown(0) || Input::ButtonDown(1)) {
        mActiveInput = true;
        // The left button adds and the right one erases; if both go down in the same frame, adding
        // wins.
        BrushAddState = Input::ButtonDown(0);
    }
    // Letting go of either button ends the stroke, even while the other is still held.
    mActiveInput = mActiveInput && !Input::ButtonUp(0) && !Input::ButtonUp(1);
    if (mActiveInput && editor.IsBuildingBrushCell && !editor.IsWorldBrushCell && editor.IsBuildingID == Id) {
        Brush();
    }
}

void BuildingView::Brush() {
    const auto hit = Map().Camera() ? Map().OnRayCast({BuildMapMgr::Layer_3D}) : std::nullopt;
    if (!hit) {
        return;
    }
    // Measured from mPointZero, the cell is local to the footprint, with (0, 0) at its corner.
    // OnUpdate has to set mPointZero before this.
    const CellPoint cell = Map().On3DToCellPoint(hit->Point + glm::vec3(0, 0, 0.5f), mPointZero);
    CellDic& cells = mCellDic.at(static_cast<size_t>(BuildingStateInt));
    if (!BrushAddState) {
        // Erasing takes only the cell under the pointer, whatever the brush size, and the loops
        // below do not run then.
        cells.erase(cell.OnKey());
    }
    // A BrushScope of 1 paints one cell, 2 a square of 3 by 3. Cells outside the footprint are
    // dropped: with a reach of 1 at (0, 0), x and y run from -1 to 1 and four cells remain.
    const int reach = Map().Editor.BrushScope - 1;
    for (int x = cell.x - reach; BrushAddState && x <= cell.x + reach; ++x) {
        for (int y = cell.y - reach; y <= cell.y + reach; ++y) {
            if (x >= 0 && y >= 0 && x < Scope && y < Scope) {
                cells.emplace(CellPoint{x, y}.OnKey(), CellPoint{x, y});
            }
        }
    }
    OnRefreshConfig();
}

void BuildingView::OnSetCells(int pScope, std::string_view pCells, int pState) {
    // Replaces what the state had. The text is read with pScope, while OnGetCells writes with the
    // member Scope, which is not set here. A state out of range throws, as at() does.
    mCellDic.at(static_cast<size_t>(pState)) = BuildMapMgr::OnGetCellDicByCells(pScope, pCells, 1);
}

std::string BuildingView::OnGetCells(int pState) const {
    return BuildMapMgr::OnGetBuildingCells(Scope, mCellDic.at(static_cast<size_t>(pState)));
}

void BuildingView::OnResetBrush() {
    // Clears the current state only. Values and the table rows keep the old text until
    // OnRefreshConfig runs.
    mCellDic.at(static_cast<size_t>(BuildingStateInt)).clear();
}

// ---- The tables

/// Columns that a row does not have are left out.
static void Write(const BuildingView::Row& pRow, std::string_view pColumn, const std::string& pValue) {
    // No table, or an index past its end, makes the write do nothing, so OnRefreshConfig can write
    // to both of its rows without asking whether they are set.
    const bool isThere = pRow.Table && pRow.Index < pRow.Table->List().size();
    const Column* column = isThere ? pRow.Table->Type().FindColumn(pColumn) : nullptr;
    if (!column) {
        return;
    }
    Rows& rows = pRow.Table->List();
    std::byte* field = const_cast<std::byte*>(rows.Row(pRow.Index)) + column->Offset;  // the table is the caller's own
    // Copies as many bytes as the argument's type has, so the type passed for a column must match
    // the one stored in the row.
    const auto set = [&](const auto& pAs) { std::memcpy(field, &pAs, sizeof(pAs)); };
    switch (column->Type) {
        case ColumnType::Int: set(NumberUtil::OnIntParse(pValue)); break;
        case ColumnType::Float: set(Json2Bytes::ParseScalar<float>(pValue).value_or(0)); break;
        // Any other text, "TRUE" included, is stored as false.
        case ColumnType::Bool: set(pValue == "1" || pValue == "true"); break;
        // The field gets what Keep returns and not pValue itself, because the raw bytes of a
        // std::string would refer to memory that the string still owns.
        case ColumnType::Text: set(rows.Keep(pValue)); break;
    }
}

void BuildingView::OnRefreshConfig() {
    // Decorations have one set of cells, kept under state 3; buildings and obstacles have states 1
    // to 3. Terrain has no cells but still gets its place, Scope and Is3D, and other types write
    // nothing.
    if (BuildingTypeInt == BuildType::GlobalDecoration) {
        Values["Cells"] = OnGetCells(3);
    } else if (BuildingTypeInt == BuildType::Building || BuildingTypeInt == BuildType::Obstacles) {
        Values["TodoCells"] = OnGetCells(1);
        Values["DoingCells"] = OnGetCells(2);
        Values["DoneCells"] = OnGetCells(3);
    } else if (BuildingTypeInt != BuildType::Terrain) {
        return;
    }
    Values["CellPoint"] = std::to_string(mCellPoint.x) + "," + std::to_string(mCellPoint.y);
    Values["Scope"] = std::to_string(Scope);
    Values["Is3D"] = std::to_string(Is3D);
    // Whatever else is already in Values is written again too, not just the columns set above.
    for (const auto& [column, value] : Values) {
        Write(mRow, column, value);
        Write(mMetaAssetRow, column, value);
    }
    // Written last, so it overrides an "Id" in Values, and to mRow only, so the meta asset's row
    // does not take over this Id.
    Write(mRow, "Id", std::to_string(Id));
}

// ---- Its place and look

void BuildingView::OnSetCellPoint(const CellPoint& pPoint) {
    // The cell and the object's position change together here. A cell with odd numbers lasts only
    // until OnUpdate reads the position back through Even().
    mCellPoint = pPoint;
    Owner().SetPosition(Map().OnCellePointTo3D(pPoint));
}

void BuildingView::OnChangePosByCellPoint(std::string_view pPoint) {
    // Starts from the current cell, so that anything OnSet leaves untouched keeps its value.
    CellPoint cell = mCellPoint;
    cell.OnSet(pPoint);
    OnSetCellPoint(cell);
}

void BuildingView::OnSetType(BuildType pType) {
    BuildingTypeInt = pType;
    if (mBox) {
        mBox->SetActive(pType != BuildType::Terrain);
    }
}

void BuildingView::OnSetIs3D() {
    if (mTexture) {
        StandPicture(mTexture->Owner(), Is3D, 90);
    }
}

void BuildingView::OnLoadTexture(std::shared_ptr<Engine::Sprite> pSprite) {
    if (!mTexture) {
        return;
    }
    mTexture->Sprite = std::move(pSprite);
    auto* touched = mBox ? mBox->Get<Engine::Collider>() : nullptr;
    if (touched && mTexture->Sprite) {
        // The box takes the picture's width and height and keeps its own depth. Without a picture
        // it keeps its last size.
        touched->Size = glm::vec3(mTexture->Sprite->Size(), touched->Size.z);
        touched->Changed();
    }
}

void BuildingView::OnSetSpriteScale(std::string_view pScale) {
    // Text that is not three numbers leaves the scale as it is, whereas OnSetTextureAxis falls
    // back to the origin.
    if (const auto scale = VectorOf(pScale); scale && mTexture) {
        mTexture->Owner().SetLocalScale(*scale);
    }
}

void BuildingView::OnSetTextureAxis(std::string_view pPoint) {
    if (mTexture) {
        mTexture->Owner().SetLocalPosition(VectorOf(pPoint).value_or(glm::vec3(0)));
    }
}

glm::vec3 BuildingView::OnGetTextureAxis() const {
    return mTexture ? mTexture->Owner().LocalPosition() : glm::vec3(0);
}

void BuildingView::ShowEffects(const std::vector<std::string>& pNames) {
    // Effects named again are kept running instead of being made anew: going from A, B to B, C
    // keeps B, creates C and releases A. The set drops names given twice.
    auto last = std::exchange(mEffects, {});
    for (const std::string& name : std::set(pNames.begin(), pNames.end())) {
        // For a new name, last[name] adds an empty entry, which the erase removes again; what
        // remains in last is what has to be released. An effect that is still empty is tried again
        // on the next call.
        auto& effect = mEffects[name] = last[name];
        last.erase(name);
        if (!effect && mEffectRoot && !name.empty()) {
            effect = ZelDriver::GlobalResSvc->Instantiate(name, {mEffectRoot});
        }
    }
    for (const auto& [name, effect] : last) {
        ZelDriver::GlobalResSvc->ReleaseInstance(effect);
    }
}

void BuildingView::OnLoadEffectList(const std::vector<std::string>& pNames) {
    // From the names a, b, c a building shows all three and a decoration b and c. Other types show
    // none, which also releases what was there.
    const size_t first = BuildingTypeInt == BuildType::Building           ? 0
                         : BuildingTypeInt == BuildType::GlobalDecoration ? 1
                                                                          : pNames.size();
    // The min keeps the start within the list when a decoration is given no names.
    ShowEffects({pNames.begin() + static_cast<ptrdiff_t>(std::min(first, pNames.size())), pNames.end()});
}

// ---- Points

/// Two digits behind the point for places, as many as it takes for angles.
static std::string TextOf(const std::vector<Engine::Handle<SceneObject>>& pNodes, bool pWithAngles) {
    std::ostringstream text;
    bool isAnySet = false;
    for (const auto& node : pNodes) {
        // A missing node is written as zeros to keep the others in their places: one node at (1,
        // 2, 3) and one missing give "1.00,2.00,3.00|0.00,0.00,0.00".
        const glm::vec3 place = node ? node->LocalPosition() : glm::vec3(0);
        isAnySet = isAnySet || place != glm::vec3(0);
        text << (text.tellp() > 0 ? "|" : "") << std::fixed << std::setprecision(2) << place.x << ',' << place.y << ','
             << place.z;
        if (pWithAngles) {
            const glm::vec3 angles = node ? node->LocalAngles() : glm::vec3(0);
            text << std::defaultfloat << std::setprecision(6) << ',' << angles.x + 0.0f << ',' << angles.y + 0.0f << ','
                 << angles.z + 0.0f;  // never -0
        }
    }
    // Only places count as set, so points that are turned but all stand at the origin give an
    // empty text.
    return isAnySet ? text.str() : "";
}

void BuildingView::OnSetBuildVisitorPos(const Lists& pPoints) {
    for (size_t i = 0; i < std::min(pPoints.size(), mBuildVisitorPos.size()); ++i) {
        // Expects a place and then angles, the order in which TextOf writes them. A shorter entry
        // leaves its point unchanged.
        if (const auto& to = pPoints[i]; to.size() > 5 && mBuildVisitorPos[i]) {
            mBuildVisitorPos[i]->SetLocalPosition({to[0], to[1], to[2]});
            mBuildVisitorPos[i]->SetLocalAngles({to[3], to[4], to[5]});
        }
    }
}

std::string BuildingView::OnGetBuildVisitorPos() const {
    return TextOf(mBuildVisitorPos, true);
}

void BuildingView::OnSetInteraction(const Lists& pPoints) {
    for (size_t i = 0; i < std::min(pPoints.size(), mInteraction.size()); ++i) {
        if (const auto& to = pPoints[i]; to.size() > 2 && mInteraction[i]) {
            mInteraction[i]->SetLocalPosition({to[0], to[1], to[2]});
        }
    }
}

std::string BuildingView::OnGetInteraction() {
    // Reading also moves the nodes: those in the first half that are set get a revised world
    // position before the text is made. The second half are their children and move along with
    // their local places unchanged. Nodes at the origin are skipped, since moving them would make
    // them count as set.
    for (size_t i = 0; i < mInteraction.size() / 2; ++i) {
        if (const auto& node = mInteraction[i]; node && node->LocalPosition() != glm::vec3(0)) {
            node->SetPosition(Map().OnRevised3DPos(node->Position()));
        }
    }
    return TextOf(mInteraction, false);
}

/// Copies the children's places that are set in pFrom and not yet in pTo; a place in the middle counts as not set.
static void CopyPoints(const SceneObject& pFrom, const SceneObject& pTo) {
    // Children are paired by index up to the shorter list. Places already set in pTo are not
    // overwritten, so a second call changes nothing more.
    for (size_t i = 0; i < std::min(pFrom.Children().size(), pTo.Children().size()); ++i) {
        const SceneObject& from = *pFrom.Children()[i];
        SceneObject& to = *pTo.Children()[i];
        if (from.LocalPosition() != glm::vec3(0) && to.LocalPosition() == glm::vec3(0)) {
            to.SetLocalPosition(from.LocalPosition());
            to.SetLocalRotation(from.LocalRotation());
        }
    }
}

// The handle is taken by value because the coroutine outlives the caller's expression; it is
// checked, and the parents are looked up, only after the wait.
Engine::Task<> BuildingView::ChangeProperties(Engine::Handle<SceneObject> pPart) {
    co_await Engine::Seconds(3);
    const SceneObject* root = pPart ? pPart->Parent() : nullptr;
    const SceneObject* building = root ? root->Parent() : nullptr;
    if (!building) {
        co_return;
    }
    ZelFramework::HLog::Debug("ChangeProperties {0}", building->Name);
    const auto copy = [&](const char* pFrom, const char* pTo, bool pOnlyWhole) {
        const SceneObject *from = building->Find(pFrom), *to = pPart->Find(pTo);
        const auto isSet = [](const SceneObject* pPoint) { return pPoint->LocalPosition() != glm::vec3(0); };
        // With pOnlyWhole, a single child at the origin stops the whole copy. Visitor points are
        // copied one by one, interaction points all or not at all.
        if (from && to && (!pOnlyWhole || std::ranges::all_of(from->Children(), isSet))) {
            CopyPoints(*from, *to);
        }
    };
    copy("BuildVisitorPos", "Root/BuildVisitorNode", false);
    copy("InteractionRoot", "Root/TakeoutNode", true);
}

// ---- What designers see

void BuildingView::DrawEdge(const glm::vec2& pFrom, const glm::vec2& pTo, const glm::vec4& pColor) {
    const auto place = [&](const glm::vec2& pCell) {
        // Fractions and the far edge are valid too, since a cell is just a number of steps along
        // the two map directions from mPointZero. The camera must exist, which OnGui checks before
        // drawing.
        const glm::vec2 onMap = mPointZero + pCell.x * Map().DirectionX() + pCell.y * Map().DirectionY();
        const glm::vec3 seen = Map().Camera()->WorldToScreen(Map().On2DTo3D(onMap, true));
        // Screen heights count from the bottom and the drawn lines from the top, hence the flip.
        return glm::vec2(seen.x, ScreenSize().y - seen.y);
    };
    DrawLine(place(pFrom), place(pTo), pColor, 2);
}

void BuildingView::DrawCell(const CellPoint& pCell, const glm::vec4& pColor) {
    // Marks the cell with its two diagonals: (2, 1) gets a line from (2, 1) to (3, 2) and one from
    // (3, 1) to (2, 2).
    const glm::vec2 at(pCell.x, pCell.y);
    DrawEdge(at, at + glm::vec2(1, 1), pColor);
    DrawEdge(at + glm::vec2(1, 0), at + glm::vec2(0, 1), pColor);
}

void BuildingView::OnGui() {
    if (!Map().Camera()) {
        return;
    }
    if (mBox) {
        // Repeats the terrain rule of OnSetType and also hides the box while the brush is on.
        mBox->SetActive(!BrushEnable && BuildingTypeInt != BuildType::Terrain);
    }
    const auto side = static_cast<float>(Scope);
    // Includes side itself to close the grid: a Scope of 4 needs five lines each way.
    for (float i = 0; BrushEnable && i <= side; ++i) {
        DrawEdge({i, 0}, {i, side}, {0, 1, 0, 0.5f});
        DrawEdge({0, i}, {side, i}, {0, 1, 0, 0.5f});
    }
    // Decorations have only one state.
    const int state = BuildingTypeInt == BuildType::GlobalDecoration ? 3 : BuildingStateInt;
    for (const auto& [key, cell] : mCellDic.at(static_cast<size_t>(state))) {
        if (Map().Editor.ShowBuildingCell) {
            DrawCell(cell, {1, 0, 0, 0.6f});
        }
    }
}

}  // namespace Tolvar::Build
