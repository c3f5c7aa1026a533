#pragma once

#include "engine/render/DrawList.h"
#include "engine/render/Mesh.h"
#include "minigames/pinball/PinBallLevelLoader.h"

namespace PinBall {

/// The shadows that coloured blocks throw on the board. All of them go into one mask first, so that those of neighbours
/// melt into each other; it is drawn anew only when one comes or goes. A block whose shadow would fall on another one
/// has none.
class PinBallBlockShadows : public Engine::Renderer {
public:
    static constexpr int RecalculateFrames = 3;  ///< from a block's end to the shadows that it has hidden

    Engine::Handle<PinBallLevelLoader> levelLoader;

    Engine::Bounds WorldBounds() const override;
    void Draw(Engine::DrawList& pList) override;
    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    struct Caster {
        Engine::Handle<PinBallBlock> mBlock;
        bool mShown;
    };
    void TakeLevel();
    void Recalculate();
    void DrawMask();

    std::vector<Caster> mCasters;
    int mBuild = -1, mBlocks = 0;  // of the loader, as they were seen last
    int64_t mDueFrame = -1;        // when shadows appear where blocks have gone
    bool mDirty = false;
    std::shared_ptr<Engine::Texture> mMask;
    std::shared_ptr<Engine::Mesh> mQuad = Engine::Mesh::Quad();
    Engine::DrawList mList;
    int mBeforeDraw = 0;
};

}  // namespace PinBall
