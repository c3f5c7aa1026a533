#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Memory.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/common_interface_defs.h>
#endif

namespace {

/// What is written while a test runs goes into a file. A test that passes keeps that to itself; of one that fails,
/// crashes or hangs, the end is shown. The environment variable LOG names a file that stays.
class QuietLog : public testing::EmptyTestEventListener {
public:
    explicit QuietLog(const std::string& pFile) {
        constexpr unsigned AlmostTooLong = 590;  // seconds: then CTest ends the program without a word
        sFile = open(pFile.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_APPEND, 0644);
        std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // or a crash takes the last lines along
        for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTERM, SIGINT, SIGALRM}) {
            std::signal(signal, [](int pSignal) {
                ShowEnd();
                if (pSignal != SIGALRM) {
                    std::signal(pSignal, SIG_DFL);
                    raise(pSignal);
                }
            });
        }
        alarm(AlmostTooLong);
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_set_death_callback(&ShowEnd);
        // NOLINTNEXTLINE(performance-no-int-to-ptr)
        __sanitizer_set_report_fd(reinterpret_cast<void*>(static_cast<intptr_t>(sOutput)));
#endif
    }

    /// Heard before whatever prints failures: those go where people see them.
    struct FailuresAloud : testing::EmptyTestEventListener {
        void OnTestPartResult(const testing::TestPartResult&) override { Direct(sOutput, sErrors); }
    };

private:
    void OnTestStart(const testing::TestInfo&) override {
        sBegin = lseek(sFile, 0, SEEK_END);
        sIsInTest = true;
        Direct(sFile, sFile);
    }
    void OnTestPartResult(const testing::TestPartResult&) override {
        if (sIsInTest) {
            Direct(sFile, sFile);
        }
    }
    void OnTestEnd(const testing::TestInfo& pTest) override {
        sIsInTest = false;
        Direct(sOutput, sErrors);
        if (pTest.result()->Failed()) {
            ShowEnd();
        }
    }

    static void Direct(int pOutput, int pErrors) {
        std::fflush(stdout);
        dup2(pOutput, STDOUT_FILENO);
        dup2(pErrors, STDERR_FILENO);
    }
    /// Also in the middle of a crash or of an allocation: it asks for no memory.
    static void ShowEnd() {
        static std::array<char, 8000> sText;
        const off_t size = lseek(sFile, 0, SEEK_END), shown = std::min<off_t>(size - sBegin, sText.size());
        const ssize_t count = pread(sFile, sText.data(), static_cast<size_t>(shown), size - shown);
        const auto show = [](std::string_view pText) { return write(sOutput, pText.data(), pText.size()) >= 0; };
        if (count > 0) {
            show("---- the end of its log:\n");
            show({sText.data(), static_cast<size_t>(count)});
            show("----\n");
        }
    }

    static inline const int sOutput = dup(STDOUT_FILENO), sErrors = dup(STDERR_FILENO);
    static inline int sFile = -1;
    static inline off_t sBegin = 0;  // of what this test has written
    static inline bool sIsInTest = false;
};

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
    const char* log = std::getenv("LOG");
    testing::TestEventListeners& listeners = testing::UnitTest::GetInstance()->listeners();
    testing::TestEventListener* printer = listeners.Release(listeners.default_result_printer());
    listeners.Append(new QuietLog::FailuresAloud);
    listeners.Append(printer);
    listeners.Append(new Restorer);
    listeners.Append(new QuietLog(log ? log : folder + "/log"));
    const int result = RUN_ALL_TESTS();
    std::error_code ignored;  // settings may still be copied
    std::filesystem::remove_all(folder, ignored);
    return result;
}
