#pragma once

#include "engine/core/Log.h"
#include "engine/ui/DebugGui.h"

#include <deque>

namespace Tolvar {

/// The window with what the game logs and a command line below it, see CommandRegistry. It collects while it cannot be
/// seen, too.
class LogConsole : public Engine::DebugGui {
public:
    /// Older lines go.
    void SetMaxLogCount(int pCount);

    /// What stands in the command line.
    std::string Command;
    /// False when it has failed; the log tells why.
    bool RunCommand();
    /// Puts an earlier command there (-1) or a later one (1), and gives it.
    const std::string& Recall(int pStep);
    /// True while only a button in the corner is seen of it.
    bool IsSmall() const { return mIsSmall; }

    void OnWake() override;
    void OnDestroy() override;

private:
    struct Entry {
        Engine::LogLevel mLevel;
        std::string mText, mStack;
    };
    struct Queue;

    void OnGui() override;
    void TakeNew();
    void ShowEntries();

    std::shared_ptr<Queue> mNew;  // shared with a listener that another thread may still be calling
    int mListener = 0;
    std::deque<Entry> mEntries;
    Engine::LogLevel mLeast = Engine::LogLevel::Info;  // that is shown
    std::vector<size_t> mSeen;                         // the entries that are
    int mChosen = -1;                                  // of those, shown whole

    std::vector<std::string> mHistory;
    size_t mRecalled = 0;  // its size when nothing is
    bool mIsSmall = false;
};

}  // namespace Tolvar
