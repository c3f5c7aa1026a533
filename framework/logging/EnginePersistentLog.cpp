/*
 * Copies the engine's console messages to a text file. A listener, which may run on any thread,
 * formats entries and puts them into a mutex-guarded queue while logging is active; OnLateUpdate()
 * writes one message a frame and Dispose() the remainder. The listener shares ownership of the
 * queue, so a late call still finds it. Recording begins only after SetActive(true), as the
 * constructor leaves it off.
 */
#include "framework/logging/EnginePersistentLog.h"

#include "framework/logging/HLog.h"

#include "engine/core/Log.h"
#include "framework/util/TimeTickUtil.h"

#include <array>
#include <atomic>
#include <deque>
#include <filesystem>
#include <fstream>
#include <mutex>

namespace ZelFramework::Core {
namespace {

constexpr size_t MaxQueued = 10'000;
constexpr std::string_view WriteError = "EnginePersistentLog LogToFile error!";

std::string Describe(const Engine::LogEntry& pEntry) {
    // The level's number picks the word, so 0 gives "Log" and 3 "Exception"; the order must match
    // that of the levels.
    static constexpr std::array Types = {"Log", "Warning", "Error", "Exception"};
    return Format("[MSG]:{0}\n[station]:{1}\n[LogType]:{2}", pEntry.Text, pEntry.Stack,
                  Types[static_cast<size_t>(pEntry.Level)]);
}

}  // namespace

struct EnginePersistentLog::Queue {
    std::atomic<bool> mActive = false;
    std::mutex mMutex;
    std::deque<std::string> mMessages;

    bool IsActive() const { return mActive && !LogConfig::IsLowOnStorage; }

    void Add(std::string pText) {
        std::lock_guard lock(mMutex);
        // A full queue keeps its oldest messages and drops new ones: with 10,000 waiting, the next
        // is lost.
        if (!pText.empty() && mMessages.size() < MaxQueued) {
            mMessages.push_back(std::move(pText));
        }
    }

    // The pointer stays good after the lock is released: push_back() on a deque leaves references
    // to its elements valid, so other threads may add while the front is being written.
    const std::string* First() {
        std::lock_guard lock(mMutex);
        return mMessages.empty() ? nullptr : &mMessages.front();
    }

    void RemoveFirst() {
        std::lock_guard lock(mMutex);
        mMessages.pop_front();
    }
};

EnginePersistentLog::EnginePersistentLog() : mQueue(std::make_shared<Queue>()) {
    Prepare(false);
    mListener = Engine::Log::AddListener([queue = mQueue](const Engine::LogEntry& pEntry) {
        // The report of a failed write is not queued, or it would wait for the same failing file.
        if (queue->IsActive() && pEntry.Text != WriteError) {
            queue->Add(Describe(pEntry));
        }
    });
}

void EnginePersistentLog::Prepare(bool pEnableCovering) {
    mSavePath = LogConfig::GetLogSaveFullPath(LogType::Engine, pEnableCovering ? "" : LogConfig::GetDatedSuffix());
    std::error_code error;
    std::filesystem::create_directories(LogConfig::GetLogSaveFolder(LogType::Engine), error);
    if (!error && pEnableCovering) {
        // Removing a file that does not exist sets no error.
        std::filesystem::remove(mSavePath, error);
    }
    if (error) {
        Engine::Log::Error(Format("HLog Setup error! \nException:{0}", error.message()));
    }
}

void EnginePersistentLog::SetActive(bool pActive) {
    mQueue->mActive = pActive;
}

bool EnginePersistentLog::IsActive() const {
    return mQueue->IsActive();
}

void EnginePersistentLog::OnReceiveLogMsg(std::string pText) {
    mQueue->Add(std::move(pText));
}

void EnginePersistentLog::OnLateUpdate() {
    if (IsActive()) {
        Write(1);
    }
}

void EnginePersistentLog::Dispose() {
    Engine::Log::RemoveListener(mListener);
    // Write() has to come before SetActive(false), since this test would otherwise skip the
    // waiting messages.
    if (IsActive()) {
        Write(MaxQueued);
    }
    SetActive(false);
    std::lock_guard lock(mQueue->mMutex);
    mQueue->mMessages.clear();
}

// Only this thread takes messages out, and only when they are written.
void EnginePersistentLog::Write(size_t pCount) {
    const std::string* message = mQueue->First();
    if (!message) {
        return;
    }
    std::ofstream file(mSavePath, std::ios::app);
    if (!file) {                  // somebody has tidied the folder up
        std::error_code ignored;  // the failure below tells
        std::filesystem::create_directories(std::filesystem::path(mSavePath).parent_path(), ignored);
        file.open(mSavePath, std::ios::app);
    }
    for (; message && pCount > 0; --pCount, message = mQueue->First()) {
        file << "\r\n\r\n---------" << LocalTimeText("%Y-%m-%d %H:%M:%S") << '\n' << *message << std::endl;
        // std::endl flushes, so a full disk shows here. The message stays queued for the next
        // call, and mFailureTold limits the report to one per run of failures.
        if (!file) {
            if (!mFailureTold) {
                mFailureTold = true;
                Engine::Log::Error(WriteError);
            }
            return;
        }
        mFailureTold = false;
        mQueue->RemoveFirst();
    }
}

}  // namespace ZelFramework::Core
