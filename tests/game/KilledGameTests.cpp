/*
 * Plays the game frame by frame, keeps copies of its disk, and starts again from one of them as if
 * the process had been killed just then. Watch fills mMoments with these images while something
 * happens; StartFrom or Load begins anew with one, and the checks compare level, gold, boosters
 * and orders with what that image had promised. Other tests put damaged or failing content or
 * files in place between Stop and Start and see what the next start makes of them. Tests that
 * provoke errors clear mErrors afterwards.
 */
#include "engine/assets/Bundle.h"
#include "engine/assets/Packages.h"
#include "engine/core/Application.h"
#include "engine/core/Digest.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/util/Format.h"
#include "game/ReGengXinController.h"
#include "ids/GlobalEvent.h"
#include "level/PlayerIdentity.h"
#include "lua/LuaMgr.h"
#include "lua_ui/localization/LanguageSource.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/Times.h"
#include "tests/game/SavedGame.h"
#include "tests/game/ServersHere.h"
#include "widgets/dialogs/TipsUtil.h"

#include <thread>

using namespace Tolvar;
using namespace Tolvar::Eliminate;
using ZelFramework::Format;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace {

struct KilledGame : SavedGame {
    // Disk images in the order they appeared; two neighbours are never equal. Tests walk over a
    // copy, so that nothing a new start does to this list can disturb the loop.
    std::vector<Disk> mMoments;
    // Raised before each packing, so the first downloaded content gets 2 and later ones always a
    // higher number.
    int mContent = 1;  // the latest one

    // Compares with the latest image only, so a state that comes back after another one is kept a
    // second time.
    void Remember() {
        Disk disk = ReadDisk();
        if (mMoments.empty() || mMoments.back() != disk) {
            mMoments.push_back(std::move(disk));
        }
    }
    /// Does something and remembers every moment until it has happened.
    void Watch(const std::function<void()>& pAction, const std::function<bool()>& pHappens) {
        Remember();
        // Sees the disk between two writes of the same frame, which the look after each frame
        // would miss.
        OnReplaced = [this] { Remember(); };
        pAction();
        // Gives up after 3600 frames. The condition is asked before the first frame, so with one
        // that already holds only the images made by the action itself are added.
        for (int i = 0; i < 3600 && !pHappens(); ++i) {
            Frames(1);
            Remember();
        }
        // Has to come before the assertion, which returns on failure and would leave the hook in
        // place.
        OnReplaced = nullptr;
        ASSERT_TRUE(pHappens());
    }
    // A value that Lua does not have becomes -1, which no amount or level in these tests equals.
    static int Owned(const char* pWhat) { return LuaMgr::LuaDriverEnv.Get<int>(pWhat).value_or(-1); }
    static int Gold() { return Owned("Player.gold"); }
    /// What the record of the running level has of it.
    static int Recorded(RecordableOperationDataType pType) {
        RecordableOperationData record;
        // Loaded by its key into a copy of its own, so the count comes from what was stored and
        // not from the recorder's data in memory.
        EliminateModule::Instance().Recorder->LoadData(EliminateModule::Instance().Recorder->Data.Key, record);
        return static_cast<int>(std::ranges::count(record.Datas, pType, &RecordableOperationDataItem::DataType));
    }
    // Taps the booster's button, whose name counts from 1, and then presses the piece in the
    // middle of the list of normal ones: of 9 places it is the one with index 4.
    static void UseBooster(int pIndex) {
        Tap("Level", ("Tra_Bottom/MagicGroup/Btn_Magic" + std::to_string(pIndex)).c_str());
        std::vector<GridPosition> places;  // none while all pieces are busy
        // On failure this returns from the helper, so the index below is never taken from an empty
        // list.
        ASSERT_TRUE(Until([&] {
            places = Env().LogicApi->GetGridsInCurBoard(LogicApi::Pieces::Normal);
            return !places.empty();
        }));
        Engine::InputFeed::Press(PlaceOf(places[places.size() / 2]));
        // The press is held over two frames, so that the game sees it before the release.
        Frames(2);
        Engine::InputFeed::Release();
        Frames(60);
    }
    /// Content with shipped files and some more text at the end of each; every one has a bundle of its own.
    static Engine::Manifest Pack(const std::map<std::string, std::string>& pAdditions,
                                 const std::filesystem::path& pFolder) {
        // Each bundle is first written under this name. Its final name comes from its manifest
        // entry, which is complete only when the finished bytes have been hashed and measured.
        const auto file = pFolder / "content.bundle";
        std::filesystem::create_directories(pFolder);
        Engine::Manifest manifest;
        for (const auto& [address, addition] : pAdditions) {
            // The address must be that of a shipped file, as the result is used without asking
            // whether there is one.
            const std::string shipped = *Engine::ReadFile(Engine::Folders::Get().Data / address);
            // The addition comes last: a Lua function defined there replaces the shipped one of
            // the same name, and a lone brace makes a JSON file unreadable.
            Engine::Bundle::Write(file, {{address, shipped + "\n" + addition}});
            const std::string bytes = *Engine::ReadFile(file);
            manifest.Bundles.push_back(
                {"content.bundle", Engine::Sha256(bytes), static_cast<int64_t>(bytes.size()), true, {}, {address}});
            std::filesystem::rename(file, pFolder / manifest.Bundles.back().FileName());
        }
        return manifest;
    }
    // Leaves the disk as a finished download would: bundles in their folder, the manifest current
    // and saved, and the version stored. The tests call it between Stop and Start, so that the
    // next start is the first to meet the content.
    void HasDownloaded(const std::map<std::string, std::string>& pAdditions) {
        using Engine::Packages;
        ZelFW::PackageVersionInfoStorage versions;
        ZelFW::PackageVersionInfo content = versions.BuiltIn();
        // The rest of the version is that of the built-in content, so this number alone tells one
        // download from another.
        content.ReGengXinVersion = std::to_string(++mContent);
        Engine::Manifest manifest = Pack(pAdditions, Packages::Folder());
        // Manifest and stored version get their text from the same object and therefore agree.
        manifest.Version = content.GetFullVersionString();
        Packages::SetCurrent(manifest);
        Packages::SaveCurrent();
        versions.Save(content);
    }
    // A failed assertion in here ends only this helper; the test itself goes on, with the failure
    // noted.
    void EnterLevel() {
        ASSERT_TRUE(InHall());
        Tap("GameHall", "Btn_Play");
        ASSERT_TRUE(Until(CanPlay));
    }
};

}  // namespace

