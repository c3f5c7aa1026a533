/*
 * Runs the hot update against a small local server, from the comparison of version records to the
 * content that the game then loads. The fixture keeps the server's files in a map, puts the game's
 * folders into a temporary one and publishes content 2 for a package that ships with content 1.
 * Start plays through one start of the game in the order that the code needs, and Player gives the
 * answers of the person in front of it. Tests then damage answers, files, records or settings and
 * check both the outcome and what is loaded. Many of them change settings, folders or device
 * functions that are global, and have to put these back.
 */
#include <gmock/gmock.h>

#include "engine/assets/Assets.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Clock.h"
#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "framework/HRandom.h"
#include "framework/core/ZelDriver.h"
#include "framework/util/QsRSASignatureUtil.h"
#include "ids/LevelFolders.h"
#include "resources/AssetCache.h"
#include "resources/ResService.h"
#include "resources/hotupdate/AssetPackManager.h"
#include "resources/hotupdate/ReGengXinSystem.h"
#include "resources/hotupdate/RemoteFile.h"
#include "tests/Times.h"
#include "tests/framework/KeyPair.h"
#include "tools/peers/HttpServer.h"

using namespace ZelFW;
using BuildPackage::GameMode;
using BuildPackage::ReGengXinType;
using Engine::HttpServer;
using Engine::Packages;
using testing::HasSubstr;

namespace {

// Makes a record of the branch "Main"; the second argument is the version of the content, not of
// the package.
PackageVersionInfo Record(std::string pVersion, std::string pContent) {
    PackageVersionInfo record;
    record.Branch = "Main";
    record.Version = std::move(pVersion);
    record.ReGengXinVersion = std::move(pContent);
    return record;
}

TEST(ShippedSettings, CanBeRead) {
    // A file that is missing makes value() throw, so the test fails there and not later on an
    // empty text.
    const auto read = [](const std::string& pName) { return Engine::ReadFile("assets/" + pName + ".json").value(); };
    EXPECT_EQ(PackageVersionInfo::Parse(read("PackageVersionInfo")).Branch, "Main");
    const Engine::DataFile pools(read("PoolDefinitions"), "PoolDefinitions");
    EXPECT_FALSE(pools.Root().As<ZeduvuRadur::PoolDefinitionCollection>().Definitions.empty());
    const Engine::DataFile settings(read("HotUpdate"), "HotUpdate");
    EXPECT_FALSE(settings.Root().As<HotUpdateSettings>().Servers.empty());
}

TEST(PackageVersionInfo, DecidesWhatANewerRecordMeans) {
    struct Case {
        std::string Version, Content;
        int NewVersion;
        int Type;
        UpdateMsgType Expected;
    };
    // The device has package 1.4.2 with content 10. A newer package counts only if its version is
    // not lower, so 1.4 brings nothing. Content is compared as a number: 11 is newer, 9 is not,
    // 010 is equal and "abc" is none. For newer content the type then decides whether it can be
    // skipped, and an unknown type such as 7 means no update.
    const Case cases[] = {
        {"1.5.0", "11", 2, 0, UpdateMsgType::ForceBigUpdate},
        {"1.4.2", "10", 1, 0, UpdateMsgType::NeedBigUpdate},
        {"1.4", "11", 2, 0, UpdateMsgType::NoUpdate},
        {"1.4.2", "11", 3, 0, UpdateMsgType::ForceReGengXin},
        {"1.4.2", "11", 0, 1, UpdateMsgType::CanSkipReGengXin},
        {"1.4.2", "11", 0, 2, UpdateMsgType::NeedReGengXin},
        {"1.4.2", "11", 0, 7, UpdateMsgType::NoUpdate},
        {"1.4.2", "9", 0, 0, UpdateMsgType::NoUpdate},
        {"1.4.2", "010", 0, 0, UpdateMsgType::NoUpdate},
        {"1.4.2", "abc", 0, 0, UpdateMsgType::NoUpdate},
        {"", "11", 0, 0, UpdateMsgType::NoUpdate},
    };
    for (const Case& one : cases) {
        PackageVersionInfo remote = Record(one.Version, one.Content);
        remote.NewVersion = one.NewVersion;
        remote.UpdateType = static_cast<ReGengXinType>(one.Type);
        EXPECT_EQ(remote.CheckNeedUpdate(Record("1.4.2", "10")), one.Expected) << one.Version << " " << one.Content;
    }
    // The parts of a version are compared as numbers, so 1.2.10 is newer than 1.2.9, which a
    // comparison of texts would turn round. The content decides only when the versions are equal.
    EXPECT_TRUE(Record("1.2.10", "1").CheckVersionCover(Record("1.2.9", "1")));
    EXPECT_FALSE(Record("1.2.9", "9").CheckVersionCover(Record("1.2.10", "1")));
    EXPECT_TRUE(Record("1.2.9", "3").CheckVersionCover(Record("1.2.9", "2")));
}

TEST(PackageVersionInfo, ReadsWhatItAndOlderBuildsWrote) {
    PackageVersionInfo record = Record("1.0.0", "4");
    record.NetType = 103;
    record.GameMode = GameMode::Release;
    EXPECT_EQ(PackageVersionInfo::Parse(record.ToText()).ToText(), record.ToText());
    // Names are read without regard to capitals, a bool stands for a number here and unknown
    // fields are passed over. A missing NetType becomes 2, but one that is there with an unknown
    // value is an error.
    EXPECT_EQ(PackageVersionInfo::Parse(R"({"nettype": true, "Other": 1})").NetType, 0);
    EXPECT_EQ(PackageVersionInfo::Parse("{}").NetType, 2);
    for (const char* unknown : {"104", "null"}) {
        EXPECT_THROW(PackageVersionInfo::Parse("{\"NetType\": " + std::string(unknown) + "}"), std::runtime_error);
    }
}

// Answers each question at once with the value that a test has set, and notes how large the
// offered download was and how often a retry was offered.
struct Player : HotUpdatePrompts {
    bool Downloads = true, Retries = false, GoesToStore = false;
    int RetryCount = 0;
    int64_t Bytes = 0;
    Engine::Task<bool> OfferBigUpdate(UpdateMsgType) override { co_return GoesToStore; }
    Engine::Task<bool> OfferDownload(int64_t pBytes, UpdateMsgType) override {
        Bytes = pBytes;
        co_return Downloads;
    }
    // Empty until a test sets it. Calling it while empty throws std::bad_function_call, so a test
    // that does not expect a full storage does not pass over one quietly.
    std::function<void()> MakeRoom;
    Engine::Task<> StorageFull() override {
        MakeRoom();
        co_return;
    }
    Engine::Task<bool> OfferRetry() override {
        ++RetryCount;
        co_return Retries;
    }
};

class HotUpdate : public testing::Test {
protected:
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "hotupdate";
    const std::filesystem::path mRecord = mFolder / "persistent/LastPackageVersion.json";
    // A copy of the folders as they were, taken before the constructor replaces them. The
    // destructor puts it back for the tests that follow.
    const Engine::Folders mFolders = Engine::Folders::Get();
    std::map<std::string, std::string> mFiles;
    // Answers with the file whose path stands between the first slash and the next blank or
    // question mark, so the parameters of a request do not matter. Paths that are not in mFiles
    // get a 404. The map is declared before the server and so outlives it.
    HttpServer mServer{[this](const HttpServer::Request& pRequest) {
        const std::size_t begin = pRequest.Line.find('/') + 1;
        const std::string path = pRequest.Line.substr(begin, pRequest.Line.find_first_of(" ?", begin) - begin);
        return mFiles.contains(path) ? HttpServer::Answer(mFiles[path]) : HttpServer::Answer("", "404 Not Found");
    }};
    HotUpdateSettings mSettings;
    Player mPlayer;
    Engine::Manifest mManifest;

