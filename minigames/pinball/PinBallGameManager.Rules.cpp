/*
 * Turns the values that a stage hands over into the numbers and rules of its shots. The setters
 * tidy and store them, and fall back on the configuration or on fixed numbers. The getters work
 * out what holds at the moment, so chances that grow during play are not written back into the
 * stored rules.
 */
#include "minigames/pinball/PinBallGameManager.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"

using namespace Tolvar::MiniGames;
using ZelFramework::Value;

namespace PinBall {

void PinBallGameManager::SetStagePerShotConfig(int pMarbles, int pTokens) {
    // For the marbles 0 also stands for "not set": GetStageMarblesPerShot then takes the
    // configured burst, or 1 without a configuration.
    mMarblesPerShot = std::max(pMarbles, 0);
    mTokensPerShot = std::max(pTokens, 0);
}

int PinBallGameManager::GetStageMarblesPerShot() const {
    return mMarblesPerShot > 0 ? mMarblesPerShot : config ? config->burstCount : 1;
}

void PinBallGameManager::SetStageLuckyShotRules(const Value& pData) {
    const auto [table, growth, spent] = ToTriple(pData);
    // Drops all earlier rules and growth, so nothing carries over from the stage before.
    mLucky = {};
    for (const Value& entry : ToList(table)) {
        const auto [least, most, percent] = ToTriple(entry);
        const int min = ToInt(least), max = ToInt(most);
        // Entries with fewer than three values or a reversed range are skipped. One of 10, 20 and
        // 35 covers 10 to 20 blocks with a chance of 0.35.
        if (ToList(entry).size() >= 3 && max >= min) {
            mLucky.mRules.push_back({ZelFramework::Format("区间 {0}-{1}", min, max), min, max,
                                     std::clamp(static_cast<float>(ToInt(percent)) / 100, 0.0f, 1.0f)});
        }
    }
    std::ranges::stable_sort(mLucky.mRules, {}, &PinBallSuperChanceRule::minBlocks);
    const auto [tokens, blocks, more] = ToTriple(growth);
    mLucky.mGrows = tokens && blocks && more;
    mLucky.mTokens = ToInt(tokens);
    mLucky.mBlocks = ToInt(blocks);
    // A percentage too; negative ones count as 0, so growth can't lower a chance.
    mLucky.mMore = std::max(static_cast<float>(ToInt(more)) / 100, 0.0f);
    mLucky.mSpent = ToInt(spent);
}

std::vector<PinBallSuperChanceRule> PinBallGameManager::GetStageLuckyShotRules() const {
    std::vector<PinBallSuperChanceRule> rules = mLucky.mRules;
    // Growth needs more tokens spent than the threshold, not just as many, and no more blocks left
    // than the limit. It is added to a copy, so repeated calls don't pile it up; 0.9 and 0.2 stop
    // at 1.
    if (mLucky.mGrows && mLucky.mSpent > mLucky.mTokens && mRemaining <= mLucky.mBlocks) {
        for (PinBallSuperChanceRule& rule : rules) {
            rule.chance = std::min(rule.chance + mLucky.mMore, 1.0f);
        }
    }
    return rules;
}

DynamicDeflectionRule PinBallGameManager::ParseRule(const Value& pData, const DynamicDeflectionRule* pAngles,
                                                    float pNormal, float pInvincible) const {
    const auto [fired, blocks, angle] = ToTriple(pData);
    // Just one of the three values is enough to switch the rule on.
    if (!fired && !blocks && !angle) {
        return NoRule;
    }
    // The angle may come as text or as a number; a missing one is 0.
    const float degrees = angle.Is<std::string>()
                              ? Engine::RequireNumber<float>(Engine::Trimmed(angle.As<std::string>()))
                          : angle ? angle.As<float>()
                                  : 0;
    // The data gives the shots first and the blocks second, while the rule takes them the other
    // way round.
    return {true,
            ToInt(blocks),
            ToInt(fired),
            degrees,
            pAngles ? pAngles->normalDeflectDeg : pNormal,
            pAngles ? pAngles->invincibleDeflectDeg : pInvincible};
}

void PinBallGameManager::SetStageDynamicDeflectionRules(const Value& pDeviate, const Value& pTendency) {
    mDeviate = ParseRule(pDeviate, config ? &config->dynamicDeviateRule : nullptr, 12, 8);
    mTendency = ParseRule(pTendency, config ? &config->dynamicTendencyRule : nullptr, 18, 14);
}

}  // namespace PinBall
