/*
 * Reads the lists of pool sizes, one common to all levels and one for a single level. Both file
 * types have the same two lists, so one template converts either into LevelResData, and an
 * unreadable file leaves an empty optional.
 */
#include "board/pipeline/LevelResConfigUtil.h"

#include "board/pipeline/LevelResData.pb.h"
#include "framework/logging/HLog.h"

#include <cstdio>

using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

template <class File>
std::optional<LevelResData> Read(const LevelDataLoader& pLoader, const std::string& pName) {
    return pLoader.ReadFile("Assets/GameData/LevelMaps/ResConfig/" + pName, [](const std::string& pBytes) {
        const auto file = ZelFramework::Utility::RuntimeUtil::DeserializePB<File>(pBytes, true);
        LevelResData data;
        for (const Files::PoolCount& count : file.viewdata()) {
            data.ViewData.Set(count.key(), count.value());
        }
        for (const Files::PoolCount& count : file.effectdata()) {
            data.EffectData.Set(count.key(), count.value());
        }
        return data;
    });
}

}  // namespace

LevelResConfigUtil::LevelResConfigUtil(const LevelDataLoader& pLoader)
    : mLoader(pLoader), mCommonResData(Read<Files::LevelCommonResData>(pLoader, "CommonResConfig.bytes")) {}

// The file is read again on each call, unlike the common list, which the constructor reads once.
// The mode only helps to find the editor id: id 7 gives SpecialResConfig_007.bytes.
std::optional<LevelResData> LevelResConfigUtil::GetSpecialResData(int pLevel, ELevelMode pMode) const {
    char name[40];
    std::snprintf(name, sizeof name, "SpecialResConfig_%03d.bytes", mLoader.GetEditorLevelId(pLevel, pMode));
    return Read<Files::LevelSpecialResData>(mLoader, name);
}

}  // namespace Tolvar::Eliminate
