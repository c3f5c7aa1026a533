#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Memory.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

/// Folders, device and clock are after each test as they were before it.
class Restorer : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        mFolders = Engine::Folders::Get();
        mDevice = Engine::Device::Get();
    }
    void OnTestEnd(const testing::TestInfo&) override {
        Engine::Folders::Get() = mFolders;
        Engine::Device::Get() = mDevice;
        Engine::Clock::StartReal();
    }

    Engine::Folders mFolders;
    Engine::Device mDevice;
};

}  // namespace

/// Test programs run beside each other, and some are killed: each has a temporary folder of its own.
int main(int pCount, char** pArguments) {
    std::string folder = std::filesystem::temp_directory_path() / "tests-XXXXXX";
    if (!mkdtemp(folder.data())) {
        std::perror(folder.c_str());
        return 1;
    }
    setenv("TMPDIR", folder.c_str(), 1);
    Engine::ReturnBigBlocks();
    GTEST_FLAG_SET(random_seed, 1);  // random plays are the same in each run, unless the command line says otherwise
    testing::InitGoogleTest(&pCount, pArguments);
    testing::UnitTest::GetInstance()->listeners().Append(new Restorer);
    const int result = RUN_ALL_TESTS();
    std::error_code ignored;  // settings may still be copied
    std::filesystem::remove_all(folder, ignored);
    return result;
}
