/*
 * Gives the player gold and hearts by script, and follows the rewards as they fly to their
 * counters in the hall. The controller's count tells when the last one has landed; the labels tell
 * what has been counted so far. Refresh without an argument settles the hall first, and
 * Refresh(true) lets the gain fly.
 */
#include "engine/ui/Graphics.h"
#include "ids/SoundIds.h"
#include "lua/LuaMgr.h"
#include "presentation/rewards/RewardAnimController.h"
#include "tests/game/PlayedGame.h"
#include "ui/Feedback.h"

using namespace Tolvar;

namespace {

struct RewardFlights : PlayedGame {
    static int Number(const char* pPath) {
        return std::stoi(Managers::LuaUI->GetWindow("GameHall")->Find<Engine::Label>(pPath)->Text());
    }
    static size_t Flying() { return Eliminate::RewardAnimController::Instance().Count(); }
};

constexpr const char* Gold = "Tra_Safe/Btn_Gold/Txt_Count";
constexpr const char* Hearts = "Tra_Safe/Btn_Heart/Img_Icon/Txt_Count";

}  // namespace

TEST_F(RewardFlights, ArriveWhereTheyAreCounted) {
    ASSERT_TRUE(InHall());
    // The heart time is set to now, so that no heart grows by itself during the test.
    LuaMgr::LuaEnv->Run("Player.hearts, Player.heartTime = 2, os.time() GameHallView:Refresh()", "test");
    Frames(60);
    const int gold = Number(Gold);
    ASSERT_EQ(Number(Hearts), 2);

    LuaMgr::LuaEnv->Run("Player.AddGold(130) Player.FillHearts() GameHallView:Refresh(true)", "test");
    EXPECT_GT(Flying(), 1u);
    EXPECT_EQ(Number(Gold), gold) << "nothing has arrived";
    bool isBetween = false;
    // At most 400 frames. The pictures are numbered from 10, so that their names sort in order.
    for (int i = 0; Flying() > 0 && i < 40; ++i) {
        Frames(10);
        Look("flight" + std::to_string(i + 10));
        // The label has to be seen at least once between the old and the new sum, so it counts up
        // as coins land and does not jump.
        isBetween = isBetween || (Number(Gold) > gold && Number(Gold) < gold + 130);
    }
    EXPECT_TRUE(isBetween);
    EXPECT_EQ(Flying(), 0u);
    EXPECT_EQ(Number(Gold), gold + 130);
    EXPECT_EQ(Number(Hearts), 5);
}

TEST_F(RewardFlights, FewCoinsSoundAlike) {
    ASSERT_TRUE(InHall());
    Frames(60);
    std::map<int, int> heard;
    const auto usual = std::exchange(Feedback::Get().PlaySound, [&](int pSound) {
        // Any other sound adds 0 but still gets an entry, which is why empty entries are erased
        // before counting.
        heard[pSound] += pSound >= Sound::CoinAppear_01 && pSound <= Sound::CoinAppear_03;
        return -1;
    });
    LuaMgr::LuaEnv->Run("Player.AddGold(9) GameHallView:Refresh(true)", "test");
    EXPECT_TRUE(Until([] { return Flying() == 0; }));
    // The replacement refers to the local map, so it has to be taken out before the test ends.
    Feedback::Get().PlaySound = usual;
    std::erase_if(heard, [](const auto& pSound) { return pSound.second == 0; });
    // One entry with more than one hit: several coins were heard, and all with the same of the
    // three sounds.
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_GT(heard.begin()->second, 1);
}
