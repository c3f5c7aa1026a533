/*
 * Checks that records of played levels can be trusted to give the same game again, and that a
 * folder with broken ones doesn't stop a batch. Both tests make their records with Play. The first
 * compares the hashes of resting boards at several speeds; the second counts what the batch
 * manager accepted and refused, and reads the files it wrote.
 */
#include "engine/core/Application.h"
#include "tests/Times.h"
#include "tests/autotest/RecordedGame.h"
#include "tests/game/PlayedGame.h"

using namespace Tolvar;
using namespace Tolvar::AutoTestNew;
using namespace Tolvar::AutoTestNew::ReshowLevel;

namespace {

using Replay = RecordedGame<PlayedGame>;

/// All levels take their turns.
TEST_F(Replay, IsTheSameGameAtAnySpeedSeenOrNot) {
    const int count = Times(32);
    for (int game = 0; game < count; ++game) {
        // Levels count from 1 and start over after the last, while game also serves as the seed,
        // so a level that comes again is played differently.
        const int level = game % GameFacts::Get().MaxLevel + 1;
        const std::string key = Play(level, game);
        // A copy, since Show clears mBoards and fills it anew.
        const std::vector<size_t> boards = mBoards;
        for (const auto& [speed, isSeen] : {std::pair(1.0f, false), {8.0f, true}, {150.0f, false}}) {
            ASSERT_NE(Show(key, speed, isSeen).InvalidReason, EInvalidReason::FeatureDataInvalid);
            ASSERT_EQ(mBoards, boards) << "level " << level << ", game " << game << ", speed " << speed;
        }
    }
    // The difficulty tells when a random player gets nowhere.
    std::erase_if(mErrors, [](const std::string& pError) {
        // Just errors with this name are dropped; others stay in mErrors.
        return pError.find("PredictCompleteStepByBootstrap") != std::string::npos;
    });
}

/// Levels that were played, one cut off, one damaged, one in which moves were added before it began, and what is no
/// record at all.
TEST_F(Replay, OfAWholeFolderGoesOnWhateverIsInIt) {
    const std::filesystem::path records = RecordableOperationDataLoader::Folder() / "5";
    const std::filesystem::path out = Engine::Folders::Get().Persistent / "out";
    std::vector<std::string> keys;
    for (int game = 0; game < 4; ++game) {
        keys.push_back(Play(5, game));
    }
    std::filesystem::create_directories(records);
    for (size_t i = 0; i < keys.size(); ++i) {
        std::string text = *Engine::ReadFile(RecordableOperationDataLoader::Folder() / keys[i]);
        // The third record loses its second half. The fourth gets a word in front and another
        // character at index 100. The first two stay whole.
        text = i == 2 ? text.substr(0, text.size() / 2) : i == 3 ? "damaged" + text.replace(100, 1, "x") : text;
        Engine::WriteFile(records / keys[i], text);
    }
    const std::string early = "player_7_107_1";
    Engine::WriteFile(records / early, early + "\n1.0.0.0\n7\n1\n1080\n1920\n0\n0\n31907471202\n");
    Engine::WriteFile(records / "notes.txt", "no record");
    // With RECORDS set to a folder, the six files are kept there after the test.
    if (const char* folder = std::getenv("RECORDS")) {
        std::filesystem::copy(records, folder, std::filesystem::copy_options::recursive);
    }

    auto& manager = Engine::SceneObject::Create("tools")->Add<AutoReshowLevelMgr>();
    manager.Speed = 150;
    const auto run = [&] {
        // The batch reports its end by asking to quit. Left set from the first run, the flag would
        // end the second wait at once.
        Engine::Application::Get().QuitRequested = false;
        ASSERT_TRUE(manager.StartReshowLevelBatch("", {5, 5}, out.string()));
        ASSERT_TRUE(Until([] { return Engine::Application::Get().QuitRequested; }, 600));
    };
    run();
    // The two whole records succeed; the cut one, the damaged one, the early one and the notes
    // fail, which makes six files.
    EXPECT_EQ(manager.SuccessCount, 2);
    EXPECT_EQ(manager.FailCount, 4);
    EXPECT_EQ(RecordData(out.string()).Count(), 2u);
    EXPECT_TRUE(InvalidReshow(out.string()).Contains(keys[2]));
    EXPECT_TRUE(InvalidReshow(out.string()).Contains(early));
    run();  // has nothing left to do
    EXPECT_EQ(manager.GetFinishedCount(), 0);
    // The request to quit is shared state, and the errors are those that the bad records were
    // meant to cause.
    Engine::Application::Get().QuitRequested = false;
    mErrors.clear();
}

}  // namespace
