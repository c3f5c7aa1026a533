#pragma once

#include "engine/scene/Templates.h"
#include "ui/text/TextAnimComp.h"

namespace Tolvar {

/// One title in several labels, which lie over each other: their texts come and go together.
class MutiplyTextTitle : public Engine::Component {
public:
    std::vector<Engine::Handle<Engine::Label>> TextList;
    std::shared_ptr<TextAnimationLib::AnimConfig> ShowConfig, HideConfig;

    // False when nothing plays; then nobody is told of an end.
    bool PlayShowAnim(std::function<void()> pComplete = {}) const { return PlayAnim(ShowConfig, std::move(pComplete)); }
    bool PlayHideAnim(std::function<void()> pComplete = {}) const { return PlayAnim(HideConfig, std::move(pComplete)); }
    bool PlayAnim(const std::shared_ptr<TextAnimationLib::AnimConfig>& pConfig, std::function<void()> pComplete) const;

    void SetText(const std::string& pText) const;
    void SetTextAt(size_t pIndex, const std::string& pText) const;

    OVERRIDE_FIELDS(TextList, ShowConfig, HideConfig)
};

}  // namespace Tolvar
