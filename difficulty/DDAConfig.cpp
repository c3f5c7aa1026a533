/*
 * Reads the difficulty parameters from their JSON text and builds the path of a level's ratio
 * file.
 */
#include "difficulty/DDAConfig.h"

#include "difficulty/DDALog.h"

namespace Tolvar::DynamicDifficultyAdjustment {

void DDAConfig::Init(const std::optional<std::string>& pParamsFile) {
    if (!pParamsFile) {
        return;
    }
    try {
        const Engine::DataFile file(*pParamsFile, "DDAParamsConfig.json");
        // Assigned only once the whole text is converted, so a failure leaves Params as it was.
        Params = file.Root().As<DDAParamsConfig>();
    } catch (const std::exception& error) {
        DDALog::Error("DDAParamsConfig文件解析失败：{0}\ncontent:{1}", error.what(), *pParamsFile);
    }
}

// Level 12 in version 3 gives a name ending in DDARatioConfig_12_v3.asset.
std::string ConstDefine::DDARatioConfigPath(int pLevelEditorId, int pLevelVersion) {
    return ZelFramework::Format("{0}/DDARatioConfig_{1}_v{2}.asset", DDARatioConfigSaveFolder, pLevelEditorId,
                                pLevelVersion);
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
