#pragma once

#include "framework/util/Format.h"

#include <deque>
#include <memory>

namespace Tolvar {

/// What the phone's services were asked to do, the latest last. The stand-ins tell it: never a secret.
class PhoneCalls {
public:
    /// PhoneCalls::Add("Share.Text {0}", text)
    template <class... Arguments>
    static void Add(std::string_view pCall, const Arguments&... pArguments) {
        Keep(ZelFramework::Format(pCall, pArguments...));
    }
    static const std::deque<std::string>& Latest();
    static void Clear();

private:
    static void Keep(std::string pCall);
};

/// Something that the phone does for the game, as an interface. Whoever implements it is chosen at start; until then a
/// stand-in plays it, which records what it is asked and answers as its fields say:
///
///     class ShareService : public PhoneService<ShareService> {
///     public:
///         virtual void ShareText(const std::string& pText) = 0;
///         static std::unique_ptr<ShareService> StandIn();
///     };
///     ShareService::Get().ShareText("Look!");
///
/// What answers once is a Task; news that come by themselves are an Engine::Signal.
template <class Service>
class PhoneService {
public:
    virtual ~PhoneService() = default;

    static Service& Get() {
        if (!sService) {
            sService = Service::StandIn();
        }
        return *sService;
    }
    /// Replaces the service. After a null one, the next use makes a new stand-in.
    static void Use(std::unique_ptr<Service> pService) { sService = std::move(pService); }

private:
    static inline std::unique_ptr<Service> sService;
};

}  // namespace Tolvar
