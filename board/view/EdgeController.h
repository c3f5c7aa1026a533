#pragma once

#include "board/view/CombineView.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <vector>

namespace Tolvar::Eliminate {

struct Board;
class EliminatePool;

/// Obstacles that lie side by side and belong together have one border around them all, in their colour. It follows the
/// board, whatever changed on it since the last frame.
class EdgeController {
public:
    explicit EdgeController(EliminatePool& pPool) : mPool(pPool) {}
    void OnLateUpdate();
    void Reset();

private:
    /// A grid's part of the border, made when it is needed for the first time.
    struct Edge {
        explicit Edge(Engine::SceneObject& pRoot) : Root(&pRoot), Border(pRoot) {}
        Engine::Handle<Engine::SceneObject> Root;
        CombineView Border;
    };
    /// By grid, as of the last frame.
    struct Layer {
        std::vector<size_t> Areas;  ///< the same number for those that belong together; 0 for none
        std::vector<std::unique_ptr<Edge>> Edges;
    };
    void Follow(const Board& pBoard);
    void Draw(const Board& pBoard, size_t pLayer);

    EliminatePool& mPool;
    std::array<Layer, 3> mLayers;
    std::vector<size_t> mNow;
};

}  // namespace Tolvar::Eliminate
