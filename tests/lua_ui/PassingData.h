/*
 * Writes the given files to a temporary folder, makes it the data folder and sets up a resource
 * service for it; the destructor takes all of this back.
 */
#pragma once

#include "engine/core/Files.h"
#include "framework/core/ZelDriver.h"
#include "resources/AssetNames.h"
#include "resources/ResService.h"

#include <unistd.h>

/// A data folder of the test's own, in place of the shipped one.
class PassingData {
public:
    explicit PassingData(std::initializer_list<std::pair<const char*, std::string>> pFiles) {
        Engine::Folders::Get().Data = mFolder;
        for (const auto& [name, text] : pFiles) {
            Engine::WriteFile(mFolder / name, text);
        }
        assetpack::RefreshAssetNames();
        ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
    }
    ~PassingData() {
        ZelFramework::Core::ZelDriver::GlobalResSvc = nullptr;
        Engine::Folders::Get().Data = mShipped;
        assetpack::RefreshAssetNames();
        std::filesystem::remove_all(mFolder);
    }

private:
    // Read before the constructor's body changes the folder. Only one object may live at a time: a
    // second would take the first one's folder for the shipped one.
    const std::filesystem::path mShipped = Engine::Folders::Get().Data;
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "lua-ui-test";
};
