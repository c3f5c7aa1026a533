/*
 * Plays the game against servers that the test owns and checks what reaches them, what the
 * settings keep and what the player gets, above all gold for purchases that were interrupted.
 * Tests that need the servers stop the game, make a ServersHere and start again, so that the start
 * already finds them. Within a test, settings and the servers' records outlive a restart;
 * ServersHere::Forget between Stop and Start lets the services begin anew as well. AnswerFirst,
 * LoseAnswers and EndSessions make requests fail in different ways, and Player_Uid, Player.gold
 * and the kept records show the outcome.
 */
#include "devtools/board_tools/GMView.h"
#include "engine/core/Application.h"
#include "engine/core/Settings.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "game/ReGengXinController.h"
#include "ids/GlobalEvent.h"
#include "platform/LocalNotifications.h"
#include "platform/ShareService.h"
#include "tests/game/PlayedGame.h"
#include "tests/game/ServersHere.h"
#include "widgets/dialogs/TipsUtil.h"
#include "widgets/lists/QsLuaGridScrollView.h"

#include <gmock/gmock.h>

#include <atomic>

using namespace Tolvar;
using testing::Contains;
using testing::HasSubstr;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

TEST_F(PlayedGame, TellsItsServersWhoPlaysAndWhat) {
    // The fixture's game is already running, so it has to stop before the services are pointed
    // elsewhere. The Stop at the end matters too: it comes before the destructor of `servers` puts
    // the former services back.
    Stop();
    ServersHere servers;
    // Has to be set before Start; the name in this address comes back below as "by":"Ada" in the
    // properties of an event.
    Engine::Settings::Get().SetText("LaunchUrl", "tolvar://open?inviteid=Ada");
    Start(0);
    ASSERT_TRUE(InHall());
    EXPECT_TRUE(Until([] { return Engine::Settings::Get().GetText("Player_Uid") == "100001"; }));
    ASSERT_TRUE(EnterLevel());
    // 960 frames, or 16 seconds at 60 a second, leave time for the events to arrive, because the
    // list is read just once afterwards.
    Frames(60 * 16);
    std::vector<std::string> events;
    for (const auto& [uuid, event] : servers.Peers.Events()) {
        events.push_back(event.Text);
    }
    for (const char* name : {"start_session", "hall_start", "hall_end", "level_start"}) {
        // The quotes around the name are part of the search, so a longer event name that merely
        // begins with this one does not match.
        EXPECT_THAT(events, Contains(HasSubstr("\"event_name\":\"" + std::string(name) + "\"")));
    }
    EXPECT_THAT(events, Contains(HasSubstr(R"("event_properties":{"by":"Ada"})")));
    EXPECT_THAT(servers.Peers.UserProperties(),
                Contains(testing::Pair(HasSubstr("100001"), HasSubstr(R"("login":"guest")"))));
    EXPECT_THAT(servers.Peers.Kept("Logins"), testing::SizeIs(1));
    Stop();
}

TEST_F(PlayedGame, BeginsOnceThePlayerHasAcceptedItsTerms) {
    Stop();
    ServersHere servers;
    PrivacyDialog::Use(std::make_unique<ConsentWindow>());
    std::string opened;
    // The handler writes to a local of this test, so an empty one takes its place before the test
    // returns.
    Engine::Application::Get().OpenUrl = [&](const std::string& pAddress) { opened = pAddress; };
    const auto press = [](const char* pButton) {
        ReGengXinController::Open().Owner().Find<Engine::Button>(pButton)->Clicked();
    };
    Engine::Settings::Get().SetInt("ShowPrivacyDialog", 1);
    Start(0);
    Frames(60);
    Look("consent");
    press("PopWnd/BtnPrivacy");
    EXPECT_EQ(opened, servers.Peers.Url() + "PrivacyPolicy.html");
    // Reading the policy is not consent, so the hall has to stay closed until BtnYes.
    EXPECT_FALSE(IsIn(GameState::Hall));
    press("PopWnd/BtnYes");
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    Stop();
    Start(0);
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall); })) << "it has been asked";
    Stop();
    // Without this key the game asks again, which the press of BtnNo below relies on.
    Engine::Settings::Get().Delete("NativePrivacyAgreementVersion");
    Start(0);
    Frames(60);
    press("PopWnd/BtnNo");
    Frames(60);
    // Reads the flag and clears it in one step, so that the request to quit does not linger for
    // whatever runs next.
    EXPECT_TRUE(std::exchange(Engine::Application::Get().QuitRequested, false));
    Engine::Application::Get().OpenUrl = [](const std::string&) {};
    PrivacyDialog::Use(nullptr);
    Stop();
}

