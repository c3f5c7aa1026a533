/*
 * Starts a survey with what is known of the player and tells the caller when it is over. OnInit
 * has to come first, since it stores the hash that SurveyMonkeyStart passes on. The callback waits
 * in sResponse until the service answers, and then runs from a posted frame.
 */
#include "platform/SurveyService.h"

#include "engine/async/Wait.h"
#include "engine/core/Call.h"

#include <nlohmann/json.hpp>

namespace Tolvar {
namespace {

struct LocalSurvey : SurveyService {
    void Init(const std::string& pHash) override { PhoneCalls::Add("Survey.Init {0}", pHash); }
    void Start(const std::string& pCustomData, const std::string&, std::function<void()> pAnswer) override {
        PhoneCalls::Add("Survey.Start {0}", pCustomData);
        Engine::Call(pAnswer);
    }
};

std::string sHash;
std::function<void()> sResponse;

}  // namespace

std::unique_ptr<SurveyService> SurveyService::StandIn() {
    return std::make_unique<LocalSurvey>();
}

void SurveyMonkeyManager::OnInit(const std::string& pHash) {
    sHash = pHash;
    SurveyService::Get().Init(pHash);
}

void SurveyMonkeyManager::SurveyMonkeyStart(const std::map<std::string, std::string>& pData,
                                            std::function<void()> pCallBack) {
    // A key and its value share an index: {a: 1, b: 2} becomes
    // {"Keys":["a","b"],"Values":["1","2"]}. The ordered type keeps "Keys" in front.
    nlohmann::ordered_json data = {{"Keys", nlohmann::json::array()}, {"Values", nlohmann::json::array()}};
    for (const auto& [key, value] : pData) {
        data["Keys"].push_back(key);
        data["Values"].push_back(value);
    }
    std::function<void()> answer;
    if (pCallBack) {
        sResponse = std::move(pCallBack);
        answer = [] {
            Engine::Frame::Post([] {
                // The slot is emptied before the callback runs. A second answer then finds nothing
                // to call, and a callback that starts another survey can store its own without
                // losing it.
                if (const auto response = std::exchange(sResponse, nullptr)) {
                    response();
                }
            });
        };
    }
    SurveyService::Get().Start(data.dump(), sHash, std::move(answer));
}

}  // namespace Tolvar
