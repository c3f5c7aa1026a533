/*
 * Finds the data of levels and warms up the pools before one begins. LevelOf asks the cache first,
 * then gets an asset key for the level from a manifest, loads the text and has it parsed and kept
 * in mLevels. OnPreload takes the level from there, works out how many objects of each template it
 * needs and gives these numbers to the pool service. The static getters choose their numbers by
 * the device tier that GetDeviceLv reports.
 */
#include "minigames/pinball/PinBallMgr.h"

#include "engine/core/Clock.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "resources/IResService.h"
#include "resources/PoolService.h"

#include <array>

using ZelFramework::Format;
using ZelFramework::QsDebug;
using ZelFramework::Core::ZelDriver;

namespace PinBall {
namespace {

constexpr const char* BlockTemplates = "PinBallBlockTemplateMap";

// Only 4 is a variant of its own; 0, 3 and 5 all become 3. The cache key and the manifest name
// both use the result, so such values share their levels.
int VariantOf(int pGuideLineValue) {
    return pGuideLineValue == 4 ? 4 : 3;
}

// Effects and how many of them a level needs at once, if it has blocks of the type; Normal stands for every level.
struct Need {
    BlockType mFor;
    const char* mTemplate;
    int mCount;
};
// Row and column clears name the same template. OnPreload takes the larger count per template, so
// a level with both needs 15 of it and not 30.
constexpr Need Effects[] = {{BlockType::Normal, "template_effecteli_pinballspark", 50},
                            {BlockType::Normal, "template_effectui_colorblockdestroy", 30},
                            {BlockType::PowerupRowClear, "template_effecteli_pinball_eliminateLine", 15},
                            {BlockType::PowerupColClear, "template_effecteli_pinball_eliminateLine", 15},
                            {BlockType::PowerupSpike, "template_effecteli_pinballobstacledestroy", 5},
                            {BlockType::PowerupSpike, "template_effecteli_pinball_cutterbarhit", 10},
                            {BlockType::PowerupBomb, "template_effectli_pinballbomb", 10},
                            {BlockType::PowerupDouble, "template_effecteli_pinballnormalballcollect", 10},
                            {BlockType::PowerupInvincible, "template_effecteli_pinballsuperballcollect", 10},
                            {BlockType::Normal, "template_effecteli_pinballelectricdestroy", 15},
                            {BlockType::Normal, "template_effecteli_pinballmuzzleshoot", 5}};

// The counts are for fast devices, for usual ones, for slow ones and for old ones.
int ByDevice(const std::array<int, 4>& pCounts) {
    // A tier outside 0 to 3 takes the second number: with -1, {15, 10, 8, 6} gives 10. The range
    // is tested before the cast, since -1 as size_t would be a huge index.
    const int tier = PinBallMgr::GetDeviceLv();
    return pCounts[tier >= 0 && tier < 4 ? static_cast<size_t>(tier) : 1];
}

}  // namespace

int PinBallMgr::GetPreloadCountPerFrame() {
    return ByDevice({15, 10, 8, 6});
}
int PinBallMgr::OnGetPinBallSparkMaxActiveCount() {
    return ByDevice({50, 40, 30, 20});
}
int PinBallMgr::OnGetColorBlockDestroyMaxActiveCount() {
    return ByDevice({20, 16, 12, 8});
}
bool PinBallMgr::OnCanRecalculateBlockShadowOnDestroyed() {
    return ByDevice({1, 0, 0, 0}) == 1;
}

std::shared_ptr<const PinBallLevelData> PinBallMgr::OnGetBoardItemConfigInfo(int pLevel, int pGuideLineValue) const {
    const auto found = mLevels.find({VariantOf(pGuideLineValue), pLevel});
    return found == mLevels.end() ? nullptr : found->second;
}

std::shared_ptr<const PinBallLevelData> PinBallMgr::OnLoadBoardItemConfigInfo(int pLevel, int pGuideLineValue,
                                                                              const std::string& pJson) {
    // A known level wins over the text, even if the text differs. Empty text for an unknown level
    // gives null and stores nothing, so a later call can still bring the level in.
    if (auto known = OnGetBoardItemConfigInfo(pLevel, pGuideLineValue); known || pJson.empty()) {
        return known;
    }
    const Engine::DataFile file(pJson, "pinball level " + std::to_string(pLevel));
    // A level that cannot be parsed throws here, before the map is touched, so it leaves no entry
    // behind.
    const auto level = std::make_shared<const PinBallLevelData>(file.Root().As<PinBallLevelData>());
    return mLevels[{VariantOf(pGuideLineValue), pLevel}] = level;
}

std::shared_ptr<const PinBallLevelData> PinBallMgr::LevelOf(int pLevel, int pGuideLineValue,
                                                            const PinBallLevelManifest* pManifest) {
    // The cache key does not hold the manifest, so pManifest matters only for a level that has not
    // been read yet.
    if (auto known = OnGetBoardItemConfigInfo(pLevel, pGuideLineValue)) {
        return known;
    }
    // Keeps the loaded manifest alive until the end, as pManifest is only a plain pointer to it.
    std::shared_ptr<PinBallLevelManifest> usual;
    if (!pManifest) {
        const std::string name = "PinBallLevelManifest" + std::to_string(VariantOf(pGuideLineValue));
        usual = ZelDriver::GlobalResSvc->LoadAsset<PinBallLevelManifest>(name);
        if (!usual) {
            QsDebug::LogError("======> [PinBall]  弹珠关卡清单加载不到,冷静一下,为什么会这样子!!!  ，AssetName=" + name,
                              "PinBall");
            return nullptr;
        }
        pManifest = usual.get();
    }
    const std::string key = pManifest->GetAssetPackKey(pLevel);
    if (key.empty()) {
        QsDebug::LogError(Format("======> [PinBall]   弹珠关卡id 不存在 快看看!!!，GuideLineValue={0}, LevelId={1}",
                                 pGuideLineValue, pLevel),
                          "PinBall");
        return nullptr;
    }
    const auto text = ZelDriver::GlobalResSvc->LoadAsset<Engine::RawAsset>(key);
    if (!text) {
        QsDebug::LogError("======> [PinBall]   弹珠关卡配置  不存在 快看看!!!  ，AssetKey=" + key, "PinBall");
        return nullptr;
    }
    try {
        return OnLoadBoardItemConfigInfo(pLevel, pGuideLineValue, text->Bytes);
    } catch (const Engine::DataError& error) {
        QsDebug::LogError(error.what(), "PinBall");
        return nullptr;
    }
}

void PinBallMgr::OnPreload(int pLevel, int pGuideLineValue, std::function<void()> pOnComplete) {
    const auto done = pOnComplete ? std::move(pOnComplete) : [] {};
    const auto level = LevelOf(pLevel, pGuideLineValue);
    // The early ways out call done, too, even before OnPreload returns, so that the caller is not
    // left waiting.
    if (!level || level->blocks.empty()) {
        return done();
    }
    const auto templates = ZelDriver::GlobalResSvc->LoadAsset<PinBallBlockTemplateMap>(BlockTemplates);
    if (!templates) {
        QsDebug::LogError(std::string("======> [PinBall] 方块预制体映射配置加载失败，AssetName=") + BlockTemplates,
                          "PinBall");
        return done();
    }
    std::map<std::string, int> counts;
    std::map<BlockType, bool> has = {{BlockType::Normal, true}};
    for (const PinBallBlockData& block : level->blocks) {
        // Noted before the template check, so a type without a template still gets its effects.
        has[block.Type()] = true;
        const std::string name = templates->GetTemplateName(block.Type());
        if (name.empty()) {
            QsDebug::LogError("======> [PinBall] 方块类型未配置预制体，BlockType=" + block.blockType, "PinBall");
        } else {
            ++counts[name];
        }
    }
    for (const Need& need : Effects) {
        if (has.contains(need.mFor)) {
            int& count = counts[need.mTemplate];
            count = std::max(count, need.mCount);
        }
    }
    // The coroutine captures nothing and takes its data as parameters: those are moved into its
    // frame, while captures would stay in the lambda object, which is gone once OnPreload returns.
    const auto preload = [](std::map<std::string, int> pCounts, std::function<void()> pDone) -> Engine::Task<> {
        const double start = Engine::Clock::Time();
        if (auto* pools = ZeduvuRadur::PoolService::Instance()) {
            co_await pools->PreloadEach(pCounts, GetPreloadCountPerFrame());
        }
        QsDebug::Log(Format("======> [PinBall] 资源预热完成，耗时={0}", Engine::Clock::Time() - start), "PinBall");
        pDone();
    };
    Engine::Forget(preload(std::move(counts), done));
}

}  // namespace PinBall