TEST_F(PlayedGame, DevelopersTryWhatNoWindowShows) {
    Stop();
    ServersHere servers;
    Start(0);
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && Engine::Settings::Get().Has("Player_Uid"); }));
    GMView view;
    view.Show();
    const auto press = [&](const char* pButton) { view.Go()->FindDeep(pButton)->Get<Engine::Button>()->Clicked(); };
    // Makes a condition for Until. The inner function keeps a reference to the view and its own
    // copy of the pointer pText, so it stays usable after this one has returned.
    const auto answers = [&](const char* pText) {
        return [&view, pText] {
            return view.Go()->FindDeep("Txt_Answer")->Get<Engine::Label>()->Text().find(pText) != std::string::npos;
        };
    };
    const auto picture = [&](const char* pName) {
        return view.Go()->FindDeep(pName)->Get<Engine::RawPicture>()->Texture;
    };
    press("Btn_Switch");
    press("Btn_OpenPhoneView");
    press("Btn_Friends");
    EXPECT_TRUE(Until(answers("Cleo (business-13)")));
    press("Btn_Avatars");
    EXPECT_TRUE(Until([&] { return picture("Img_3") != nullptr; }));
    Look("phoneview");
    press("Btn_Tags");
    EXPECT_TRUE(Until(answers("\"isActive\": \"true\"")));
    press("Btn_Web");
    EXPECT_TRUE(Until(answers("CacheFile/")));
    press("Btn_Mail");
    // The second pair of parentheses asks the condition at once instead of waiting: the text has
    // to be there when the click returns.
    EXPECT_TRUE(answers("MODEL : Tolvar Phone")());
    Stop();
}

TEST_F(PlayedGame, OffersWhatThePhoneDoes) {
    // Acts as the phone's share sheet: it keeps the picture and reports success before Share
    // returns. It writes to a string of the test, so ShareService::Use(nullptr) takes it away
    // before that string is gone.
    struct Sheet : ShareService {
        explicit Sheet(std::string& pPicture) : Picture(pPicture) {}
        void Share(const std::string&, const std::string& pPicture, Answer pAnswer) override {
            Picture = pPicture;
            pAnswer(true, "");
        }
        void SetGestureExclusion() override {}
        std::string& Picture;
    };
    std::string shared;
    ShareService::Use(std::make_unique<Sheet>(shared));
    Stop();
    ServersHere servers;
    Start(0);
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && Engine::Settings::Get().Has("Player_Uid"); }));
    // Counts 60 frames to a second, so wait(5) runs 300 frames.
    const auto wait = [](int pSeconds) {
        for (int frame = 0; frame < 60 * pSeconds; ++frame) {
            Engine::Display::RunFrame(false);
        }
    };
    wait(5);
    // Drops the calls that were recorded during the start, so that those found below come from the
    // offers.
    PhoneCalls::Clear();
    // The offers are called one right after the other, and their results are looked at together
    // after the next wait.
    for (const char* offer : {"SignIn", "SendLogs", "Rate", "Share", "Survey"}) {
        LuaMgr::Call(std::string("Services.Offers.") + offer);
    }
    wait(8);
    EXPECT_THAT(PhoneCalls::Latest(), Contains("Review.LaunchReviewFlow"));
    // `shared` holds the bytes of a PNG and not a path: they are decoded here and, if PICTURES
    // names a folder, written there unchanged.
    EXPECT_EQ(Engine::Image::FromPng(shared).Width, 512) << "the game's icon";
    if (const char* folder = std::getenv("PICTURES")) {
        Engine::WriteFile(std::filesystem::path(folder) / "shared.png", shared);
    }
    EXPECT_THAT(PhoneCalls::Latest(), Contains(HasSubstr("Survey.Start")));
    EXPECT_THAT(servers.Peers.Kept("Files"), Contains(HasSubstr("/Player.json")));
    EXPECT_EQ(Engine::Settings::Get().GetText("LoginType"), "social");
    ShareService::Use(nullptr);
    Stop();
}

