#pragma once

#include "engine/async/Wait.h"
#include "engine/scene/SceneObject.h"

#include <memory>

namespace Tolvar {

/// Asks a tester how hard and how interesting a level was, from 1 to 9 each. It is shown while it lives.
///
///     TagView questions;
///     co_await questions.AwaitCompleted();
class TagView {
public:
    TagView();
    ~TagView();
    TagView(const TagView&) = delete;
    TagView& operator=(const TagView&) = delete;

    /// Waits until both are answered and confirmed.
    Engine::Wait AwaitCompleted() const;
    bool IsConfirmed() const { return mAnswers->IsConfirmed; }

    // 0 without an answer.
    int Difficulty() const { return mAnswers->Difficulty; }
    int Interest() const { return mAnswers->Interest; }

private:
    struct Answers {
        int Difficulty = 0, Interest = 0;
        bool IsConfirmed = false;
    };
    void Ask(const char* pQuestion, int Answers::*pAnswer) const;

    Engine::Handle<Engine::SceneObject> mGo;
    std::shared_ptr<Answers> mAnswers = std::make_shared<Answers>();  // its buttons may live a little longer
};

}  // namespace Tolvar
