/*
 * Exercises the developer console: parsing lines into command calls, passwords in releases,
 * account lists, the colour of the frame rate and the gestures that reveal the window. The gesture
 * tests advance a fixed clock, fed input and the scene together, frame by frame. GameFacts,
 * DeveloperSettings and Settings are shared by the whole process, so what one test sets there can
 * reach the next.
 */
#include "devtools/console/AccountSwitch.h"
#include "devtools/console/CommandHandlers.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/console/PerformanceOverlay.h"
#include "devtools/console/RunningGMConsole.h"
#include "devtools/remote/RemoteDeviceProtocol.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "level/GameFacts.h"
#include "platform/DeveloperSettings.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numbers>

using namespace Tolvar;

TEST(CommandRegistry, RunsLines) {
    CommandRegistry commands;
    std::string ran;
    commands.Add({"Say", "text", "", [&](const std::string& pText) { ran = "say [" + pText + "]"; }});
    // Give is registered twice, and the number of words picks the handler. The count has 64 bits,
    // so 10000000000 fits there but is refused as an item.
    commands.Add({"Give", "item count", "", [&](int pItem, int64_t pCount) {
                      ran = "give " + std::to_string(pItem) + " " + std::to_string(pCount);
                  }});
    commands.Add({"Give", "item", "", [&](int pItem) { ran = "give one " + std::to_string(pItem); }});
    commands.Add({"Wait", "seconds", "", [&](float pSeconds) { ran = "wait " + std::to_string(pSeconds); }});
    // Quotes join words, and a backslash inside them escapes. Quotes in the middle of a word, as
    // in the JSON case, are kept. An empty pair is an empty argument, not a missing one.
    const std::pair<const char*, const char*> lines[] = {
        {"Say hello", "say [hello]"},
        {"  Say   \"two words\"  ", "say [two words]"},
        {R"(Say "a \"b\" \\ c")", R"(say [a "b" \ c])"},
        {R"(Say {"a":1})", R"(say [{"a":1}])"},
        {"Say \"\"", "say []"},
        {"Give 4 10000000000", "give 4 10000000000"},
        {"Give 4", "give one 4"},
        {"Wait 0.5", "wait 0.500000"},
        {"", ""},
    };
    for (const auto& [line, result] : lines) {
        // The empty line runs nothing and would otherwise show the result before it.
        ran.clear();
        commands.Run(line);
        EXPECT_EQ(ran, result) << line;
    }
    // In order: too big for an int, not a number, more words than a Give takes, two unquoted words
    // for one parameter, a name in the wrong case, and letters after a number.
    for (const char* line : {"Give 10000000000", "Give x", "Give 1 2 3", "Say two words", "give 4", "Wait 1s"}) {
        EXPECT_THROW(commands.Run(line), std::invalid_argument) << line;
    }
}

// A release has fewer commands, and wants a password for some of them.
TEST(CommandRegistry, ReleasesAskForPasswords) {
    struct Case {
        bool IsDevelopment, IsGMDevice;
        size_t Count, Names;
        size_t WordsOfAddItem;
    };
    for (const Case& now : {Case{true, false, 41, 40, 2}, {false, false, 33, 32, 3}, {false, true, 33, 32, 2}}) {
        // Both flags are set before the new registry is filled, because the number of commands and
        // their words depend on them. AddItem wants its third word, the password, in a release on
        // a device that is not a GM device.
        GameFacts::Get().IsDevelopment = now.IsDevelopment;
        DeveloperSettings::isGMDevice = now.IsGMDevice;
        CommandRegistry commands;
        RegisterCommands(commands);
        EXPECT_EQ(commands.All().size(), now.Count);
        EXPECT_EQ(RunningGMConsole::CollectCmds(commands).size(), now.Names);
        const auto add = std::ranges::find(commands.All(), "AddItem", &CommandRegistry::Command::Name);
        EXPECT_EQ(add->Handler.Count(), now.WordsOfAddItem);
        // The line has no password and still counts as secret where one is needed: the command
        // decides, not what was typed.
        EXPECT_EQ(commands.IsSecret("AddItem 4 1"), now.WordsOfAddItem == 3);
        if (now.WordsOfAddItem == 3) {
            EXPECT_THROW(commands.Run("SendEvent 1009 {} \"\""), std::invalid_argument) << "no password is empty";
            EXPECT_THROW(commands.Run("AddItem 4 1000"), std::invalid_argument);
        }
    }
    // The flag is static and would carry over into later tests.
    DeveloperSettings::isGMDevice = false;
    EXPECT_EQ(RunningGMConsole::TrimSignature("<b>AddItem</b> int id: gives"), "int id: gives");
    EXPECT_EQ(RunningGMConsole::TrimSignature("<b>AddItem</b>"), "AddItem");
}