    HotUpdate() {
        // Starts from an empty folder, as a run that was broken off may have left files there.
        std::filesystem::remove_all(mFolder);
        Engine::Folders::Get() = {mFolder / "data", mFolder / "persistent", mFolder / "temporary"};
        mSettings.Servers["0"] = mServer.Url("api/");
        Engine::WriteFile(mFolder / "data/PackageVersionInfo.json", Record("1.0.0", "1").ToText());

        // The content of the update is one bundle with news.txt. It goes into the manifest with
        // its real hash and size, which the tests for damaged content later replace by others.
        Engine::Bundle::Write(mFolder / "ui.bundle", {{"news.txt", "new"}});
        const std::string bytes = *Engine::ReadFile(mFolder / "ui.bundle");
        const Engine::Manifest::Entry entry{
            "ui.bundle", Engine::Sha256(bytes), static_cast<int64_t>(bytes.size()), true, {"news"}, {"news.txt"}};
        mManifest.Bundles.push_back(entry);
        Serve(mManifest, {bytes});
        Publish("2", 2);
    }
    ~HotUpdate() override {
        Engine::Settings::Get().Flush();  // nothing writes into the folder any more
        Packages::SetCurrent({});
        Engine::Folders::Get() = mFolders;
    }

    /// The server has this manifest, and these files for its bundles.
    void Serve(const Engine::Manifest& pManifest, const std::vector<std::string>& pFiles) {
        // A list of files that is shorter than that of the bundles leaves the others without an
        // upload, as on a server where they are missing. The hash in updateinfo.json is that of
        // the manifest, so a manifest that is changed alone no longer fits.
        const std::string root = "content/Main/1.0.0/Android/";
        for (size_t i = 0; i < pFiles.size(); ++i) {
            mFiles[root + pManifest.Bundles[i].FileName()] = pFiles[i];
        }
        mFiles[root + "versions.json"] = pManifest.ToText();
        mFiles[root + "updateinfo.json"] =
            R"({"manifest": "versions.json", "hash": ")" + Engine::Sha256(pManifest.ToText()) + "\"}";
    }
    void Publish(const std::string& pContent, int pType, int pNewVersion = 0, const std::string& pVersion = "1.0.0") {
        // Writes the answer to the question for the version. The type and the new version are the
        // numbers that CheckNeedUpdate judges by; the host is given without the slash at its end.
        mFiles["api/upgrade/getVersion"] = R"({"data": {"branch": "Main", "version": ")" + pVersion +
                                           R"(", "reGengXinVersion": ")" + pContent + R"(", "remoteHost": ")" +
                                           mServer.Url().substr(0, mServer.Url().size() - 1) +
                                           R"(", "remoteRootPath": "content", "updateType": )" + std::to_string(pType) +
                                           ", \"newVersion\": " + std::to_string(pNewVersion) + "}}";
    }
    void Damage(const std::string& pPart) {
        for (auto& [path, bytes] : mFiles) {
            if (path.find(pPart) != std::string::npos) {
                // Flips one bit of the last byte, so the size stays right and only the hash can
                // tell. A second call for the same file would undo the first.
                bytes.back() = static_cast<char>(bytes.back() ^ 1);
            }
        }
    }

    /// A start of the game, the first one ever or a later one.
    HotUpdateOutcome Start(bool pFirst = false) {
        // The order matters: the cleanup after an installation, then the packages on the device,
        // then the removal of bad content, and only then the update. A new storage object is made
        // each time, so what one start knows of the last comes from outside it.
        PackageVersionInfoStorage versions;
        versions.CoverInstallCleanup();
        Packages::Start();
        versions.DropBadContent();
        // The first start ever leaves out the step that compares the installed package with the
        // record of an earlier one.
        if (!pFirst) {
            Wait(versions.UpdateCurrent(mPlayer));
        }
        ReGengXinSystem system(versions, mSettings, mPlayer);
        return Wait(system.Run());
    }
    template <class T>
    static T Wait(Engine::Task<T> pTask) {
        // Runs frames until the task is done, since the tasks go on only when the clock ticks and
        // the update phase runs. A task that is waiting for something that does not come would
        // keep this loop going.
        while (!pTask.Done()) {
            Engine::Clock::Tick();
            Engine::Frame::Run(Engine::Phase::Update);
        }
        return pTask.Result();
    }
    // News.txt exists only in the downloaded bundle, so loading it shows that the update is in
    // use.
    static bool HasNews() { return Engine::LoadAsset("news.txt") == "new"; }
};

