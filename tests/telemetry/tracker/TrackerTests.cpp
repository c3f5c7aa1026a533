/*
 * Tests the event tracker from its JSON reader up to its database. The fixture Tracker gives it an
 * empty folder, a fixed clock and a server played by Engine::Peers; Start and Stop stand for
 * opening and closing the game, and what must survive in between lies in the folder. Reporting
 * sends nothing by itself: a test has to call Run before it asks with Told or Names what the
 * server received. TrackerStore uses the same folder but works on SQLiteManager directly, without
 * a running tracker.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "telemetry/tracker/WexoDeviceFingerprint.h"
#include "telemetry/tracker/WexoFallbackSimpleStore.h"
#include "telemetry/tracker/WexoTracking.h"
#include "tools/peers/Peers.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <fstream>

namespace KELV_SDK {
namespace {

namespace fs = std::filesystem;
using namespace WexoJsonParser;
using testing::ElementsAre;
using testing::HasSubstr;

// ---- JSON

TEST(TrackerJson, ReadsWhatScriptsWriteAndSaysWhatIsWrong) {
    // Gives the text written anew, or the message if reading fails, so one table can hold both
    // good and bad input.
    const auto read = [](std::string_view pText, int pDepth = DefaultMaxDepth) {
        try {
            return SerializeDictionary(Deserialize(pText, pDepth));
        } catch (const std::runtime_error& error) {
            return std::string(error.what());
        }
    };
    const std::pair<const char*, const char*> cases[] = {
        {"", "{}"},
        {R"( {"b" : 007, "a":[1, 2,], "b":true,} )", R"({"b":true,"a":[1,2]})"},
        {R"({"n":[2147483647,2147483648,9223372036854775808,1.5,1e5,-0.00001,1e20,null]})",
         R"({"n":[2147483647,2147483648,9.223372036854776E+18,1.5,100000,-1E-05,1E+20,null]})"},
        {"{\"t\":\"\\\"\\\\\\/\\t\\u0001\\u00e9\\uD83D\\uDE00é/\\q\"}",
         "{\"t\":\"\\\"\\\\/\\t\\u0001é\xF0\x9F\x98\x80é/q\"}"},
        {"   ", "JSON 必须以根对象 '{' 开始。"},
        {"{} x", "根对象闭合后仍存在非空白字符。"},
        {"{,}", "字符串应以双引号开始。"},
        {R"({"a" 1})", "键名之后应为 ':'（实际 '1'）。"},
        {R"({"a")", "键名之后应为 ':'（实际 EOF）。"},
        {R"({"a":1)", "对象成员之后应为 ',' 或 '}'。"},
        {R"({"a":[1 2]})", "数组元素之后应为 ',' 或 ']'。"},
        {R"({"a":})", "此处需要 JSON 值，遇到了分隔符。"},
        {R"({"a":TRUE})", "无法识别的 JSON 字面量：\"TRUE\""},
        {R"({"a":-})", "无效的 JSON 数字：\"-\""},
        {R"({"a":-inf})", "无效的 JSON 数字：\"-inf\""},
        {R"({"a":"\u12"})", "\\u 后必须为 4 位十六进制数字。"},
        {R"({"a":"x)", "字符串未闭合（遇到 EOF）。"},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(read(text), expected) << text;
    }
    EXPECT_EQ(read(R"({"a":{"b":1}})", 1), R"({"a":{"b":1}})");
    // The root is not counted: one object inside it fits a depth of 1, and the array inside that
    // one is too much.
    EXPECT_EQ(read(R"({"a":{"b":[1]}})", 1), "超过最大嵌套深度 1（对象或数组层级）。");
    // However deep or broken, it must only refuse.
    std::string deep(100'000, '[');
    EXPECT_THAT(read("{\"a\":" + deep, StoredMaxDepth), HasSubstr("512"));
    // Tries the text cut off at each place, then with each character replaced by a quote. The
    // results don't matter, but an exception other than runtime_error would escape from read and
    // fail the test.
    const std::string whole = R"({"a":[{"b":"\u0041"},1.5,null],"c":"d"})";
    for (size_t i = 0; i < whole.size(); ++i) {
        read(whole.substr(0, i));
        read(std::string(whole).replace(i, 1, "\""));
    }
}

TEST(TrackerJson, PreparesAndShortens) {
    using enum UserPropertiesSetPrepareOutcome;
    EXPECT_EQ(PrepareUserPropertiesSetInput(" {\"k\" : 1}\n").JsonPayload, "{\"k\":1}");
    EXPECT_EQ(PrepareUserPropertiesSetInput("  ").Outcome, NoPayload);
    EXPECT_EQ(PrepareUserPropertiesSetInput("[1]").Outcome, InvalidJson);
    EXPECT_EQ(TruncateForDiagnostics(std::string(1030, 'x'), 1024), std::string(1024, 'x') + "…(+6 chars)");
    // The limit counts characters, not bytes: é takes two bytes in UTF-8 and still fits a limit of
    // 1.
    EXPECT_EQ(TruncateForDiagnostics("é中", 1), "é…(+1 chars)");
    EXPECT_EQ(WexoTimeTickUtil::GetTimeLongAgo(59), "59秒");
    // Parts are rounded down, so 119 seconds are one minute. The 2,592,000 seconds below are 30
    // days, which count as a month.
    EXPECT_EQ(WexoTimeTickUtil::GetTimeLongAgo(119), "1分钟");
    EXPECT_EQ(WexoTimeTickUtil::GetTimeLongAgo(2'592'000), "1月");
}

TEST(DeviceFingerprint, NumbersFollowFromTheDeviceAndARandomText) {
    namespace Device = WexoDeviceFingerprint;
    const int64_t device = Device::DeriveTempUidNumericFromDeviceFingerprint();
    const int64_t id = Device::DeriveAnonymousIdNumeric(device, "salt");
    // The number has 13 digits. It depends on both the device and the text, and without a text
    // there is none, which 0 stands for.
    EXPECT_GE(id, 1'000'000'000'000);
    EXPECT_LT(id, 10'000'000'000'000);
    EXPECT_EQ(id, Device::DeriveAnonymousIdNumeric(device, "salt"));
    EXPECT_NE(id, Device::DeriveAnonymousIdNumeric(device, "sand"));
    EXPECT_EQ(Device::DeriveAnonymousIdNumeric(device, ""), 0);
    EXPECT_THAT(NewGuid(),
                testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
}

// ---- The tracker, with a server

class Tracker : public testing::Test {
protected:
    Tracker() {
        fs::remove_all(mFolder);
        Engine::Folders::Get().Persistent = mFolder;
        Engine::Device::Get().UniqueId = "phone";
        Engine::Clock::StartFixed();
        // The batch count is static, so it is set anew here and no test inherits that of another.
        WexoTracking::SetReportBatchCount(30);
        mPeers.SetClock(std::nullopt);
    }
    // The tracker has to stop before its folder is removed and before mPeers, which it sends to,
    // is destroyed.
    ~Tracker() override {
        Stop();
        fs::remove_all(mFolder);
    }

    // Closes the game as a player would, leaving the folder alone; a later Start finds what was
    // stored.
    static void Stop() {
        Engine::World::Quit();
        Engine::World::EndFrame();
    }
    void Start(const std::string& pUrl) {
        mIsReady = false;
        WexoTracking::Init(pUrl, [this] { mIsReady = true; });
        // One frame is enough for the callback that sets mIsReady.
        Run(0.1);
    }
    void Start() { Start(mPeers.ReportUrl()); }
    static void Run(double pSeconds) {
        for (int i = 0; i < pSeconds * 10; ++i) {
            Engine::Clock::Tick(0.1);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    /// What the server knows, in the order of its happening.
    std::vector<nlohmann::json> Told() {
        std::vector<nlohmann::json> events;
        for (const auto& [uuid, event] : mPeers.Events()) {
            events.push_back(nlohmann::json::parse(event.Text));
        }
        // The server's events are keyed by uuid, which says nothing about order. Timestamps are
        // whole seconds, so events of the same second are sorted by name: "a" comes before
        // "start_session" although the session began first.
        const auto place = [](const nlohmann::json& pEvent) {
            return std::pair(pEvent["event_timestamp"].get<int64_t>(), pEvent["event_name"].get<std::string>());
        };
        std::ranges::stable_sort(events, {}, place);
        return events;
    }
    std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (const auto& event : Told()) {
            names.push_back(event["event_name"]);
        }
        return names;
    }

    const fs::path mFolder = fs::temp_directory_path() / "tracker";
    Engine::Peers mPeers;
    bool mIsReady = false;
};

TEST_F(Tracker, TellsTheServerWhatHappens) {
    Start();
    EXPECT_TRUE(mIsReady);
    // Puts the event into a later second than start_session, which would otherwise be listed after
    // "level_end".
    Run(1);
    WexoTracking::ReportEvent("level_end", R"({"level": 12, "won": true})");
    // An event without a name is dropped. The next one keeps its name and arrives, though its
    // properties are no JSON object.
    WexoTracking::ReportEvent("");
    WexoTracking::ReportEvent("odd", "no object");
    Run(20);
    EXPECT_THAT(Names(), ElementsAre("start_session", "level_end", "odd"));
    const nlohmann::json level = Told()[1];
    EXPECT_EQ(level["event_properties"].dump(), R"({"level":12,"won":true})");
    EXPECT_EQ(level["_type"], "event");
    EXPECT_EQ(level["snum"], 1);
    // The public properties travel as JSON text inside a string and need parsing a second time,
    // unlike event_properties.
    const auto player = nlohmann::json::parse(level["public_properties"].get<std::string>());
    EXPECT_EQ(player["tmpUf"], 1);
    EXPECT_EQ(player["uid"], WexoTracking::GetUserId());
    EXPECT_EQ(Told()[0]["_type"], "session");
}

TEST_F(Tracker, SessionsEndAfterFiveQuietMinutesAlsoOverARestart) {
    Start();
    WexoTracking::ReportEvent("a");
    Run(299);
    WexoTracking::ReportEvent("b");
    WexoTracking::ChangeEventDataDic({{"season", 3}});
    Run(300);
    WexoTracking::ReportEvent("c");
    Run(20);
    // 299 quiet seconds keep the session and 300 end it. end_session bears an earlier time than
    // "c", or the order by name would place it behind.
    EXPECT_THAT(Names(), ElementsAre("a", "start_session", "b", "end_session", "c", "start_session"));
    // The changed data shows in session events from then on: the first start lacks the season,
    // while the end and the second start have it.
    EXPECT_FALSE(Told()[1]["event_properties"].contains("season"));
    EXPECT_EQ(Told()[3]["event_properties"]["season"], 3);
    EXPECT_EQ(Told()[5]["event_properties"]["season"], 3);

    Stop();
    // Nothing runs but the clock. With the 20 seconds before, some 220 have passed since "c",
    // fewer than 300, so "d" adds one event and no new session. The 400 further down are too many,
    // and the second end_session follows.
    Run(200);
    Start();
    WexoTracking::ReportEvent("d");
    Run(20);
    EXPECT_EQ(Names().size(), 7u) << "the session goes on";
    Stop();
    Run(400);
    Start();
    Run(20);
    EXPECT_EQ(std::ranges::count(Names(), "end_session"), 2);
}

TEST_F(Tracker, APlayerWithAnAccountWasSomebodyBefore) {
    WexoTracking::SetUserId(5);
    EXPECT_NE(WexoTracking::GetUserId(), 5) << "too early";
    Start();
    const int64_t before = WexoTracking::GetUserId();
    WexoTracking::SetUserId(5);
    // Setting the same account again changes nothing; match_tmp_id is expected once.
    WexoTracking::SetUserId(5);
    WexoTracking::SetUserProperties(R"({"gold": 7, "name": "Ann"})");
    WexoTracking::SetUserProperties(R"({"gold": 8})");
    // Returns true although "nobody" was never set. Properties are merged by key, so gold is 8
    // and, with the name removed, the only one left.
    EXPECT_TRUE(WexoTracking::RemoveUserPropertiesKeys({"name", "nobody"}));
    WexoTracking::ReportEvent("a");
    Run(20);
    const auto told = Told();
    ASSERT_THAT(Names(), ElementsAre("a", "match_tmp_id", "start_session"));
    EXPECT_EQ(told[1]["event_properties"]["tmp_uid"], before);
    EXPECT_EQ(told[1]["event_properties"]["real_uid"], 5);
    EXPECT_EQ(told[0]["event_properties"]["extra_user_properties"], R"({"gold":8})");
    EXPECT_EQ(mPeers.UserProperties()["5"], R"({"gold":8})");

    Stop();
    Start();
    EXPECT_EQ(WexoTracking::GetUserId(), 5);
    EXPECT_EQ(WexoTracking::GetUserPropertiesJsonSnapshot(), R"({"gold":8})");
    bool done = false;
    WexoTracking::UnregisterAccountAsync([&] { done = true; });
    // Checked without a frame in between: the callback has already run when the call returns.
    EXPECT_TRUE(done && WexoTracking::GetIsAnonymousIdentity());
    const int64_t after = WexoTracking::GetUserId();
    // The new anonymous number is not the one from before the account, and it too is kept over a
    // restart.
    EXPECT_NE(after, before);
    Stop();
    Start();
    EXPECT_EQ(WexoTracking::GetUserId(), after);
    EXPECT_EQ(WexoTracking::GetUserPropertiesJsonSnapshot(), "");
}

TEST_F(Tracker, NothingIsLostWhateverTheServerDoes) {
    mPeers.Answer("503 Service Unavailable");
    Start();
    for (int run = 0; run < 5; ++run) {
        for (int i = 0; i < 100; ++i) {
            // Names run from event0 to event499 over the five rounds, so 500 different events must
            // arrive in the end.
            WexoTracking::ReportEvent("event" + std::to_string(run * 100 + i));
        }
        Run(7);
        // Stops while events still wait, then changes how the server answers and breaks further
        // answers, so the next start meets both old events and new trouble.
        Stop();
        mPeers.Answer(run % 2 ? "" : "200 OK");
        mPeers.BreakAnswers(3);
        Start();
        Run(3);
    }
    mPeers.Answer("200 OK");
    mPeers.BreakAnswers(0);
    Run(60);
    int events = 0, twice = 0;
    for (const auto& [uuid, event] : mPeers.Events()) {
        // The server keeps one entry per uuid, so a repeat raises Count and not this sum. Session
        // events have other names and are left out.
        events += event.Text.find("\"event_name\":\"event") != std::string::npos;
        twice += event.Count > 1;
    }
    EXPECT_EQ(events, 500);
    EXPECT_GT(twice, 0) << "where the answer was lost";
}

TEST_F(Tracker, ForgetsTheOldestWhereNoServerIsForDays) {
    Start("http://127.0.0.1:9/");
    for (int i = 0; i < 5010; ++i) {
        WexoTracking::ReportEvent("event" + std::to_string(i));
    }
    // No frame runs, so nothing is sent or removed by sending. Of 5010 events the newest 5000
    // stay, which makes event10 the oldest; the session's own event is not among those dropped.
    EXPECT_EQ(WexoTrackingCache::Instance()->GetTotalSessionDicCount(), 5001) << "with that of the session";
    const auto first = WexoTrackingCache::Instance()->CollectBatchEvent(2);
    EXPECT_EQ(first.at(1)->event_name, "event10");
}

TEST_F(Tracker, OneEventTooLargeHoldsUpNoOther) {
    Start();
    mPeers.RefuseAbove(5000);
    WexoTracking::ReportEvent("huge", "{\"text\": \"" + std::string(10'000, 'x') + "\"}");
    WexoTracking::ReportEvent("small");
    Run(120);
    // "huge" has 10,000 letters, twice what the server takes, and never arrives. Two minutes are
    // enough for the others to get past it.
    EXPECT_THAT(Names(), ElementsAre("small", "start_session"));
}

TEST_F(Tracker, TextsThatAreNoneBecomeSome) {
    Start();
    // Half of a surrogate pair here, then a name cut off within a character and a byte that UTF-8
    // never uses.
    WexoTracking::ReportEvent("invited", R"({"by": "\ud800"})");
    WexoTracking::ReportEvent({.event_name = "cut \xE4\xB8", .event_properties = {{"id", "\xff"}}});
    Run(20);
    // Told parses what arrived with a reader that throws on invalid UTF-8, so three names also
    // mean that the texts were mended.
    EXPECT_EQ(Names().size(), 3u);
}

TEST_F(Tracker, AWrongEventGoesOnceTheServerHasTakenAnother) {
    mPeers.RefuseWith("broken");
    Start();
    WexoTracking::ReportEvent("broken");
    Run(60);
    EXPECT_THAT(Names(), ElementsAre("start_session"));
    WexoTracking::ReportEvent("later");
    Run(60);
    EXPECT_THAT(Names(), ElementsAre("start_session", "later"));
    const int requests = mPeers.Requests();
    Run(60);
    // An unchanged number of requests over a minute shows that the refused event has left the
    // queue.
    EXPECT_EQ(mPeers.Requests(), requests) << "it is not sent any more";

    Stop();
    // Now all requests are refused, which must not be taken for a fault of the events: the 40 wait
    // ten minutes and arrive once the server accepts again.
    mPeers.Answer("400 Bad Request");
    Start();
    for (int i = 0; i < 40; ++i) {
        WexoTracking::ReportEvent("event");
    }
    Run(600);
    mPeers.Answer("200 OK");
    Run(60);
    EXPECT_EQ(std::ranges::count(Names(), "event"), 40) << "a server that takes nothing says nothing about events";
    EXPECT_EQ(WexoTracking::GetReportBatchCount(), 30);
}

TEST_F(Tracker, UsesTheServersTimeWhenTheClockIsFarOff) {
    // The device is ten minutes slow. Correcting that is a jump of more than the five minutes that
    // end a session, yet it must not count as quiet time.
    Engine::Clock::StartFixed(1000ll * (std::time(nullptr) - 600));
    mPeers.SetClock(0);
    Start();
    Run(1);
    WexoTracking::ReportEvent("a");
    Run(20);
    EXPECT_THAT(Names(), ElementsAre("start_session", "a")) << "it is still the same session";
    EXPECT_NEAR(static_cast<double>(Told().back()["event_timestamp"].get<int64_t>()),
                static_cast<double>(std::time(nullptr)), 10);
}

TEST_F(Tracker, DoesWithoutADatabase) {
    // A folder in the place of the file makes opening fail. Events are still sent, and the last
    // uid goes to the fallback store, from which the restart has it.
    fs::create_directories(mFolder / "wexo_sdk_cache.db");  // nothing can be opened there
    Start();
    WexoTracking::SetUserId(7);
    WexoTracking::ReportEvent("a");
    Run(20);
    EXPECT_THAT(Names(), ElementsAre("a", "match_tmp_id", "start_session"));
    EXPECT_EQ(WexoFallbackSimpleStore::Load()[SimpleDataType::LastKnownUid], "7");
    Stop();
    Start();
    EXPECT_EQ(WexoTracking::GetUserId(), 7);
}

// ---- The database

class TrackerStore : public Tracker {
protected:
    static SQLiteEventData Event(int pNumber) {
        SQLiteEventData event;
        event.uuid = "u" + std::to_string(pNumber);
        // The quote and the statement behind it would do harm if values were pasted into the SQL;
        // the name has to come back unchanged.
        event.event_name = "e'); DROP TABLE SQLiteEventData; --";
        return event;
    }
    const fs::path mFile = mFolder / "store.db";
};

TEST_F(TrackerStore, WritesInOrderAHundredAtATimeAndEachOnce) {
    SQLiteManager store("store");
    for (int i = 0; i < 250; ++i) {
        store.EnqueueInsert(Event(i));
        // Since i / 2 is never above i, this uuid is already queued and must add no row.
        store.EnqueueInsert(Event(i / 2));
    }
    EXPECT_TRUE(store.ExecuteOperations());
    // One call carries out 100 operations. They are 50 pairs of a new event and a repeat, hence 50
    // rows.
    EXPECT_EQ(store.GetAllData(SessionType::default_session).size(), 50u);
    store.DrainAllPendingOperations();
    const auto all = store.GetAllData(SessionType::default_session);
    ASSERT_EQ(all.size(), 250u);
    EXPECT_EQ(all[249].uuid, "u249");
    EXPECT_EQ(all[0].event_name, Event(0).event_name);

    store.EnsureDatabaseSize(250);
    EXPECT_EQ(store.GetRowCount(SessionType::default_session), 250);
    // One row too many removes more than one: u0 to u19 go, so that not each further event needs a
    // clean-up.
    store.EnsureDatabaseSize(249);
    EXPECT_EQ(store.GetAllData(SessionType::default_session).front().uuid, "u20");
}

TEST_F(TrackerStore, OnlyADamagedDatabaseBeginsAnew) {
    const auto count = [] { return SQLiteManager("store").GetRowCount(SessionType::default_session); };
    {
        // Nothing is drained here; the destructor has to write all 500 at the end of the block.
        SQLiteManager store("store");
        for (int i = 0; i < 500; ++i) {
            store.EnqueueInsert(Event(i));
        }
    }
    EXPECT_EQ(count(), 500);
    fs::permissions(mFile, fs::perms::none);
    if (geteuid() != 0) {  // nothing is closed to root
        // A file that can't be opened is not a damaged one. It must stay as it is, and all 500
        // rows are back once access is.
        EXPECT_FALSE(SQLiteManager("store").IsOpen());
    }
    fs::permissions(mFile, fs::perms::owner_all);
    EXPECT_EQ(count(), 500);

    std::fstream file(mFile, std::ios::in | std::ios::out | std::ios::binary);
    // Spoils the pages behind the first 8192 bytes and leaves the file's beginning whole, so the
    // damage lies in the contents and not in the header.
    file.seekp(8192);
    file << std::string(20'000, '?');
    file.close();
    EXPECT_EQ(count(), 0);
    EXPECT_TRUE(
        Engine::WriteFile(mFile, "no database at all, but long enough to look like one" + std::string(999, '.')));
    EXPECT_EQ(count(), 0);
}

TEST_F(TrackerStore, OfSeveralValuesForOneKeyTheNewestHolds) {
    {
        SQLiteManager store("store");
        store.EnqueueSimpleData(SimpleDataType::UserPro, "old");
        store.EnqueueSimpleData(SimpleDataType::UserPro, "new");
        // A key without a value is missing from what is read back.
        store.EnqueueSimpleData(SimpleDataType::TempUid, std::nullopt);
    }
    sqlite3* database = nullptr;
    sqlite3_open(mFile.c_str(), &database);
    // A plain INSERT adds a further row for the same key past the store's own writing; reading
    // must then take the later row.
    sqlite3_exec(database, "INSERT INTO SQLiteSimpleData (\"Key\", Value) VALUES ('UserPro', 'newer')", nullptr,
                 nullptr, nullptr);
    sqlite3_close(database);
    EXPECT_EQ(SQLiteManager("store").GetSimpleData(), (SimpleData{{SimpleDataType::UserPro, "newer"}}));
}

}  // namespace
}  // namespace KELV_SDK
