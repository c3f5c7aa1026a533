/*
 * Runs asset loading, bundle files and package downloads against a folder made for each test and,
 * for downloads, an HTTP server in the same process. The first fixture writes the shipped files;
 * the second, built on it, publishes two bundles and a manifest, which pass through server,
 * download and package folder before LoadAsset finds them. Folders, current packages and Number's
 * read count are shared by the tests, so the fixture sets them up anew each time. Where content
 * comes from shows in its value: one.txt ships as 1 and is downloaded as 100.
 */
#include "engine/assets/Assets.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/Packages.h"
#include "engine/core/Clock.h"
#include "engine/core/Data.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "tools/peers/HttpServer.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace Engine {
namespace {

namespace fs = std::filesystem;

struct Number : Asset {
    int Value = 0;
    static inline int sReads = 0;
    static std::shared_ptr<Number> Read(const std::string& pBytes, const std::string& pAddress) {
        // Counted before the bytes are looked at, so failed reads count as well.
        ++sReads;
        auto number = std::make_shared<Number>();
        if (pBytes.empty()) {
            throw std::runtime_error(pAddress + ": is empty");
        }
        number->Value = std::stoi(pBytes);
        return number;
    }
};

class AssetsTest : public testing::Test {
protected:
    AssetsTest() {
        Clock::StartFixed();
        // The folders come first, because Start looks in them for packages saved earlier.
        Folders::Get() = {mFolder / "data", mFolder / "persistent", mFolder / "temporary"};
        Packages::Start();
        Number::sReads = 0;
        WriteFile(mFolder / "data/one.txt", "1");
        WriteFile(mFolder / "data/two.txt", "2");
        WriteFile(mFolder / "data/empty.txt", "");
    }
    ~AssetsTest() override {
        Packages::SetCurrent({});
        fs::remove_all(mFolder);
    }

