/*
 * Checks the remaining helpers: singletons, routines that run over several frames, a queue of
 * actions, unique ids, time texts and the typed log. Routines are driven by a fixed clock and
 * leave letters in shared notes, with a bar after each frame, so the order and the frame of each
 * call can be read from one string. Several of these helpers keep static state, and the tests
 * reset the parts that would disturb others.
 */
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "framework/async/HostActionQueue.h"
#include "framework/async/Routine.h"
#include "framework/core/Singleton.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/SnowflakeIdGenerator.h"
#include "framework/util/TimeTickUtil.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <stdexcept>

namespace ZelFramework {
namespace {

TEST(Singleton, LivesUntilItIsReset) {
    struct Counter : Utility::Singleton<Counter> {
        int mValue = 0;
    };
    Counter::Instance().mValue = 3;
    EXPECT_EQ(Counter::Instance().mValue, 3);
    Counter::ResetStatic();
    // The next Instance call builds a new object, so references from before the reset must not be
    // used any more.
    EXPECT_EQ(Counter::Instance().mValue, 0);
}

// The destructor stops what is still running, because the callbacks write into the notes of this
// object, and sets the static limit for waiting calls back.
class Routines : public testing::Test {
protected:
    Routines() { Engine::Clock::StartFixed(); }
    ~Routines() override {
        Routine::StopAll();
        Routine::MaxWaitCount = 999;
    }
    std::string Run(int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick(0.1);
            Engine::Frame::Run(Engine::Phase::Update);
            mNotes += '|';
        }
        return std::exchange(mNotes, "");
    }
    Routine::Action Note(char pNote) {
        return [this, pNote] { mNotes += pNote; };
    }
    std::string mNotes;
};

TEST_F(Routines, CallLater) {
    Routine::Delay(Note('a'), -5);
    Routine::Delay(Note('b'), 300);
    Routine::Call(Note('c'), [this] { return mNotes.size() > 2; });
    int count = 3;
    Routine::Loop(
        Note('l'), [&] { return count-- > 0; }, 200);
    // Loop calls its action at once and then after 200 and 400 ms, which are frames 2 and 4; the
    // condition ends it after three turns. The negative delay still waits for the first frame. 'c'
    // comes in frame 2, when "la|" has made the notes longer than two.
    EXPECT_EQ(Run(5), "la|cl|b|l||");
    EXPECT_EQ(Routine::Delay(nullptr, 0), 0);
}

TEST_F(Routines, WaitingCallsPassTheQueue) {
    // With nothing to wait for and no place in the queue requested, the action runs inside the
    // call, and 0 says that no routine was started.
    EXPECT_EQ(Routine::Wait(nullptr, Note('a')), 0);
    EXPECT_EQ(mNotes, "a");
    Routine::MaxWaitCount = 1;
    // Takes the only place in the queue. If the exception did not free it, 'b' would not come in
    // the same frame.
    Routine::Wait(
        nullptr, [] { throw std::runtime_error("its place in the queue is free again"); }, true);
    Routine::Wait(nullptr, Note('b'), true);
    EXPECT_EQ(Run(1), "ab|");

    Routine::MaxWaitCount = 0;
    auto load = []() -> Engine::Task<int> {
        co_await Engine::NextFrame();
        co_return 7;
    };
    // With a limit of 0 it stays in the queue, and the stopped call behind it is dropped. Once the
    // limit is 1, the result takes two frames, because load waits for the next frame.
    Routine::Wait<int>(load(), [this](int pResult) { mNotes += std::to_string(pResult); });
    Routine::Stop(Routine::Wait(nullptr, Note('x'), true));
    EXPECT_EQ(Run(3), "|||");
    Routine::MaxWaitCount = 1;
    EXPECT_EQ(Run(3), "|7||");
}

TEST_F(Routines, TasksFollowATask) {
    const auto waiting = [this](char pNote, float pSeconds) {
        return [this, pNote, pSeconds]() -> Engine::Task<> {
            // The inner lambda captures nothing and gets its values as parameters, since a
            // coroutine keeps parameters in its frame. Captures would live in the lambda object,
            // which is gone before the coroutine resumes.
            return [](std::string& pNotes, char pName, float pTime) -> Engine::Task<> {
                pNotes += pName;
                co_await Routine::WaitTime(pTime);
                pNotes += static_cast<char>(std::toupper(pName));
            }(mNotes, pNote, pSeconds);
        };
    };
    Run(1);
    for (const bool parallel : {false, true}) {
        Routine::Wait(Routine::Call(waiting('a', 0.05f)(), parallel, {waiting('b', 0.35f), nullptr, waiting('c', 0)}),
                      Note('!'));
        // Small letters mark the start of a task, capitals its end. The first task always finishes
        // before the others start. In sequence 'c' waits for 'B'; in parallel it starts right
        // after 'b', and '!' still waits for the slowest. The nullptr among the tasks is skipped.
        EXPECT_EQ(Run(7), parallel ? "aAbcC||B!|||||" : "aAb||B|cC!||||") << parallel;
    }
}

TEST_F(Routines, HearWhatTheSystemTells) {
    static struct Listener {  // it stays in the lists
        std::string mHeard;
        void Quit() { mHeard += 'q'; }
        void Focus() { mHeard += 'f'; }
        void Continue() { mHeard += 'c'; }
    } listener;
    // Registers each callback twice. Delegates with the same target and method are equal, and the
    // result shows each event noted once.
    for (int i = 0; i < 2; ++i) {
        Routine::CallWhenQuit(Routine::Callback::Of<&Listener::Quit>(listener));
        Routine::CallWhenFocus(Routine::Callback::Of<&Listener::Focus>(listener));
        Routine::CallWhenContinue(Routine::Callback::Of<&Listener::Continue>(listener));
    }
    Engine::Application& system = Engine::Application::Get();
    for (const bool on : {false, true, true}) {
        system.Focused(on);
        system.Paused(!on);
        system.Quitting();
    }
    // The first round loses the focus and pauses, so only the quitting is heard. The later rounds
    // add 'f' and 'c' but no second 'q': quitting is told once.
    EXPECT_EQ(listener.mHeard, "qfcfc");
}

TEST(HostActionQueue, GoesOnWhenAnActionIsOver) {
    std::string notes;
    std::function<void()> done;
    Utils::HostActionQueue queue(Utils::HostActionQueueType::Trigger);
    queue.Push([&] { notes += 'a'; });
    queue.Push([&](std::function<void()> pDone) {
        notes += 'b';
        done = pDone;
        // Tells the queue that this action goes on after it returns. The second Play therefore
        // starts nothing, and 'c' has to wait for done.
        queue.EnterActioning();
    });
    queue.Push([&] { notes += 'c'; });
    EXPECT_EQ(notes, "");
    queue.Play();
    queue.Play();
    EXPECT_EQ(notes, "ab");
    done();
    EXPECT_EQ(notes, "abc");

    Utils::HostActionQueue slow(Utils::HostActionQueueType::Update);
    slow.Push([&] { notes += '1'; });
    slow.Push([&] { notes += '2'; });
    slow.Play();
    slow.Update();
    // A queue of the Update type does one action per update, so '2' is still waiting.
    EXPECT_EQ(notes, "abc1");
}

TEST(Snowflakes, RiseAndCarryTheirNode) {
    int64_t now = 1'767'225'600'001;
    Orvale::Utils::SnowflakeIdGenerator ids(5, [&] { return now; });
    // The time is 1 ms after the start of counting, and 1 << 22 is 4,194,304. Node 5 adds 5 << 12
    // = 20,480, and the sequence number fills the low 12 bits.
    EXPECT_EQ(ids.NextId(), 4'214'784);
    EXPECT_EQ(ids.NextId(), 4'214'785);
    now -= 3;
    // A clock that goes back throws without changing the generator, so the next id continues the
    // sequence.
    EXPECT_THROW(ids.NextId(), std::runtime_error);
    now += 3;
    EXPECT_EQ(ids.NextId(), 4'214'786);
    // The node has 10 bits, so 1023 is the largest.
    EXPECT_THROW(Orvale::Utils::SnowflakeIdGenerator(1024), std::out_of_range);

    // 4097 in one millisecond: the clock moves on while the last one waits.
    int64_t calls = 0;
    Orvale::Utils::SnowflakeIdGenerator busy(0, [&] { return 1'767'225'600'001 + (++calls > 4099); });
    for (int i = 0; i < 4096; ++i) {
        busy.NextId();
    }
    // All 4096 sequence numbers of the first millisecond are used up. The generator asks the clock
    // until it shows millisecond 2 and starts the sequence at 0 again.
    EXPECT_EQ(busy.NextId(), int64_t{2} << 22);
}

TEST(TimeTickUtil, TellsHowLongAgo) {
    EXPECT_EQ(Utils::TimeTickUtil::GetTimeLongAgo(59.5), "59.5秒");
    EXPECT_EQ(Utils::TimeTickUtil::GetTimeLongAgo(60), "1分钟");
    EXPECT_EQ(Utils::TimeTickUtil::GetTimeLongAgo(86'400), "1天");
    // A year counts as 360 days: 360 * 86,400 seconds.
    EXPECT_EQ(Utils::TimeTickUtil::GetTimeLongAgo(31'104'000), "1年");
    EXPECT_EQ(Utils::TimeTickUtil::GetTimeLongAgo(-5), "-5秒");
}

TEST(TypedLog, PrintsWhatIsSwitchedOn) {
    const Engine::LogLines log;
    auto& config = ZLogTypeConfigSO::Instance();
    // The two flags are the switches for debug and for release mode, so "Build" is silent until
    // IsReleaseMode is set. A type without an entry is printed here.
    config.Items = {{"Build", "Home", false, true}, {"Log", "All", true, false}};
    QsDebug::Log("unknown", "Other");
    QsDebug::Log("off", "Build");
    config.IsReleaseMode = true;
    QsDebug::LogWarning("on", "Build");
    // The empty line between the two is dropped, and each remaining line gets its own colour tags.
    QsDebug::DvLog("Build", "one\n\ntwo");
    EXPECT_THAT(log, testing::ElementsAre("unknown", "on",
                                          "<color=#2BFF00>Dv </color><color=#00FFD5>Home</color> \n "
                                          "<color=#178E00>one</color>\n<color=#178E00>two</color>\n"));
    EXPECT_EQ(config.GetDebugModeLogOpenType(), LogOpenType::允许部分打印);
    EXPECT_EQ(ZLogTypeConfigSO().GetReleaseModeLogOpenType(), LogOpenType::全关);

    EXPECT_TRUE(config.Add("Map2", "The map"));
    for (const char* type : {"Map2", "a map", ""}) {
        EXPECT_FALSE(config.Add(type, "Another")) << type;
    }
    config.RemoveByType("Log");
    int told = 0;
    config.OnLogStateChanged.Add([&](bool pIsRelease) { told += pIsRelease ? 10 : 1; });
    // Opens the release switch of Map2, which was closed after Add. The listener hears of it once,
    // with true for release mode, hence 10.
    config.Toggle("Map2", &ZLogTypeConfigSO::Item::IsOpenOnReleaseMode);
    EXPECT_TRUE(config.GetOpenStateByType("Map2"));
    EXPECT_EQ(told, 10);
    EXPECT_EQ(config.Filtered("Ma").size(), 1u);
    // The configuration is a singleton. Resetting it also drops the listener, which refers to the
    // local variable told.
    config = {};
}

}  // namespace
}  // namespace ZelFramework
