/*
 * Checks how the operations of a level are recorded, sent with error reports and read back. Events
 * published through the event service reach the recorder, which writes a header of eight lines and
 * then one line of digits per operation. The fixture stands in for the game through callbacks and
 * collects the reports that would be uploaded. Nothing is recorded until InitData and then
 * SaveDDAData have been called. Further tests damage records, limit the file size and fill a disk,
 * since a record is useful only as far as it has no gaps.
 */
#include "board/model/BoardEvents.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/SmallDisk.h"

#include <gmock/gmock.h>

#include <sys/resource.h>

#include <csignal>

using namespace Tolvar;
using namespace Tolvar::Eliminate;
using ZelFramework::EliminateEvent;
using enum RecordableOperationDataType;

namespace {

// The recorder is declared after the event service that it is built with, so it is destroyed
// first.
struct Record : testing::Test {
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "record";
    ZelFramework::Core::EventService mEvents;
    std::optional<OperationRecorderMgr> mRecorder;
    std::vector<OperationRecorderMgr::ErrorReport> mReports;
    // The recorder's callback looks this up at each call, so a test can replace it after the
    // recorder has been made.
    std::function<void()> mMakeRoom = [] {};

    Record() {
        // The folder is redirected before the recorder exists, so that its files land in the
        // temporary one.
        Engine::Folders::Get().Persistent = mFolder;
        mEvents.Init(ZelFramework::HEnum::ContextType::Eliminate);
        mRecorder.emplace(mEvents,
                          OperationRecorderMgr::Game{.GetUid = [] { return "../7_a"; },
                                                     .GetVersion = [] { return "1.2.3.4"; },
                                                     .GetLevelEditorId = [](int pLevel) { return pLevel + 100; },
                                                     .Upload = [this](auto pReport) { mReports.push_back(pReport); },
                                                     .MakeRoom = [this] { mMakeRoom(); }});
        mRecorder->EnableSave = true;
    }
    ~Record() override { std::filesystem::remove_all(mFolder); }

    // Publishes a copy of the item at once, so its effect on the record can be checked on the next
    // line.
    void Do(int pEvent, RecordableOperationDataItem pItem) {
        mEvents.PublishImmediately(pEvent, std::make_shared<RecordableOperationDataItem>(pItem));
    }
    std::string Key() const { return mRecorder->Data.Key; }
    /// Without the header.
    std::string Operations() const {
        // Drops the eight lines of the header, whose content varies, and leaves the operations.
        std::string text = mRecorder->GetDataString();
        for (int i = 0; i < 8; ++i) {
            text.erase(0, text.find('\n') + 1);
        }
        return text;
    }
};

}  // namespace

