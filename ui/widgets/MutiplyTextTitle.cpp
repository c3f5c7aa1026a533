/*
 * Drives several labels as one title. PlayAnim gives the same config to each label that has text
 * and a TextAnimComp, skips the others, and returns true if at least one of them started.
 */
#include "ui/widgets/MutiplyTextTitle.h"

#include "engine/core/Log.h"

#include <utility>

namespace Tolvar {

bool MutiplyTextTitle::PlayAnim(const std::shared_ptr<TextAnimationLib::AnimConfig>& pConfig,
                                std::function<void()> pComplete) const {
    if (!pConfig) {
        Engine::Log::Error("MutiplyTextTitle 动画配置为空");
        return false;
    }
    bool plays = false;
    for (const Engine::Label* label : TextList) {
        if (!label || label->Text().empty()) {
            continue;
        }
        auto* anim = label->Owner().Get<TextAnimationLib::TextAnimComp>();
        if (!anim) {
            Engine::Log::Warning("MutiplyTextTitle 节点未挂TextAnimComp组件:" + label->Owner().Name);
            continue;
        }
        if (pComplete) {
            // The exchange leaves pComplete null, so of three playing labels the first alone
            // reports the end; if none plays, the callback is dropped uncalled.
            anim->TotalAnimCompletedEvent.Add(std::exchange(pComplete, nullptr));
        }
        anim->Config = pConfig;
        anim->PlayAnim();
        plays = true;
    }
    return plays;
}

void MutiplyTextTitle::SetText(const std::string& pText) const {
    for (size_t i = 0; i < TextList.size(); ++i) {
        SetTextAt(i, pText);
    }
}

// An index past the end or an empty slot is passed over silently.
void MutiplyTextTitle::SetTextAt(size_t pIndex, const std::string& pText) const {
    if (pIndex < TextList.size() && TextList[pIndex]) {
        TextList[pIndex]->SetText(pText);
    }
}

}  // namespace Tolvar