// Level and gold have to change together. Each image taken between the winning swap and the reward
// window is started again, and it must show either both the next level and more gold, or neither.
TEST_F(KilledGame, HasPaidAWinOnceOrNotYet) {
    EnterLevel();
    const int gold = Gold();
    while (!IsWon()) {
        // Forgets the swaps before, so that after the loop only the images of the winning one are
        // left.
        mMoments.clear();
        Watch([] { Swap(); }, [] { return CanPlay() || IsWon(); });
    }
    const std::string key = EliminateModule::Instance().Recorder->Data.Key;
    // Noted while the board is won; the line added to the record further down needs this tick.
    const int tick = Env().LogicApi->GetCurTick();
    // Does nothing but wait, and adds the images up to the reward window to those of the winning
    // swap.
    Watch([] {}, [] { return IsShowing("LevelReward"); });
    Disk unpaid;
    for (const Disk& disk : std::vector(mMoments)) {
        StartFrom(disk);
        // Asked after the new start, not of the image: a start that wins the level again counts as
        // paid, which is why the next check accepts a won level as well as the hall.
        const bool isPaid = Owned("Player.level") == 2;
        EXPECT_EQ(IsIn(GameState::Hall) || IsWon(), isPaid);  // stopped just before it, it is won again
        EXPECT_EQ(Gold() > gold, isPaid);
        // Ends up as the last image whose start did not pay, the one closest to the payment.
        unpaid = isPaid ? unpaid : disk;
    }

    // The board had come to rest, but the win was not told yet.
    unpaid.at(RecordableOperationDataLoader::Folder() / key) +=
        std::to_string(RecordableOperationDataLoader::LinkData({tick, RecordableOperationDataType::BoardStable})) +
        "\n";
    // With the added line the record says that the board is at rest, so this start has to win and
    // pay without a further move.
    StartFrom(unpaid);
    ASSERT_TRUE(Until(IsWon));
    const int paid = Gold();
    EXPECT_GT(paid, gold);
    // The second round starts from what the first one left, so a payment repeated by each start
    // would show in either.
    for (int i = 0; i < 2; ++i) {
        Frames(120);  // of the show
        mMoments.clear();
        Remember();
        StartFrom(Disk(mMoments.back()));
        EXPECT_TRUE(IsIn(GameState::Hall));
        EXPECT_EQ(Owned("Player.level"), 2);
        EXPECT_EQ(Gold(), paid);
    }

    // A record of it pays nothing.
    ASSERT_TRUE(EliminateModule::Instance().ReshowLevel(key));
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && IsWon(); }, 60));
    // Leaves time for a payment to appear, which the next two checks must not find.
    Frames(60);
    EXPECT_EQ(Owned("Player.level"), 2);
    EXPECT_EQ(Gold(), paid);
}

// Goes through two kinds of shortage. With the reserve left, a win and a gift of gold still
// survive a new start. With no room at all the player is told once, and the gold stays in memory
// until it can be written.
TEST_F(KilledGame, HasWhatWasWonOnAFullPhone) {
    const auto isTold = [] { return TipsUtil::Showing() == Localization::Translate("SavingFails"); };
    const auto isGone = [] { return TipsUtil::Showing().empty(); };
    // The player's data is a JSON text inside the JSON of the settings, hence the two parsings.
    const auto onDisk = [] {
        const auto settings = nlohmann::json::parse(ReadDisk().at(Engine::Folders::Get().Persistent / "settings.json"));
        return nlohmann::json::parse(settings.at("Player").get<std::string>()).at("gold").get<int>();
    };
    EnterLevel();
    DiskRoom = Room::Reserve;
    Win();
    LuaMgr::Call("Player.AddGold", 1000);
    const int gold = Gold();
    // 1000 were just added, so more than 100 must come from the gold before and the win.
    EXPECT_GT(gold, 1100);
    DiskRoom = Room::Enough;
    StartFrom(ReadDisk());
    EXPECT_EQ(Owned("Player.level"), 2);
    EXPECT_EQ(Gold(), gold);
    // The old message has to be gone, or the checks below would take it for a new one.
    ASSERT_TRUE(Until(isGone));

    mErrors.clear();
    DiskRoom = Room::None;
    LuaMgr::Call("Player.AddGold", 1);
    EXPECT_FALSE(isTold());
    EXPECT_TRUE(Until(isTold, 1));
    EXPECT_TRUE(Until(isGone));
    LuaMgr::Call("Player.AddGold", 1);
    EXPECT_FALSE(Until(isTold, 3)) << "once is enough";
    // Two changes gave two errors, although many frames have passed between and after them.
    EXPECT_EQ(mErrors.size(), 2u) << "each change tries again, not each frame";
    Engine::World::Pause(true);
    // The pause could not write either: neither of the two single coins is on the disk.
    EXPECT_EQ(onDisk(), gold);
    DiskRoom = Room::Enough;
    // There is room again before the game resumes, and resuming alone writes both coins, without
    // another change.
    Engine::World::Pause(false);
    EXPECT_EQ(onDisk(), gold + 2) << "the player has made room";
    Frames(1);
    DiskRoom = Room::None;
    LuaMgr::Call("Player.AddGold", 1);
    // The successful save in between has ended the first shortage, so a new one is told again.
    EXPECT_TRUE(Until(isTold)) << "it is another time";
    DiskRoom = Room::Enough;
    EXPECT_FALSE(mErrors.empty());
    mErrors.clear();
}