TEST_F(PlayedGame, KnowsWhoPlaysWhateverItsServerSays) {
    Stop();
    ServersHere servers;
    const auto uid = [] { return Engine::Settings::Get().GetText("Player_Uid"); };
    const auto inHall = [] { return IsIn(GameState::Hall) && IsShowing("GameHall"); };
    // Replies that a login cannot use: among them a web page, JSON that breaks off, fields of the
    // wrong kind and an error status. Each entry holds a value and so replaces the server's own
    // answer, whereas nullopt lets the server answer for itself.
    const std::optional<std::string> rubbish[] = {
        "",
        Engine::HttpServer::Answer("<html>Log in to this hotel</html>"),
        Engine::HttpServer::Answer("[1"),
        Engine::HttpServer::Answer(R"({"code":0,"data":{"uid":"you","token":7}})"),
        Engine::HttpServer::Answer(R"({"code":0})"),
        Engine::HttpServer::Answer("", "500 Internal Server Error")};
    std::atomic<size_t> asked = 0;
    servers.Peers.AnswerFirst([&](const std::string& pPath) {
        // Deals the replies out in turn: requests 0 to 5 get entries 0 to 5, and request 6 gets
        // entry 0 again. Other paths are left to the server.
        return pPath == "/game/login" ? rubbish[asked++ % std::size(rubbish)] : std::nullopt;
    });
    Start(0);
    ASSERT_TRUE(Until(inHall));
    // The start may have asked already, so `i` counts the calls made here and need not be the
    // index of the reply that was served.
    for (size_t i = 0; i < std::size(rubbish); ++i) {
        LuaMgr::Call("Services.OnHall");
        Frames(5);
        EXPECT_EQ(uid(), "") << "answer " << i;
    }
    // As the replies are dealt in turn, this many requests mean that each of them has been served.
    EXPECT_GE(asked, std::size(rubbish));

    // An answer that comes late does not change the player back.
    LuaMgr::LuaEnv->Run(R"(
        Held, Ask = {}, Services.Ask
        Services.Ask = function(_, _, done) Held[#Held + 1] = function(uid) done({uid = uid, token = "t"}) end end
        Services.OnHall()
    )",
                        "test");
    // The sign-in becomes the second request in Held, after the one that OnHall has just made.
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_FacebookLoginSuccess, std::string("proof"));
    // Answers in reverse order: the newer request sets 200, then the older one brings 100, which
    // must not replace it. Services.Ask gets its own function back afterwards.
    LuaMgr::LuaEnv->Run("Held[2]('200') Held[1]('100') Services.Ask = Ask", "test");
    EXPECT_EQ(uid(), "200");
    Stop();
    ServersHere::Forget();

    // An account stays the player's over restarts; a session that has ended makes way for the phone's own.
    servers.Peers.AnswerFirst({});
    mErrors.clear();  // of the requests that went wrong
    Start(0);
    // With the servers answering for themselves, the guest becomes 100001 and the sign-in below
    // leads to the account 100002.
    ASSERT_TRUE(Until([&] { return uid() == "100001"; }));
    LuaMgr::Call("Services.Offers.SignIn");
    ASSERT_TRUE(Until([&] { return uid() == "100002"; }));
    Stop();
    ServersHere::Forget();
    Start(0);
    ASSERT_TRUE(Until(inHall));
    // The uid may still be the one stored before the restart, so these frames give a new login the
    // chance to change it wrongly.
    Frames(120);
    EXPECT_EQ(uid(), "100002");
    // One record for the guest and one for the account: the restart has added none, and neither
    // have the requests that got rubbish.
    EXPECT_THAT(servers.Peers.Kept("Logins"), testing::SizeIs(2));
    Stop();
}

