#include "board/view/EdgeController.h"

#include "board/rules/LogicApi.h"
#include "board/view/EliminatePool.h"
#include "config/tables/Board.h"
#include "engine/scene/Templates.h"
#include "resources/AssetNames.h"

namespace Tolvar::Eliminate {

namespace {

struct Look {
    CellType Type;
    glm::vec3 Color;
};
constexpr Look kLooks[] = {
    {CellType::Ice, {0.85f, 0.96f, 1}},       {CellType::Tile, {0.86f, 0.55f, 0.28f}},
    {CellType::Footcloth, {1, 0.84f, 0.42f}}, {CellType::PurpleGrass, {0.72f, 0.42f, 0.86f}},
    {CellType::Puffer, {1, 0.78f, 0.2f}},     {CellType::Sushi, {0.62f, 0.74f, 0.95f}},
    {CellType::Jelly, {0.98f, 0.5f, 0.72f}},  {CellType::Cloud, {1, 1, 1}},
    {CellType::NewCloud, {0.8f, 0.7f, 1}},    {CellType::StampAlbum, {0.72f, 0.45f, 0.25f}},
};

const Look* LookOf(const Entity* pCell) {
    const auto* cell = pCell ? pCell->TryGet<Cell>() : nullptr;
    const auto* look = cell ? std::ranges::find(kLooks, cell->CellType, &Look::Type) : std::end(kLooks);
    return look == std::end(kLooks) ? nullptr : look;
}

/// Some belong to a group of their kind, the others all together.
size_t AreaOf(const Entity* pCell) {
    const Look* look = LookOf(pCell);
    if (!look) {
        return 0;
    }
    const auto* group = pCell->TryGet<CombineCell>();
    return static_cast<size_t>(look - kLooks + 1) + (group ? std::size(kLooks) * (group->Ctrl.Index + 1) : 0);
}

}  // namespace

void EdgeController::OnLateUpdate() {
    if (mPool.Env.Context.Has<Board>()) {
        Follow(mPool.Env.Context.Get<Board>());
    }
}

void EdgeController::Reset() {
    Follow({});
}

void EdgeController::Follow(const Board& pBoard) {
    for (size_t i = 0; i < mLayers.size(); ++i) {
        mNow.assign(pBoard.Grids.size(), 0);
        for (size_t at = 0; at < mNow.size(); ++at) {
            if (const Entity* grid = mPool.Env.Context.Find(pBoard.Grids[at])) {
                mNow[at] = AreaOf(LogicApi::CellsOf(*grid)[i + 1]);
            }
        }
        if (mNow != mLayers[i].Areas) {
            mLayers[i].Areas.swap(mNow);
            Draw(pBoard, i);
        }
    }
}

void EdgeController::Draw(const Board& pBoard, size_t pLayer) {
    auto& [areas, edges] = mLayers[pLayer];
    edges.resize(std::max(edges.size(), areas.size()));
    for (size_t at = 0; at < edges.size(); ++at) {
        std::unique_ptr<Edge>& edge = edges[at];
        const size_t area = at < areas.size() ? areas[at] : 0;
        if (area == 0) {
            if (edge) {
                edge->Border.Hide();
            }
            continue;
        }
        if (!edge) {
            Engine::SceneObject* root =
                Engine::Templates::Instantiate(assetpack::GetAssetPathByName("template_elienv_area"), mPool.Root());
            if (!root) {
                return;
            }
            root->Name = "Edge";
            edge = std::make_unique<Edge>(*root);
        }
        const Entity& grid = *mPool.Env.Context.Find(pBoard.Grids[at]);
        const GridPosition place = grid.Get<GridPos>().Value;
        const Entity& cell = *LogicApi::CellsOf(grid)[pLayer + 1];
        edge->Root->SetPosition(grid.Get<Position>().Value.ConvertViewVector3());
        edge->Root->SetLocalScale(mPool.Env.RuntimeEliLogicCfg->EliScale.RawFloat());
        edge->Border.SetSortingOrder(cell.Get<CellCfg>().Cfg->ScreenLayer + 4);
        edge->Border.SetColor(glm::vec4(LookOf(&cell)->Color, 1));
        const auto has = [&, area, &areas = areas](GridPosition pStep) {
            const GridPosition other = place + pStep;
            return pBoard.Contains(other) && areas[pBoard.IndexOf(other)] == area;
        };
        edge->Border.DrawBorder(has, false);
        using P = GridPosition;
        edge->Border.ShowTile(cell.Has<CombineCell>() && has(P::Right) && has(P::UpRight) && has(P::Up));
    }
}

}  // namespace Tolvar::Eliminate