// The record of the level decides what has been used. Whatever image is started, the hammers left,
// the gold and the next price have to follow from the number of hammers and purchases that its
// record holds.
TEST_F(KilledGame, TakesForBoostersAndMovesWhatTheLevelHasOfThem) {
    EnterLevel();
    LuaMgr::Call("Player.AddGold", 300);
    const int gold = Gold();
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    const auto buyMoves = [] { Tap("LevelFail", "Tra_Anim/Btn_More"); };
    // The list is not cleared from here on, so the images cover the hammer and both purchases.
    // Running out of moves happens outside Watch and adds none of its own.
    Watch([] { UseBooster(1); }, CanPlay);
    for (int i = 0; i < 2; ++i) {
        RunOutOfMoves();
        Watch(buyMoves, CanPlay);
    }
    for (const Disk& disk : std::vector(mMoments)) {
        StartFrom(disk);
        ASSERT_TRUE(IsIn(GameState::LevelGoing));
        // Both counts are taken after the start, from the record the resumed level goes on with.
        const int hammers = Recorded(RecordableOperationDataType::UsePropEffectHammer);
        const int moves = Recorded(RecordableOperationDataType::AddStep);
        EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<std::vector<int>>("Player.magic")->front(), 3 - hammers);
        // The first purchase costs 150 and the second 200, so two leave gold - 350. The price
        // shown next rises by 50 each time: 150, 200, 250.
        EXPECT_EQ(Gold(), gold - (moves > 0 ? 150 : 0) - (moves > 1 ? 200 : 0));
        EXPECT_EQ(LuaMgr::Call<int>("LevelMgr.StepsPrice"), 150 + 50 * moves);
    }
}

/// All moves are played, and more of them bought twice. Other moments: --gtest_shuffle --gtest_random_seed=…
TEST_F(KilledGame, GoesOnWithTheMovesThatWereLeft) {
    ASSERT_TRUE(InHall());
    // Fixed gold makes the sums below exact: 1000, then 850 after one purchase and 650 after two.
    LuaMgr::LuaEnv->Run("Player.Change(function() Player.level = 40 Player.gold = 1000 end) LevelMgr.SetLevel()",
                        "test");
    EnterLevel();
    Env().LogicApi->AddStep(-12, false);  // as developers do, to be there sooner
    const auto move = [] { Make(Env().HintApi->TryFindHints({}).front()); };
    move();
    const auto steps = [] { return Env().Context.Get<StepMgr>(); };
    const auto bought = [] { return Owned("Player.spent.steps"); };
    const auto isAtRest = [] { return CanPlay() || IsShowing("LevelFail"); };
    ASSERT_TRUE(Until(isAtRest));
    // What the level had to begin with: the moves left now and the one just made. With 7 left it
    // is 8.
    const int all = steps().CurStep + 1;
    struct Moment {
        Disk Saved;
        int Used, Bought;
    };
    std::vector<Moment> moments;
    // The seed is 0 unless the tests are shuffled, so a plain run always takes the same moments.
    ZelFramework::Utility::HRandom chance(testing::UnitTest::GetInstance()->random_seed());
    // Goes on until the moves of the second purchase are used up too.
    while (bought() < 2 || !IsShowing("LevelFail")) {
        // Noted before the action, because a purchase closes the window and the choice of the
        // image below still depends on it.
        const bool isOut = IsShowing("LevelFail");
        Frames(30);
        mMoments.clear();
        Watch([&] { isOut ? Tap("LevelFail", "Tra_Anim/Btn_More") : move(); }, isAtRest);
        // The upper bound is left out by GetInt, so this is always a valid index.
        const auto any = static_cast<size_t>(chance.GetInt(0, static_cast<int>(mMoments.size())));
        // A purchase is taken at its last image, a move at any. The counts are those of the
        // running game after the deed, so they may be one ahead of the image.
        moments.push_back({isOut ? mMoments.back() : mMoments[any], steps().UseStep, bought()});
    }
    for (const Moment& moment : moments) {
        StartFrom(moment.Saved);
        ASSERT_TRUE(Until(isAtRest));
        SCOPED_TRACE(Format("{0} used, {1} times bought", moment.Used, moment.Bought));
        EXPECT_THAT(moment.Used - steps().UseStep, testing::AnyOf(0, 1)) << "the last one may not be over";
        EXPECT_THAT(moment.Bought - bought(), testing::AnyOf(0, 1));
        // Each purchase adds 5 moves: with 8 at the beginning, one purchase and 9 used, 4 are
        // left.
        EXPECT_EQ(steps().CurStep, all + 5 * bought() - steps().UseStep);
        EXPECT_EQ(Gold(), 1000 - (bought() > 0 ? 150 : 0) - (bought() > 1 ? 200 : 0));
    }
}

// A hammer costs 60 gold. An image may have the gold or the hammer, but not both and not neither.
TEST_F(KilledGame, HasABoosterOrTheGoldForIt) {
    EnterLevel();
    // The boosters are drawn anew, since the change of the stock was made behind the window's
    // back.
    LuaMgr::LuaEnv->Run("Player.Change(function() Player.magic = {0, 0, 0} end) LevelView.ShowBoosters()", "test");
    const int gold = Gold();
    const auto hammers = [] { return LuaMgr::LuaDriverEnv.Get<std::vector<int>>("Player.magic")->front(); };
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic1");
    Frames(30);
    Watch([] { Tap("Message", "Tra_Anim/Btn_Ok"); }, [&] { return hammers() == 1; });
    EXPECT_EQ(Gold(), gold - 60);
    // With a single image the loop would not compare the time before the purchase with the time
    // after it.
    ASSERT_GE(mMoments.size(), 2u);
    for (const Disk& disk : std::vector(mMoments)) {
        StartFrom(disk);
        // Either all the gold and no hammer, or 60 less and one hammer: the sum is the same.
        EXPECT_EQ(Gold() + 60 * hammers(), gold);
    }
}

