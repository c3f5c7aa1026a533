/*
 * Keeps a label's text in step with its term: it is translated anew when the term is set, on
 * enabling, and at each Localization::Changed while enabled.
 */
#include "lua_ui/localization/Localize.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphics.h"
#include "lua_ui/localization/LanguageSource.h"

namespace Tolvar {

void Localize::SetTerm(std::string pTerm) {
    mTerm = std::move(pTerm);
    Show();
}

void Localize::OnEnable() {
    mListener = Localization::Changed.Add([this] { Show(); });
    // Changes raised while it was disabled were not heard.
    Show();
}

void Localize::OnDisable() {
    Localization::Changed.Remove(mListener);
}

void Localize::Show() {
    if (auto* label = Owner().Get<Engine::Label>()) {
        label->SetText(Localization::Translate(mTerm));
    }
}

}  // namespace Tolvar