    fs::path mFolder = fs::temp_directory_path() / ("assets_tests." + std::to_string(Random::Next()));
};

TEST_F(AssetsTest, AreReadOnceWhileSomebodyHoldsThem) {
    auto first = Assets::Load<Number>("one.txt");
    auto request = Assets::Request<Number>("one.txt");
    EXPECT_EQ(request->Get<Number>(), first);
    EXPECT_EQ(first->Name(), "one");
    EXPECT_EQ(Number::sReads, 1);
    // Asking for the same address as another type gives an asset of that type, not the Number in
    // memory.
    EXPECT_EQ(Assets::Load<RawAsset>("one.txt")->Bytes, "1");
    // The cache does not keep assets alive: with both holders gone, the next Load reads the file
    // again and the count goes to 2.
    first = nullptr;
    request = nullptr;
    Assets::Load<Number>("one.txt");
    EXPECT_EQ(Number::sReads, 2);
}

TEST_F(AssetsTest, RequestsAreDoneByPriorityWithinTheLimits) {
    std::string told;
    auto listen = [&told](AssetRequest& pRequest) {
        told += pRequest.Succeeded() ? pRequest.Get<Number>()->Name() + " " : pRequest.Error() + " ";
    };
    auto low = Assets::Request<Number>("one.txt", 1);
    auto high = Assets::Request<Number>("two.txt", 5);
    auto bad = Assets::Request<Number>("empty.txt", 1);
    // This file is there, one folder up and down again, but an address that leaves the data folder
    // counts as missing.
    auto missing = Assets::Request<Number>("../data/one.txt", 1);
    // Has the highest priority, but its request is dropped at once. It must not use up the one
    // place that Update has below, or "two" would not be told.
    Assets::Request<Number>("nobody waits.txt", 9);
    for (const auto& request : {low, high, bad, missing}) {
        request->Completed.Add(listen);
    }
    Assets::Scheduler.MaxRequests = 1;
    Assets::Update();
    EXPECT_EQ(told, "two ");
    low->Complete();
    EXPECT_EQ(told, "two one ");
    Assets::CompleteAll();
    EXPECT_EQ(told, "two one empty.txt: is empty There is no asset ../data/one.txt ");
    Assets::Scheduler = {};
}

TEST_F(AssetsTest, WhatWasMissingMayHaveCome) {
    auto missing = Assets::Request<Number>("three.txt");
    missing->Complete();
    // The failed request is still held here, yet its failure must not be remembered for the
    // address.
    WriteFile(mFolder / "data/three.txt", "3");
    EXPECT_EQ(Assets::Load<Number>("three.txt")->Value, 3);
}

TEST_F(AssetsTest, DamagedBundlesAreRefused) {
    fs::path file = mFolder / "a.bundle";
    ASSERT_TRUE(Bundle::Write(file, {{"a", "first"}, {"b", std::string(100'000, 'b')}}));
    std::string good = *ReadFile(file);
    EXPECT_LT(good.size(), 1000u);
    EXPECT_EQ(Bundle::Open(file)->Read("a"), "first");
    EXPECT_EQ(Bundle::Open(file)->Read("b")->size(), 100'000u);
    // Open has to refuse each of these cut files, the empty one included, without waiting for a
    // Read.
    for (size_t length = 0; length < good.size(); length += 7) {
        WriteFile(file, good.substr(0, length));
        EXPECT_FALSE(Bundle::Open(file)) << length;
    }
    std::string large = good;
    // Same number of digits, so nothing else in the file moves. The claimed size alone is wrong,
    // and Open itself has to refuse it.
    large.replace(large.find("100000"), 6, "999999");
    WriteFile(file, large);
    EXPECT_FALSE(Bundle::Open(file)) << "no asset can be packed as tightly as that";
    // Any single wrong byte: it may be refused at once or when read, and must never do harm.
    for (size_t i = 0; i < good.size(); ++i) {
        std::string bad = good;
        bad[i] = static_cast<char>(bad[i] ^ 0x55);
        WriteFile(file, bad);
        // What the reads return does not matter; an exception or a crash would fail the test.
        if (auto bundle = Bundle::Open(file)) {
            bundle->Read("a");
            bundle->Read("b");
        }
    }
}

class PackagesTest : public AssetsTest {
protected:
    PackagesTest() : mServer([this](const HttpServer::Request& pRequest) { return Handle(pRequest); }) {
        Packages::DownloadUrl = mServer.Url("game");
        Publish("ui.bundle", {{"one.txt", "100"}, {"@one.txt", "100"}}, true, {"start"});
        Publish("land.bundle", {{"land/map.txt", "7"}}, false, {"land"});
        // Written after both bundles are published, since the text is fixed here: later changes to
        // mRemote do not reach the server.
        std::string manifest = mRemote.ToText();
        mFiles["versions.json"] = manifest;
        mFiles["updateinfo.json"] = R"({"manifest": "versions.json", "hash": ")" + Sha256(manifest) + "\"}";
    }

    std::string Handle(const HttpServer::Request& pRequest) {
        // Turns "GET /game/ui.bundle HTTP/1.1" into "ui.bundle". Every request is taken to be a
        // GET below /game/.
        std::string path = pRequest.Line.substr(std::string("GET /game/").size());
        path.erase(path.find(' '));
        return mFiles.contains(path) ? HttpServer::Answer(mFiles[path]) : HttpServer::Answer("", "404 Not Found");
    }

    void Publish(const std::string& pName, const std::map<std::string, std::string>& pAssets, bool pPreload,
                 std::vector<std::string> pGroups) {
        // The bundle goes beside the data folder, not into it, so it does not count as shipped.
        // Hash and size are taken from the finished file, and it is served under the entry's
        // FileName, not under pName.
        Bundle::Write(mFolder / pName, pAssets);
        std::string bytes = *ReadFile(mFolder / pName);
        Manifest::Entry entry{pName,    Sha256(bytes),      static_cast<int64_t>(bytes.size()),
                              pPreload, std::move(pGroups), {}};
        for (const auto& [address, content] : pAssets) {
            entry.Assets.push_back(address);
        }
        mFiles[entry.FileName()] = bytes;
        mRemote.Bundles.push_back(entry);
    }

    Fetched<Manifest> Fetch() {
        // Needs valid update information, as its value is used unchecked; tests that break it call
        // FetchUpdateInfo themselves.
        return Packages::FetchManifest(*Packages::FetchUpdateInfo(3).Complete().Value, 3).Complete();
    }
    bool Run(const std::shared_ptr<Download>& pDownload) {
        while (!pDownload->Done()) {
            Clock::Tick();
            Frame::Run(Phase::Update);
        }
        return pDownload->Succeeded();
    }

    Manifest mRemote;
    std::map<std::string, std::string> mFiles;
    // Declared last and so destroyed first, while the files its handler reads still exist.
    HttpServer mServer;
};

TEST_F(PackagesTest, DownloadedAssetsReplaceShippedOnes) {
    Manifest manifest = *Fetch().Value;
    DownloadPlan plan = Packages::PlanPreload(manifest);
    EXPECT_EQ(plan.Matched, 1);
    EXPECT_EQ(plan.Bytes, mRemote.Bundles[0].Size);
    auto download = Packages::Begin(plan, 5);
    EXPECT_TRUE(Run(download)) << download->Error();
    EXPECT_EQ(download->Progress(), 1);
    EXPECT_EQ(LoadAsset("one.txt"), "1");
    // Downloading alone changes nothing; assets come from the bundle once its manifest is current.
    // An address with @ still means the shipped file, though the bundle holds that very name.
    Packages::SetCurrent(manifest);
    EXPECT_EQ(LoadAsset("one.txt"), "100");
    EXPECT_EQ(LoadAsset("@one.txt"), "1");
    EXPECT_EQ(ReadFile(Assets::LocalFile("one.txt")), "100");
    EXPECT_EQ(LoadAsset("two.txt"), "2");
    EXPECT_FALSE(Assets::Exists("land/map.txt"));
    EXPECT_TRUE(Packages::HasGroup("land"));

    // The next start finds all of it again.
    EXPECT_TRUE(Packages::SaveCurrent());
    Packages::SetCurrent({});
    EXPECT_TRUE(Packages::Start());
    EXPECT_EQ(LoadAsset("one.txt"), "100");
    EXPECT_EQ(Packages::PlanPreload(Packages::Current()).Bytes, 0);

    std::vector<std::string> groups = {"start"};
    EXPECT_EQ(Packages::RemoveGroups(groups), 1);
    EXPECT_EQ(LoadAsset("one.txt"), "1");
}

TEST_F(PackagesTest, DamagedOrMissingFilesNeverCount) {
    std::vector<std::string> wanted = {"land/map.txt"};
    // Current before anything is there, so the good download below counts without another
    // SetCurrent.
    Packages::SetCurrent(mRemote);
    DownloadPlan plan = Packages::PlanAssets(mRemote, wanted);
    std::string& land = mFiles[mRemote.Bundles[1].FileName()];
    // A copy, because land refers into mFiles and is gone after the erase below.
    std::string good = land;
    // One flipped bit leaves the size right, so the size alone cannot give it away.
    land.back() ^= 1;
    auto download = Packages::Begin(plan, 5);
    EXPECT_FALSE(Run(download));
    EXPECT_EQ(download->Error(), "land.bundle arrived damaged");
    land.append(2 << 20, '.');  // more than the phone may have room for
    download = Packages::Begin(plan, 5);
    EXPECT_FALSE(Run(download));
    EXPECT_EQ(download->Error(), "the answer is too long");
    mFiles.erase(mRemote.Bundles[1].FileName());
    download = Packages::Begin(plan, 5);
    EXPECT_FALSE(Run(download));
    EXPECT_EQ(download->Error(), "HTTP status 404");
    EXPECT_FALSE(Assets::Exists("land/map.txt"));
    EXPECT_TRUE(fs::is_empty(Packages::Folder()));

    mFiles[mRemote.Bundles[1].FileName()] = good;
    EXPECT_TRUE(Run(Packages::Begin(plan, 5)));
    EXPECT_EQ(LoadAsset("land/map.txt"), "7");

    // Right size, wrong content: SetCurrent must not count the file as present.
    WriteFile(Packages::Folder() / mRemote.Bundles[1].FileName(), std::string(good.size(), '?'));
    Packages::SetCurrent(mRemote);
    EXPECT_FALSE(Assets::Exists("land/map.txt"));
    EXPECT_EQ(Packages::PlanAssets(mRemote, wanted).Bytes, plan.Bytes);
}

TEST_F(PackagesTest, WhatWasDamagedLaterIsPlannedAgain) {
    ASSERT_TRUE(Run(Packages::Begin(Packages::PlanPreload(mRemote), 5)));
    const fs::path file = Packages::Folder() / mRemote.Bundles[0].FileName();
    const std::string good = *ReadFile(file);
    // Starts from the good bytes each time, so the damages do not add up, and makes the manifest
    // current again so that the changed file is looked at.
    const auto damage = [&](size_t pByte) {
        std::string bad = good;
        bad[pByte] ^= 1;
        WriteFile(file, bad);
        Packages::SetCurrent(mRemote);
    };
    damage(good.size() - 1);
    EXPECT_EQ(LoadAsset("one.txt"), "1") << "what cannot be unpacked is replaced by what ships";
    EXPECT_GT(Packages::PlanPreload(mRemote).Bytes, 0);

    damage(good.find("one.txt"));  // everything can be unpacked, but it is not what was sent
    EXPECT_EQ(Packages::PlanPreload(mRemote).Bytes, 0);
    // Being readable was enough for the plan. Verify finds that the file is not what the manifest
    // describes and deletes it, so the bundle is planned again.
    Packages::Verify().Complete();
    EXPECT_GT(Packages::PlanPreload(mRemote).Bytes, 0);
    EXPECT_FALSE(fs::exists(file));
}

TEST_F(PackagesTest, ManifestsMustBeWhatWasPromised) {
    mFiles["versions.json"] += " ";
    EXPECT_EQ(Fetch().Error, "versions.json is not what the update information promises");
    mFiles["updateinfo.json"] = "[]";
    EXPECT_EQ(Packages::FetchUpdateInfo(3).Complete().Error, "updateinfo.json: must be an object");
    mFiles.erase("updateinfo.json");
    EXPECT_EQ(Packages::FetchUpdateInfo(3).Complete().Error, "HTTP status 404");
    // Put back below, so that the second throw can come from the name alone.
    const int64_t size = std::exchange(mRemote.Bundles[0].Size, -1);
    EXPECT_THROW(Manifest::Parse(mRemote.ToText(), "versions.json"), DataError);
    mRemote.Bundles[0].Size = size;
    mRemote.Bundles[0].Name = "../../evil";
    EXPECT_THROW(Manifest::Parse(mRemote.ToText(), "versions.json"), DataError);
    // A saved manifest of the wrong kind makes Start return false, not throw.
    WriteFile(Packages::Folder() / "versions.json", "{\"bundles\": 5}");
    EXPECT_FALSE(Packages::Start());
}

}  // namespace
}  // namespace Engine