/// Levels are played with whatever can be used and bought, won, lost and left, and the game is killed at any moment of
/// that, again and again. Other moments: --gtest_shuffle --gtest_random_seed=…
TEST_F(KilledGame, HasWhatItOwnedAfterAnyMoment) {
    using Op = RecordableOperationDataType;
    ZelFramework::Utility::HRandom chance(testing::UnitTest::GetInstance()->random_seed());
    // Gives 0 up to pCount - 1.
    const auto below = [&](int pCount) { return chance.GetInt(0, pCount); };
    const auto player = [] { return nlohmann::json::parse(Engine::Settings::Get().GetText("Player")); };
    // The states in which act finds something to do; Watch goes from one to the next.
    const auto isAtRest = [] {
        return CanPlay() || IsWon() || IsShowing("LevelFail") || (IsIn(GameState::Hall) && IsShowing("GameHall"));
    };
    // Does one thing that fits the state. The order of the questions matters: the hall and the
    // lost level are handled first, then a show is waited for, and a message is answered before a
    // deed is chosen, as the board counts as playable beneath it.
    const auto act = [&] {
        if (IsIn(GameState::Hall)) {
            // Half of the visits to the hall bring one item, numbered 1001, 1002 or 1003.
            if (below(2) == 0) {
                LuaMgr::Call("GMHelper.AddItemCount", 1001 + below(3), 1);
            }
            return Tap("GameHall", "Btn_Play");
        }
        if (IsShowing("LevelFail")) {
            // Buying stands here twice, so it is chosen in half of the cases.
            const char* const ways[] = {"Btn_More", "Btn_More", "Btn_Again", "Btn_Quit"};
            return Tap("LevelFail", (std::string("Tra_Anim/") + ways[below(4)]).c_str());
        }
        if (!CanPlay()) {
            return Frames(60);  // of the show
        }
        if (IsShowing("Message")) {  // a booster has run out
            // Three answers of four accept, as only 0 cancels.
            return Tap("Message", below(4) ? "Tra_Anim/Btn_Ok" : "Tra_Anim/Btn_Cancel");
        }
        // Of twelve numbers 0 to 2 use booster 1 to 3, 3 and 4 spend the moves, 5 makes the goals
        // small, and the other six just swap.
        switch (const int deed = below(12)) {
            case 0:
            case 1:
            case 2: return UseBooster(1 + deed);
            case 3:
            case 4: return RunOutOfMoves();
            case 5:
                for (auto& [goal, left] : Env().Context.Get<GoalMgr>().Data) {
                    // A goal with fewer than 3 left keeps its number.
                    left = std::min(left, 3);  // it is soon won
                }
                return Swap();
            default: return Swap();
        }
    };
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    LuaMgr::LuaEnv->Run(
        "Player.Change(function() Player.level = 5 Player.streak = 2 Player.gold = 5000 Player.magic = "
        "{1, 1, 1} end) LevelMgr.SetLevel()",
        "test");
    int resumed = 0;
    // Ends with the first failure, as each game goes on from the state of the one before. The day
    // rises with each load.
    for (int game = Times(12), day = 0; game > 0 && !HasFailure(); --game) {
        mMoments.clear();
        for (int deeds = 1 + below(4); deeds > 0; --deeds) {
            Watch(act, isAtRest);
        }
        // The images of all one to four deeds are in the list, so the game may be killed in any of
        // them.
        const Disk disk = mMoments[static_cast<size_t>(below(static_cast<int>(mMoments.size())))];
        const auto settings = nlohmann::json::parse(disk.at(Engine::Folders::Get().Persistent / "settings.json"));
        // Read from the chosen image and not from the running game, which may be further on.
        const auto before = nlohmann::json::parse(settings.at("Player").get<std::string>());
        Load(disk, ++day);
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
        Frames(30);
        // Reaching the hall is not the end of the start: a level may still be recovered from
        // there, and the comparison has to wait for it.
        ASSERT_TRUE(Until([&] { return isAtRest() && !EliminateModule::Instance().Recover->IsRecover(); }, 60));
        // A missing entry counts as "0", which stands for no level in progress.
        const bool wasInLevel = settings.value("PauseTimeSaver", "0") != "0";
        const nlohmann::json after = player();
        SCOPED_TRACE(before.dump() + "\n" + after.dump());
        if (after.at("level") != before.at("level")) {  // the last move had won it, but nobody had been told
            EXPECT_TRUE(wasInLevel);
            EXPECT_EQ(after.at("level"), before.at("level").get<int>() + 1);
            // A win has paid something, so the wealth is not compared.
            continue;
        }
        EXPECT_EQ(Wealth(after), Wealth(before));
        // After three times without a move the level is given up, for what it had cost.
        EXPECT_EQ(IsIn(GameState::LevelGoing), wasInLevel && settings.value("RecoverCount", 0) < 3);
        if (IsIn(GameState::LevelGoing)) {
            ++resumed;
            const auto& spent = after.at("spent");
            // What the player's data says was spent in this level has to match the operations in
            // its record, first the moves and then the three boosters in the order of their
            // buttons.
            EXPECT_EQ(spent.at("steps"), Recorded(Op::AddStep));
            EXPECT_EQ(spent.at("magic"),
                      (std::vector{Recorded(Op::UsePropEffectHammer), Recorded(Op::UsePropEffectRandomPropBox),
                                   Recorded(Op::UsePropEffectShuffleDice)}));
        }
    }
    // Without a single resumed level the checks inside that branch would have proved nothing.
    EXPECT_GT(resumed, 0);
}

