/*
 * Checks the engine's core services against real behaviour: time, logging, settings, files, text,
 * JSON data, curves, random numbers, device facts and signals. Tests that touch the disk work in a
 * TemporaryFolder that goes away with the test, or on a small disk that they fill up on purpose.
 * The settings tests play a restart by opening another Settings on the same path, and start child
 * processes where a program has to exit or be killed. Clock, Random and Device hold state that
 * outlives a test, so tests set their starting point first or put back what they replaced.
 */
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Curve.h"
#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Settings.h"
#include "engine/core/Signal.h"
#include "engine/core/Strings.h"
#include "engine/core/Utf8.h"
#include "tests/SmallDisk.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <nlohmann/json.hpp>

#include <atomic>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <limits>
#include <thread>

namespace Engine {
namespace {

namespace fs = std::filesystem;

// The random number in the name gives each instance its own folder. Path is initialised before the
// constructor's body runs, so the folder can be made there.
struct TemporaryFolder {
    fs::path Path = fs::temp_directory_path() / ("core_tests." + std::to_string(Random::Next()));
    TemporaryFolder() { fs::create_directories(Path); }
    ~TemporaryFolder() { fs::remove_all(Path); }
};

TEST(Clock, FixedFramesMoveEveryTimeByTheFrame) {
    // At 50 frames a second a frame lasts 0.02 s. The first tick runs at full speed and the second
    // at half, so scaled time is 0.02 + 0.01 = 0.03 while real time is 0.04, and the UTC clock
    // moves 40 ms on from its start.
    Clock::StartFixed(1'000'000);
    Clock::SetTargetFrameRate(50);
    Clock::Tick();
    Clock::SetTimeScale(0.5f);
    Clock::Tick();
    EXPECT_EQ(Clock::Frame(), 2);
    EXPECT_DOUBLE_EQ(Clock::RealTime(), 0.04);
    EXPECT_DOUBLE_EQ(Clock::UnscaledTime(), 0.04);
    EXPECT_DOUBLE_EQ(Clock::Time(), 0.03);
    EXPECT_FLOAT_EQ(Clock::DeltaTime(), 0.01f);
    EXPECT_EQ(Clock::UtcMilliseconds(), 1'000'040);
}

TEST(Clock, OwesEveryPhysicsStepOnce) {
    Clock::StartFixed();
    int steps = 0;
    for (int i = 0; i < 60; ++i) {
        Clock::Tick();
        // 60 frames owe 50 steps, so some frames owe none. The loop takes whatever a frame owes
        // before the next tick.
        while (Clock::TakeFixedStep()) {
            ++steps;
        }
    }
    EXPECT_EQ(steps, 50);
}

TEST(Log, ListenersMayLogAndLeaveWhileTheyAreCalled) {
    std::vector<std::string> lines;
    int id = 0;
    // The listener needs its own id to remove itself, but AddListener returns that only after the
    // lambda is made. Hence id is captured by reference, and it is set before the first message is
    // logged.
    id = Log::AddListener([&](const LogEntry& pEntry) {
        lines.emplace_back(pEntry.Text);
        EXPECT_NE(pEntry.Stack.find("testing::Test::Run"), std::string::npos) << pEntry.Stack;
        Log::RemoveListener(id);
        // Comes after the removal, so it must not reach this listener again. If it did, lines
        // would have a second entry.
        Log::Info("from the listener");
    });
    Log::Error("first");
    Log::Error("second");
    EXPECT_EQ(lines, std::vector<std::string>{"first"});
}

/// Made before all other static objects, so it ends after them.
struct LastToEnd {
    std::function<void()> Ending;
    // Ending is filled in the child process of the death test below. In the test program itself it
    // is still empty here.
    ~LastToEnd() { Call(Ending); }
};
// Priorities up to 100 are reserved for the implementation, so 101 is the earliest that a program
// may ask for.
__attribute__((init_priority(101))) LastToEnd sLastToEnd;

TEST(Log, IsHeardWhileStaticObjectsEnd) {
    const auto program = [] {
        static bool sIsHeard = false;
        const int id = Log::AddListener([](const LogEntry&) { sIsHeard = true; });
        // Runs from the destructor of sLastToEnd, after std::exit(2) has begun to end the static
        // objects. _Exit then replaces the code 2 with 0 if the listener heard the message and 1
        // if not. A result of 2 would mean that this function never ran.
        sLastToEnd.Ending = [id] {
            Log::Info("the end");
            Log::RemoveListener(id);
            std::_Exit(sIsHeard ? 0 : 1);
        };
        std::exit(2);
    };
    EXPECT_EXIT(program(), testing::ExitedWithCode(0), "");
}

TEST(Settings, SurviveTheProcessAtEveryMoment) {
    TemporaryFolder folder;
    Settings store(folder.Path / "deep" / "settings.json");
    store.SetInt("level", 12);
    store.SetFloat("volume", 1);
    store.SetText("language", "日本語");
    store.SetInt("gone", 1);
    store.Delete("gone");

    // Opened while the first store is still alive and without a Flush, so the values must be
    // readable without waiting for its destructor.
    Settings again(folder.Path / "deep" / "settings.json");
    EXPECT_EQ(again.GetInt("level"), 12);
    EXPECT_EQ(again.GetFloat("volume"), 1);
    EXPECT_EQ(again.GetText("language"), "日本語");
    // A value of another type counts as absent: "level" is a number, so asking for text gives the
    // fallback.
    EXPECT_EQ(again.GetText("level", "a number"), "a number");
    EXPECT_FALSE(again.Has("gone"));
}

TEST(Settings, WhatBelongsTogetherIsOneWrite) {
    TemporaryFolder folder;
    Settings store(folder.Path / "settings.json");
    const auto onDisk = [&](const char* pKey) { return Settings(folder.Path / "settings.json").GetInt(pKey); };
    {
        const Settings::OneWrite together(store);
        store.SetInt("gold", 1);
        {
            // The end of an inner OneWrite must not write, since the outer one is still open. Both
            // values reach the file when the outer scope closes, while the store itself answers
            // with the new ones at once.
            const Settings::OneWrite inner(store);
            store.SetInt("level", 2);
        }
        EXPECT_EQ(store.GetInt("level"), 2);
        // onDisk opens a new Settings for each question, so it sees the file and not the memory of
        // store. A sum of 0 means that neither value has been written.
        EXPECT_EQ(onDisk("gold") + onDisk("level"), 0);
    }
    EXPECT_EQ(onDisk("gold"), 1);
    EXPECT_EQ(onDisk("level"), 2);
}

// Fixture for files that were spoiled between two starts. Level and SetLevel each open and close a
// Settings of their own, so each call stands for one run of the program.
struct DamagedSettings : testing::Test {
    TemporaryFolder Folder;
    // Both paths are made from Folder, which therefore has to be declared before them.
    const fs::path File = Folder.Path / "settings.json", Copy = Folder.Path / "settings.json.last";

