#pragma once

#include "autotest/ai/JxAIInference.h"
#include "autotest/ai/Players.h"

namespace Tolvar::AutoTestNew {

enum class EAIBrainStrategy { Greedy, Temperature };

/// Asks the model for the best moves and makes one that the board offers: the first, or one drawn by how good they are.
/// If the model knows none, it makes any move.
class AIBrain : public MovePlayer {
public:
    AIBrain(std::shared_ptr<const JxAIInference> pInference, int pSeed)
        : mInference(std::move(pInference)), mChance(pSeed) {}

    EAIBrainStrategy Strategy = EAIBrainStrategy::Greedy;
    float Temperature = 1;
    size_t TopN = 40;  ///< moves of the model that are looked at

    // Turns that ended with a move of the model, and those without; and those in which none of the first was possible.
    int SuccessCount = 0, FailCount = 0;
    int FailCount1 = 0, FailCount3 = 0, FailCount5 = 0, FailCount10 = 0;

    std::string GetAIName() const override { return "res_jx_model_v1"; }
    std::optional<OperationModel> AITurn(Eliminate::EcsEnv& pEnv) override;
    std::string TakeCounts() override;

private:
    struct ActionData {
        const Eliminate::HintData* Hint;
        float Logit;
    };
    std::vector<ActionData> Predict(Eliminate::EcsEnv& pEnv, const std::vector<Eliminate::HintData>& pHints);
    const ActionData& Choose(const std::vector<ActionData>& pActions);

    const std::shared_ptr<const JxAIInference> mInference;
    ZelFramework::Utility::HRandom mChance;
};

}  // namespace Tolvar::AutoTestNew