/// However far its record was written, and whatever has become of that and of the settings beside it. Other moments:
/// --gtest_shuffle --gtest_random_seed=…
TEST_F(KilledGame, CanBePlayedAgainAfterAnyMoment) {
    ZelFramework::Utility::HRandom chance(testing::UnitTest::GetInstance()->random_seed());
    const auto upTo = [&](size_t pCount) { return static_cast<size_t>(chance.GetInt(0, static_cast<int>(pCount))); };
    EnterLevel();
    for (int move = 0; move < 6 && !IsWon(); ++move) {
        // The list is not cleared between the moves, so it covers all of them, at most six.
        Watch([] { Swap(); }, [] { return CanPlay() || IsWon(); });
    }
    // Taken out of the fixture, so the images stay the same through all rounds.
    const std::vector<Disk> moments = std::exchange(mMoments, {});
    for (int game = Times(12); game > 0; --game) {
        Disk disk = moments[upTo(moments.size())];
        // Finds the first file whose folder has this name. The level was entered before the first
        // image, so each must have one.
        const auto record = std::ranges::find(
            disk, "RecordableData", [](const auto& pFile) { return pFile.first.parent_path().filename().string(); });
        ASSERT_NE(record, disk.end());
        std::string& text = record->second;
        const size_t place = upTo(text.size());
        // 0 to 3 damage the record, 4 and 5 the settings, and 6 leaves everything whole for
        // comparison.
        switch (chance.GetInt(0, 7)) {
            case 0: text.resize(place); break;
            case 1: text[place] = static_cast<char>('0' + upTo(10)); break;
            // Removes up to 19 characters; 0 leaves the text as it was.
            case 2: text.erase(place, upTo(20)); break;
            // Skips two line ends and overwrites the first character of the third line, so that 17
            // becomes 07.
            case 3: text.replace(text.find('\n', text.find('\n') + 1) + 1, 1, "0"); break;  // its level
            case 4:
            case 5: {
                constexpr const char* Keys[] = {"OpKeySaver", "PauseTimeSaver", "RecoverCount",
                                                "LevelRecoverBoosterSaver", "LevelRecoverWinStreakStageSaver"};
                // No text, text without sense, a number too long for 64 bits, a negative one, and
                // one close to the largest 32-bit integer.
                const nlohmann::json values[] = {"", "x,1001,-5", "99999999999999999999", -7, 2'000'000'000};
                std::string& file = disk.at(Engine::Folders::Get().Persistent / "settings.json");
                nlohmann::json settings = nlohmann::json::parse(file);
                settings[Keys[upTo(std::size(Keys))]] = values[upTo(std::size(values))];
                settings.erase("checksum");  // else their copy would be taken
                file = settings.dump();
                break;
            }
            default: break;
        }
        SCOPED_TRACE(text + disk.at(Engine::Folders::Get().Persistent / "settings.json"));
        StartFrom(disk);
        // The level may go on, be won, or be given up for the hall; any of these will do, as long
        // as the start does not get stuck.
        ASSERT_TRUE(Until([] { return CanPlay() || IsWon() || (IsIn(GameState::Hall) && IsShowing("GameHall")); }, 60));
        EXPECT_EQ(Engine::Clock::TimeScale(), 1);
        if (CanPlay()) {
            // Where the level goes on, it must be a normal one: usual speed, vibration on, and a
            // swap that comes to an end.
            EXPECT_TRUE(Env().IsEnableVibration);
            Swap();
            EXPECT_TRUE(Until([] { return CanPlay() || IsWon(); }));
        }
        mErrors.clear();  // a damaged record is told of
    }
}

/// Whatever fails before the hall can be used, and also without a network.
TEST_F(KilledGame, HasWhatShipsAfterDownloadedContentThatFails) {
    const std::string scripts = "Lua/LuaDriver.lua";
    // The additions fail at different times: a bare error or text that is no Lua while the script
    // loads, a replaced function only when it is called, and the brace as soon as the JSON is
    // parsed.
    const std::pair<std::string, std::string> cases[] = {
        {scripts, "error('broken')"},
        {scripts, "function Init() error('broken') end"},
        {scripts, "function LandDataDownLoadInit() error('broken') end"},
        {"Lua/Windows/GameHallView.lua", "function GameHallView:Refresh() error('broken') end"},
        {"Lua/Windows/LoginView.lua", "no script"},
        {"GameData/Config/BoardRules.json", "}"},
        {"UIConfig.json", "}"},
        {"PoolDefinitions.json", "}"},
        {"templates/ui/template_ui_gamehallview.json", "}"},
        {"templates/ui/template_ui_levelview.json", "}"},
        {"scenes/login.json", "}"},
    };
    int day = 0;
    for (const auto& [file, addition] : cases) {
        SCOPED_TRACE(file + ": " + addition);
        Stop();
        HasDownloaded({{file, addition}});
        Start(++day);
        const auto question = [] { return ReGengXinController::Open().Owner().Find("PopWnd"); };
        EXPECT_TRUE(Until([&] { return question()->Active(); }));
        Frames(60);
        Look("failed" + std::to_string(day));
        // Pressed through the camera at its place on the screen and not by calling Clicked, so
        // that anything lying over the button would catch the press.
        const glm::vec3 answer = question()->Find("BtnYes")->Position();
        Engine::InputFeed::Press(glm::vec2(Engine::Camera::Main()->WorldToScreen(answer)));
        Frames(2);
        Engine::InputFeed::Release();
        Frames(2);
        // Takes the flag back at the same time; the next case must not find the wish of this one.
        EXPECT_TRUE(std::exchange(Engine::Application::Get().QuitRequested, false)) << "something covers the question";
        EXPECT_FALSE(mErrors.empty());
        mErrors.clear();
        Stop();
        // The failure was met by the first start; this one has to reach the hall without the
        // content.
        Start(++day);
        EXPECT_TRUE(InHall());
    }
}

/// New files need not fit shipped ones: what is damaged may cost neither the start nor the content.
TEST_F(KilledGame, HasWhatShipsWhileDownloadedContentIsDamaged) {
    Stop();
    // The second script calls what the first one adds, so the two belong together and must not be
    // mixed with shipped ones.
    HasDownloaded({{"Lua/GMHelper.lua", "function GMHelper.New() end"}, {"Lua/LuaDriver.lua", "GMHelper.New()"}});
    const auto bundles = Engine::Packages::Current().Bundles;
    // The additions are sorted by address, so the first bundle is the one with GMHelper.lua.
    const auto file = Engine::Packages::Folder() / bundles[0].FileName();
    const std::string whole = *Engine::ReadFile(file);
    std::string damaged = whole;
    // Both words have 8 letters: the size stays right and only the hash can tell.
    damaged.replace(damaged.find("GMHelper"), 8, "Somebody");  // it can still be opened
    // The damaged file comes first. The second start then shows that the content is only passed
    // over while it is damaged, and is used again once the file is whole.
    for (const bool isWhole : {false, true}) {
        Engine::WriteFile(file, isWhole ? whole : damaged);
        Start(1);
        EXPECT_TRUE(InHall());
        EXPECT_EQ(Engine::Packages::Current().Bundles.size(), isWhole ? bundles.size() : 0);
        Stop();
    }
    mErrors.clear();  // of what is damaged
}

/// A level that nobody can leave would begin again with each start.
TEST_F(KilledGame, HasWhatShipsAfterContentWithoutAWorkingLevel) {
    const auto isDownloaded = [] { return !Engine::Packages::Current().Bundles.empty(); };
    // True while the window asks its question, which here means that the content has failed.
    const auto givesUp = [] { return ReGengXinController::Open().Owner().Find("PopWnd")->Active(); };
    int day = 0;
    const auto start = [&] {
        Stop();
        Start(++day);
        EXPECT_TRUE(InHall());
        Frames(90);
    };
    for (const char* addition :
         {"function LevelView:Show() error('broken') end", "function LevelView.Start() error('broken') end"}) {
        SCOPED_TRACE(addition);
        Stop();
        HasDownloaded({{"Lua/Windows/LevelView.lua", addition}});
        start();
        // Two starts in a row reach the hall, so the content is still kept: its fault shows only
        // in a level.
        start();
        EXPECT_TRUE(isDownloaded());
        Tap("GameHall", "Btn_Play");
        EXPECT_TRUE(Until(givesUp));
        // The failure in the level costs the content at the next start, not at once.
        start();
        EXPECT_FALSE(isDownloaded());
        // The level may resume by itself or the game may stay in the hall; the button is tapped
        // only in the second case.
        if (!Until(CanPlay, 5)) {  // the level need not have begun
            Tap("GameHall", "Btn_Play");
        }
        EXPECT_TRUE(Until(CanPlay));
        EXPECT_TRUE(ToHall());
    }
    Stop();
    // Nothing but an empty line is added, so this content works, and playing a level with it once
    // proves that.
    HasDownloaded({{"Lua/LuaDriver.lua", ""}});
    start();
    EnterLevel();
    EXPECT_TRUE(ToHall());
    // Put into the running scripts only, so the content itself stays as it was and the next start
    // is free of it.
    LuaMgr::LuaEnv->Run("function LevelView:Show() error('once') end", "test");
    Tap("GameHall", "Btn_Play");
    // Nothing can be waited for when the question must not come, so a fixed number of frames
    // passes.
    Frames(300);
    EXPECT_FALSE(givesUp()) << "it has worked before";
    start();
    EXPECT_TRUE(isDownloaded());
    mErrors.clear();
}

/// Content may also hang or crash, and tell nothing. But a start that the player or the phone ends says little.
TEST_F(KilledGame, GivesUpContentThatNeverGetsToTheHall) {
    const auto isDownloaded = [] { return !Engine::Packages::Current().Bundles.empty(); };
    int day = 0;
    for (const bool hangs : {false, true}) {
        SCOPED_TRACE(hangs);
        Stop();
        // The empty function replaces the one that would lead on to the hall, so the start stops
        // without any error.
        HasDownloaded({{"Lua/LuaDriver.lua", hangs ? "function LandDataDownLoadInit() end" : ""}});
        for (int start = 0; start < 6; ++start) {
            Start(++day);
            EXPECT_TRUE(Until([] { return IsIn(GameState::GameInit); }));
            // Content that hangs is used for the starts 0, 1 and 2 and is gone from 3 on. The
            // other content is also stopped early at 0, 1, 3 and 4, but reaches the hall at 2 and
            // 5 and so is kept.
            EXPECT_EQ(isDownloaded(), !hangs || start < 3) << start;
            if (start % 3 == 2 && !hangs) {
                EXPECT_TRUE(InHall());
                Frames(2);  // who ends the game at once has seen that it works
            }
            Stop();
        }
        Start(++day);
        EXPECT_TRUE(InHall());
        Frames(90);
    }
    Stop();
    HasDownloaded({{"HotUpdate.json", "}"}});
    Start(++day);
    // Damaged settings for updates do not cost the content, and the list of servers must still
    // come from somewhere.
    EXPECT_TRUE(isDownloaded());
    EXPECT_FALSE(ZelFW::HotUpdateSettings::Load().Servers.empty()) << "no better content would ever come";
    mErrors.clear();
}

/// One wrong bit, wrong word or missing end in any file. Other places: --gtest_shuffle --gtest_random_seed=…
TEST_F(KilledGame, HasWhatItOwnedWhateverIsDamaged) {
    ZelFramework::Utility::HRandom chance(testing::UnitTest::GetInstance()->random_seed());
    const auto below = [&](size_t pCount) { return static_cast<size_t>(chance.GetInt(0, static_cast<int>(pCount))); };
    const auto player = [] { return nlohmann::json::parse(Engine::Settings::Get().GetText("Player")); };
    Stop();
    HasDownloaded({{"Lua/LuaDriver.lua", ""}});
    Start(0);
    EnterLevel();
    LuaMgr::LuaEnv->Run("Player.Change(function() Player.level = 30 Player.gold = 5000 end)", "test");
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    // The image is taken next, so everything owned has to be on the disk by now.
    ASSERT_TRUE(Engine::Settings::Get().Flush());
    const Disk whole = ReadDisk();
    const auto owned = Wealth(player());
    for (int game = Times(12); game > 0; --game) {
        // Begins with the whole image each time, so that a round has just one damage.
        Disk disk = whole;
        // A reference into the map: what happens to the bytes below changes the image.
        auto& [file, bytes] = *std::next(disk.begin(), static_cast<std::ptrdiff_t>(below(disk.size())));
        // There is nothing to damage in an empty file; the round is used up all the same.
        if (bytes.empty()) {
            continue;
        }
        const size_t place = below(bytes.size());
        // One case of four cuts the file, even down to nothing, one puts eight letters in place of
        // up to four bytes, and two flip a single bit: bit 1 makes c of a.
        switch (chance.GetInt(0, 4)) {
            case 0: bytes.resize(place); break;
            case 1: bytes.replace(place, 4, "nonsense"); break;
            default: bytes[place] = static_cast<char>(bytes[place] ^ 1 << chance.GetInt(0, 8)); break;
        }
        SCOPED_TRACE(file.string() + " at " + std::to_string(place));
        StartFrom(disk);
        EXPECT_EQ(player().at("level"), 30);
        EXPECT_EQ(Wealth(player()), owned);
        mErrors.clear();  // of what is damaged
    }
}

/// Each step from the payment to the confirmation reaches the disk, or a server, before the next begins.
TEST_F(KilledGame, DeliversOnceWhatWasPaid) {
    Stop();
    // Made after the game has stopped, so that the next start is the first to talk to these
    // servers.
    ServersHere servers;
    const auto start = [this](const Disk& pDisk) {
        Stop();
        ServersHere::Forget();
        StartFrom(pDisk);
        Frames(60);
    };
    // Also true before anything was bought, so the purchase below waits for the gold as well.
    const auto isConfirmed = [] { return Veyra::Store::IAPManager::Instance().IAPList().empty(); };
    Remember();
    // Starts from the disk the stopped game has left, now with the servers there.
    start(mMoments.back());
    const int gold = Gold();
    Tap("GameHall", "Tra_Safe/Btn_Gold");
    ASSERT_TRUE(Until([] { return IsShowing("Shop"); }));
    Frames(30);
    Look("shop");
    mMoments.clear();
    Watch([] { Tap("Shop", "Tra_Anim/Tra_List/Content/Tra_Offers/Img_Offer1/Btn_Buy"); },
          [&] { return Gold() == gold + 500 && isConfirmed(); });
    EXPECT_GE(mMoments.size(), 4u) << "before, paid, delivered, confirmed";
    const std::filesystem::path store = Engine::Folders::Get().Persistent / "Store.json";
    for (const Disk& disk : std::vector(mMoments)) {
        start(disk);
        // The store's file tells whether the payment had happened. With it the start ends with 500
        // more, whether or not they were delivered before; without it nothing may arrive.
        EXPECT_EQ(Gold(), disk.contains(store) ? gold + 500 : gold);
        EXPECT_TRUE(isConfirmed());
        // A missing file is as good as an empty list: no order is left over.
        EXPECT_THAT(Engine::ReadFile(store).value_or("[]"), testing::StartsWith("[]"));
    }
    // Ends the game while the servers still exist, as they go at the end of the test.
    Stop();
}

// An order is held back until the disk is full, so its gold arrives but cannot be saved. The
// message must appear once for that and once for another try to buy, and the order stays open
// until there is room.
TEST_F(KilledGame, TellsOnceThatPaidGoldCannotBeSaved) {
    Stop();
    ServersHere servers;
    std::atomic<bool> isAway = true;
    // Requests about orders get an empty answer while isAway holds; the others are left to the
    // servers.
    servers.Peers.AnswerFirst([&](const std::string& pPath) {
        return isAway && pPath.starts_with("/game/recharge/") ? std::optional<std::string>("") : std::nullopt;
    });
    Start(0);
    ASSERT_TRUE(InHall() && Until([] { return Engine::Settings::Get().Has("Player_Uid"); }));
    const int gold = Gold();
    const auto tap = [] {
        LuaMgr::Call("Shop.Open");
        Tap("Shop", "Tra_Anim/Tra_List/Content/Tra_Offers/Img_Offer1/Btn_Buy");
    };
    // Counts the frames that show the message, adding 1 for each, so that a single message can be
    // told from a repeated one by its length.
    const auto framesTold = [](int pSeconds) {
        int frames = 0;
        for (int frame = 0; frame < 60 * pSeconds; ++frame) {
            Frames(1);
            frames += TipsUtil::Showing() == Localization::Translate("SavingFails");
        }
        return frames;
    };
    tap();
    // The order is still without an answer, so there is no gold that could fail to be saved.
    EXPECT_EQ(framesTold(5), 0);
    DiskRoom = Room::None;
    isAway = false;
    const int once = framesTold(25);
    EXPECT_EQ(Gold(), gold + 500);
    EXPECT_GT(once, 0);
    // 120 frames are too few for two messages one after the other.
    EXPECT_LT(once, 2 * 60) << "by the game, not by the shop as well";
    tap();
    EXPECT_NEAR(framesTold(25), once, 1) << "and to who wants to buy";
    const auto isConfirmed = [] { return Veyra::Store::IAPManager::Instance().IAPList().empty(); };
    // As long as the gold is only in memory the order must not be confirmed, or a kill would lose
    // both.
    EXPECT_FALSE(isConfirmed());
    DiskRoom = Room::Enough;
    EXPECT_TRUE(Until(isConfirmed, 25));
    // Still 500 and not 1000: the second tap has bought nothing.
    EXPECT_EQ(Gold(), gold + 500);
    mErrors.clear();  // of the disk, and the requests that went wrong
    Stop();
}

/// Gold is paid for while the player signs in as one or another, sessions end, questions and answers get lost or come late,
/// the server has faults, the disk is full, and the game is killed. Other moments: --gtest_shuffle --gtest_random_seed=…
TEST_F(KilledGame, DeliversWhatWasPaidWhoeverPlays) {
    Stop();
    ServersHere servers;
    using Chance = ZelFramework::Utility::HRandom;
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    Chance chance(seed);
    const auto below = [&](int pCount) { return chance.GetInt(0, pCount); };
    enum Server { Well, Troubled, Away };
    std::atomic<Server> server = Well;
    // The callback draws from a generator of its own, so the number of requests does not change
    // the deeds that chance picks. It is held by a shared pointer, which lets copies of the
    // callback go on with the same sequence.
    servers.Peers.AnswerFirst(
        [&, luck = std::make_shared<Chance>(seed)](const std::string& pPath) -> std::optional<std::string> {
            const bool isGames = pPath.starts_with("/game/"), isOrder = pPath.starts_with("/game/recharge/");
            // For orders four numbers of five are a trouble, for the game's other requests four of
            // twelve.
            const int trouble = isGames && server == Troubled ? luck->GetInt(0, isOrder ? 5 : 12) : 0;
            // Set anew with each request: 1 loses the answer, anything else lifts that again.
            servers.Peers.LoseAnswers(trouble == 1 ? "/game/" : "");
            if (trouble == 2) {
                return Engine::HttpServer::Answer(R"({"code":500})");
            }
            if (trouble == 4) {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));  // some frames late
            }
            return trouble == 3 || (isGames && server == Away) ? std::optional("") : std::nullopt;
        });
    const std::filesystem::path store = Engine::Folders::Get().Persistent / "Store.json";
    const auto orders = [] { return LuaMgr::LuaDriverEnv.Get<std::vector<std::string>>("Player.orders").value(); };
    const auto signIn = [](int pWho) {
        ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_FacebookLoginSuccess,
                                                      "player " + std::to_string(pWho));
    };
    Start(0);
    ASSERT_TRUE(InHall());
    const int gold = Gold();
    // Keyed by order, so one that is seen in the store's file many times counts once.
    std::map<std::string, int> paid;  // orders and their gold
    const auto hear = [&] {           // also of those that the store will soon be told to forget
        for (const auto& order : nlohmann::json::parse(Engine::ReadFile(store).value_or("[]"))) {
            paid[order.at("TransactionId")] = order.at("ProductId") == "tolvar.gold.bag" ? 1200 : 500;
        }
    };
    for (int game = Times(8); game > 0 && !HasFailure(); --game) {
        server = Troubled;
        Disk disk;
        // With 2, two writes pass and the third is the last that counts.
        int writes = below(60);  // until the game is killed
        OnReplaced = [&] {
            // Orders first seen after the kill belong to a future that the image does not know, so
            // they are not counted.
            if (writes >= 0) {
                hear();
            }
            if (writes-- == 0) {
                server = Away;  // what follows has not happened
                disk = ReadDisk();
            }
        };
        // 4 to 15 deeds, fewer if the image has been taken in between.
        for (int deed = 4 + below(12); deed > 0 && disk.empty(); --deed) {
            DiskRoom = below(5) == 0 ? Room::None : Room::Enough;
            switch (below(5)) {
                case 0: LuaMgr::LuaEnv->Run(Format("Shop.Purchase(Shop.Offers[{0}])", 1 + below(2)), "test"); break;
                case 1: LuaMgr::Call("Services.OnHall"); break;
                case 2:  // a guest plays
                    servers.Peers.EndSessions(below(2) ? "200 OK" : "401 Unauthorized");
                    LuaMgr::Call("Services.Doubt");
                    LuaMgr::Call("Services.OnHall");
                    break;
                default: signIn(below(4));
            }
            for (int wait = below(4); wait > 0; --wait) {
                Frames(10);
                std::this_thread::sleep_for(std::chrono::milliseconds(3));  // which the servers need
            }
        }
        // Taken off before the game stops, whose writes must not count, and because it refers to
        // variables of this round.
        OnReplaced = nullptr;
        DiskRoom = Room::Enough;
        server = Away;
        // With fewer writes than foreseen the game is killed after the last deed.
        disk = disk.empty() ? ReadDisk() : disk;
        Stop();
        ServersHere::Forget();
        StartFrom(disk);
        // Only about one round in three settles and compares; the others carry open orders into
        // the next, so troubles pile up.
        if (below(3) == 0) {
            server = Well;
            if (below(2)) {
                servers.Peers.EndSessions("200 OK");
                signIn(below(4));
            } else {
                LuaMgr::Call("Services.OnHall");
            }
            const auto isSettled = [] { return Veyra::Store::IAPManager::Instance().IAPList().empty(); };
            // An order may need the player who paid for it, so each of the four signs in until
            // nothing is open.
            for (int who = 0; who < 4 && !Until(isSettled, 25); ++who) {
                signIn(who);  // whose session has ended
            }
            EXPECT_TRUE(Until(isSettled));
            const std::vector<std::string> heard = servers.Peers.Kept("Orders"), delivered = orders();
            // Equal in number and each one contained: nothing is missing, delivered twice or
            // unknown.
            EXPECT_EQ(delivered.size(), paid.size());
            int owned = gold;
            for (const auto& [order, worth] : paid) {
                owned += worth;
                EXPECT_THAT(delivered, testing::Contains(order));
                // The servers must have kept a line that begins with the order and does not end by
                // naming somebody else.
                EXPECT_TRUE(std::ranges::any_of(heard, [&](const std::string& pLine) {
                    return pLine.starts_with(order) && !pLine.ends_with("somebody else");
                })) << "nobody has verified it";
            }
            EXPECT_EQ(Gold(), owned);
        }
    }
    // Without any payment the rounds would have compared nothing.
    EXPECT_FALSE(paid.empty());
    mErrors.clear();  // of the requests that went wrong
    Stop();
}

