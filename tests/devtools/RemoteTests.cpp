/*
 * Checks the device's text protocol, first as plain functions and then over real loopback sockets.
 * The test thread runs the engine's frames while each editor's own thread gathers the bytes it
 * receives, so an answer needs both to move on. In the vibration tests the roles turn round: the
 * test listens and the client under test dials. Clock, world, command registry and settings are
 * shared by the process, so tests set them up and put them back.
 */
#include "audio/haptics/QsVibratorManager.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/remote/RemoteDeviceClient.h"
#include "devtools/remote/RemoteDeviceProtocol.h"
#include "devtools/remote/VibrationRemoteClient.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/scene/Scene.h"
#include "framework/util/Base64.h"
#include "level/GameFacts.h"
#include "platform/DeveloperSettings.h"
#include "tests/LogLines.h"
#include "tests/Times.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

using namespace Tolvar;
using namespace testing;
namespace Protocol = RemoteDeviceProtocol;

TEST(RemoteDeviceProtocol, TextsComeBackAsTheyWere) {
    for (int i = 0; i < 1000; ++i) {
        std::string text(static_cast<size_t>(Engine::Random::Range(0, 12)), ' ');
        // The ten characters are the four blanks, the backslash and plain letters, among them n,
        // t, r and s. That produces texts such as a real backslash followed by n, which must not
        // come back as a line break.
        std::ranges::generate(text, [] { return "\t\n\r \\ntrsa"[Engine::Random::Range(0, 10)]; });
        const std::string escaped = Protocol::Escape(text);
        EXPECT_EQ(escaped.find_first_of("\t\n\r "), std::string::npos);
        EXPECT_EQ(Protocol::Unescape(escaped), text);
        EXPECT_EQ(Protocol::TryParseExec(Protocol::BuildExec(i, text))->Command, text);
    }
    // An unknown escape and a lone backslash at the end stay as they are.
    EXPECT_EQ(Protocol::Unescape("a\\x\\"), "a\\x\\");
    EXPECT_EQ(Protocol::TryParseExec("EXEC 7 AddItem 4 1")->Command, "AddItem 4 1");  // blanks that were not escaped
}

TEST(RemoteDeviceProtocol, ReadsOnlyWhatFits) {
    // An empty password is read back as none at all.
    EXPECT_EQ(Protocol::TryParseHello(Protocol::BuildHello("me", ""))->Password, std::nullopt);
    EXPECT_FALSE(Protocol::TryParseHello("HELLO"));
    EXPECT_FALSE(Protocol::TryParseExec("EXEC x a"));
    // Even an empty reason keeps its field, so the line still splits in two.
    EXPECT_EQ(Protocol::SplitLine(Protocol::BuildClose("")).size(), 2u);
    EXPECT_EQ(Protocol::TryParseBye("BYE")->Reason, std::nullopt);
    EXPECT_FALSE(Protocol::TryParseAnnounce("ANNOUNCE id Dev name port"));
    const std::vector<RemoteDeviceCommandInfo> commands = {{"a", ""}, {"b", "two words"}};
    EXPECT_EQ(Protocol::TryParseCommands(Protocol::BuildCommands(commands)), commands);
    // A bare word is a valid, empty list, but two blanks in a row, as below, make an empty entry
    // and spoil the whole line.
    EXPECT_TRUE(Protocol::TryParseCommands("CMDS"));
    EXPECT_FALSE(Protocol::TryParseCommands("CMDS a  b"));
}

