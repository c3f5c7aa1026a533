/*
 * Draws the shadows of blocks in two stages: a quad for each block goes into a mask texture seen
 * from above, and that mask is then laid over the board as one tinted quad. OnUpdate compares the
 * loader's build and block counts with those seen last, and from that takes the casters anew,
 * marks the mask as stale or sets a frame for working the shadows out again. However many changes
 * come together, the mask is redrawn once, just before drawing.
 */
#include "minigames/pinball/PinBallBlockShadows.h"

#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallMgr.h"

#include <set>

using Engine::Clock;

namespace PinBall {
namespace {

constexpr int MaskWidth = 512, MaskHeight = 1024;

/// Null while blocks cast no shadows.
const PinBallConfig* ShadowConfig() {
    const PinBallConfig* config = PinBallGameManager::Config();
    return config && config->enableBlockFakeShadow ? config : nullptr;
}

/// A view from above: what lies within the bounds fills the picture.
Engine::DrawList::View Over(const Engine::Bounds& pArea) {
    // Maps x to the picture's width and z to its height, both from -1 to 1, and drops y. With a
    // middle of 4 and a half of 5, x = 9 becomes 9/5 - 4/5 = 1. Nothing is divided by half.y,
    // which is zero for the flat WorldBounds.
    const glm::vec3 middle = pArea.Center(), half = pArea.Extent();
    glm::mat4 view(0);
    view[0][0] = 1 / half.x;
    view[2][1] = 1 / half.z;
    view[3] = {-middle.x / half.x, -middle.z / half.z, 0, 1};
    return {view};
}

}  // namespace

void PinBallBlockShadows::Describe(Engine::Fields& pFields) {
    Renderer::Describe(pFields);
    LIST_FIELDS(levelLoader);
}

void PinBallBlockShadows::OnEnable() {
    Renderer::OnEnable();
    // Forgets the build seen last, so that the next update takes the level in again.
    mBuild = -1;
    mBeforeDraw = Engine::World::BeforeDraw.Add([this] {
        if (std::exchange(mDirty, false)) {
            DrawMask();
        }
    });
}

void PinBallBlockShadows::OnDisable() {
    Renderer::OnDisable();
    Engine::World::BeforeDraw.Remove(mBeforeDraw);
}

void PinBallBlockShadows::OnUpdate() {
    if (!levelLoader) {
        return;
    }
    const int blocks = levelLoader->CurrentBlockCount();
    if (mBuild != levelLoader->BuildCount) {
        mBuild = levelLoader->BuildCount;
        TakeLevel();
    } else if (blocks != mBlocks) {
        mDirty = true;
        // A wait that is running isn't prolonged: with one block gone at frame 100 and another at
        // 102, both are dealt with at 103.
        if (PinBallMgr::OnCanRecalculateBlockShadowOnDestroyed() && mDueFrame < 0) {
            mDueFrame = Clock::Frame() + RecalculateFrames;
        }
    }
    mBlocks = blocks;
    if (mDueFrame >= 0 && Clock::Frame() >= mDueFrame) {
        Recalculate();
    }
}

void PinBallBlockShadows::TakeLevel() {
    mCasters.clear();
    levelLoader->ForEachLiveBlock([&](PinBallBlock& pBlock, const PinBallBlockData&) {
        // Normal blocks alone cast, though in Recalculate live blocks of every type can hide a
        // shadow.
        if (pBlock.blockType == BlockType::Normal) {
            mCasters.push_back({&pBlock, false});
        }
    });
    Recalculate();
}

void PinBallBlockShadows::Recalculate() {
    mDueFrame = -1;
    mDirty = true;
    const PinBallConfig* config = ShadowConfig();
    std::set<std::pair<int, int>> occupied;
    levelLoader->ForEachLiveBlock([&](const PinBallBlock& pBlock, const PinBallBlockData&) {
        for (const Cell& cell : PinBallPowerupIds::GetAllPositions(pBlock.blockType, pBlock.gridX, pBlock.gridY)) {
            occupied.emplace(cell.X, cell.Y);
        }
    });
    // The row step in which the shadow falls; the sideways part of the direction isn't looked at.
    // With the default direction (1, -1) and flipY off it is -1, so a block at (3, 5) casts
    // nothing while (3, 4) is occupied.
    const int behind = config && (config->blockFakeShadowDirection.y > 0) != config->flipY ? 1 : -1;
    for (Caster& caster : mCasters) {
        caster.mShown =
            config && caster.mBlock && !occupied.contains({caster.mBlock->gridX, caster.mBlock->gridY + behind});
    }
}

Engine::Bounds PinBallBlockShadows::WorldBounds() const {
    Engine::Bounds bounds;
    if (levelLoader && levelLoader->LastBuiltData) {
        const glm::vec2 cell = levelLoader->EffectiveCellSize();
        const PinBallBoardData& board = levelLoader->LastBuiltData->board;
        const glm::vec3 corner = levelLoader->boardRoot->Position();
        bounds.Add(corner - glm::vec3(cell.x, 0, cell.y));
        bounds.Add(corner +
                   glm::vec3(cell.x * static_cast<float>(board.width), 0, cell.y * static_cast<float>(board.height)));
    }
    return bounds;
}

void PinBallBlockShadows::DrawMask() {
    const PinBallConfig* config = ShadowConfig();
    const Engine::Bounds area = WorldBounds();
    if (!config || area.Empty()) {
        return;
    }
    if (!mMask) {
        mMask = Engine::Texture::Create(MaskWidth, MaskHeight);
    }
    static const auto sShadow = Engine::Material::FromShader("PinBall/FakeBlockShadow");
    const float softness = std::clamp(config->blockFakeShadowSoftness, 0.0f, 1.0f);
    sShadow->Set("_Softness", softness);
    sShadow->Set("_Roundness", std::clamp(config->blockFakeShadowRoundness, 0.0f, 0.5f));

    const glm::vec2 cell = levelLoader->EffectiveCellSize();
    // Softer shadows get a larger quad: the defaults give 0.92 * (1 + 0.45 * 0.35), about 1.065
    // cells.
    const glm::vec2 size = cell * std::clamp(config->blockFakeShadowFootprint, 0.1f, 1.5f) * (1 + 0.45f * softness);
    const glm::vec2 way = config->blockFakeShadowDirection;
    // Almost no length means no offset, which avoids a division by zero. Otherwise (1, -1) with
    // 0.35 and cells of 0.4 moves the shadow by 0.14, about 0.099 along x and -0.099 along z.
    const float length = glm::length(way);
    const glm::vec2 offset = length <= 0.001f ? glm::vec2(0)
                                              : way / length * std::clamp(config->blockFakeShadowOffset, 0.0f, 0.5f) *
                                                    std::min(cell.x, cell.y);
    std::vector<Engine::DrawList::Instance> shadows;
    for (const Caster& caster : mCasters) {
        // mShown can be some frames old, so a block that has left play since is dropped here at
        // once.
        if (caster.mShown && caster.mBlock && caster.mBlock->InPlay()) {
            const glm::vec3 place = caster.mBlock->Owner().Position();
            glm::mat4 world(0);
            world[0].x = size.x;
            world[1].z = size.y;
            world[3] = {place.x + offset.x, 0, place.z + offset.y, 1};
            shadows.push_back({world});
        }
    }
    mList.Begin(Over(area));
    // Without shadows the list is still run, since that clears the mask of those drawn before.
    if (!shadows.empty()) {
        mList.AddMesh({.Material = sShadow.get()}, *mQuad, shadows);
    }
    mList.Run(*mMask, Engine::ClearMode::Color);
}

void PinBallBlockShadows::Draw(Engine::DrawList& pList) {
    const PinBallConfig* config = ShadowConfig();
    const Engine::Bounds area = WorldBounds();
    if (!config || !mMask || area.Empty()) {
        return;
    }
    const glm::vec4 color(glm::vec3(config->blockFakeShadowColor),
                          std::clamp(config->blockFakeShadowOpacity, 0.0f, 1.0f));
    const std::span<Engine::Vertex> corners = pList.AddQuads(LookOf(mMask.get()), 1);
    // The same pair places a corner and picks its spot in the mask; the second number runs along
    // z, as in Over.
    constexpr glm::vec2 places[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    for (size_t i = 0; i < 4; ++i) {
        const glm::vec3 place = glm::mix(area.Min, area.Max, glm::vec3(places[i].x, 0, places[i].y));
        corners[i] = {place, places[i], color};
    }
}

}  // namespace PinBall
