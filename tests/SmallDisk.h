#pragma once

#include <gtest/gtest.h>

#include <sched.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>

/// Calls it, in a process of its own, with the folder of a disk that only this process has. Skips the test where the
/// system lets nobody mount one.
inline void OnSmallDisk(int pKilobytes, const std::function<void(const std::filesystem::path&)>& pPlay) {
    constexpr int CannotMount = 77;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "small_disk";
    std::filesystem::create_directories(folder);
    const std::string user = std::to_string(getuid()), group = std::to_string(getgid());
    std::fflush(nullptr);
    const pid_t process = fork();
    if (process == 0) {
        const bool isOwn = unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0;
        std::ofstream("/proc/self/setgroups") << "deny";
        std::ofstream("/proc/self/uid_map") << "0 " + user + " 1";
        std::ofstream("/proc/self/gid_map") << "0 " + group + " 1";
        const std::string size = "size=" + std::to_string(pKilobytes) + "k";
        if (!isOwn || mount("none", folder.c_str(), "tmpfs", 0, size.c_str()) != 0) {
            _exit(CannotMount);
        }
        pPlay(folder);
        std::fflush(nullptr);
        _exit(testing::Test::HasFailure());
    }
    int status = 0;
    waitpid(process, &status, 0);
    std::filesystem::remove(folder);
    if (WIFEXITED(status) && WEXITSTATUS(status) == CannotMount) {
        GTEST_SKIP() << "no disk can be mounted here";
    }
    EXPECT_EQ(status, 0);
}

/// Takes all that is free, always with the same file.
inline std::filesystem::path FillDisk(const std::filesystem::path& pDisk) {
    const std::filesystem::path file = pDisk / "others";
    std::ofstream others(file, std::ios::binary | std::ios::app);
    while (others << std::string(1024, '.') << std::flush) {
    }
    return file;
}
