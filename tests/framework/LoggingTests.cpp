/*
 * These tests cover text formatting, HLog with its console and file output, and the log file that
 * EnginePersistentLog fills on late updates. The fixture leads the persistent folder to a
 * temporary one and catches console lines, so a message can be looked for in both places. HLog and
 * LogConfig hold shared state, which the fixture's destructor clears for the next test.
 */
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/logging/EnginePersistentLog.h"
#include "framework/logging/HLog.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace ZelFramework {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

TEST(Format, FillsInWhatIsThereAndLeavesTheRest) {
    EXPECT_EQ(Format("{1} before {0}, {0}", 7, "text"), "text before 7, 7");
    EXPECT_EQ(Format("{0:F4}|{0}|{1}", 0.5f, -3), "0.5000|0.5|-3");
    // Zeros in a format give the least number of digits, with the sign in front of them. F2 adds
    // no decimals to an integer.
    EXPECT_EQ(Format("{0:000}|{0:0}|{1:F2}|{2:000}", 12u, 7, -7), "012|12|7|-007");
    EXPECT_EQ(Format("{0:X4}|{0:X}|{1:00.00}|{2}", 255, -1.5, int64_t{7}), "00FF|FF|-1.50|7");
    EXPECT_EQ(Format("{0:0.###}|{1:0.###}|{2:0.##}|{3:0.##}", 0.0004, 1234.5678, -2.0, 9.995), "0|1234.568|-2|10");
    // Rounding goes by the decimal digits as written: 1.005 gives 1.01 although the nearest double
    // lies just below it. A result of zero loses its minus sign.
    EXPECT_EQ(Format("{0:F1}|{1:F2}|{2:F1}|{3:0.#}", 0.25, 1.005, -0.04, 3e20), "0.3|1.01|0.0|300000000000000000000");
    // Placeholders without an argument, unknown names and a lone brace stay in the text as they
    // are.
    EXPECT_EQ(Format("{2} {x} {", 1), "{2} {x} {");
}

class Logging : public testing::Test {
protected:
    Logging() {
        Engine::Clock::StartFixed();
        mFolder = std::filesystem::temp_directory_path() / "logging";
        std::filesystem::remove_all(mFolder);
        // The swap moves the real folder into mOldFolder, from where the destructor puts it back.
        std::swap(Engine::Folders::Get().Persistent, mOldFolder);
        Engine::Folders::Get().Persistent = mFolder;
    }
    ~Logging() override {
        HLog::Dispose();
        // The low storage test leaves this flag set, which would reach into later tests.
        LogConfig::IsLowOnStorage = false;
        Engine::Folders::Get().Persistent = mOldFolder;
        std::filesystem::remove_all(mFolder);
    }

    static std::string LogFile() {
        // A missing file reads as empty text, so tests need not tell the two apart.
        return Engine::ReadFile(LogConfig::GetLogSaveFullPath(LogType::Custom, "")).value_or("");
    }

    std::filesystem::path mFolder, mOldFolder;
    Engine::LogLines mConsole;
};

TEST_F(Logging, WritesEveryLevelToConsoleAndFile) {
    // Before the first Setup() a message goes nowhere, not even to the console.
    HLog::Info("nobody hears this");
    LogConfig config{.EnableSaveLocal = true, .EnableCovering = true};
    HLog::Setup(config);
    HLog::Info("old file");
    // With EnableCovering a second Setup() starts the file anew: "old file" stays on the console
    // but is gone from the file.
    HLog::Setup(config);

    HLog::Info("{0} cells", 81);
    HLog::ColorLog(LogColor::Red, "red");
    HLog::ColorLog(LogColor::NoColor, "plain");
    EXPECT_THAT(mConsole, ElementsAre("old file", "81 cells", "<color=#FF0000>red</color>", "plain"));
    // The colour tags are for the console only; in the file both lines just carry the mark [C].
    EXPECT_EQ(LogFile(), "[I]  81 cells\n[C]  red\n[C]  plain\n");

    HLog::Error("broken");
    EXPECT_THAT(mConsole.back(), StartsWith("broken\nStackTrace:\n    "));
    EXPECT_THAT(mConsole.back(), HasSubstr("LoggingTests.cpp::"));
    EXPECT_THAT(LogFile(), HasSubstr("[E]  broken\nStackTrace:"));
}

TEST_F(Logging, DecoratesWithTimeAndThread) {
    HLog::Setup({.EnableDecorateTime = true});
    HLog::Info("x");
    EXPECT_THAT(mConsole.back(), testing::MatchesRegex("..:..:..-000  >>x"));
    // The new settings replace the old ones as a whole, so the time is no longer in front of the
    // line.
    HLog::Setup({.EnableDecorateThread = true});
    HLog::Info("x");
    EXPECT_THAT(mConsole.back(), testing::MatchesRegex("  ThreadID:[0-9]+  >>x"));
}

class PersistentLog : public Logging {
protected:
    std::string File() const { return Engine::ReadFile(mLog.GetPath()).value_or(""); }
    // As a member of the derived fixture it is destroyed before the base destructor deletes the
    // folder.
    Core::EnginePersistentLog mLog;
};

TEST_F(PersistentLog, KeepsOneMessageAFrameAndTheRestAtTheEnd) {
    Engine::Log::Info("before");
    mLog.SetActive(true);
    Engine::Log::Info("first");
    Engine::Log::Warning("second");
    Engine::Log::Info("third");
    // One late update writes one message, so "second" waits. Dispose() then writes the rest, and
    // what was logged before SetActive() or after Dispose() is not recorded.
    mLog.OnLateUpdate();
    EXPECT_THAT(File(), HasSubstr("\n[MSG]:first\n[station]:\n[LogType]:Log\n"));
    EXPECT_THAT(File(), Not(HasSubstr("second")));
    mLog.Dispose();
    Engine::Log::Info("after");
    EXPECT_THAT(File(), HasSubstr("[MSG]:third"));
    EXPECT_THAT(File(), Not(HasSubstr("before")));
}

TEST_F(PersistentLog, TellsAFailureOnceAndTriesAgain) {
    mLog.SetActive(true);
    Engine::Log::Info("kept");
    std::filesystem::create_directories(mLog.GetPath());  // cannot be written like this
    for (int frame = 0; frame < 3; ++frame) {
        mLog.OnLateUpdate();
    }
    // Three failed frames give a single error line, so a lasting failure does not flood the
    // console.
    EXPECT_THAT(mConsole, ElementsAre("kept", "EnginePersistentLog LogToFile error!"));
    std::filesystem::remove_all(mFolder);  // the whole folder may go, too
    mLog.OnLateUpdate();
    // The first update writes the message that was kept. The second would write the error line if
    // the log had recorded its own failure.
    mLog.OnLateUpdate();
    EXPECT_THAT(File(), HasSubstr("kept"));
    EXPECT_THAT(File(), Not(HasSubstr("error")));
}

TEST_F(PersistentLog, LowStorageEndsAndDeletesAllFiles) {
    HLog::Setup({.EnableSaveLocal = true});
    mLog.SetActive(true);
    Engine::Log::Info("written");
    mLog.OnLateUpdate();
    // From here on HLog reaches the console only, and the late update below must not create its
    // file again.
    LogConfig::DeleteLocalLogs();
    HLog::Info("still on the console");
    mLog.OnLateUpdate();
    EXPECT_EQ(mConsole.back(), "still on the console");
    EXPECT_TRUE(std::filesystem::is_empty(mFolder));
    EXPECT_TRUE(LogConfig::IsLowOnStorage);
}

}  // namespace
}  // namespace ZelFramework