TEST_F(PlayedGame, DeliversWhatWasPaidWhenItsServerIsBack) {
    Stop();
    ServersHere servers;
    std::atomic<bool> isAway = true;
    // While isAway is set, each path under /game/ gets a 502 and other paths work as usual.
    // Flipping the flag takes the game's server away or brings it back without a restart.
    servers.Peers.AnswerFirst([&](const std::string& pPath) {
        return isAway && pPath.starts_with("/game/") ? std::optional(Engine::HttpServer::Answer("", "502 Bad Gateway"))
                                                     : std::nullopt;
    });
    Start(0);
    ASSERT_TRUE(InHall());
    Frames(60);
    static const char* const firstOffer = "Tra_Anim/Tra_List/Content/Tra_Offers/Img_Offer1/Btn_Buy";
    // Needs the shop to have been opened, since the window and its button are used without a
    // check.
    const auto sellsGold = [] { return Managers::LuaUI->GetWindow("Shop")->Find(firstOffer)->Active(); };
    Tap("GameHall", "Tra_Safe/Btn_Gold");
    Frames(30);
    EXPECT_FALSE(sellsGold()) << "nobody could verify what is paid";
    isAway = false;
    ASSERT_TRUE(Until(sellsGold)) << "an open shop notices that it can sell again";
    Look("shop");
    Engine::Device::Get().Network = Engine::Reachability::None;
    EXPECT_TRUE(Until([&] { return !sellsGold(); }));
    Engine::Device::Get().Network = Engine::Reachability::Local;
    ASSERT_TRUE(Until(sellsGold));
    // Being active and taking touches are two things: an offer that has just come back is visible
    // first and can be pressed a little later.
    const auto takesTouches = [] {
        return Engine::UiState::Of(*Managers::LuaUI->GetWindow("Shop")->Find(firstOffer)).Interactable;
    };
    EXPECT_FALSE(takesTouches()) << "a finger was on its way to something else";
    EXPECT_TRUE(Until(takesTouches, 1));
    isAway = true;
    // Yields -1 if the script has no such value, so that missing gold cannot pass for a balance of
    // 0.
    const auto gold = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold").value_or(-1); };
    // Runs 1500 frames, or 25 seconds at 60 a second. Nothing else happens between the server's
    // return and the check for gold, so the game has to ask again by itself within that time.
    const auto wait = [] {
        for (int frame = 0; frame < 60 * 25; ++frame) {
            Engine::Display::RunFrame(false);
        }
    };
    const int before = gold();
    Tap("Shop", firstOffer);
    Frames(40);
    Look("waits");
    wait();
    // The purchase is made but not verified, so no gold may arrive yet.
    EXPECT_EQ(gold(), before);
    isAway = false;
    wait();
    EXPECT_EQ(gold(), before + 500);
    // A second wait of the same length would show a purchase that is delivered twice: the gold has
    // to stay at 500 more, with a single order on the server.
    wait();
    EXPECT_EQ(gold(), before + 500);
    EXPECT_THAT(servers.Peers.Kept("Orders"), testing::SizeIs(1));

    // The phone ends the game before that, and the next start has no network for a while.
    LuaMgr::Call("Shop.Open");
    isAway = true;
    Tap("Shop", firstOffer);
    Frames(40);
    Stop();
    // Resets the store's singleton too, so the open purchase has to be found again from what
    // outlives the program.
    ServersHere::Forget();
    Engine::Device::Get().Network = Engine::Reachability::None;
    Start(0);
    ASSERT_TRUE(InHall());
    Frames(60);
    Engine::Device::Get().Network = Engine::Reachability::Local;
    isAway = false;
    // The hall opened while there was no network, so its hook is called once more now that the
    // server can be reached.
    LuaMgr::Call("Services.OnHall");
    wait();
    // 500 from the first purchase and 500 from the one that the restart interrupted.
    EXPECT_EQ(gold(), before + 1000);
    mErrors.clear();  // of the requests that went wrong
    Stop();
}

