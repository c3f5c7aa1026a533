#pragma once

#include "engine/scene/SceneObject.h"

#include <functional>

namespace Tolvar {

/// One question over everything else, also before there are windows. Show() begins a new one with a single button; its
/// texts and what it does follow. An answer does not close it: whoever asks does.
///
///     ConfirmView::Show();
///     ConfirmView::SetMessage("Try again?");
///     ConfirmView::SetConfirm("Yes", [] { ConfirmView::Close(); Load(); });
class ConfirmView {
public:
    using Answer = std::function<void()>;

    static void Show();
    static void SetMessage(const std::string& pMessage);
    static void SetConfirm(const std::string& pText, Answer pOnConfirm);
    static void SetCancel(const std::string& pText, Answer pOnCancel);
    static void Close();

private:
    static void SetButton(const char* pPath, const std::string& pText, Answer pAnswer);
    static inline Engine::Handle<Engine::SceneObject> sView;
};

}  // namespace Tolvar