TEST_F(HotUpdate, BringsNewContentOnce) {
    EXPECT_EQ(Start(true), HotUpdateOutcome::NoUpdate);
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_GT(mPlayer.Bytes, 0);
    EXPECT_TRUE(HasNews());
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
    EXPECT_TRUE(HasNews());

    // A newer package comes with its own content, and keeps what is still wanted.
    Engine::WriteFile(mFolder / "data/PackageVersionInfo.json", Record("1.1.0", "1").ToText());
    Publish("1", 2, 0, "1.1.0");
    // The server has nothing newer than the content of the new package, so the older download is
    // no longer used.
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
    EXPECT_FALSE(HasNews());
    Publish("2", 2, 0, "1.1.0");
    // Copies the manifest and its info to the path of the new version, but no bundles; 19 is the
    // length of "content/Main/1.0.0/". The update can therefore succeed only if it reuses the
    // bundle that is already on the device. The loop runs over a copy of the map because it adds
    // to the map itself.
    for (const auto& [path, bytes] : std::map(mFiles)) {
        if (path.starts_with("content/Main/1.0.0/") && !path.ends_with(".bundle")) {
            mFiles["content/Main/1.1.0/" + path.substr(19)] = bytes;
        }
    }
    // No manifest names this file, so the update has to remove it.
    Engine::WriteFile(Packages::Folder() / "old.bundle", "of an older version");
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(HasNews());
    EXPECT_FALSE(std::filesystem::exists(Packages::Folder() / "old.bundle"));
}

TEST_F(HotUpdate, EachServerHasItsOwnPlayer) {
    Engine::Settings& settings = Engine::Settings::Get();
    settings.SetText("DeviceId", "phone");
    settings.SetText("Player", "Ann");
    const auto record = Tolvar::LevelFolders::RecordableData() / "record";
    Engine::WriteFile(record, "Ann's");
    // The server offers content 1, which the package already has, so that no update mixes with the
    // change of the player.
    Publish("1", 2);
    Start(true);
    // Installs a package for another branch and starts it twice, because the second start must not
    // move the player's data again.
    const auto install = [&](const char* pBranch) {
        PackageVersionInfo package = Record("1.0.0", "1");
        package.Branch = pBranch;
        Engine::WriteFile(mFolder / "data/PackageVersionInfo.json", package.ToText());
        Start();
        Start();
    };
    install("Other");
    // The new branch begins without the settings and the records of the old player. The device id
    // belongs to the phone and stays.
    EXPECT_FALSE(settings.Has("Player") || std::filesystem::exists(record));
    EXPECT_EQ(settings.GetText("DeviceId"), "phone");
    settings.SetText("Player", "Ben");
    install("Main");
    EXPECT_EQ(settings.GetText("Player"), "Ann");
    EXPECT_EQ(Engine::ReadFile(record), "Ann's");
    install("Other");
    EXPECT_EQ(settings.GetText("Player"), "Ben");
    const auto players = mFolder / "persistent/players";
    // A file in place of the folder makes it impossible to set the current player aside. The game
    // must then ask for room and wait, with Ben's data still in place. The callback brings the
    // folder back, after which the change can go on.
    std::filesystem::rename(players, mFolder / "away");
    Engine::WriteFile(players, "no folder");
    bool hasWaited = false;
    mPlayer.MakeRoom = [&] {
        hasWaited = true;
        EXPECT_EQ(settings.GetText("Player"), "Ben") << "what cannot be set aside stays";
        std::filesystem::remove(players);
        std::filesystem::rename(mFolder / "away", players);
    };
    install("Main");
    EXPECT_TRUE(hasWaited);
    EXPECT_EQ(settings.GetText("Player"), "Ann") << "nobody plays on the other one's server";
    install("Other");
    EXPECT_EQ(settings.GetText("Player"), "Ben");
    // The settings are one object for the whole process, so what a test leaves in them would reach
    // the next one.
    settings.DeleteAll();
}

/// What a server has answered, or the disk has made of it, takes nobody's saves away.
TEST_F(HotUpdate, OnlyAPackageChangesThePlayer) {
    Engine::Settings& settings = Engine::Settings::Get();
    settings.SetText("Player", "Ann");
    Start(true);
    std::string& answer = mFiles["api/upgrade/getVersion"];
    // The answer now has no branch at all. The content is still updated, and the missing branch is
    // not taken for another server.
    answer.replace(answer.find("\"branch\""), 8, "\"branches\"");
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(HasNews());
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
    EXPECT_EQ(settings.GetText("Player"), "Ann");
    std::string record = *Engine::ReadFile(mRecord);
    // The record on the device now names another branch, and its checksum no longer fits. It must
    // not be read as a change of branch, which would put the player aside.
    record.replace(record.find("Main"), 4, "Mein");
    Engine::WriteFile(mRecord, record);
    Start();
    EXPECT_EQ(settings.GetText("Player"), "Ann");
    settings.DeleteAll();
}