TEST_F(Record, KeepsWhatIsNeededToDoItAgain) {
    mRecorder->InitData(5, 99);
    Do(EliminateEvent::Eli_Recordable_Swap, {3, Swap, {1, 2}, {1, 3}});  // too early: nothing says how hard it is yet
    mRecorder->SaveDDAData(true, 2, true);
    Do(EliminateEvent::Eli_Recordable_Swap, {152, Swap, {5, 3}, {5, 4}});
    Do(EliminateEvent::Eli_Recordable_BoardStable, {300, BoardStable, {}, {}});
    Do(EliminateEvent::Eli_Recordable_SetDDA, {310, SetDDA, {12'345, -1}, {99, 1'000'000}});
    Do(EliminateEvent::Eli_Recordable_SetDDA, {310, SetDDA, {-1, -1}, {-1, -1}});
    Do(EliminateEvent::Eli_Recordable_Magic3, {311, UsePropEffectShuffleDice, {4, 4}, {}});
    // The last ten digits of a line are two for the type and eight for the two positions; what
    // stands before them is the frame. So 1520105030504 is frame 152, type 01, from 5,3 to 5,4.
    // SetDDA takes a line for each of its four values, with the slot and then six digits: -1 is
    // written as 0 and 1'000'000 is capped at 999999. If all four are -1, one line of zeros is
    // enough.
    EXPECT_EQ(Operations(),
              "1702000000\n1520105030504\n3001700000000\n3104001012345\n3104002000000\n3104003000099\n3104004999999\n"
              "3104000000000\n3113000000000\n");

    RecordableOperationData loaded;
    ASSERT_TRUE(mRecorder->LoadData(Key(), loaded));
    EXPECT_EQ(std::tie(loaded.Key, loaded.Version, loaded.Level, loaded.RandSeed, loaded.EnableDDA, loaded.DDAIndex),
              std::tuple(Key(), "1.2.3.4", 5, 99, true, 2));
    EXPECT_TRUE(loaded.IsSuperRainbow);
    // Nine lines give eight operations, since the first one holds what SaveDDAData was told. The
    // third operation is 01012345, read as the positions 1,1 and 23,45.
    ASSERT_EQ(loaded.Datas.size(), 8u);
    EXPECT_EQ(loaded.Datas[2].Pos1, GridPosition(1, 1));
    EXPECT_EQ(loaded.Datas[2].Pos2, GridPosition(23, 45));

    // A level that goes on from it has a record of its own.
    mRecorder->RecoverData(loaded);
    EXPECT_EQ(RecordableOperationDataLoader::GetAllRecorderKeys().size(), 1u);  // begun in the same second
    ASSERT_TRUE(mRecorder->TryLoadData(Key()));
    EXPECT_EQ(mRecorder->Data.Datas.size(), 8u);
    EXPECT_TRUE(mRecorder->Data.IsSuperRainbow);
    mRecorder->ReleaseSaver();
    EXPECT_EQ(mRecorder->GetDataString(), "");
}

TEST_F(Record, IsSentWithTheFirstErrorsOfALevel) {
    const auto fail = [](int pNumber) { Engine::Log::Error("error " + std::to_string(pNumber)); };
    mRecorder->InitData(5, 99);
    // No level has begun yet, so this error is not reported.
    fail(0);
    mEvents.PublishImmediately(EliminateEvent::Eli_Level_OnBefore);
    // The numbers 0 to 9 come twice each and are reported once each. Error 10 would be an eleventh
    // report, which is over the limit for one level.
    for (int i = 0; i < 20; ++i) {
        fail(i / 2);
    }
    fail(10);
    ASSERT_EQ(mReports.size(), 10u);
    EXPECT_EQ(mReports[0].Key, Key());
    // Dots, slashes and underscores in the user id each become a dash, so "../7_a" turns into
    // "---7-a".
    EXPECT_EQ(mReports[0].Uid, "---7-a");
    EXPECT_EQ(mReports[0].Text, mRecorder->GetDataString());
    const auto endWith = [&](LevelState pState) {
        mEvents.PublishImmediately(EliminateEvent::Eli_Level_OnEnd, static_cast<int>(pState));
    };
    // A new level clears the list of errors already sent, so error 0 is reported again. Running
    // out of steps does not end the reports, but success does.
    mEvents.PublishImmediately(EliminateEvent::Eli_Level_OnBefore);
    endWith(LevelState::NoStep);
    fail(0);
    EXPECT_EQ(mReports.size(), 11u) << "the player may buy moves";
    endWith(LevelState::Success);
    fail(1);
    EXPECT_EQ(mReports.size(), 11u);
    mEvents.PublishImmediately(EliminateEvent::Eli_Level_OnBefore);
    mRecorder->ReleaseSaver();
    fail(0);
    EXPECT_EQ(mReports.size(), 11u) << "nothing is left to be sent";
}

TEST_F(Record, IsReadAsFarAsItWasWritten) {
    const std::string header = "7_1_1_1\n1.0\n1\n5\n270\n480\n0\n0\n";
    // Pairs the operations with the frames that must be read from them. An empty optional means
    // that the record has to be refused as a whole. A line "0" is skipped and reading goes on,
    // while a cut or blank line ends it and keeps what came before. Going back in time or the
    // unknown type 99 refuses the record.
    const std::pair<const char*, std::optional<std::vector<int>>> Cases[] = {
        {"", {{}}},
        {"1520105030504\n0\n3001700000000\n", {{152, 300}}},  // one that could not be written down
        {"1520105030504\n300170000", {{152}}},                // cut off
        {"1520105030504\n\n3001700000000\n", {{152}}},
        {"3001700000000\n1520105030504\n", {}},  // nobody goes back in time
        {"1529905030504\n", {}}};
    for (const auto& [operations, ticks] : Cases) {
        // The file lies in a subfolder and ends in a capital A, but is asked for by a small one.
        // The loader must find it all the same.
        Engine::WriteFile(RecordableOperationDataLoader::Folder() / "old/7_1_1_A", header + operations);
        RecordableOperationData data;
        EXPECT_EQ(mRecorder->LoadData("7_1_1_a", data), ticks.has_value()) << operations;
        std::vector<int> read;
        std::ranges::transform(data.Datas, std::back_inserter(read), &RecordableOperationDataItem::Frame);
        EXPECT_TRUE(!ticks || read == *ticks) << operations;
    }
}

/// The disk is full in the middle of a line, and has room again after that.
TEST_F(Record, EndsWithTheFirstLineThatCannotBeWritten) {
    ZelFramework::LogConfig::IsLowOnStorage = true;  // which only means that little is free
    mRecorder->InitData(5, 99);
    mRecorder->SaveDDAData(false, 0);
    ZelFramework::LogConfig::IsLowOnStorage = false;
    const auto swapAt = [this](int pTick) { Do(EliminateEvent::Eli_Recordable_Swap, {pTick, Swap, {5, 3}, {5, 4}}); };
    swapAt(152);
    const auto size = std::filesystem::file_size(RecordableOperationDataLoader::Folder() / Key());
    // By default this signal would end the process when the size limit is passed. Ignored, it lets
    // the write fail with an error, like a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit most{};
    getrlimit(RLIMIT_FSIZE, &most);
    // Leaves room for five more bytes, while a line takes fourteen with its line break. The second
    // swap is therefore cut off in the middle.
    const rlimit few{size + 5, most.rlim_max};
    setrlimit(RLIMIT_FSIZE, &few);
    swapAt(200);
    // The limit is lifted before the third swap, so that one could be written; the recorder has to
    // leave it out by itself.
    setrlimit(RLIMIT_FSIZE, &most);
    swapAt(300);
    EXPECT_EQ(Operations(), "1520105030504\n") << "without the second swap the third one meets another board";
    RecordableOperationData loaded;
    ASSERT_TRUE(mRecorder->LoadData(Key(), loaded));
    EXPECT_EQ(loaded.Datas.size(), 1u);
}

TEST_F(Record, TakesTheRoomOfOlderOnesOnAFullDisk) {
    OnSmallDisk(64, [this](const std::filesystem::path& pDisk) {
        Engine::Folders::Get().Persistent = pDisk;
        // The folder is made before the disk is filled, as there would be no room for it later.
        std::filesystem::create_directories(RecordableOperationDataLoader::Folder());
        const std::filesystem::path others = FillDisk(pDisk);
        // Each call shortens the filling file by 4096 bytes. The record can only be written if the
        // recorder asks for room and then tries again.
        mMakeRoom = [&] { std::filesystem::resize_file(others, std::filesystem::file_size(others) - 4096); };
        mRecorder->InitData(5, 99);
        mRecorder->SaveDDAData(false, 0);
        Do(EliminateEvent::Eli_Recordable_Swap, {152, Swap, {5, 3}, {5, 4}});
        RecordableOperationData loaded;
        ASSERT_TRUE(mRecorder->LoadData(Key(), loaded));
        EXPECT_EQ(loaded.Datas.size(), 1u);
    });
}

TEST_F(Record, IsRefusedWhenItsKeyOrFileIsNone) {
    // The level is the second part of the key. Keys with too few parts, a level that is no number
    // or a slash have none.
    EXPECT_EQ(RecordableOperationData::LevelOf("7_12_112_1700000000"), 12);
    for (const char* key : {"", "12", "7_x_1", "../7_12_1", "a/7_12_1"}) {
        EXPECT_FALSE(RecordableOperationData::LevelOf(key)) << key;
    }
    // A record that cannot be loaded must also switch the replay off, or the game would go on as
    // if it had one.
    mRecorder->EnableReshow = true;
    EXPECT_FALSE(mRecorder->TryLoadData("7_12_112_1"));
    EXPECT_FALSE(mRecorder->EnableReshow);
    // The version is readable and the line after it is not. Nothing of such a record may be taken
    // over, not even the version.
    Engine::WriteFile(RecordableOperationDataLoader::Folder() / "7_1_1_1", "7_1_1_1\n1.0\nmany\n");
    EXPECT_FALSE(mRecorder->TryLoadData("7_1_1_1"));
    EXPECT_EQ(mRecorder->Data.Version, "") << "half of a damaged record";
}