// A sign-in changes both the player's number and the session. From any image between the two
// players the game must come up as one of them, with the session that belongs to that number.
TEST_F(KilledGame, IsSomebodyAtAnyMomentOfASignIn) {
    Stop();
    ServersHere servers;
    const auto start = [this](const Disk& pDisk) {
        Stop();
        ServersHere::Forget();
        StartFrom(pDisk);
    };
    const auto uid = [] { return Engine::Settings::Get().GetText("Player_Uid"); };
    Remember();
    start(mMoments.back());
    ASSERT_TRUE(Until([&] { return uid() == "100001"; }));
    mMoments.clear();
    Watch([] { LuaMgr::Call("Services.Offers.SignIn"); }, [&] { return uid() == "100002"; });
    std::string last;
    for (const Disk& disk : std::vector(mMoments)) {
        const std::string& settings = disk.at(Engine::Folders::Get().Persistent / "settings.json");
        // Compares with the settings of the image before and remembers these in one go.
        if (std::exchange(last, settings) == settings) {
            continue;  // only events were written
        }
        start(disk);
        const std::string before = uid();
        // Time for a sign-in to change the player, which must not happen now.
        Frames(60);
        EXPECT_EQ(uid(), before);
        // Number and session are a pair: 100001 goes with session-of-100001, never with that of
        // 100002.
        EXPECT_EQ(PlayerIdentity::GetUserToken(), "session-of-" + before);
    }
    Stop();
}