TEST_F(PlayedGame, TheShopSellsWhateverTheTableHasForGold) {
    ASSERT_TRUE(InHall());
    // Each added row costs as much gold as its id, so a price on a button is enough to tell which
    // row it sells.
    LuaMgr::LuaEnv->Run(R"(
        Player.gold = 100
        for id, items in pairs {[5] = "1001;1;0;0", [7] = "3001;1;0;0|1002;3;0;0", [8] = "4;1;0;0", [10] = "1003;5;0;0",
                                [20] = "3002;1;0;0|1002;2;0;0", [30] = "999999;1;0;0"} do
            Rows("Goods")[id] = {Name = "More", Desc = "", Cost1 = id, Items = items}
        end)",
                        "test");
    Tap("GameHall", "Tra_Safe/Btn_Gold");
    Frames(30);
    Look("goods");
    auto& list = *Managers::LuaUI->GetWindow("Shop")->Find<Orvale::UI::QsLuaGridScrollView>("Tra_Anim/Tra_List");
    // The rows 1, 2 and 3 are not added above, so they are the table's own. Lua's pairs promises
    // no order, yet the list has to be in order of id.
    EXPECT_EQ(list.Data, (std::vector{1, 2, 3, 5, 7, 8, 10, 20})) << "the last one is for a later version";
    // Scrolls to the end before the buttons are collected, so that the row for 20 has one that can
    // be found and tapped.
    list.SetNormalizedPosition(0);
    Frames(2);
    const auto buttons = list.Owner().GetAllInChildren<Engine::Button>();
    // Looks for the price on the label, so each button in the list needs a Txt_Name.
    const auto last = std::find_if(buttons.begin(), buttons.end(), [](const Engine::Button* pButton) {
        return pButton->Owner().Find<Engine::Label>("Txt_Name")->Text() == "20";
    });
    ASSERT_NE(last, buttons.end());
    Tap((*last)->Owner());
    Engine::InputFeed::Press(PlaceOf((*last)->Owner()));  // a double tap buys one
    Frames(2);
    Engine::InputFeed::Release();
    Frames(2);
    // 80 is 100 less the price of 20 paid once; a second purchase by the double tap would leave
    // 60.
    LuaMgr::LuaEnv->Run("assert(Player.gold == 80 and Player.magic[2] == 4 and Player.gifts[2] == 2)", "test");
}