/// One wrong letter in the record of what is here may not end all updates.
TEST_F(HotUpdate, ADamagedRecordIsForgotten) {
    const auto outcomeAfter = [&](const std::string& pRecord) {
        Engine::WriteFile(mRecord, pRecord);
        mPlayer.Bytes = 0;
        return Start();
    };
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    // The record as it is written now, and the same without its checksum, as older builds wrote
    // it.
    const std::string record = *Engine::ReadFile(mRecord), old = *Engine::WithoutChecksum(record);
    EXPECT_EQ(outcomeAfter(old), HotUpdateOutcome::NoUpdate) << "older builds wrote no checksum";
    // Starts where the content lies behind the first brace and raises every third byte by one.
    // Each damaged record must be noticed and forgotten: the update runs again, finds the bundles
    // on the device, downloads nothing and writes the same record as before.
    for (size_t at = record.find(old.substr(1)); at < record.size(); at += 3) {
        std::string damaged = record;
        ++damaged[at];
        SCOPED_TRACE(damaged);
        EXPECT_EQ(outcomeAfter(damaged), HotUpdateOutcome::UpdateComplete);
        EXPECT_EQ(mPlayer.Bytes, 0) << "the bundles are still there";
        EXPECT_EQ(Engine::ReadFile(mRecord), record);
    }
    // This one has no checksum that could give it away. The content version is no number, and that
    // alone must be enough to update again.
    std::string nonsense = old;
    nonsense.replace(nonsense.find("\"2\""), 3, "\"x\"");
    EXPECT_EQ(outcomeAfter(nonsense), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(HasNews());
}

/// Whatever downloaded settings have wrong: the content that mends them can come.
TEST_F(HotUpdate, DownloadedSettingsOnlyAddGroups) {
    Engine::WriteFile(mFolder / "data/HotUpdate.json",
                      R"({"Servers": {"0": "http://a/"}, "GroupProbes": {"old": "a.json", "other": "a.json"}})");
    // Pairs downloaded settings with the groups that must result. Of the first, only the groups
    // are merged: "old" is replaced and "new" is added, while the server, the key and the timeout
    // stay as shipped. The second has a wrong type in it and the third is no JSON, so neither
    // changes anything.
    const std::pair<const char*, std::map<std::string, std::string>> cases[] = {
        {R"({"Servers": {"0": "http://b/"}, "PublicKey": "x", "VersionTimeout": 0.001,
             "GroupProbes": {"old": "b.json", "new": "b.json"}})",
         {{"new", "b.json"}, {"old", "b.json"}, {"other", "a.json"}}},
        {R"({"Servers": ["http://b/"]})", {{"old", "a.json"}, {"other", "a.json"}}},
        {"}", {{"old", "a.json"}, {"other", "a.json"}}},
    };
    for (const auto& [downloaded, probes] : cases) {
        SCOPED_TRACE(downloaded);
        Engine::Manifest::Entry entry = mManifest.Bundles[0];
        const auto file = Packages::Folder() / entry.FileName();
        std::filesystem::create_directories(Packages::Folder());
        Engine::Bundle::Write(file, {{"HotUpdate.json", downloaded}});
        // The size in the manifest has to match the new file, as the entry is a copy of that for
        // ui.bundle.
        entry.Size = static_cast<int64_t>(std::filesystem::file_size(file));
        Packages::SetCurrent({"", {entry}});
        const HotUpdateSettings settings = HotUpdateSettings::Load();
        EXPECT_EQ(settings.GetNetServiceBaseUrl(0), "http://a/");
        EXPECT_EQ(settings.PublicKey, "");
        EXPECT_EQ(settings.VersionTimeout, 3);
        EXPECT_EQ(settings.GroupProbes, probes);
    }
}

TEST_F(HotUpdate, BringsAgainWhatTheDeviceHasLost) {
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    const auto bundle = Packages::Folder() / mManifest.Bundles[0].FileName();
    std::string bytes = *Engine::ReadFile(bundle);
    // The size is still right and only the content is wrong, which the next start has to notice.
    bytes.back() = static_cast<char>(bytes.back() ^ 1);
    Engine::WriteFile(bundle, bytes);
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(HasNews());
    // Without the list of bundles the device no longer knows what it has, so the update runs again
    // although the bundle is there.
    std::filesystem::remove(Packages::Folder() / "versions.json");
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(HasNews());
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
}

TEST_F(HotUpdate, DoesNotBringAgainWhatCouldNotStart) {
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    // Marks the content as one with which the game could not start. Neither a forced update of
    // type 0 nor an optional one of type 2 may bring it back, and the game runs with the content
    // of the package.
    PackageVersionInfoStorage::RefuseContent(Packages::Current().Version);
    for (const int type : {0, 2}) {
        Publish("2", type);
        EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
        EXPECT_FALSE(HasNews());
    }
    // The server now also knows a newer package. The player does not go to the store, and the
    // refused content is not taken in its stead.
    Publish("2", 0, 1);
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdate);
    Publish("3", 2);
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(HasNews());
    Engine::Settings::Get().DeleteAll();
}

/// Its hash is right, but it cannot be used.
TEST_F(HotUpdate, ContentThatWasPublishedDamagedReplacesNothing) {
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    Engine::Bundle::Write(mFolder / "part", {{"news.txt", "newer"}});
    const std::string good = *Engine::ReadFile(mFolder / "part");
    std::string cannotBeUnpacked = good;
    // Changes a byte close to the end, so the file is still the right length but cannot be
    // unpacked.
    ++cannotBeUnpacked[good.size() - 6];
    int number = 2;
    // The four files have a hash that fits, so loading them again would not help: the size in the
    // manifest is one too many or one too few, the file is no bundle, or it cannot be unpacked.
    // Each is published as a forced update.
    for (const auto& [bytes, size] : {std::pair(good, good.size() + 1),
                                      {good, good.size() - 1},
                                      {"no bundle", 9},
                                      {cannotBeUnpacked, good.size()}}) {
        // The trace also raises the number, so each case is published as new content, beginning
        // with 3. With the same number a later case would be taken for the one already refused.
        SCOPED_TRACE(++number);
        Engine::Manifest manifest;
        manifest.Bundles.push_back(
            {"ui.bundle", Engine::Sha256(bytes), static_cast<int64_t>(size), true, {}, {"news.txt"}});
        Serve(manifest, {bytes});
        Publish(std::to_string(number), 0);
        // A forced update does not hold up the game here. The old news stay, the content is
        // refused, so the second start does not try it again, and no retry is offered.
        EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdateOnDownloadFailed);
        EXPECT_TRUE(HasNews());
        EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
        EXPECT_TRUE(HasNews());
    }
    EXPECT_EQ(mPlayer.RetryCount, 0);
    Engine::Settings::Get().DeleteAll();
}

/// Starts that end before the hall say little of content that has worked.
TEST_F(HotUpdate, OnlyManyTriesInARowRefuseContent) {
    // Content that has not yet got as far as the levels is given up after three tries, and content
    // that has after ten. Each number is the count of tries after which the next start drops it.
    for (const auto& [content, hasLevels, mostTries] : {std::tuple("2", false, 3), {"3", true, 10}}) {
        Publish(content, 2);
        EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
        if (hasLevels) {
            PackageVersionInfoStorage::AcceptLevels();
        }
        for (int tries = 0; tries < mostTries; ++tries) {
            Start();
            EXPECT_TRUE(HasNews()) << tries;
            // Counts a try, as a start does that then ends without the content being accepted.
            PackageVersionInfoStorage::TryContent();
        }
        Start();
        EXPECT_FALSE(HasNews());
    }
    Engine::Settings::Get().DeleteAll();
}

