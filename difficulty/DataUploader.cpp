#include "difficulty/DataUploader.h"

namespace Tolvar::DynamicDifficultyAdjustment {

std::string DataUploader::GetRemotePath(const std::string& pGameMode, const std::string& pPlatform,
                                        const std::string& pType, const std::string& pFullVersion,
                                        const std::string& pUid, const std::string& pFileName) {
    std::string version = pFullVersion;
    if (const size_t last = version.rfind('.'); last != std::string::npos) {
        version[last] = '/';
    }
    return pGameMode + "/" + pPlatform + "/" + pType + "/" + version + "/" + pUid + "/" + pFileName;
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