namespace {

/// An exposed device, and editors on this machine.
class ExposedDevice : public Test {
protected:
    ExposedDevice() {
        Engine::Clock::StartFixed();
        // Lets an editor in without a password; the test for releases turns it off again.
        GameFacts::Get().IsDevelopment = true;
        // Has to be registered before StartExpose, since the port is learned from the line that is
        // logged when listening begins.
        mListener = Engine::Log::AddListener([this](const Engine::LogEntry& pEntry) {
            const size_t port = pEntry.Text.find("TCP 监听 ");
            if (port != std::string_view::npos) {
                Port = std::atoi(pEntry.Text.data() + port + std::string_view("TCP 监听 ").size());
            }
        });
        Device().StartExpose();
    }
    ~ExposedDevice() override {
        Engine::World::Quit();
        // The listener holds this fixture, so it must be gone before the fixture is.
        Engine::Log::RemoveListener(mListener);
    }
    static RemoteDeviceClient& Device() { return RemoteDeviceClient::EnsureInstance(); }

public:
    // One turn of the engine. It is public and static because the vibration tests use it without
    // the fixture.
    static void Frame() {
        Engine::Clock::Tick();
        Engine::World::Update();
        Engine::World::EndFrame();
    }

protected:
    /// Somebody on the network, whose thread keeps what he hears.
    class Editor {
    public:
        explicit Editor(int pPort)
            : mStream(Engine::TcpStream::Connect("127.0.0.1", pPort, 30).Stream), mReader([this] {
                  // An empty read is the end of the connection. The flag is set only after the
                  // last bytes were added, which Hear relies on.
                  for (std::string bytes; !(bytes = mStream->Read()).empty();) {
                      const std::lock_guard lock(mLock);
                      mHeard += bytes;
                  }
                  mIsOver = true;
              }) {}
        // Closing ends the Read the thread may be waiting in; the thread is joined right
        // afterwards, when mReader is destroyed.
        ~Editor() { mStream->Close(); }
        void Say(const std::string& pLines) const { mStream->Write(pLines); }