TEST_F(HotUpdate, NobodyWaitsLongForWhatHeNeedNotHave) {
    // Wraps the condition in a task, so that Wait can run frames until it holds. The condition is
    // taken by value because the coroutine may still need it after the call has returned.
    const auto until = [](std::function<bool()> pHappens) -> Engine::Task<bool> {
        co_return co_await Engine::Until(pHappens);
    };
    // With a negative time the wait is over at once. The start goes on without the news while the
    // download continues, and the frames that Wait runs let it finish. The next start then has
    // nothing left to download.
    mSettings.LongestWait = -1;
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdateOnDownloadFailed);
    EXPECT_FALSE(HasNews());
    const auto file = Packages::Folder() / mManifest.Bundles[0].FileName();
    EXPECT_TRUE(Wait(until([&] { return std::filesystem::exists(file); })));
    mPlayer.Bytes = 0;
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_EQ(mPlayer.Bytes, 0);
    EXPECT_TRUE(HasNews());

    ++mManifest.Bundles[0].Size;  // cannot be right
    Serve(mManifest, {*Engine::ReadFile(file)});
    Publish("3", 2);
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdateOnDownloadFailed);
    // The download that goes on in the background finds that the size cannot be right and refuses
    // content 3. The next start leaves it alone and keeps the older news.
    EXPECT_TRUE(Wait(until([] { return PackageVersionInfoStorage().IsRefused(Record("1.0.0", "3")); })));
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
    EXPECT_TRUE(HasNews());
    Engine::Settings::Get().DeleteAll();
}

TEST_F(HotUpdate, LeavesRoomForSavedGames) {
    auto& device = Engine::Device::Get();
    // Reports 20 MB of free storage, which is too little, so the download does not even create its
    // folder. The old function is kept and put back, since the device is global.
    const auto measure = std::exchange(device.FreeStorageKb, [] { return 20480; });
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdateOnDownloadFailed);
    EXPECT_FALSE(std::filesystem::exists(Packages::Folder()));
    device.FreeStorageKb = measure;
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
}

TEST_F(HotUpdate, BringsWhatWasMissing) {
    const ZeduvuRadur::PoolSettings usual;
    ZeduvuRadur::AssetCache cache([&](auto, auto) -> const auto& { return usual; });
    const auto load = [&] { return cache.Load("news.txt", Engine::AssetClass::Of<Engine::RawAsset>()); };
    for (int i = 0; i < 9; ++i) {
        EXPECT_FALSE(load());
    }
    // Nine calls cause only five failed attempts, after which the cache no longer tries. The
    // update has to clear this, or news.txt would stay missing although it is there now.
    EXPECT_EQ(cache.Entries().at("news.txt")->FailedCount, 5);
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    EXPECT_TRUE(load());
}

TEST_F(HotUpdate, OnlyAForcedOneHoldsUpTheGame) {
    mPlayer.Downloads = false;
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdate);
    mPlayer.Downloads = true;
    Damage(".bundle");
    // Type 2 can be left out: when the download fails, the game starts without it and asks for no
    // retry.
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdateOnDownloadFailed);
    EXPECT_EQ(mPlayer.RetryCount, 0);

    Publish("2", 0);
    // Type 0 is forced, so the player is asked once whether to try again. As he declines, the
    // start is rejected.
    EXPECT_EQ(Start(true), HotUpdateOutcome::RejectUpdateOnDownloadFailed);
    EXPECT_EQ(mPlayer.RetryCount, 1);
    EXPECT_FALSE(HasNews());

    Damage("versions.json");
    mPlayer.Retries = true;
    EXPECT_EQ(Start(), HotUpdateOutcome::CheckUpdateFailed);
    // The manifest no longer fits its hash and the player agrees to each retry. One question came
    // from the start before and this start asks ForceUpdateMaxRetry + 1 times, which makes 2 more
    // than the limit.
    EXPECT_EQ(mPlayer.RetryCount, 2 + mSettings.ForceUpdateMaxRetry);
}

TEST_F(HotUpdate, ABrokenDownloadGoesOnWhereItEnded) {
    Engine::Manifest manifest = mManifest;
    manifest.Bundles.push_back(manifest.Bundles[0]);
    manifest.Bundles[1].Name = "late.bundle";
    // Gives the server a manifest with two bundles but no new files. The first is still there from
    // the constructor, so the download gets that one and fails at the second.
    Serve(manifest, {});
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdateOnDownloadFailed);
    const std::string bytes = mFiles["content/Main/1.0.0/Android/" + mManifest.Bundles[0].FileName()];
    Serve(manifest, {bytes, bytes});
    const int64_t all = mPlayer.Bytes;
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    // Both bundles have the same size and the first is already on the device, so half of the bytes
    // remain.
    EXPECT_EQ(mPlayer.Bytes, all / 2);
}

TEST_F(HotUpdate, ANewPackageIsTheStoresBusiness) {
    Publish("2", 0, 1);
    // New version 1 only recommends the store. The player stays, and the content for his package
    // is updated instead. The next time that content is there already, so the offer is just
    // ignored.
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
    Publish("2", 0, 1);
    EXPECT_EQ(Start(), HotUpdateOutcome::IgnoreUpdate);
    // New version 2 insists on the new package. Without the way to the store the start is
    // rejected.
    Publish("2", 0, 2);
    EXPECT_EQ(Start(), HotUpdateOutcome::RejectUpdate);
    mPlayer.GoesToStore = true;
    EXPECT_EQ(Start(), HotUpdateOutcome::BigUpdate);
}

TEST_F(HotUpdate, TheGameBeginsWithoutAUsefulAnswer) {
    // An answer with an empty or null version is valid but tells of nothing new. Below, an answer
    // that is null, a missing one and a server that cannot be reached leave no version at all,
    // which is a different outcome.
    Publish("2", 0, 0, "");
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
    mFiles["api/upgrade/getVersion"] = R"({"data": {"branch": "Main", "version": null}})";
    EXPECT_EQ(Start(), HotUpdateOutcome::NoUpdate);
    mFiles["api/upgrade/getVersion"] = "null";
    EXPECT_EQ(Start(), HotUpdateOutcome::NoExistValidVersionInfo);
    mFiles.erase("api/upgrade/getVersion");
    EXPECT_EQ(Start(), HotUpdateOutcome::NoExistValidVersionInfo);
    mSettings.Servers["0"] = "http://127.0.0.1:1/";
    EXPECT_EQ(Start(), HotUpdateOutcome::NoExistValidVersionInfo);
}

