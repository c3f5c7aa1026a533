#pragma once

#include "framework/core/ZelDriver.h"

namespace Tolvar {

/// The driver of this game: which managers and modules there are, and where their content comes from.
class GameDriver : public ZelFramework::Core::ZelDriver {
public:
    using ZelDriver::ZelDriver;

private:
    void Internal_RegisterAll_Services() override;
    void Internal_RegisterAll_Managers() override;
    void Internal_RegisterAll_Modules() override;
    void Internal_InitAssetPack(std::function<void(std::string pError)> pCompleted) override;
    void Internal_InitAssetNames() override;
    void Internal_LoadConfig() override;
    void Internal_InitAudio() override;
    void Internal_BeginStage(const std::string& pStage) override;
    void Internal_EndStage(const std::string& pStage) override;
    void Internal_Dispose() override;
};

}  // namespace Tolvar