TEST(CommandRegistry, TellsTheTimeOfItsMessages) {
    // 3725 is 3600 + 120 + 5, and 90061.9 is 86400 + 3600 + 60 + 1.9. The fraction is dropped, not
    // rounded.
    EXPECT_EQ(RunningGMConsoleCommonLogic::FormatGMLogElapsedTime(3725), "01:02:05");
    EXPECT_EQ(RunningGMConsoleCommonLogic::FormatGMLogElapsedTime(90061.9), "1d 01:01:01");
}

TEST(AccountSwitch, ForgetsNothingWhileItCannotSwitch) {
    Engine::Settings& settings = Engine::Settings::Get();
    settings.SetInt("coins", 7);
    // The refusal has to come before the saved settings are cleared, or the player's data would be
    // lost without a switch.
    EXPECT_THROW(AccountSwitch::Get().LoginUid("12345678901", false), std::logic_error);  // no scripts run yet
    EXPECT_EQ(settings.GetInt("coins"), 7);
}

TEST(AccountSwitch, FindsAccountsByTheNamesOfTheList) {
    // The second argument of ParseUserInfo picks the section: false for InLine, true for OutLine.
    // The text mixes three kinds of line ends, spaces around fields, a note behind a uid and a
    // line that is no entry.
    constexpr const char* List =
        "Eve: 1\r\n->InLineStart\r\n Anna : 22 : who it is\r\n\r\nno entry\r->InLineEnd\nBob: 3\n"
        "->OutLineStart\nanna:44\n->OutLineEnd";
    AccountSwitch accounts;
    // A name that is not found comes back in lower case, in place of a uid.
    EXPECT_EQ(accounts.FindUid("Anna"), "anna");  // no list has been read yet
    accounts.ParseUserInfo(List, false);
    EXPECT_EQ(accounts.FindUid("ANNA"), "22");
    EXPECT_EQ(accounts.FindUid("Eve") + accounts.FindUid("bob"), "evebob");  // entries outside of both sections
    accounts.ParseUserInfo(List, true);
    EXPECT_EQ(accounts.FindUid("Anna"), "44");
    accounts.ParseUserInfo("", true);
    EXPECT_EQ(accounts.FindUid("Anna"), "44");
    // Names are compared without case, so A repeats a. The earlier list is gone after the throw,
    // which is why Anna is unknown again.
    EXPECT_THROW(accounts.ParseUserInfo("->InLineStart\na:1\nA:2", false), std::runtime_error);
    EXPECT_EQ(accounts.FindUid("Anna"), "anna");
}

TEST(PerformanceOverlay, TurnsRedAsFramesAreMissing) {
    for (const auto& [rate, color] :
         {std::pair(60, "00FF00"), {57, "1AFF1A"}, {48, "99F51C"}, {30, "FF0000"}, {90, "FF0000"}}) {
        EXPECT_EQ(PerformanceOverlay::ColorOf(rate, 60), color) << rate;
    }
}