/// One answer or file of the server is wrong somewhere, then something on the device. Other places: --gtest_shuffle
/// --gtest_random_seed=…
TEST_F(HotUpdate, NoNonsenseTakesThePlayerOrTheGame) {
    // The seed is that of the test run, so a failure can be repeated with the same number.
    ZelFramework::Utility::HRandom chance(testing::UnitTest::GetInstance()->random_seed());
    const auto below = [&](size_t pCount) { return chance.GetInt(0, static_cast<int>(pCount)); };
    const auto damage = [&](std::string& pBytes) {
        const auto place = static_cast<size_t>(below(pBytes.size()));
        // Cuts the text off, writes other letters over five of its bytes, replaces it by a list of
        // null or flips a single bit.
        switch (below(4)) {
            case 0: pBytes.resize(place); break;
            case 1: pBytes.replace(place, 5, "nonsense"); break;
            case 2: pBytes = "[null]"; break;
            default: pBytes[place] = static_cast<char>(pBytes[place] ^ 1 << below(8)); break;
        }
    };
    const std::filesystem::path persistent = Engine::Folders::Get().Persistent;
    Engine::Settings& settings = Engine::Settings::Get();
    const std::map<std::string, std::string> right = mFiles;
    for (int game = Times(10); game > 0; --game) {
        settings.Flush();  // nothing writes into the folder any more
        std::filesystem::remove_all(persistent);
        settings.SetText("Player", "Ann");
        // Each game begins with the right files, of which exactly one is then damaged. Two starts
        // meet the damage and a third meets the right files again.
        mFiles = right;
        auto& [path, answer] = *std::next(mFiles.begin(), below(mFiles.size()));
        damage(answer);
        SCOPED_TRACE(path + ": " + answer.substr(0, 500));
        Start();
        Start();
        mFiles = right;
        Start();
        std::vector<std::filesystem::path> kept;
        for (const auto& file : std::filesystem::recursive_directory_iterator(persistent)) {
            // The settings are left out, because the name of the player is kept in them and is
            // checked at the end.
            if (file.is_regular_file() && file.path().filename().string().find("settings") == std::string::npos) {
                kept.push_back(file.path());
            }
        }
        const std::filesystem::path file = kept.at(static_cast<size_t>(below(kept.size())));
        std::string bytes = *Engine::ReadFile(file);
        damage(bytes);
        Engine::WriteFile(file, bytes);
        SCOPED_TRACE(file.string() + ": " + bytes.substr(0, 500));
        // Now the server is right and one file on the device is not. Two starts must be enough to
        // have the news back, with the player still there.
        Start();
        Start();
        EXPECT_EQ(settings.GetText("Player"), "Ann");
        EXPECT_TRUE(HasNews());
    }
    settings.DeleteAll();
}

