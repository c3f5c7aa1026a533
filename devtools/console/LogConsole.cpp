/*
 * Collects log entries and draws them in a window with a command line. The listener fills a locked
 * queue; OnGui() has TakeNew() move its contents into mEntries, which is then drawn without a
 * lock. ShowEntries() filters these into mSeen, and mChosen is a place in mSeen, so whatever
 * changes the filter or drops entries has to reset it.
 */
#include "devtools/console/LogConsole.h"

#include "devtools/console/CommandRegistry.h"
#include "ui/layout/ReferenceScreen.h"

#include <algorithm>
#include <mutex>

using Engine::LogLevel;

namespace Tolvar {

// mMutex guards mMost as well as mEntries, since the limit can be changed while entries are being
// added.
struct LogConsole::Queue {
    std::mutex mMutex;
    std::deque<Entry> mEntries;
    size_t mMost = 5000;

    void Add(Entry pEntry) {
        const std::lock_guard lock(mMutex);
        mEntries.push_back(std::move(pEntry));
        Trim(mEntries);
    }
    // Takes no lock itself: the caller holds mMutex, because mMost is read here. It trims the
    // console's own deque too. With a limit of 5000 and 5003 entries, the first 3 go.
    void Trim(std::deque<Entry>& pEntries) const {
        if (pEntries.size() > mMost) {
            pEntries.erase(pEntries.begin(), pEntries.end() - static_cast<std::ptrdiff_t>(mMost));
        }
    }
};

void LogConsole::OnWake() {
    mNew = std::make_shared<Queue>();
    // The listener holds the queue and not the console, so a call still under way when the console
    // is destroyed has something to write to.
    mListener = Engine::Log::AddListener([queue = mNew](const Engine::LogEntry& pEntry) {
        queue->Add({pEntry.Level, std::string(pEntry.Text), std::string(pEntry.Stack)});
    });
}

void LogConsole::OnDestroy() {
    Engine::Log::RemoveListener(mListener);
}

// A negative count becomes 0. Nothing is dropped here: the limit works from the next Add(), and on
// the entries already taken when TakeNew() next moves some. OnWake() must have made the queue
// before.
void LogConsole::SetMaxLogCount(int pCount) {
    const std::lock_guard lock(mNew->mMutex);
    mNew->mMost = static_cast<size_t>(std::max(pCount, 0));
}

void LogConsole::TakeNew() {
    const std::lock_guard lock(mNew->mMutex);
    if (!mNew->mEntries.empty()) {
        std::ranges::move(mNew->mEntries, std::back_inserter(mEntries));
        mNew->mEntries.clear();
        const size_t before = mEntries.size();
        mNew->Trim(mEntries);
        mChosen = before == mEntries.size() ? mChosen : -1;  // the others have other places now
    }
}

// ---- Commands

bool LogConsole::RunCommand() {
    const std::string line = std::exchange(Command, "");
    const CommandRegistry& commands = CommandRegistry::Get();
    // A line of blanks counts as a success, and neither the history nor the registry gets it.
    if (line.find_first_not_of(' ') == std::string::npos) {
        return true;
    }
    if (!commands.IsSecret(line)) {
        // Removing the same line first keeps each line in the history once, at its latest place.
        std::erase(mHistory, line);
        mHistory.push_back(line);
    }
    mRecalled = mHistory.size();
    try {
        commands.Run(line);
        return true;
    } catch (const CommandRegistry::LoggedError&) {
        return false;
    } catch (const std::exception& error) {
        Engine::Log::Warning(error.what());
        return false;
    }
}

// With 3 lines remembered and mRecalled at 3, a step of -1 gives the newest, at 2; a step of 1
// from there returns to 3 and empties the command line. Further steps stop at either end.
const std::string& LogConsole::Recall(int pStep) {
    const auto last = static_cast<int>(mHistory.size());
    mRecalled = static_cast<size_t>(std::clamp(static_cast<int>(mRecalled) + pStep, 0, last));
    return Command = mRecalled < mHistory.size() ? mHistory[mRecalled] : "";
}

// ---- The window

void LogConsole::OnGui() {
    // Done before the small window returns early, so that the queue is emptied in that state too.
    TakeNew();
    const glm::vec2 screen = ScreenSize();
    const float unit = screen.x / ReferenceScreen.x;
    if (mIsSmall) {
        Engine::Rectangle corner = {{0, screen.y * 0.3f}, glm::vec2(130, 110) * unit};
        const Window window("##small", corner, {.Scale = unit});
        mIsSmall = !Button("日志");
        return;
    }
    Engine::Rectangle place = {{0, screen.y * 0.05f}, {screen.x, screen.y * 0.5f}};
    const Window window("日志控制台", place, {.Scale = unit});
    for (const auto& [level, name] :
         {std::pair(LogLevel::Info, "全部"), {LogLevel::Warning, "警告"}, {LogLevel::Error, "错误"}}) {
        const Disabled chosen(mLeast == level);
        if (Button(name)) {
            mLeast = level;
            mChosen = -1;
        }
        SameLine();
    }
    if (Button("清空")) {
        mEntries.clear();
        mChosen = -1;
    }
    SameLine();
    mIsSmall = Button("收起");
    ShowEntries();
    const bool isEntered = CommandLine("##command", Command, -110 * unit, [this](int pStep) { return Recall(pStep); });
    SameLine();
    // The button stands first so that it is drawn in any case; behind isEntered, the || would skip
    // it when the line is entered.
    if (Button("执行") || isEntered) {
        RunCommand();
    }
}

void LogConsole::ShowEntries() {
    mSeen.clear();
    for (size_t i = 0; i < mEntries.size(); ++i) {
        if (mEntries[i].mLevel >= mLeast) {
            mSeen.push_back(i);
        }
    }
    const float height = ScreenSize().y;
    {
        const Scroll lines("lines", mChosen < 0 ? -0.035f * height : -0.2f * height, true);
        // Lives outside the lambda because the returned view points into it; each row overwrites
        // the one before.
        std::string line;
        const int tapped = Lines(static_cast<int>(mSeen.size()), [&](int pIndex) -> std::string_view {
            static constexpr const char* Colors[] = {"", "<color=#FFCC00>", "<color=#FF6060>", "<color=#FF6060>"};
            const Entry& entry = mEntries[mSeen[static_cast<size_t>(pIndex)]];
            line = entry.mText.substr(0, 1000);
            std::ranges::replace(line, '\n', ' ');
            return line.insert(0, Colors[static_cast<int>(entry.mLevel)]);
        });
        // Without a tap the choice stays, and a second tap on the chosen line closes it.
        mChosen = tapped < 0 ? mChosen : tapped == mChosen ? -1 : tapped;
    }
    if (mChosen >= 0 && static_cast<size_t>(mChosen) < mSeen.size()) {
        const Scroll whole("whole", -0.035f * height);
        const Entry& entry = mEntries[mSeen[static_cast<size_t>(mChosen)]];
        Text(entry.mText);
        Text(entry.mStack);
    }
}

}  // namespace Tolvar
