/*
 * Plays whole conversations between the game and the services around it: login, push, attribution,
 * store, sharing and consent. Each test calls a manager, lets frames pass with Until or Frames,
 * and then compares three traces: the events in Heard, the calls in PhoneCalls, and the lines the
 * test servers in Peers have kept. The managers hold much static state, so the fixture points them
 * at test servers and a folder of its own, and undoes this afterwards.
 */
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "platform/AdjustMgr.h"
#include "platform/AppleMgr.h"
#include "platform/CloudService.h"
#include "platform/FacebookMgr.h"
#include "platform/FirebaseCloudMessage.h"
#include "platform/IAPManager.h"
#include "platform/PlatformManager.h"
#include "platform/PrivacyDialog.h"
#include "platform/SDKUtils.h"
#include "platform/Services.h"
#include "platform/ShareService.h"
#include "tools/peers/Peers.h"

#include <gmock/gmock.h>

#include <thread>

namespace Tolvar {
namespace {

using namespace ZelFramework;
using Core::ZelDriver;
using Engine::Settings;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

/// A phone with all its services, and their servers on this machine.
class Outside : public testing::Test {
protected:
    // The members are ready before this body, so mShipped holds the services as they were before
    // UseTestServer changes them. The folders are set before the settings are touched, which keeps
    // those out of the real ones. Folders and device are put back by the Restorer in
    // tests/main.cpp.
    Outside() {
        Engine::Folders::Get().Persistent = mSaves;
        Engine::Folders::Get().Temporary = mSaves / "temporary";
        Settings::Get().DeleteAll();
        Engine::Clock::StartFixed();
        Engine::Device::Get().UniqueId = "phone";
        Services::Get().UseTestServer(Peers.Url());
        ZelDriver::GlobalEventSvc = std::make_shared<Core::EventService>();
        ZelDriver::GlobalEventSvc->Init(HEnum::ContextType::Global);
        for (const int id : {GlobalEvent::Global_FacebookLoginSuccess, GlobalEvent::Global_FacebookLoginFail,
                             GlobalEvent::Global_FaceBookGetUserInfoSuccess, GlobalEvent::Global_FacebookFriendsUpdated,
                             GlobalEvent::Global_AdjustDeeplinkParsed, GlobalEvent::Global_StoreReview,
                             GlobalEvent::Global_AppleLoginSuccess, GlobalEvent::Global_AppleLoginFail}) {
            ZelDriver::GlobalEventSvc->Subscribe<&Outside::Hear>(id, *this);
        }
        // Last, so that calls made while setting up are not counted by a test.
        PhoneCalls::Clear();
    }
    ~Outside() override {
        // Waiting work is stopped first, while the services and events it may use still exist.
        Engine::StopForgotten();
        AdjustMgr::ResetStatic();
        FirebaseCloudMessage::ResetStatic();
        CloudService::Use(nullptr);
        SocialService::Use(nullptr);
        ZelDriver::GlobalEventSvc = nullptr;
        Services::Get() = mShipped;
        Engine::Settings::Get().Flush();  // nothing writes into the folder any more
        std::filesystem::remove_all(mSaves);
    }

