#pragma once

#include "engine/scene/Component.h"

namespace Tolvar {

/// Gives the label beside it the text of a term in the player's language: "Localize": {"term": "Play"}
class Localize : public Engine::Component {
public:
    void SetTerm(std::string pTerm);

    void OnEnable() override;
    void OnDisable() override;
    void Describe(Engine::Fields& pFields) override { pFields("term", mTerm); }

private:
    void Show();

    std::string mTerm;
    int mListener = 0;
};

}  // namespace Tolvar