TEST_F(PlayedGame, DeliversWhatAnotherAccountHasPaid) {
    Stop();
    ServersHere servers;
    Start(0);
    const auto uid = [] { return Engine::Settings::Get().GetText("Player_Uid"); };
    const auto gold = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold").value_or(-1); };
    ASSERT_TRUE(InHall() && Until([&] { return uid() == "100001"; }));
    const int before = gold();
    const auto buy = [] { LuaMgr::LuaEnv->Run("IAPManager.PurchaseClicked('gold_handful', '')", "test"); };
    // Unlike AnswerFirst, which replies in the server's place, this lets the server keep the order
    // and loses only its reply. The game cannot know that the order went through.
    servers.Peers.LoseAnswers("/game/recharge/");
    buy();
    ASSERT_TRUE(Until([&] { return !servers.Peers.Kept("Orders").empty(); }));
    Frames(10);
    Stop();
    ServersHere::Forget();
    servers.Peers.LoseAnswers("");
    // Keeps the purchase open through the restart and the sign-in, so that it is still there when
    // the player is 100002 and no longer the 100001 who paid.
    servers.Peers.AnswerFirst([](const std::string& pPath) {
        return pPath.starts_with("/game/recharge/") ? std::optional<std::string>("") : std::nullopt;
    });
    Start(0);
    ASSERT_TRUE(InHall());
    LuaMgr::Call("Services.Offers.SignIn");
    ASSERT_TRUE(Until([&] { return uid() == "100002"; }));
    EXPECT_EQ(gold(), before);
    // Takes the function out, so that the server answers for itself when Shop.Settle asks again.
    servers.Peers.AnswerFirst({});
    LuaMgr::Call("Shop.Settle");
    EXPECT_TRUE(Until([&] { return gold() == before + 500; }));

    // The session that was asked for first is refused, and the answer to the next one gets lost.
    const auto signIn = [&](const char* pWho, const char* pUid) {
        // The text that is published picks the account: "Cleo" leads to 100003 and "Dan" to
        // 100004.
        ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_FacebookLoginSuccess, std::string(pWho));
        return Until([&] { return uid() == pUid; });
    };
    std::atomic<int> asked = 0;
    servers.Peers.AnswerFirst([&](const std::string& pPath) -> std::optional<std::string> {
        // Only recharge requests are counted, as || stops at the first condition that holds.
        // Request 1 gets no usable reply, request 2 is refused with code 1, and from request 3 on
        // the server handles them itself, though LoseAnswers still drops its replies.
        if (!pPath.starts_with("/game/recharge/") || ++asked > 2) {
            return std::nullopt;
        }
        return asked == 1 ? "" : Engine::HttpServer::Answer(R"({"code":1})");
    });
    servers.Peers.LoseAnswers("/game/recharge/");
    buy();
    ASSERT_TRUE(Until([&] { return asked == 1; }));
    ASSERT_TRUE(signIn("Cleo", "100003") && Until([&] { return asked == 3; }));
    servers.Peers.LoseAnswers("");
    // Replies come through again, so this sign-in is the one that settles the purchase, for 1000
    // more than at the beginning.
    ASSERT_TRUE(signIn("Dan", "100004"));
    EXPECT_TRUE(Until([&] { return gold() == before + 1000; }));

    servers.Peers.AnswerFirst([](const std::string& pPath) {
        return pPath.starts_with("/game/recharge/") ? std::optional(Engine::HttpServer::Answer(R"({"code":0})"))
                                                    : std::nullopt;
    });
    buy();
    EXPECT_TRUE(Until([&] { return gold() == before + 1500; })) << "a good answer needs no data";
    // Once each purchase is delivered, no key with this prefix may be left in the settings.
    EXPECT_TRUE(Engine::Settings::Get().Keys("OrderSession_").empty());
    mErrors.clear();  // of the requests that went wrong
    Stop();
}

