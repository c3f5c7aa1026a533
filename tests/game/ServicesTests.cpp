#include "engine/core/Settings.h"
#include "platform/LocalNotifications.h"
#include "tests/game/PlayedGame.h"
#include "tests/game/ServersHere.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using testing::Contains;
using testing::HasSubstr;

TEST_F(PlayedGame, TellsItsServersWhoPlaysAndWhat) {
    Stop();
    ServersHere servers;
    Start(0);
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    EXPECT_TRUE(Until([] { return Engine::Settings::Get().GetText("Player_Uid") == "100001"; }));
    Tap("GameHall", "Btn_Play");
    ASSERT_TRUE(Until(CanPlay));
    Frames(60 * 16);
    std::vector<std::string> events;
    for (const auto& [uuid, event] : servers.Peers.Events()) {
        events.push_back(event.Text);
    }
    for (const char* name : {"start_session", "hall_start", "hall_end", "level_start"}) {
        EXPECT_THAT(events, Contains(HasSubstr("\"event_name\":\"" + std::string(name) + "\"")));
    }
    EXPECT_THAT(servers.Peers.Kept("Logins"), testing::SizeIs(1));
    Stop();
}

TEST_F(PlayedGame, RemindsThePlayerOfFullHearts) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); }));
    auto phone = std::make_unique<LocalNotifications>();
    const LocalNotifications& plans = *phone;
    NotificationService::Use(std::move(phone));
    Engine::World::Pause(true);
    EXPECT_TRUE(plans.Scheduled.empty()) << "none is missing";
    Engine::World::Pause(false);
    LuaMgr::Call("Player.LoseHeart");
    LuaMgr::Call("Player.LoseHeart");
    Engine::World::Pause(true);
    ASSERT_EQ(plans.Scheduled.size(), 1u);
    const auto& reminder = plans.Scheduled.begin()->second;
    EXPECT_EQ(reminder.Title, "All hearts are back");
    EXPECT_NEAR(static_cast<double>(reminder.FireTime - Engine::Clock::UtcMilliseconds()), 40 * 60'000, 2000);
    Engine::World::Pause(false);
    NotificationService::Use(nullptr);
}