namespace {

/// A console that nobody has found yet.
class HiddenConsole : public testing::Test {
protected:
    // The window needs a CanvasGroup because IsSeen reads its alpha. With showConsoleTimes at 2,
    // the circles have to go round twice within one press.
    HiddenConsole() {
        Engine::Clock::StartFixed();
        Engine::InputFeed::Reset();
        GameFacts::Get().IsDevelopment = true;
        Engine::SceneObject* object = Engine::SceneObject::Create("console");
        Console = &object->Add<RunningGMConsole>();
        Console->debugConsole = Engine::SceneObject::Create("window", object);
        Console->debugConsole->Add<Engine::CanvasGroup>();
        Console->showConsoleTimes = 2;
        Frames(1);
    }
    ~HiddenConsole() override { Engine::World::Quit(); }

    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            // Time moves first, then input, then the objects, so a component sees both in the same
            // frame. The fixed step turns waiting into a number of frames.
            Engine::Clock::Tick(Engine::Clock::FixedDeltaTime);
            Engine::InputFeed::Update();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    /// A part of a circle, point by point.
    static void Draw(float pTurns) {
        // Steps of 0.05 turns, or 18 degrees, on a circle of radius 300. It starts at (840, 960),
        // where the tests press, so the path has no jump.
        for (float part = 0; part < pTurns; part += 0.05f) {
            const float angle = part * 2 * std::numbers::pi_v<float>;
            Engine::InputFeed::Move(glm::vec2(540, 960) + 300.0f * glm::vec2(std::cos(angle), std::sin(angle)));
            Frames(1);
        }
    }
    static void Tap(glm::vec2 pPart, int pFramesAfter = 2) {
        // Places are parts of a 1080 by 1920 screen: (0.5, 0.95) is pressed at (540, 1824).
        Engine::InputFeed::Press(pPart * glm::vec2(1080, 1920));
        Frames(1);
        Engine::InputFeed::Release();
        Frames(pFramesAfter);
    }
    bool IsSeen() const {
        return Console->ShowState() && Console->debugConsole->Get<Engine::CanvasGroup>()->Alpha == 1;
    }

    RunningGMConsole* Console;
};

}  // namespace

TEST_F(HiddenConsole, IsFoundByCircles) {
    Engine::InputFeed::Press({840, 960});
    Draw(1);
    EXPECT_FALSE(IsSeen());
    Engine::InputFeed::Release();  // which begins anew
    Frames(2);
    Engine::InputFeed::Press({840, 960});
    Draw(1);
    EXPECT_FALSE(IsSeen());
    // Goes on with the same press. Draw starts again at angle 0, and the extra fifth of a turn
    // makes sure that the second circle is complete.
    Draw(1.2f);
    EXPECT_TRUE(IsSeen());
}

TEST_F(HiddenConsole, IsFoundByTapsOnTheEdges) {
    Console->unlockType = RunningGMConsole::UnlockType::AreaClick;
    // The order that opens the console is top, top, bottom, bottom, left, right, left, right.
    const glm::vec2 top(0.5f, 0.95f), bottom(0.5f, 0.05f), left(0.05f, 0.5f), right(0.95f, 0.5f), middle(0.5f, 0.5f);
    const auto tapAll = [&](std::initializer_list<glm::vec2> pPlaces) {
        for (const glm::vec2& place : pPlaces) {
            Tap(place);
        }
        return IsSeen();
    };
    EXPECT_FALSE(tapAll({top, top, bottom, left, bottom, left, right, left, right}));  // a wrong one begins anew
    EXPECT_FALSE(tapAll({top, top, middle, middle, bottom, bottom, left, right, left, right}));
    // If this tap still counted, the next line would complete the order.
    Tap(top, 80);  // too late for the next one
    EXPECT_FALSE(tapAll({top, bottom, bottom, left, right, left, right}));
    Frames(80);
    EXPECT_TRUE(tapAll({top, top, bottom, {0.5f, 0.7f}, bottom, left, right, left, right}));  // elsewhere is no matter
}