/// However it says so.
TEST_F(PlayedGame, SessionsThatHaveEndedKeepNobodyFromWhatWasPaid) {
    Stop();
    ServersHere servers;
    Start(0);
    // Waits for the uid instead of just reading it, since a login takes some frames to be
    // answered.
    const auto isPlayer = [](const char* pUid) {
        return Until([&] { return Engine::Settings::Get().GetText("Player_Uid") == pUid; });
    };
    const auto gold = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold").value_or(-1); };
    const auto buy = [] { LuaMgr::LuaEnv->Run("IAPManager.PurchaseClicked('gold_handful', '')", "test"); };
    ASSERT_TRUE(InHall() && isPlayer("100001"));
    int owned = gold();
    // The ways in which the server can say that a session has ended. Each round begins as guest
    // 100001 and makes two purchases, which add 1000 gold.
    for (const char* status : {"200 OK", "401 Unauthorized", "403 Forbidden"}) {
        SCOPED_TRACE(status);
        std::atomic<bool> isAsked = false;
        // This function refers to isAsked, which lives for one round only, so AnswerFirst({}) has
        // to take it out before the round is over.
        servers.Peers.AnswerFirst([&](const std::string& pPath) {
            const bool isOrder = pPath.starts_with("/game/recharge/");
            isAsked = isAsked || isOrder;
            return isOrder ? std::optional<std::string>("") : std::nullopt;
        });
        buy();
        ASSERT_TRUE(Until([&] { return isAsked.load(); }));
        // The sessions end while the guest's purchase is open, so the session it was made with can
        // no longer settle it.
        servers.Peers.EndSessions(status);
        servers.Peers.AnswerFirst({});
        LuaMgr::Call("Services.Offers.SignIn");
        ASSERT_TRUE(isPlayer("100002"));
        EXPECT_TRUE(Until([&] { return gold() == owned + 500; })) << "the next session is asked with";

        servers.Peers.EndSessions(status);
        buy();
        EXPECT_TRUE(Until([&] { return gold() == owned + 1000; })) << "in a level, too, where no hall opens";
        LuaMgr::Call("Services.OnHall");
        EXPECT_TRUE(isPlayer("100001")) << "the account's session has ended: a guest plays";

        LuaMgr::Call("Services.Offers.SignIn");
        ASSERT_TRUE(isPlayer("100002"));
        Stop();
        ServersHere::Forget();
        // Ends the sessions between Stop and Start, so that the game comes up with a stored
        // session that is no longer valid.
        servers.Peers.EndSessions(status);
        Start(0);
        ASSERT_TRUE(InHall());
        EXPECT_TRUE(isPlayer("100001"));
        // Read anew for the next round, because this one has raised the gold by 1000.
        owned = gold();
    }
    mErrors.clear();  // of the requests that went wrong
    Stop();
}

