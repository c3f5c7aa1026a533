#pragma once

#include "platform/PhoneService.h"

#include <functional>
#include <map>
#include <string>

namespace Tolvar {

/// Asks players for their opinion.
class SurveyService : public PhoneService<SurveyService> {
public:
    virtual void Init(const std::string& pHash) = 0;
    /// pAnswer may be empty; it comes from any thread.
    virtual void Start(const std::string& pCustomData, const std::string& pHash, std::function<void()> pAnswer) = 0;

    static std::unique_ptr<SurveyService> StandIn();
};

namespace SurveyMonkeyManager {
/// Chooses the survey by its hash.
void OnInit(const std::string& pHash);
/// What the survey knows of the player. The callback comes once, when it is over.
void SurveyMonkeyStart(const std::map<std::string, std::string>& pData, std::function<void()> pCallBack = {});
}  // namespace SurveyMonkeyManager

}  // namespace Tolvar