    int Level() const { return Settings(File).GetInt("level"); }
    void SetLevel(int pLevel) const { Settings(File).SetInt("level", pLevel); }
    // Edits the text behind the back of Settings, so a checksum in the file no longer fits its
    // values. The assertion stops the edit if the old text isn't there, as the test would
    // otherwise go on with an undamaged file.
    static void Replace(const fs::path& pFile, std::string_view pOld, std::string_view pNew) {
        std::string text = ReadFile(pFile).value_or("");
        const size_t at = text.find(pOld);
        ASSERT_NE(at, std::string::npos) << text;
        WriteFile(pFile, text.replace(at, pOld.size(), pNew));
    }
};

TEST_F(DamagedSettings, GiveWayToTheirCopy) {
    // Three kinds of damage: the file is gone, it is cut off, or it is readable with a changed
    // value. The plus turns each lambda into a plain function pointer, which gives the list a
    // single element type.
    const auto damage = {+[](const fs::path& pFile) { fs::remove(pFile); },
                         +[](const fs::path& pFile) { WriteFile(pFile, "{\"level\": 9"); },
                         +[](const fs::path& pFile) { Replace(pFile, ": 6", ": 7"); }};  // still good JSON
    for (const auto& spoil : damage) {
        SetLevel(5);
        EXPECT_EQ(Level(), 5);  // a start
        // The copy has to follow this second change. If it lagged one write behind, the damaged
        // file would bring back 5.
        SetLevel(6);
        spoil(File);
        EXPECT_EQ(Level(), 6);
        EXPECT_EQ(Level(), 6) << "nor does the next start take the copy for damaged";
        // The address tells which kind of damage this is. In the first the file was removed, so
        // nothing is left to put aside.
        EXPECT_EQ(fs::exists(Folder.Path / "settings.json.damaged"), &spoil != damage.begin()) << "it is kept aside";
    }
}

TEST_F(DamagedSettings, NeverTakeAlongWhatTheDiskHadForCertain) {
    {
        Settings store(File);
        store.SetInt("level", 7);
        EXPECT_TRUE(store.Flush());
        // Changes the value again after 7 was flushed. The copy must have this 8 too, because the
        // file itself is overwritten with zero bytes below.
        store.SetInt("level", 8);
    }
    WriteFile(File, std::string(100, '\0'));  // as some phones have it when the power fails
    EXPECT_EQ(Level(), 8);
}

TEST_F(DamagedSettings, AreBetterThanNone) {
    SetLevel(5);
    Replace(File, ": 5", ": 4");
    // Without the copy the altered file is the sole source left, so its 4 is taken although the
    // check fails. The second reading shows that the first did not lose it.
    fs::remove(Copy);
    EXPECT_EQ(Level(), 4);
    EXPECT_EQ(Level(), 4);
}

TEST_F(DamagedSettings, AreNotThoseThatAToolWrote) {
    // A file without a checksum is accepted as it is, so it can be written by hand.
    WriteFile(File, R"({"level": 3})");
    EXPECT_EQ(Level(), 3);
    // DeleteAll must empty the copy as well. Otherwise the 3 would come back from it once the file
    // is removed.
    Settings(File).DeleteAll();
    fs::remove(File);
    EXPECT_EQ(Level(), 0) << "the copy has none, either";
}

TEST_F(DamagedSettings, AreNotThoseOfOlderBuilds) {
    const std::string values = "{\n \"level\": 3\n}";
    // In this layout the checksum is the first field and covers the text without it. substr(1)
    // drops the opening brace, which the new beginning already has.
    WriteFile(File, "{\n \"checksum\": \"" + Sha256(values) + "\"," + values.substr(1));
    // This reading must also leave a copy behind, for the next step alters the file and expects 3
    // from that copy.
    EXPECT_EQ(Level(), 3);
    Replace(File, ": 3", ": 4");
    EXPECT_EQ(Level(), 3) << "the copy has it";
}

/// The last change is still on its way then. Each try is a program of its own, in which nothing else was hashed before.
TEST(Settings, OfAFirstStartOutliveTheProgram) {
    // In this style the child runs the test binary from its start instead of going on from a fork
    // of the current process.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto program = [] {
        // Made before sStore and so destroyed after it: the store still has its folder while it
        // ends.
        static const TemporaryFolder sFolder;
        static Settings sStore(sFolder.Path / "settings.json");
        for (int i = 0; i < 200; ++i) {
            sStore.SetInt("gold", i);
        }
        std::exit(0);
    };
    EXPECT_EXIT(program(), testing::ExitedWithCode(0), "");
}

TEST(Settings, GoOnInTheRoomThatTheyKeepOnAFullDisk) {
    // Saves on a full disk must keep working in the room that the settings hold for themselves. A
    // few small saves come first, each followed by others taking what became free, and then the
    // text grows step by step.
    const auto play = [](const fs::path& pDisk, int pSmallSaves) {
        const fs::path file = pDisk / "settings.json";
        std::string player(1000, 'a');
        {
            Settings store(file);
            store.SetText("Player", player);
            ASSERT_TRUE(store.Flush());
            const fs::path others = FillDisk(pDisk);
            fs::resize_file(others,
                            fs::file_size(others) - 8192);  // enough for a small file, but the others want it back
            for (int gold = 0; gold < pSmallSaves; ++gold) {
                store.SetInt("gold", gold);
                // Takes whatever room the last save gave back, so that the next one can't live on
                // it.
                FillDisk(pDisk);
                ASSERT_TRUE(store.Flush());
            }
            // From 1,000 characters, twelve steps of 5,000 lead to 61,000. No single step may
            // fail, so the room kept has to grow along with the text.
            while (player.size() < 60'000) {
                store.SetText("Player", player += std::string(5000, 'b'));
                ASSERT_FALSE(store.HasFailed()) << player.size() << " after " << pSmallSaves;
            }
            ASSERT_TRUE(store.Flush());
        }
        EXPECT_EQ(Settings(file).GetText("Player"), player);
    };
    for (const int kilobytes : {512, 1024}) {
        for (const int smallSaves : {0, 1, 2, 3}) {
            OnSmallDisk(kilobytes, [&](const fs::path& pDisk) { play(pDisk, smallSaves); });
        }
    }
}

TEST(Settings, AreWholeWheneverTheProgramIsKilledOnAFullDisk) {
    OnSmallDisk(512, [](const fs::path& pDisk) {
        const fs::path file = pDisk / "settings.json";
        Settings(file).SetText("Player", std::string(50'000, 'a'));
        FillDisk(pDisk);
        // After a fork, ordinary memory is separate in parent and child. This mapping is shared,
        // so the parent can read how many saves the child has finished, even after killing it.
        void* shared =
            mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        std::atomic<int>& saved = *new (shared) std::atomic<int>(0);
        for (int game = 0; game < 40; ++game) {
            const int before = saved;
            const pid_t program = fork();
            if (program == 0) {
                // The count goes up after a save has gone through. A kill between the two leaves
                // gold one ahead of saved, never behind, which is why the check below is "at
                // least".
                for (Settings store(file);; ++saved) {
                    store.SetInt("gold", saved + 1);
                    if (store.HasFailed()) {
                        // _exit leaves out the exit handlers and static destructors that the child
                        // inherited from the test program.
                        _exit(1);
                    }
                }
            }
            // Waits until this child has finished a save, so that the kill hits a running series
            // of them. It gives up after 10,000 sleeps of a millisecond.
            for (int wait = 0; saved == before && wait < 10'000; ++wait) {
                usleep(1000);
            }
            // Moves the kill on by 97 microseconds per round, from 0 up to 3,783, so that it meets
            // a save at different moments.
            usleep(static_cast<useconds_t>(game * 97));
            kill(program, SIGKILL);
            int status = 0;
            waitpid(program, &status, 0);
            // A child that left by itself with code 1 was not ended by the signal. That tells a
            // refused save from a kill.
            ASSERT_TRUE(WIFSIGNALED(status)) << "a save was refused";
            ASSERT_GE(Settings(file).GetInt("gold"), saved);
            ASSERT_FALSE(fs::exists(file.string() + ".damaged"));
        }
    });
}

TEST(Settings, OfAFormerPlayerAreNowhere) {
    const auto play = [](const fs::path& pFolder) {
        const fs::path file = pFolder / "settings.json";
        // Leaves the name in files beside the settings before the store opens. DeleteAll has to
        // clear these too, and not just what this store wrote.
        for (const char* older : {".reserve", ".damaged"}) {
            WriteFile(file.string() + older, "Ann");
        }
        Settings store(file);
        store.SetText("Player", "Ann");
        EXPECT_TRUE(store.Flush());
        store.DeleteAll();
        for (const auto& entry : fs::directory_iterator(pFolder)) {
            EXPECT_EQ(ReadFile(entry.path()).value_or("").find("Ann"), std::string::npos) << entry.path();
        }
    };
    const TemporaryFolder folder;
    play(folder.Path);
    OnSmallDisk(64, play);
}

TEST(Settings, TellWhetherTheDiskHasThem) {
    TemporaryFolder folder;
    const fs::path file = folder.Path / "in" / "settings.json";
    Settings store(file);
    // Nothing has been set yet, so nothing is owed to the disk and the answer is true. Inside a
    // OneWrite the change is still held back, so it is false there.
    EXPECT_TRUE(store.Flush());
    {
        const Settings::OneWrite together(store);
        store.SetInt("gold", 1);
        EXPECT_FALSE(store.Flush());
    }
    EXPECT_TRUE(store.Flush());
    fs::remove_all(folder.Path / "in");
    // A plain file now has the name of the folder, so no folder can be made and the write fails.
    WriteFile(folder.Path / "in", "no folder: nothing can be written");
    store.SetInt("gold", 2);
    EXPECT_FALSE(store.Flush());
    fs::remove(folder.Path / "in");
    // No value was set in between, so Flush itself has to try the failed write again.
    EXPECT_TRUE(store.Flush()) << "what could not be written before is";
    EXPECT_EQ(Settings(file).GetInt("gold"), 2);
}

TEST(Utf8, EveryCharacterComesBackAndDamageIsMarked) {
    // These take one, two, three and four bytes in UTF-8, so each length is covered.
    for (const char32_t character : {U'a', U'é', U'棋', U'🎈'}) {
        std::string text;
        Utf8::Append(text, character);
        std::string_view rest = text;
        EXPECT_EQ(Utf8::Take(rest), character);
        EXPECT_TRUE(rest.empty());
    }
    // Each byte that can't be part of a valid character becomes a mark of its own: two for a
    // character that lacks its third byte, two for an overlong form, three for an encoded
    // surrogate. Reading goes on with the next byte, so the z after \x80 survives.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"棋a", "棋a"},       {"\xFF", "\uFFFD"},           {std::string_view("棋").substr(0, 2), "\uFFFD\uFFFD"},
        {"\x80z", "\uFFFDz"}, {"\xC0\xAF", "\uFFFD\uFFFD"}, {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"}};
    for (auto [given, valid] : cases) {
        std::string text;
        while (!given.empty()) {
            Utf8::Append(text, Utf8::Take(given));
        }
        EXPECT_EQ(text, valid);
    }
    EXPECT_EQ(Utf8::Count("a棋🎈"), 3u);
    // Gives the bytes of the first characters: 1 for a and 3 for 棋 make 4. A count beyond the end
    // gives the size of the whole text.
    EXPECT_EQ(Utf8::SizeOf("a棋🎈", 2), 4u);
    EXPECT_EQ(Utf8::SizeOf("a棋", 9), 4u);
}

TEST(Strings, KnowTheCaseOfPlainLettersAlone) {
    // Bytes outside ASCII have to pass unchanged, or multi-byte characters would break. So Ä stays
    // a capital.
    EXPECT_EQ(Lower("ÄB棋Z"), "Äb棋z");
    EXPECT_TRUE(EqualIgnoringCase("Row棋", "rOW棋"));
    EXPECT_FALSE(EqualIgnoringCase("Row", "Rows"));
    EXPECT_EQ(Trimmed(" \ta b\r\n"), "a b");
    EXPECT_EQ(Trimmed(" "), "");
    EXPECT_EQ(Split("a;;b", ';'), (std::vector<std::string>{"a", "", "b"}));
}

TEST(Json, FromOutsideIsNotNestedWithoutEnd) {
    // The brackets are balanced, so this is valid JSON and can be refused only for its depth.
    const std::string deep(100'000, '[');
    EXPECT_THROW(ReadJson(deep + std::string(deep.size(), ']')), std::exception);
    EXPECT_EQ(ReadJson("{\"a\": [1]} // yes").dump(), "{\"a\":[1]}");
}

TEST(Files, JoinedPathsStayInTheirFolder) {
    EXPECT_EQ(JoinInside("packs", "a/../b/c.png"), fs::path("packs/b/c.png"));
    // The last path looks harmless at its start, but a/.. cancels out and the second .. leaves
    // packs.
    for (const char* path : {"", "/etc/passwd", "..", "../x", "a/../../x"}) {
        EXPECT_FALSE(JoinInside("packs", path)) << path;
    }
}

TEST(Files, FailedWriteLeavesTheOldFile) {
    TemporaryFolder folder;
    ASSERT_TRUE(WriteFile(folder.Path / "a", "old"));
    // "a" is a file and can't be a folder for "b", so this write has to fail. The count of one
    // entry below shows that it leaves no unfinished file either.
    EXPECT_FALSE(WriteFile(folder.Path / "a" / "b", "new"));
    EXPECT_EQ(ReadFile(folder.Path / "a"), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path), {}), 1);
    EXPECT_FALSE(ReadFile(folder.Path));
}

TEST(Files, AreReplacedWhole) {
    TemporaryFolder folder;
    ASSERT_TRUE(WriteFile(folder.Path / "a", "old"));
    // The link is a second name for the same file. Writing in place would change what "before"
    // reads, while putting a new file under the name "a" leaves it alone.
    fs::create_hard_link(folder.Path / "a", folder.Path / "before");
    ASSERT_TRUE(WriteFile(folder.Path / "a", "new"));
    EXPECT_EQ(ReadFile(folder.Path / "a"), "new");
    EXPECT_EQ(ReadFile(folder.Path / "before"), "old") << "written into the old file, which a crash would cut off";
}

TEST(Files, AreReadWholeWhileOthersTakeTheirPlace) {
    TemporaryFolder folder;
    const fs::path file = folder.Path / "a";
    const std::string longer(100'000, 'l'), shorter = "s";
    ASSERT_TRUE(WriteFile(file, longer));
    // Declared after the path and the texts that it uses. The jthread stops and joins in its
    // destructor, also when an assertion leaves the test early, so they outlive the thread.
    std::jthread writer([&](const std::stop_token& pStop) {
        while (!pStop.stop_requested()) {
            WriteFile(file, shorter);
            WriteFile(file, longer);
        }
    });
    for (int i = 0; i < 3000; ++i) {
        const std::optional<std::string> text = ReadFile(file);
        // The texts have 100,000 characters and one, so a mixture of both would show by its size.
        ASSERT_TRUE(text == longer || text == shorter) << text.value_or("").size();
    }
}

TEST(Files, AFolderHasOneOwner) {
    TemporaryFolder folder;
    // Leftovers of a killed download and a killed write. The first claim clears them but keeps the
    // finished settings.json. A second claim is refused, even within the same process.
    WriteFile(folder.Path / "packs" / "a.1.part", "killed while it came");
    WriteFile(folder.Path / "settings.json.7.1.new", "killed while it was written");
    WriteFile(folder.Path / "settings.json", "{}");
    EXPECT_TRUE(ClaimFolder(folder.Path));
    EXPECT_FALSE(ClaimFolder(folder.Path));
    EXPECT_TRUE(fs::is_empty(folder.Path / "packs"));
    EXPECT_FALSE(fs::exists(folder.Path / "settings.json.7.1.new"));
    EXPECT_TRUE(fs::exists(folder.Path / "settings.json"));
}

TEST(Curve, Evaluates) {
    Curve ease = Curve::EaseInOut(0, 0, 2, 10);
    Curve line = Curve::Linear(1, 1, 3, 5);
    Curve step = line;
    // An infinite tangent holds the value of the first key until the next key is reached: 1 at
    // 2.9, then 5 at 3.
    step.Keys[0].OutTangent = std::numeric_limits<float>::infinity();
    Curve pulled = ease;  // both tangents pulled to the middle: steeper there than the plain ease
    for (Curve::Key& key : pulled.Keys) {
        key.Weighted = true;
        key.InWeight = key.OutWeight = 0.5f;
    }
    struct {
        // Curves made within the list live as long as cases, because a reference member
        // initialised in braces extends the life of a temporary.
        const Curve& Of;
        // Times outside the keys give the nearest end value. The ease at 0.5 is a quarter of the
        // way: 3 · 0.25² − 2 · 0.25³ = 0.15625, times 10 is 1.5625. With weights of 0.5 the same
        // height comes later, at 0.296875 of the way, which is 0.59375 of 2. A curve without keys
        // gives the fallback 7.
        float Time, Value;
    } const cases[] = {{ease, -1, 0},
                       {ease, 0.5f, 1.5625f},
                       {ease, 1, 5},
                       {ease, 3, 10},
                       {line, 2, 3},
                       {line, 2.5f, 4},
                       {step, 2.9f, 1},
                       {step, 3, 5},
                       {pulled, 1, 5},
                       {pulled, 0.59375f, 1.5625f},
                       {Curve::Constant(4), 0.3f, 4},
                       {Curve(), 1, 7}};
    for (const auto& [curve, time, value] : cases) {
        EXPECT_NEAR(curve.Evaluate(time, 7), value, 1e-5f) << "at " << time;
    }
}

// The refusal of a bad mode lists these names as written here, while the JSON may say "loop" for
// Loop.
enum class Mode { Once, Loop };

struct Clip {
    struct Event {
        float Time = 0;
        std::string Name;
        void Describe(Fields& pFields) {
            pFields("time", Time);
            pFields("name", Name);
        }
    };
    Mode Playing = Mode::Once;
    uint8_t Layer = 3;
    Curve Speed;
    std::vector<Event> Events;
    std::map<std::string, int> Counts;

    // One description serves both for reading from JSON and for copying between two clips, so a
    // field left out here would be missing in both. The check stands last because it needs Events
    // to be filled.
    void Describe(Fields& pFields) {
        pFields("mode", Playing);
        pFields("layer", Layer);
        pFields("speed", Speed);
        pFields("events", Events);
        pFields("counts", Counts);
        pFields.Check(Events.size() < 3, "has too many events");
    }
};

TEST(Data, FieldsAreReadAndCopied) {
    // Fields that are absent keep their defaults, so Layer stays 3. The second key has the time 1,
    // the value 3 and the tangent 2.
    DataFile file(R"({"mode": "loop", "speed": [[0, 1], [1, 3, 2]], "counts": {"b": 2, "a": 1},
                      "events": [{"time": 0.5, "name": "hit"}, {}]})",
                  "clip.json");
    auto clip = file.Root().As<Clip>();
    Clip copy;
    Fields::Copy(clip, copy);
    EXPECT_EQ(copy.Playing, Mode::Loop);
    EXPECT_EQ(copy.Layer, 3);
    EXPECT_EQ(copy.Speed.Keys.at(1).InTangent, 2);
    EXPECT_EQ(copy.Events.at(0).Name, "hit");
    EXPECT_EQ(copy.Counts, (std::map<std::string, int>{{"a", 1}, {"b", 2}}));
}

TEST(Data, WhatDoesNotFitIsNamed) {
    // The large layer is the highest unsigned 64-bit number, which must be refused and not wrapped
    // into a small one. 1e999 is beyond what a double can hold. Messages name the path down to the
    // list index, as in events[1].tiem.
    struct {
        const char* Text;
        const char* Message;
    } const cases[] = {
        {R"({"mode": "twice"})", "clip.json: mode is \"twice\" and must be one of Once, Loop"},
        {R"({"layer": 256})", "clip.json: layer is out of range"},
        {R"({"layer": 18446744073709551615})", "clip.json: layer is out of range"},
        {R"({"layer": 1.5})", "clip.json: layer must be a whole number"},
        {R"({"layer": 1e999})", "clip.json: has a number that is too large"},
        {R"({"events": [{}, {"tiem": 1}]})", "clip.json: events[1].tiem is no field here"},
        {R"({"events": [{}, {}, {}]})", "clip.json: has too many events"},
        {R"({"events": {"time": 1}})", "clip.json: events must be a list"},
        {R"({"counts": []})", "clip.json: counts must be an object"},
        {R"({"speed": [[1]]})",
         "clip.json: speed must have keys [time, value], with 1 or 2 tangents, or 2 tangents and 2 weights"},
    };
    for (const auto& [text, message] : cases) {
        try {
            DataFile(text, "clip.json").Root().As<Clip>();
            // Reached only when nothing was thrown, so a bad text that is accepted counts as a
            // failure.
            ADD_FAILURE() << text;
        } catch (const DataError& error) {
            EXPECT_STREQ(error.what(), message);
        }
    }
}

TEST(Random, SeededRunsRepeatAndRangesHold) {
    Random::Seed(5);
    int first = Random::Range(0, 1'000'000);
    Random::Seed(5);
    EXPECT_EQ(Random::Range(0, 1'000'000), first);
    for (int i = 0; i < 1000; ++i) {
        int number = Random::Range(-2, 2);
        // The upper bound is left out, except that equal bounds give that very number, as the last
        // line of the test shows.
        EXPECT_TRUE(number >= -2 && number < 2);
        auto [x, y] = Random::InsideUnitCircle();
        EXPECT_LE(std::hypot(x, y), 1.00001f);
    }
    EXPECT_EQ(Random::Range(3, 3), 3);
}

TEST(Device, KnowsThisMachineAndCanBeReplaced) {
    EXPECT_GT(Device().SystemMemoryMb, 0);
    EXPECT_GT(Device().ResidentMemoryMb(), 0);
    EXPECT_GT(Device().TotalStorageKb(), 0);
    Device::Get().ResidentMemoryMb = [] { return 77; };
    EXPECT_EQ(Device::Get().ResidentMemoryMb(), 77);
    // Puts a fresh Device in place, since Get gives one that later tests share.
    Device::Get() = Device();
}

TEST(Signal, OneThatFailsKeepsNobodyFromHearing) {
    Signal<> signal;
    int heard = 0;
    // Stands first so that the second listener is heard only if the exception is caught between
    // the two. It must not come out of signal() either.
    signal.Add([] { throw std::runtime_error("broken"); });
    signal.Add([&] { ++heard; });
    signal();
    EXPECT_EQ(heard, 1);
}

TEST(Signal, ListenersComeAndGoWhileItIsTold) {
    Signal<int> signal;
    std::string heard;
    int second = 0;
    // The first call removes the second listener before its turn, so no b is heard, and the c
    // added meanwhile waits for the next call. The second call gives a2 and that one c, but not
    // the c that it adds itself.
    signal.Add([&](int pValue) {
        heard += "a" + std::to_string(pValue);
        signal.Remove(second);
        signal.Add([&](int) { heard += "c"; });
    });
    second = signal.Add([&](int) { heard += "b"; });
    signal(1);
    EXPECT_EQ(heard, "a1");
    signal(2);
    EXPECT_EQ(heard, "a1a2c");
    signal.RemoveAll();
    EXPECT_TRUE(signal.Empty());
}

}  // namespace
}  // namespace Engine