/// Guest and account can each have paid last, and the other one play, when the server has forgotten who did.
TEST_F(PlayedGame, GoldIsThereForWhomeverItWasPaidWhenHisSessionHasEnded) {
    static const char* const SignedOut = "You have been signed out, and play as a guest";
    static const char* const SignIn = "Sign in again to get the gold that you have bought";
    Stop();
    ServersHere servers;
    Start(0);
    const auto uid = [] { return Engine::Settings::Get().GetText("Player_Uid"); };
    const auto isPlayer = [&](const char* pUid) { return Until([&] { return uid() == pUid; }); };
    const auto gold = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold").value_or(-1); };
    const auto orders = [&] { return servers.Peers.Kept("Orders").size(); };
    const auto tap = [] {
        LuaMgr::Call("Shop.Open");
        Tap("Shop", "Tra_Anim/Tra_List/Content/Tra_Offers/Img_Offer1/Btn_Buy");
    };
    // Buys so that the server has the order and the game does not hear of it. Earlier orders stay
    // in the list, so it waits for the count to grow, and then ten more frames for the reply to
    // get lost before replies are let through again.
    const auto buyUnheard = [&] {
        const size_t before = orders();
        servers.Peers.LoseAnswers("/game/recharge/");
        tap();
        EXPECT_TRUE(Until([&] { return orders() > before; }));
        Frames(10);
        servers.Peers.LoseAnswers("");
    };
    std::vector<std::string> told;
    // Collects the tips that show up during pFrames frames. A tip that stays, or the same one
    // twice in a row, counts once: A, A, B gives A, B. Each new tip runs 20 extra frames that are
    // not counted, and the list is cleared first, so calls do not add up.
    const auto listen = [&](int pFrames) {
        told.clear();
        for (int i = 0; i < pFrames; ++i) {
            Frames(1);
            if (const std::string now = TipsUtil::Showing(); !now.empty() && (told.empty() || told.back() != now)) {
                told.push_back(now);
                Frames(20);
                Look("told " + now.substr(0, 8));
            }
        }
        return told;
    };
    ASSERT_TRUE(InHall() && isPlayer("100001"));
    const int before = gold();
    buyUnheard();
    servers.Peers.EndSessions("200 OK");
    LuaMgr::Call("Services.Offers.SignIn");
    ASSERT_TRUE(isPlayer("100002"));
    EXPECT_TRUE(Until([&] { return gold() == before + 500; })) << "the guest's gold";
    // Settling the guest's purchase must not turn the player back into the guest.
    EXPECT_EQ(uid(), "100002");
    EXPECT_EQ(Engine::Settings::Get().GetText("LoginType"), "social");

    // Now the account is the one with an open purchase, and the restart brings back the guest, who
    // cannot settle it.
    buyUnheard();
    servers.Peers.EndSessions("200 OK");
    Stop();
    ServersHere::Forget();
    Start(0);
    ASSERT_TRUE(InHall());
    EXPECT_THAT(listen(60 * 8), testing::ElementsAre(SignedOut, SignIn));
    EXPECT_EQ(uid(), "100001");
    LuaMgr::Call("Services.OnHall");
    EXPECT_THAT(listen(60 * 4), testing::IsEmpty()) << "it was told";
    for (int i = 0; i < 2; ++i) {
        tap();
        EXPECT_THAT(listen(60 * 4), testing::ElementsAre(SignIn));
    }
    // Neither tap may have sold anything: the gold still includes just the guest's purchase.
    EXPECT_EQ(gold(), before + 500);
    EXPECT_EQ(Veyra::Store::IAPManager::Instance().IAPList().size(), 1u) << "nobody has verified it";
    LuaMgr::Call("Services.Offers.SignIn");
    EXPECT_TRUE(Until([&] { return gold() == before + 1000; }));
    EXPECT_TRUE(Until([] { return Veyra::Store::IAPManager::Instance().IAPList().empty(); }));
    mErrors.clear();  // of the requests that went wrong
    Stop();
}

TEST_F(PlayedGame, RemindsThePlayerOfFullHearts) {
    ASSERT_TRUE(InHall());
    auto phone = std::make_unique<LocalNotifications>();
    // Moving the pointer hands over ownership but leaves the object where it is, so this reference
    // holds until NotificationService::Use(nullptr) at the end.
    const LocalNotifications& plans = *phone;
    NotificationService::Use(std::move(phone));
    Engine::World::Pause(true);
    EXPECT_TRUE(plans.Scheduled.empty()) << "none is missing";
    Engine::World::Pause(false);
    LuaMgr::Call("Player.LoseHeart");
    LuaMgr::Call("Player.LoseHeart");
    Engine::World::Pause(true);
    ASSERT_EQ(plans.Scheduled.size(), 1u);
    // Refers into Scheduled, which is emptied when the game resumes, so it must not be used after
    // that.
    const auto& reminder = plans.Scheduled.begin()->second;
    EXPECT_EQ(reminder.Title, "Your hearts are full");
    // Two hearts are missing and the reminder is due in 40 minutes, which makes 20 for each. The
    // 2000 milliseconds allow for the time that passes between planning and checking.
    EXPECT_NEAR(static_cast<double>(reminder.FireTime - Engine::Clock::UtcMilliseconds()), 40 * 60'000, 2000);
    Engine::World::Pause(false);
    EXPECT_TRUE(plans.Scheduled.empty()) << "he sees them grow";

    // A question for gold goes when there is nothing left to buy.
    Tap("GameHall", "Tra_Safe/Btn_Heart");
    Frames(70);
    EXPECT_TRUE(IsShowing("Message"));
    LuaMgr::Call("Player.FillHearts");
    EXPECT_TRUE(Until([] { return !IsShowing("Message"); }, 2));
    NotificationService::Use(nullptr);
}