/// Content comes in two files that belong together, now and then broken or published damaged, while anything goes wrong
/// at the server, on the device or in between, and some downloads go on while the game is played. Other moments:
/// --gtest_shuffle --gtest_random_seed=…
TEST_F(HotUpdate, GoodContentIsPlayedInTheEnd) {
    ZelFramework::Utility::HRandom chance(testing::UnitTest::GetInstance()->random_seed());
    const auto below = [&](size_t pCount) { return static_cast<size_t>(chance.GetInt(0, static_cast<int>(pCount))); };
    // Returns a reference into the map, so damage done to the entry changes the map itself.
    const auto oneOf = [&](auto& pMap) -> auto& {
        return *std::next(pMap.begin(), static_cast<std::ptrdiff_t>(below(pMap.size())));
    };
    const auto damage = [&](std::string& pBytes) {
        const size_t place = below(pBytes.size());
        if (below(3) == 0) {
            // An empty file has no byte to flip, hence the check; cutting one off does no harm.
            pBytes.resize(place);
        } else if (!pBytes.empty()) {
            pBytes[place] = static_cast<char>(pBytes[place] ^ 1 << below(8));
        }
    };
    constexpr const char* Parts[] = {"rules.txt", "levels.txt"};
    const auto playOn = [](double pSeconds) -> Engine::Task<> { co_await Engine::Seconds(pSeconds); };
    // Publishes two bundles whose files both hold the number of the content. With pWorks false
    // both say "broken", which stands for content that loads but does not run. With pIsWhole false
    // the second file is no bundle, although its hash and size are right.
    const auto publish = [&](int pNumber, bool pWorks, bool pIsWhole) {
        mFiles.clear();
        Engine::Manifest manifest;
        std::vector<std::string> files;
        for (const char* part : Parts) {
            Engine::Bundle::Write(mFolder / "part", {{part, std::to_string(pNumber) + (pWorks ? "" : " broken")}});
            files.push_back(pIsWhole || part == Parts[0] ? *Engine::ReadFile(mFolder / "part") : "damaged");
            manifest.Bundles.push_back(
                {part, Engine::Sha256(files.back()), static_cast<int64_t>(files.back().size()), true, {}, {part}});
        }
        Serve(manifest, files);
        Publish(std::to_string(pNumber), static_cast<int>(below(3)));
    };
    for (const char* part : Parts) {
        Engine::WriteFile(mFolder / "data" / part, "1");
    }
    const std::filesystem::path persistent = Engine::Folders::Get().Persistent;
    Engine::Settings& settings = Engine::Settings::Get();
    const auto readDisk = [&] {
        // The settings are written out first, so that the copy of the disk holds their latest
        // state too.
        settings.Flush();
        std::map<std::filesystem::path, std::string> disk;
        for (const auto& file : std::filesystem::recursive_directory_iterator(persistent)) {
            if (file.is_regular_file()) {
                disk[file.path()] = *Engine::ReadFile(file.path());
            }
        }
        return disk;
    };
    for (int game = Times(10); game > 0 && !HasFailure(); --game) {
        settings.DeleteAll();
        std::filesystem::remove_all(persistent);
        std::string story;
        int number = 1, kills = 0;
        // Loads both files and returns what they say. They must agree, since a mix of two versions
        // would be worse than either of them. The story is extended within the trace, so a failure
        // shows all that has happened up to then.
        const auto play = [&] {
            const std::string content = *Engine::LoadAsset(Parts[0]);
            SCOPED_TRACE(story += " plays " + content);
            EXPECT_EQ(Engine::LoadAsset(Parts[1]), content) << "no files of two versions";
            return content;
        };
        for (size_t step = 2 + below(6); step > 0; --step) {
            // The first step has to publish something. Later ones do so half of the time, and
            // otherwise start again with what is there.
            if (number == 1 || below(2) == 0) {
                const bool works = below(4) > 0;
                publish(++number, works, below(4) > 0);
            }
            // Kept so that the damage to a server file lasts for one start only.
            const auto right = mFiles;
            if (below(2) == 0) {
                auto& [path, bytes] = oneOf(mFiles);
                story += "\nwrong " + path;
                damage(bytes);
            }
            const auto before = readDisk();
            mPlayer.Downloads = below(3) > 0;
            // One time in three there is no waiting at all, so the download goes on while the
            // content is played.
            mSettings.LongestWait = below(3) > 0 ? 20 : -1;
            story += "\nstart ";
            if (below(4) == 0) {
                // The player leaves before the update is looked for: these are the steps of Start
                // without the last one, and with the check of the packages.
                story += "away";
                PackageVersionInfoStorage versions;
                versions.CoverInstallCleanup();
                Packages::Start();
                versions.DropBadContent();
                Wait(Packages::Verify());
                Wait(versions.UpdateCurrent(mPlayer));
            } else {
                story += std::to_string(static_cast<int>(Start()));
            }
            // Tells whether downloaded content is played. Only that can be refused; the content of
            // the package has nothing behind it to fall back to.
            const bool isDownloaded = PackageVersionInfoStorage::TryContent();
            const bool works = play().find("broken") == std::string::npos;
            if (isDownloaded && !works) {
                PackageVersionInfoStorage::RefuseContent(Packages::Current().Version);
            } else if (kills == 2 || below(2) == 0) {
                PackageVersionInfoStorage::AcceptContent();
                kills = 0;
            } else {
                ++kills;  // a third one would be taken for a fault of the content
            }
            // Lets the downloads in the background go on for 0, 5 or 10 milliseconds. Then what is
            // left of them is stopped, as at the end of the game, before the disk is read.
            Wait(playOn(0.005 * static_cast<double>(below(3))));
            Engine::StopForgotten();
            mFiles = right;
            auto disk = readDisk();
            auto& [file, bytes] = oneOf(disk);
            switch (below(4)) {
                case 0: damage(bytes); break;
                // Puts the file back to what it was before this start, or empties it if it did not
                // exist then.
                case 1: bytes = before.contains(file) ? before.at(file) : ""; break;  // it was not written any more
                // Goes on with the next step of the outer loop, so in half of the cases the disk
                // stays as it is.
                default: continue;
            }
            story += "\nchanged " + file.filename().string();
            Engine::WriteFile(file, bytes);
            // The settings in memory must follow the changed file. Otherwise the next flush could
            // write the old state over it.
            settings.TakeOver(Engine::Settings(persistent / "settings.json"));
        }
        // Whatever has happened before, one start with whole, working content, a willing player
        // and enough time has to bring exactly this number.
        publish(++number, true, true);
        mPlayer.Downloads = true;
        mSettings.LongestWait = 20;
        story += "\nlast start " + std::to_string(static_cast<int>(Start()));
        PackageVersionInfoStorage::TryContent();
        EXPECT_EQ(play(), std::to_string(number));
    }
    settings.DeleteAll();
}

TEST_F(HotUpdate, SettingsCanComeFromAServer) {
    mFiles["patience.json"] = R"({"VersionTimeout": 7})";
    // The wrong type in a field gives no settings at all, just like a file that the server does
    // not have.
    mFiles["damaged.json"] = R"({"VersionTimeout": "long"})";
    const auto fetch = [&](const std::string& pFile) {
        return Wait(DownloadRemoteFileAsync<HotUpdateSettings>(mServer.Url(pFile)));
    };
    EXPECT_EQ(fetch("patience.json")->VersionTimeout, 7);
    EXPECT_FALSE(fetch("damaged.json"));
    EXPECT_FALSE(fetch("nobody.json"));
}

TEST_F(HotUpdate, TheNetworkMayTakeAMoment) {
    auto& network = Engine::Device::Get().Network;
    const auto usual = std::exchange(network, Engine::Reachability::None);
    Engine::Clock::StartFixed();
    EXPECT_EQ(Wait(ReGengXinSystem::GetNetStatusAsync(2, 0.1f)), Engine::Reachability::None);
    // The task is made while there is no network, and the network comes before the task is driven
    // to its end. It has to look again and not keep its first answer. The fixed clock lets it wait
    // without real time passing.
    auto status = ReGengXinSystem::GetNetStatusAsync(2, 0.1f);
    network = Engine::Reachability::Carrier;
    EXPECT_EQ(Wait(std::move(status)), Engine::Reachability::Carrier);
    Engine::Clock::StartReal();
    network = usual;
}

TEST_F(HotUpdate, APublishedGameTrustsOnlyHttps) {
    PackageVersionInfo release = Record("1.0.0", "1");
    // The server of the fixture is reached over plain http, which a release does not accept. No
    // answer is taken from it, so there is no version.
    release.GameMode = GameMode::Release;
    Engine::WriteFile(mFolder / "data/PackageVersionInfo.json", release.ToText());
    EXPECT_EQ(Start(), HotUpdateOutcome::NoExistValidVersionInfo);
}

TEST_F(HotUpdate, TakesOnlySignedContentWithAKey) {
    using namespace Utils::QsRSASignatureUtil;
    // Sets the private key for signing and the key for checking from the same pair. The published
    // info has no signature yet, so the check of the update fails.
    mSettings.PublicKey = PrivateKey = MakeKeyPair();
    EXPECT_EQ(Start(), HotUpdateOutcome::CheckUpdateFailed);

    std::string& info = mFiles["content/Main/1.0.0/Android/updateinfo.json"];
    // Puts the signature behind the opening brace. What is signed is the hash of the manifest, the
    // same one that the info holds.
    info.insert(1, "\"signature\": \"" + Sign(Engine::Sha256(mManifest.ToText())) + "\", ");
    EXPECT_EQ(Start(), HotUpdateOutcome::UpdateComplete);
}