    void Hear(int pEvent, const Value&, const Value&) { Heard.push_back(pEvent); }
    // At most 2000 rounds, which is 100 seconds on the fixed clock but can be about two real ones.
    // The short sleep gives the servers real time to answer. Events are delivered in OnLateUpdate,
    // after the update that caused them. The condition is asked once more at the end, so it must
    // bear being called again after it was true.
    bool Until(const std::function<bool()>& pHappens) {
        for (int i = 0; i < 2000 && !pHappens(); ++i) {
            Engine::Clock::Tick(0.05);
            Engine::Frame::Run(Engine::Phase::Update);
            ZelDriver::GlobalEventSvc->OnLateUpdate();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return pHappens();
    }
    void Frames() {
        int frames = 0;
        // The count passes 5 on the sixth question, so five frames run.
        Until([&] { return ++frames > 5; });
    }

    Engine::Peers Peers;
    std::vector<int> Heard;

private:
    const std::filesystem::path mSaves =
        std::filesystem::temp_directory_path() / ("outside-" + std::to_string(getpid()));
    const Services mShipped = Services::Get();
};

TEST_F(Outside, FriendsAreKnownAfterTheLogin) {
    FacebookMgr::OnInitByAuthority([] {});
    FacebookMgr::OnFacebookLogin();
    // Success is told last: whoever hears it can already use the player's data and friends.
    ASSERT_TRUE(Until([&] { return !Heard.empty() && Heard.back() == GlobalEvent::Global_FacebookLoginSuccess; }));
    EXPECT_THAT(Heard,
                ElementsAre(GlobalEvent::Global_FaceBookGetUserInfoSuccess, GlobalEvent::Global_FacebookFriendsUpdated,
                            GlobalEvent::Global_FacebookLoginSuccess));
    std::string friends;
    FacebookMgr::FetchFriendsWithBusinessToken([&](const std::string& pJson) { friends = pJson; });
    ASSERT_TRUE(Until([&] { return !friends.empty(); }));
    // A friend without a business token stays in the list with an empty one.
    EXPECT_EQ(friends, R"({"friends":[{"id":"11","name":"Ada","token_for_business":"business-11"},)"
                       R"({"id":"12","name":"Ben","token_for_business":""},)"
                       R"({"id":"13","name":"Cleo","token_for_business":"business-13"}]})");
}

TEST_F(Outside, ThePushServerTakesTagsOnceItKnowsThePhone) {
    FirebaseCloudMessage& push = FirebaseCloudMessage::Instance();
    std::string refusal;
    // Before OnInit the refusal comes during the call, with no frame needed.
    push.AddTags({{"level", "10"}}, [&](bool, const std::string& pMessage) { refusal = pMessage; });
    EXPECT_EQ(refusal, "Firebase不可用");

    FirebaseMgr::OnInit();
    push.SetUserID("100001");
    const auto isKept = [&](const char* pBegin) {
        // pBegin is copied, because the inner function is called after isKept has returned; a
        // reference to the parameter would dangle.
        return [&, pBegin] {
            const auto kept = Peers.Kept("Push");
            return std::ranges::any_of(kept, [&](const std::string& pLine) { return pLine.starts_with(pBegin); });
        };
    };
    ASSERT_TRUE(Until(isKept("/tags/user/update")));
    // The phone is registered before its tags are sent, so this is the first line the server has
    // kept.
    EXPECT_EQ(Peers.Kept("Push").front(),
              R"(/user/update {"token":"token-phone","platform":"android","channel":"2001","device":"phone",)"
              R"("uid":"100001","language":"en","country":"US"})");
    Frames();
    push.AddTags({{"level", "12"}, {"vip", "1"}}, [](bool, const std::string&) {});
    ASSERT_TRUE(Until(isKept("/tags/user/add")));
    push.RemoveTags({"vip"}, [](bool, const std::string&) {});
    ASSERT_TRUE(Until(isKept("/tags/user/remove")));
    FirebaseCloudMessage::Tags tags;
    push.GetTags([&](bool, const std::string&, const FirebaseCloudMessage::Tags& pTags) { tags = pTags; });
    ASSERT_TRUE(Until([&] { return !tags.empty(); }));
    // The new level replaces the old one and vip is gone; isActive was not set by this test.
    EXPECT_THAT(tags, ElementsAre(Pair("isActive", "true"), Pair("level", "12")));
    // The same player again must not register a second time, which the count of 1 at the end
    // checks.
    push.SetUserID("100001");
    push.PostTraceID("trace-7");
    ASSERT_TRUE(Until(isKept("/user/click trace-7")));
    // Without an argument the traceId member is sent.
    push.traceId = "trace-8";
    push.PostTraceID();
    push.PostTraceID();
    ASSERT_TRUE(Until(isKept("/user/click trace-8")));
    // The values are the topics, not the keys. News is named twice but subscribed once.
    push.SubscribeTopic(R"({"a":"News","b":""})");
    push.SubscribeTopic(R"({"a":"News","b":"Gifts"})");
    EXPECT_THAT(PhoneCalls::Latest(), Contains("Cloud.Subscribe Gifts true"));
    EXPECT_EQ(std::ranges::count(PhoneCalls::Latest(), "Cloud.Subscribe News true"), 1);
    EXPECT_EQ(
        std::ranges::count_if(Peers.Kept("Push"), [](const auto& pLine) { return pLine.starts_with("/user/update"); }),
        1);
}

TEST_F(Outside, InvitationsAreReadFromLinks) {
    // Names match in any case, and escapes and plus signs are decoded. A link inside deep_link is
    // searched too: its decoded text holds inviteid=7. A lone percent sign is kept, and "id" does
    // not match the end of "inviteid".
    const std::pair<const char*, const char*> cases[] = {
        {"game://open?inviteid=ABC", "ABC"},
        {"game://open?a=1&INVITEID=a+b%21&c=2", "a b!"},
        {"game://open?deep_link=game%3A%2F%2Fx%3Finviteid%3D7", "7"},
        {"inviteid=5#x&y=1", "5#x"},
        {"game://open?inviteid=100%", "100%"},
        {"game://open?id=7", ""},
    };
    for (const auto& [url, id] : cases) {
        EXPECT_EQ(AdjustMgr::ExtractParameter(url, "inviteid"), id) << url;
    }
    // Stands for a link that started the game, so it is set before OnInt.
    Settings::Get().SetText("LaunchUrl", cases[0].first);
    AdjustMgr::Instance().OnInt();
    Frames();
    EXPECT_THAT(Heard, ElementsAre(GlobalEvent::Global_AdjustDeeplinkParsed, GlobalEvent::Global_AdjustDeeplinkParsed));
    EXPECT_EQ(AdjustMgr::Instance().GetCachedInviteId(), "ABC");
    // Reading the invitation uses it up, so it cannot be redeemed twice.
    EXPECT_EQ(AdjustMgr::Instance().GetCachedInviteId(), "");
    AttributionService::Get().OpenLink("game://open?inviteid=later");
    Frames();
    EXPECT_EQ(AdjustMgr::Instance().GetCachedInviteId(), "later") << "the game runs already";
}

TEST_F(Outside, PicturesOfFriendsAreKeptAsFiles) {
    FacebookMgr::OnInitByAuthority([] {});
    std::string picture;
    const auto take = [&](bool, const std::string&, const std::string& pPicture) { picture = pPicture; };
    // The slash in the id is escaped in the file name, as "..%2F11.png", so the picture stays
    // within Heads.
    FacebookMgr::SendAvatarInfo("../11", 64, 64, take);
    ASSERT_TRUE(Until([&] { return !picture.empty(); }));
    EXPECT_TRUE(picture.starts_with("\x89PNG"));
    EXPECT_EQ(FacebookMgr::GetFbHeadIconFromCache("../11"), picture);
    // Cut to 60 bytes, the file still begins like a picture but must not be taken for one.
    Engine::WriteFile(Services::TempCachePath() + "Heads/..%2F11.png", picture.substr(0, 60));
    EXPECT_EQ(FacebookMgr::GetFbHeadIconFromCache("../11"), "") << "it is fetched again";
    // More than the folder may hold: the oldest have to go until 100 are left.
    for (int i = 0; i < 105; ++i) {
        FacebookMgr::SendAvatarInfo(std::to_string(i), 64, 64, take);
    }
    Frames();
    ASSERT_TRUE(Until([] { return !FacebookMgr::GetFbHeadIconFromCache("104").empty(); }));
    const std::filesystem::directory_iterator files(Services::TempCachePath() + "Heads");
    EXPECT_EQ(std::distance(begin(files), end(files)), 100);
}

TEST_F(Outside, TheStoreOpensWithoutItsOrders) {
    Engine::WriteFile(Engine::Folders::Get().Persistent / "Store.json", "");
    StoreService::Use(nullptr);
    Veyra::Store::IAPManager manager;
    manager.OnInit();
    EXPECT_TRUE(Until([&] { return manager.State() == Veyra::Store::IAPState::Initialized; }));
    // The fixture does not reset the store, so this test does.
    StoreService::Use(nullptr);
}

TEST_F(Outside, EachPlayerIsToldToTheAttributionOnce) {
    AdjustMgr::GetUid = [] { return std::string("77"); };
    AdjustMgr::Instance().OnInt();
    Frames();
    Settings::Get().SetText("Player_Uid", "77");
    AdjustMgr::Instance().Registration("77");
    Frames();
    AdjustMgr::Instance().Registration("77");
    Frames();
    const auto matched = [](const char* pPlayer) {
        return std::ranges::count(PhoneCalls::Latest(), std::string("Attribution.TrackEvent admtch IsTmp=") + pPlayer);
    };
    // Told once at the start with IsTmp=1 and once at the registration with IsTmp=2; the repeated
    // registration adds nothing.
    EXPECT_EQ(matched("1 UserID=77"), 1);
    EXPECT_EQ(matched("2 UserID=77"), 1);
}

TEST_F(Outside, TheStartWaitsForConsentOnce) {
    int asked = 0;
    const auto next = [&] { ++asked; };
    // The first time the answer needs a frame. Later the consent is known, so next runs during the
    // call and no second dialog appears.
    NativePrivacyDialogMgr::OnShow(next);
    EXPECT_EQ(asked, 0);
    Frames();
    EXPECT_EQ(asked, 1);
    NativePrivacyDialogMgr::OnShow(next);
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(
        std::ranges::count_if(PhoneCalls::Latest(), [](const auto& pCall) { return pCall.starts_with("Privacy"); }), 1);
}

TEST_F(Outside, SecretsOfLoginsAreNeitherLoggedNorKept) {
    SDKUtils::Forward("Login", R"({"password":"secret"})");
    // With _runOnUiThread the call waits for a frame, so just the login is there at first. What is
    // recorded are the names, without any field.
    SDKUtils::Forward("Pay", R"({"_runOnUiThread":"true","card":"secret","price":5})");
    EXPECT_EQ(PhoneCalls::Latest().size(), 1u);
    Frames();
    EXPECT_THAT(PhoneCalls::Latest(), ElementsAre("NativeSdk.Login", "NativeSdk.Pay"));
    EXPECT_EQ(SDKUtils::InitSDK(R"({"_runOnUiThread":"true"})"), 0);
    EXPECT_THROW(SDKUtils::Forward("Pay", "[1]"), std::exception);
}

TEST_F(Outside, PlayersSignInWithTheAccountOfTheirPhone) {
    EXPECT_FALSE(AppleMgr::IsSupportSignIn()) << "on Android";
    Engine::Device::Get().Platform = "iOS";
    AppleMgr::OnLogin();
    // The refused call leaves no event: Heard has one success and, after the error set below, one
    // failure.
    EXPECT_THROW(AppleMgr::OnLogin(), std::logic_error) << "the first answer is still on its way";
    Frames();
    Settings::Get().SetText("SignInError", "cancelled");
    AppleMgr::OnLogin();
    Frames();
    EXPECT_THAT(Heard, ElementsAre(GlobalEvent::Global_AppleLoginSuccess, GlobalEvent::Global_AppleLoginFail));
}

TEST_F(Outside, PlayersShareAndRate) {
    std::string result;
    SharePlugin::ShareText("Look!", [&](const std::string& pMessage) { result = pMessage; }, {});
    // The result arrives in a later frame even if sharing succeeds at once.
    EXPECT_EQ(result, "");
    Frames();
    EXPECT_EQ(result, "OK");
    AndroidPlatform::OpenReview();
    Frames();
    EXPECT_THAT(Heard, ElementsAre(GlobalEvent::Global_StoreReview));
    const std::string report = AndroidPlatform::GetDeviceInfo();
    EXPECT_THAT(report, HasSubstr("\n----------- Build class------------\nDEVICE : Phone\nMODEL : Tolvar Phone\n"));
    EXPECT_THAT(report, Not(HasSubstr("Sim serial number?")));
    EXPECT_TRUE(report.ends_with("Current Interruption Filter: All\n")) << report;
}

}  // namespace
}  // namespace Tolvar
