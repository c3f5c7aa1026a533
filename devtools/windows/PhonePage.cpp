/*
 * Ties the buttons of a developers' page to services of the phone and writes their answers into
 * one label. Friends arrive by a global event, and their ids are kept for the button that loads
 * pictures, so that one shows nothing before a list has come. Answers that come later hold a
 * handle to the page and test it, since the page may be gone by then.
 */
#include "devtools/windows/PhonePage.h"

#include "engine/net/Http.h"
#include "engine/render/Texture.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "platform/FacebookMgr.h"
#include "platform/FirebaseCloudMessage.h"
#include "platform/PlatformManager.h"
#include "platform/Services.h"
#include "resources/WWWFileUtil.h"

#include <nlohmann/json.hpp>

#include <algorithm>

using ZelFramework::GlobalEvent;
using ZelFramework::Value;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

void PhonePage::OnWake() {
    const std::pair<const char*, std::function<void()>> buttons[] = {
        {"Btn_Friends", &FacebookMgr::OnFacebookLogin},
        {"Btn_Avatars", [this] { ShowAvatars(); }},
        {"Btn_Mail",
         [this] {
             const std::string report = AndroidPlatform::GetDeviceInfo();
             AndroidPlatform::SendMail("support@tolvar.example", "Tolvar", report);
             Say(report);
         }},
        {"Btn_Tags", [this] { ReadTags(); }},
        {"Btn_Web", [this] { ShowFileOfTheWeb(); }},
    };
    for (const auto& [name, action] : buttons) {
        Owner().Find<Engine::Button>(name)->Clicked.Add(action);
    }
    ZelDriver::GlobalEventSvc->Subscribe<&PhonePage::OnFriends>(GlobalEvent::Global_FacebookFriendsUpdated, *this);
}

void PhonePage::OnDestroy() {
    // The event service may already be gone when the page is destroyed. While it exists, the page
    // must leave it, or later events would reach a dead object.
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    }
}

void PhonePage::OnFriends(int, const Value& pJson, const Value&) {
    // With exceptions switched off, unreadable or empty text gives a discarded value, which is no
    // object. The return below comes before mFriends is cleared, so the earlier friends stay.
    const auto list = nlohmann::json::parse(pJson.Or<std::string>(""), nullptr, false);
    if (!list.is_object()) {
        return Say("Nobody could be asked.");
    }
    std::string names;
    mFriends.clear();
    for (const auto& one : list["friends"]) {
        names += one.value("name", "") + " (" + one.value("token_for_business", "") + ")\n";
        mFriends.push_back(one.value("id", ""));
    }
    Say(names);
}

void PhonePage::ShowAvatars() {
    // Places count from 1 as the pictures' names do, the list from 0: two friends fill Img_1 and
    // Img_2. Each callback keeps its own place, so the order of the answers doesn't matter.
    for (size_t place = 1; place <= std::min<size_t>(3, mFriends.size()); ++place) {
        const auto show = [self = Engine::Handle<PhonePage>(this), place](bool, const std::string&,
                                                                          const std::string& pPicture) {
            if (self && !pPicture.empty()) {
                self->Picture(place).Texture = Engine::Texture::Read(pPicture, "friend");
            }
        };
        FacebookMgr::LoadFaceBookHead(mFriends[place - 1], 140, 140, show);
    }
}

void PhonePage::ReadTags() {
    FirebaseCloudMessage::Instance().GetTags(
        [self = Engine::Handle<PhonePage>(this)](bool, const std::string& pMessage,
                                                 const FirebaseCloudMessage::Tags& pTags) {
            if (self) {
                self->Say(pMessage + "\n" + nlohmann::json(pTags).dump(1));
            }
        });
}

/// As scripts do it: once loaded, it comes from its file.
void PhonePage::ShowFileOfTheWeb() {
    const std::string url = Services::Get().SocialUrl + "/picture/web";
    const std::string file = WWWFileUtil::ChangeURLToNative(url);
    if (WWWFileUtil::SetTextureFromCache(Picture(1), file)) {
        return Say(file);
    }
    // The lambda captures nothing and takes its values as parameters, because a coroutine copies
    // parameters into its frame, while captures stay in the lambda object. Thus url and file
    // outlive this method while the request runs.
    static constexpr auto load = [](Engine::Handle<PhonePage> pSelf, std::string pUrl,
                                    std::string pFile) -> Engine::Task<> {
        Engine::HttpRequest request = {.Url = std::move(pUrl), .SaveTo = std::move(pFile)};
        const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
        // Success starts the method again, which looks for the same file first.
        if (pSelf && response.Succeeded()) {
            pSelf->ShowFileOfTheWeb();
        } else if (pSelf) {
            pSelf->Say(response.Error);
        }
    };
    Engine::Forget(load(Engine::Handle<PhonePage>(this), url, file));
}

Engine::RawPicture& PhonePage::Picture(size_t pPlace) const {
    return *Owner().Find<Engine::RawPicture>("Tra_Pictures/Img_" + std::to_string(pPlace));
}

void PhonePage::Say(const std::string& pText) const {
    Owner().Find<Engine::Label>("Txt_Answer")->SetText(pText);
}

}  // namespace Tolvar
