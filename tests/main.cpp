#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

/// Test programs run beside each other, and some are killed: each has a temporary folder of its own.
int main(int pCount, char** pArguments) {
    std::string folder = std::filesystem::temp_directory_path() / "tests-XXXXXX";
    if (!mkdtemp(folder.data())) {
        std::perror(folder.c_str());
        return 1;
    }
    setenv("TMPDIR", folder.c_str(), 1);
    GTEST_FLAG_SET(random_seed, 1);  // random plays are the same in each run, unless the command line says otherwise
    testing::InitGoogleTest(&pCount, pArguments);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