TEST_F(HotUpdate, SignsItsQuestion) {
    Engine::WriteFile(mFolder / "data/PackageVersionInfo.json", Record("1.0&x=1", "1").ToText());
    mSettings.Md5Salt = "salt";
    PackageVersionInfoStorage versions;
    EXPECT_THAT(
        ReGengXinSystem(versions, mSettings, mPlayer).GetVersionUrl(100),
        HasSubstr("?branch=Main&version=1.0%26x%3D1&isTestMode=True&key=" + Engine::Md5("100salt") + "&time=100"));
}

TEST_F(HotUpdate, GroupsComeWhenTheyAreWanted) {
    using assetpack::AssetPackManager;
    ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
    Packages::SetCurrent(mManifest);
    Packages::DownloadUrl = mServer.Url("content/Main/1.0.0/Android");
    AssetPackManager groups;
    groups.Probes["news"] = "front_page.json";
    const std::string both[] = {"news", "other"};

    groups.SetDownloadGroups({"news"});
    // The group has a probe, a file that must be loadable before the group counts as downloaded.
    // That file does not exist yet, so the download reports failure.
    EXPECT_FALSE(Wait(groups.Download("news")));
    Engine::WriteFile(mFolder / "data/front_page.json", "{}");
    // Two downloads of the same group run at the same time, and both have to end well.
    auto first = groups.Download("news");
    EXPECT_TRUE(Wait(groups.Download("news")));
    EXPECT_TRUE(Wait(std::move(first)));
    EXPECT_TRUE(HasNews());
    // A new manager has not downloaded anything itself and must recognize the group by what is on
    // the device.
    AssetPackManager nextStart;
    nextStart.SetDownloadGroups({"news"});
    EXPECT_TRUE(nextStart.IsDownloaded("news"));

    // No bundle belongs to "other", so the group cannot be used, and neither can a set of groups
    // that contains it.
    EXPECT_FALSE(Wait(groups.DownloadAll({"news", "other"})));
    EXPECT_EQ(groups.GetDownloadProgress(both), groups.Unusable);
    Engine::Manifest shared = mManifest;
    // The bundle now belongs to a second group as well. Removing "news" must leave it where it is,
    // and only with the old manifest is the one bundle deleted.
    shared.Bundles[0].Groups.push_back("weather");
    Packages::SetCurrent(shared);
    EXPECT_EQ(groups.RemoveAssetsByGroup({"news"}), 0);
    EXPECT_TRUE(groups.IsDownloaded("news"));
    Packages::SetCurrent(mManifest);
    EXPECT_TRUE(HasNews());
    EXPECT_EQ(groups.RemoveAssetsByGroup({"news"}), 1);
    EXPECT_FALSE(groups.IsDownloaded("news"));
    EXPECT_FALSE(HasNews());
    EXPECT_GT(groups.GetDownloadSize({"news"}), 0);
    EXPECT_EQ(groups.GetDownloadSize({"news", "other"}), 0);
    // 1536 bytes are 1.5 KB. The flags add the unit and the second decimal.
    EXPECT_EQ(assetpack::ToDownloadSizeString(1536, true, true), "1.50KB");
    EXPECT_EQ(assetpack::ToDownloadSizeString(1536, false, false), "1.5");
}

TEST_F(HotUpdate, AGroupThatWasPublishedDamagedIsUnusable) {
    Engine::Manifest manifest = mManifest;
    // The hash and the size of 9 fit the file, but it is no bundle. Another download would bring
    // the same, so the group is unusable and not just failed.
    manifest.Bundles[0].Hash = Engine::Sha256("no bundle");
    manifest.Bundles[0].Size = 9;
    Serve(manifest, {"no bundle"});
    Packages::SetCurrent(manifest);
    Packages::DownloadUrl = mServer.Url("content/Main/1.0.0/Android");
    assetpack::AssetPackManager groups;
    EXPECT_FALSE(Wait(groups.Download("news")));
    EXPECT_EQ(groups.GetDownloadProgress("news"), groups.Unusable);
}

TEST_F(HotUpdate, LandsThatThePlayerHasLeftMakeRoom) {
    Packages::SetCurrent(mManifest);
    Packages::DownloadUrl = mServer.Url("content/Main/1.0.0/Android");
    assetpack::AssetPackManager groups;
    auto& device = Engine::Device::Get();
    // Storage is full as long as the news are on the device and free again once they have been
    // removed. The function looks this up at each call, so the manager really has to delete them
    // to get room.
    const auto measure = std::exchange(device.FreeStorageKb, [] { return HasNews() ? 0 : 30'000; });
    EXPECT_TRUE(Wait(groups.Download("news")));
    groups.AddDownloadQuarnDic(3, {"news"});
    Engine::Manifest manifest = mManifest;
    manifest.Bundles.push_back(mManifest.Bundles[0]);
    manifest.Bundles[1].Name = "land.bundle";
    manifest.Bundles[1].Groups = {"land"};
    Packages::SetCurrent(manifest);

    // Moving from land 3 to land 4 does not yet free the groups of land 3, so there is no room and
    // the download cannot begin.
    groups.OnSetCurrentLandId(3, 4);
    EXPECT_FALSE(Wait(groups.Download("land")));
    EXPECT_EQ(groups.GetDownloadProgress("land"), groups.Unusable);
    EXPECT_FALSE(Wait(groups.DownloadAll({"news"})));
    // With the move from 4 to 5 the groups of land 3 may go. The download now has room and fails
    // only at the server, which is why the progress is Failed and no longer Unusable.
    groups.OnSetCurrentLandId(4, 5);
    EXPECT_FALSE(Wait(groups.Download("land")));  // the server has no such file
    EXPECT_EQ(groups.GetDownloadProgress("land"), groups.Failed);
    EXPECT_FALSE(HasNews());
    device.FreeStorageKb = measure;
}

}  // namespace