        /// The next line that is not about the log; "hung up" at the end.
        std::string Hear() {
            // Each round runs a frame and sleeps a millisecond, so a silent device is given at
            // least five seconds. A skipped log line uses up a round too.
            for (int i = 0; i < 5000; ++i) {
                Frame();
                // Taken before the text is searched: if it is true, all bytes are already in
                // mHeard, and finding no line end means that none will come. An unfinished last
                // line is dropped.
                const bool isOver = mIsOver;
                const std::lock_guard lock(mLock);
                if (const size_t end = mHeard.find('\n'); end != std::string::npos) {
                    const std::string line = mHeard.substr(0, end);
                    mHeard.erase(0, end + 1);
                    if (!line.starts_with("LOG")) {
                        return line;
                    }
                } else if (isOver) {
                    return "hung up";
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            return "nothing";
        }

    private:
        const std::unique_ptr<Engine::TcpStream> mStream;
        std::mutex mLock;
        std::string mHeard;
        std::atomic<bool> mIsOver = false;
        // Declared last, so the thread starts when the stream, the lock and the text exist, and is
        // joined before they are destroyed.
        std::jthread mReader;
    };

    // Filled in by the log listener during StartExpose; 0 until then.
    int Port = 0;

private:
    int mListener;
};

}  // namespace

TEST_F(ExposedDevice, RunsWhatEditorsAskFor) {
    // What a command logs comes back as the text of its result, and what it throws as an error.
    // Echo and Fail give one of each.
    CommandRegistry::Get().Add({"Echo", "text", "", [](const std::string& pText) { Engine::Log::Info(pText); }});
    CommandRegistry::Get().Add({"Fail", "", "", [] { throw std::runtime_error("no way"); }});
    Editor editor(Port);
    editor.Say("EXEC 1 Fail\nPING\n");
    EXPECT_EQ(editor.Hear(), "PONG");  // and no answer to the stranger's command
    // The carriage return is not part of the name, and the empty line gets no answer: the next
    // thing heard is the result of command 7.
    editor.Say("HELLO me\r\n\n");
    EXPECT_THAT(editor.Hear(), StartsWith("WELCOME Android_"));
    // Four commands in one write are answered in order, each under its own number: one that works,
    // one that throws, one that is unknown and one that is empty.
    editor.Say("EXEC 7 Echo\\sone\nEXEC 8 Fail\nEXEC 9 Nothing\nEXEC 10 \"\"\n");
    EXPECT_EQ(editor.Hear(), "RESULT 7 OK one");
    EXPECT_EQ(editor.Hear(), "RESULT 8 ERR [异常]\\sno\\sway");
    EXPECT_THAT(editor.Hear(), StartsWith("RESULT 9 ERR"));
    EXPECT_THAT(editor.Hear(), StartsWith("RESULT 10 ERR"));
    // Long results are cut: of 600 characters 512 are sent, followed by three dots.
    editor.Say("EXEC 11 Echo\\s" + std::string(600, 'x') + "\n");
    EXPECT_EQ(editor.Hear(), "RESULT 11 OK " + std::string(512, 'x') + "...");
    editor.Say("CLOSE\n");
    EXPECT_EQ(editor.Hear(), "BYE 编辑器主动断开");
    EXPECT_EQ(editor.Hear(), "hung up");
}

TEST_F(ExposedDevice, ReleasesWantThePassword) {
    GameFacts::Get().IsDevelopment = false;
    DeveloperSettings::isGMDevice = true;  // says nothing of who calls
    // Every greeting uses a new connection, so an earlier refusal cannot influence a later one.
    const auto greet = [&](const char* pLine) {
        Editor editor(Port);
        editor.Say(pLine);
        return editor.Hear();
    };
    // An empty password on the device lets nobody in; it does not mean that none is needed.
    EXPECT_EQ(greet("HELLO me \n"), "BYE 密码错误");  // while there is none
    DeveloperSettings::Get().WhitePassWord = "0123456789abcdef";
    EXPECT_EQ(greet("HELLO me\n"), "BYE 密码错误");
    // Upper and lower case count as different.
    EXPECT_EQ(greet("HELLO me 0123456789ABCDEF\n"), "BYE 密码错误");
    EXPECT_EQ(greet("HELLO\n"), "BYE HELLO\\s格式错误");
    EXPECT_THAT(greet("HELLO me 0123456789abcdef\n"), StartsWith("WELCOME"));
    // These two outlive the test, so they are put back. IsDevelopment is set anew by the fixture's
    // constructor.
    DeveloperSettings::Get().WhitePassWord.clear();
    DeveloperSettings::isGMDevice = false;
}

TEST_F(ExposedDevice, HasFourLinesAndSurvivesWhoeverCalls) {
    const auto isHeard = [](Editor& pEditor) {
        pEditor.Say("PING\n");
        return pEditor.Hear() == "PONG";
    };
    {
        Editor first(Port), second(Port), third(Port), fourth(Port);
        // All four are open at the same time, which takes every line there is; the fifth caller
        // below gets no PONG.
        EXPECT_TRUE(isHeard(first) && isHeard(second) && isHeard(third) && isHeard(fourth));
        EXPECT_FALSE(isHeard(*std::make_unique<Editor>(Port)));
        // A line may grow to MostWaiting bytes without its end. One byte more and the device hangs
        // up instead of storing further.
        first.Say(std::string(RemoteConnections::MostWaiting + 1, 'x'));  // a line without an end
        EXPECT_EQ(first.Hear(), "hung up");
    }
    for (int i = 0; i < 50; ++i) {
        Editor guest(Port);
        std::string noise(static_cast<size_t>(Engine::Random::Range(0, 500)), ' ');
        // The literal has 14 characters, and index 14 is its closing zero, so zero bytes are mixed
        // into the noise along with line breaks, a backslash and a byte that is not valid UTF-8.
        std::ranges::generate(noise, [] { return "HELO EXC\\\n\xff 17"[Engine::Random::Range(0, 15)]; });
        guest.Say(noise);
        Frame();
    }
    // Gives the device time to notice that the guests have left. Until then they may still hold
    // the four lines, and the next caller would be turned away.
    for (int i = 0; i < 100; ++i) {
        Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    Editor last(Port);
    EXPECT_TRUE(isHeard(last));
    Device().StopExpose();
    EXPECT_EQ(last.Hear(), "BYE 服务关闭");
    Device().StartExpose();
    // The log listener is still registered, so a port logged by the second start has already
    // reached Port here.
    Editor again(Port);
    EXPECT_TRUE(isHeard(again));
}

TEST(RemoteConnections, WhoSendsDoesNotWaitForWhoDoesNotRead) {
    RemoteConnections connections;
    const auto listener = Engine::TcpListener::Open(0);
    // Connecting before Accept is called works because the system completes the handshake for a
    // listening socket by itself.
    const auto deaf = Engine::TcpStream::Connect("127.0.0.1", listener->Port(), 30).Stream;
    const auto connection = connections.AttachConnection(listener->Accept());
    // 64 MiB is far more than the socket buffers take while nobody reads. SendLine has to return
    // all the same, with the connection still alive.
    connections.SendLine(connection, std::string(64 << 20, 'x'));
    EXPECT_TRUE(connection->Alive) << "it has not been given up yet";
    // The deaf end stays open until the test is over, so the connection dies because nothing is
    // read and not because the other side left.
    while (connection->Alive) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(connections.GetConnectionsSnapshot().empty());
}

TEST_F(ExposedDevice, TellsWhyAnEditorIsNotReached) {
    const Engine::LogLines told;
    // Port 0 lets the system choose a free one. The listener is a temporary and closes at the end
    // of this statement.
    const int port = Engine::TcpListener::Open(0)->Port();  // nobody listens there any more
    Device().ConnectToServer("127.0.0.1", port);
    // The failure is not expected at once: a few frames may pass before it is logged.
    for (int i = 0; i < 5; ++i) {
        Frame();
    }
    EXPECT_THAT(told, Contains(HasSubstr("失败：Connection refused")));
}

TEST_F(ExposedDevice, ReadsDamagedLines) {
    // Makes one to four changes to a valid line. None of the inserted characters is a line break,
    // so it remains one line.
    const auto damaged = [] {
        constexpr const char* Lines[] = {"HELLO me pw", "EXEC 7 Echo\\sone", "EXEC 8 Fail",
                                         "PING",        "CMDS a b",          "LOG Error x"};
        std::string line = Lines[Engine::Random::Range(0, 6)];
        for (int i = Engine::Random::Range(1, 5); i > 0; --i) {
            // The position may equal the length, which appends; beyond that replace would throw.
            // For PING, position 4 with nothing removed and three x gives PINGxxx.
            const auto at = static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(line.size()) + 1));
            const size_t more = static_cast<size_t>(Engine::Random::Range(0, 20));
            line.replace(at, static_cast<size_t>(Engine::Random::Range(0, 3)), more,
                         " \\\t\xff\xe5\"1x"[Engine::Random::Range(0, 8)]);
        }
        return line + "\n";
    };
    constexpr int Together = 200;
    // Each connection carries 200 lines, so a count of 1000 makes five of them.
    for (int left = Times(1000); left > 0; left -= Together) {
        Editor editor(Port);
        std::string text;
        for (int i = 0; i < Together; ++i) {
            text += damaged();
        }
        // CLOSE comes last: the device must still understand it after all the damage before it.
        editor.Say(text + "CLOSE\n");
        std::string heard;
        // Both words end the loop, and the check after it tells a proper goodbye from a device
        // that fell silent.
        while (heard != "hung up" && heard != "nothing") {
            heard = editor.Hear();
        }
        ASSERT_EQ(heard, "hung up");
    }
    Editor last(Port);
    last.Say("PING\n");
    EXPECT_EQ(last.Hear(), "PONG");
}

// ---- The tool for vibrations: here the device calls, and the tool answers.

TEST(VibrationRemoteClient, HearsWhyTheToolHangsUp) {
    Engine::Clock::StartFixed();
    // Listens before the client is opened, so that its call finds somebody.
    const auto listener = Engine::TcpListener::Open(0);
    VibrationRemoteClient::OpenFromGm("127.0.0.1", listener->Port(), false);
    auto& client = *Engine::Scene::FindAll<VibrationRemoteClient>().at(0);
    client.ReconnectWithCurrentSettings();
    const auto frames = [](int pCount) {
        for (int i = 0; i < pCount; ++i) {
            ExposedDevice::Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    frames(3);
    const auto tool = listener->Accept();
    // The client's request is read first, because closing a socket with unread bytes can reset the
    // connection and lose the lines written here.
    tool->Read();
    tool->Write("CACHELISTUPDATED\nERROR|NOSYNCFOLDER\n");
    tool->Close();
    // No frames run in this loop, so the end of the connection must be noticed without them. The
    // error and the state are checked only after three more frames.
    while (client.IsConnected()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    frames(3);
    EXPECT_EQ(client.LastError(), "服务端未设置同步文件夹，已拒绝连接");
    EXPECT_EQ(client.State(), VibrationRemoteClient::ClientState::Disconnected);
    VibrationFallbackUtil::CloseRemoteDebug();
    Engine::World::Quit();
}

TEST(VibrationRemoteClient, PlaysWhatTheToolSends) {
    Engine::Clock::StartFixed();
    const auto listener = Engine::TcpListener::Open(0);
    VibrationRemoteClient::OpenFromGm("127.0.0.1", listener->Port(), false);
    auto& client = *Engine::Scene::FindAll<VibrationRemoteClient>().at(0);
    client.ReconnectWithCurrentSettings();
    for (int i = 0; i < 3; ++i) {
        ExposedDevice::Frame();
    }
    const auto tool = listener->Accept();
    EXPECT_EQ(tool->Read(), "REQSYNCCACHE\n");
    // Sends one line and runs frames until its effect is seen, for at most 5000 rounds. The
    // condition is checked once more at the end, so a failure names the line.
    const auto say = [&](const std::string& pLine, const std::function<bool()>& pIsHeard) {
        tool->Write(pLine + "\n");
        for (int i = 0; i < 5000 && !pIsHeard(); ++i) {
            ExposedDevice::Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(pIsHeard()) << pLine;
    };
    // The state is captured by value, because the returned function outlives this call.
    const auto at = [&](VibrationRemoteClient::ClientState pState) {
        return [&client, pState] { return client.State() == pState; };
    };
    const auto fails = [&](const char* pWord) {
        return [&client, pWord] { return client.LastError().find(pWord) != std::string::npos; };
    };
    const auto fallback = [](int pMilliseconds) {
        const std::string time = std::to_string(pMilliseconds);
        return ZelFramework::ToBase64(R"({"timePattern": [)" + time + R"(], "amplitudes": [9], "totalDurationMs": )" +
                                      time + "}");
    };
    say("SYNCBEGIN|1", at(VibrationRemoteClient::ClientState::Syncing));
    say("PUSHCACHECFG|5|tap|0.5|" + ZelFramework::ToBase64("{}"),
        [&] { return client.TryGetCachedClip("tap") != nullptr; });
    // The client leaves Syncing and confirms by sending the same words back behind ACK.
    say("SYNCONEEND|tap", at(VibrationRemoteClient::ClientState::Connected));
    EXPECT_EQ(tool->Read(), "ACK|SYNCONEEND|tap\n");
    // Its number, 3, is below the 5 already taken with tap, and the clip is not kept.
    tool->Write("PUSHCACHECFG|3|late|0.5|" + ZelFramework::ToBase64("{}") + "\n");  // overtaken
    tool->Write("pushcachecfg|9|small|0.5|" + ZelFramework::ToBase64("{}") + "\n");
    // Lines are handled in order, so once buzz is in the cache the two before it have been dealt
    // with, and their absence means something.
    say("PUSHCACHEFALLBACK|0|buzz|0|" + fallback(20000),
        [&] { return client.TryGetCachedFallback("buzz") != nullptr; });
    EXPECT_FALSE(client.TryGetCachedClip("late") || client.TryGetCachedClip("small"));

    Haptics::HapticDevice::Recorded().clear();
    say("playprimitive|buzz", [] { return !Haptics::HapticDevice::Recorded().empty(); });
    // The pattern asked for 20,000 milliseconds, but the device is given 10,000.
    EXPECT_THAT(Haptics::HapticDevice::Recorded(), Contains(HasSubstr("10000")));
    // A name that is not in the cache is only reported; the connection stays, as the next line is
    // still heard.
    say("PLAYFALLBACK|none", fails("PLAYFALLBACK"));
    // Text that is not Base64 is worse: the client hangs up and forgets even the clips it had.
    say("PUSHCACHECFG|10|bad|0|*", fails("Base64"));
    EXPECT_FALSE(client.IsConnected() || client.TryGetCachedClip("tap"));
    VibrationFallbackUtil::CloseRemoteDebug();
    EXPECT_EQ(Haptics::VibrationRemoteBridge::Instance, nullptr);
    Engine::World::Quit();
}
