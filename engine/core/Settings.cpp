#include "engine/core/Settings.h"

#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <nlohmann/json.hpp>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <mutex>
#include <optional>
#include <thread>
#include <tuple>
#include <utility>

namespace Engine {
using Json = nlohmann::json;
namespace fs = std::filesystem;
namespace {

const Json* Find(const Json& pValues, std::string_view pKey) {
    auto found = pValues.find(pKey);
    return found == pValues.end() ? nullptr : &*found;
}

// Bytes that are no UTF-8 would make the whole file unreadable; they are replaced.
std::string ToText(const Json& pValues) {
    return pValues.dump(1, ' ', false, Json::error_handler_t::replace);
}

/// What a file of settings has. Nothing where it cannot be read, or where pWhole and it is not as it was written.
std::optional<Json> FromText(const std::optional<std::string>& pText, bool pWhole) {
    const std::string text = pText.value_or("");
    Json values = Json::parse(WithoutChecksum(text).value_or(pWhole ? "" : text), nullptr, false);
    if (!values.is_object()) {
        return std::nullopt;
    }
    values.erase("checksum");  // a wrong one
    return values;
}

}  // namespace

/// The settings' file and its copy. Each keeps room to grow, which no write gives away: where a new file would not have as
/// much, the copy is written in place, and the two exchange their names. Only one of them is ever touched, while the other
/// is whole and on the disk.
class Settings::Storage {
public:
    Storage(fs::path pFile, fs::path pCopy) : mFile(std::move(pFile)), mCopy(std::move(pCopy)) {}
    ~Storage() {
        if (mThread.joinable()) {
            mThread.request_stop();
            OnWritten();
        }
    }

    /// The text of a file, without the spaces that may follow it.
    static std::optional<std::string> Read(const fs::path& pFile) {
        std::optional<std::string> text = ReadFile(pFile);
        if (text) {
            text->resize(text->find_last_not_of(' ') + 1);
        }
        return text;
    }
    /// The text outlives the process at once. That the disk takes it over, and has a copy of it, is the work of a thread of
    /// its own: unless the disk is full, no frame waits for that.
    bool Write(std::string_view pText) {
        bool isWritten = false;
        {
            const std::lock_guard lock(mFileMutex);
            isWritten = Replace(mFile, pText, mHasFailed);  // after a failure, the file may be all that there is
        }
        if (!isWritten) {
            const std::lock_guard lock(mMutex);
            isWritten = WriteInPlace(pText);
            mHasFailed = !isWritten;
            mFlushed = mWrites.load();  // what was written before is no longer wanted
        }
        if (isWritten) {
            OnWritten();
        }
        return isWritten;
    }
    /// False when the disk has not taken the last text and its copy, or has them damaged. Only another write helps then.
    bool Flush() {
        const std::lock_guard lock(mMutex);
        return (!mHasFailed || mFlushed != mWrites) && Take();
    }
    bool HasFailed() const { return mHasFailed; }

private:
    static constexpr size_t RoomToGrow = 128 << 10;

    void OnWritten() {
        ++mWrites;
        mWrites.notify_one();
        if (!mThread.joinable()) {
            mThread = std::jthread([this](const std::stop_token& pStop) { Work(pStop); });
        }
    }
    void Work(const std::stop_token& pStop) {
        int seen = 0;
        for (bool isLast = false; !isLast;) {
            mWrites.wait(seen);
            seen = mWrites;
            isLast = pStop.stop_requested();
            const std::lock_guard lock(mMutex);
            if (mFlushed != mWrites) {
                Take();
            }
        }
    }
    bool Take() {
        mFlushed = mWrites.load();
        std::optional<std::string> text = ReadWhole(mFile);
        if (text && ((text == Read(mCopy) && FlushFile(mCopy)) || Replace(mCopy, *text, true))) {
            mHasFailed = false;
            return true;
        }
        const std::lock_guard lock(mFileMutex);
        text = ReadWhole(mFile);  // there may be a newer one
        mHasFailed = !text || !Fill(mCopy, *text);
        return !mHasFailed;
    }

    /// Nothing unless the disk has it as it was written.
    static std::optional<std::string> ReadWhole(const fs::path& pFile) {
        std::optional<std::string> text = FlushFile(pFile) ? Read(pFile) : std::nullopt;
        return FromText(text, true) ? text : std::nullopt;
    }
    /// A quarter of what is free, so that the other file and the next one of each have as much.
    size_t FreeShare() const {
        std::error_code unknown;
        return fs::space(mFile.parent_path(), unknown).available / 4;
    }
    bool Replace(const fs::path& pFile, std::string_view pText, bool pFlush) const {
        const size_t room = pText.size() + RoomToGrow;
        return FreeShare() >= room && WriteFile(pFile, pText, pFlush, room);
    }
    bool WriteInPlace(std::string_view pText) const {
        if (ReadWhole(mFile) || !ReadWhole(mCopy)) {
            if (!Fill(mCopy, pText)) {
                return false;
            }
            if (renameat2(AT_FDCWD, mCopy.c_str(), AT_FDCWD, mFile.c_str(), RENAME_EXCHANGE) == 0) {
                return true;
            }
        }
        return Fill(mFile, pText);  // it is damaged or missing, or the system cannot exchange names
    }
    /// Spaces take the place of what was longer: a file that is cut off gives its room away.
    bool Fill(const fs::path& pFile, std::string_view pText) const {
        if (!KeepRoom(pFile, pText.size() + std::min(FreeShare(), RoomToGrow)) && !KeepRoom(pFile, pText.size())) {
            return false;
        }
        const size_t size = std::max(ReadFile(pFile).value_or("").size(), pText.size());
        std::fstream file(pFile, std::ios::in | std::ios::out | std::ios::binary);
        file << pText << std::string(size - pText.size(), ' ');
        file.close();
        return file && FlushFile(pFile);
    }

    const fs::path mFile, mCopy;
    std::atomic<int> mWrites = 0, mFlushed = 0;
    std::mutex mMutex;      // while the disk is asked
    std::mutex mFileMutex;  // while the file is replaced, or has to stay, as its copy is written in place
    std::atomic<bool> mHasFailed = false;
    std::jthread mThread;
};

Settings& Settings::Get() {
    static Settings sSettings(Folders::Get().Persistent / "settings.json");
    return sSettings;
}

Settings::Settings(fs::path pFile)
    : mFile(std::move(pFile)),
      mValues(std::make_unique<Json>(Json::object())),
      mStorage(std::make_unique<Storage>(mFile, Beside(".last"))) {
    std::error_code error;
    fs::remove(Beside(".reserve"), error);  // of older builds; what it has may be another player's
    const std::optional<std::string> text = Storage::Read(mFile), copy = Storage::Read(Beside(".last"));
    if (std::optional<Json> values = FromText(text, true)) {
        *mValues = std::move(*values);
        if (text != copy) {
            mStorage->Flush();
        }
        return;
    }
    if (text.value_or("").empty() && copy.value_or("").empty()) {
        return;  // the first start, or the disk had no room then
    }
    // What is damaged within may still have nearly everything; that is better than nothing.
    const char* found = "none";
    for (const auto& [from, whole, name] :
         {std::tuple(&copy, true, "their copy"), std::tuple(&text, false, "what is left of them"),
          std::tuple(&copy, false, "what is left of their copy")}) {
        if (std::optional<Json> values = FromText(*from, whole)) {
            *mValues = std::move(*values);
            found = name;
            break;
        }
    }
    // Kept aside: the next change would otherwise write over what may still be mended by hand. The file stays until it
    // is replaced, since the disk may be full.
    if (text) {
        WriteFile(Beside(".damaged"), *text);
    }
    if (!mValues->empty()) {
        Save();
    }
    Log::Error("Settings in " + mFile.string() + " are " + (text ? "damaged" : "gone") + "; starting with " + found);
}

Settings::~Settings() = default;

fs::path Settings::Beside(const char* pEnding) const {
    fs::path file = mFile;
    return file += pEnding;
}

int Settings::GetInt(std::string_view pKey, int pDefault) const {
    const Json* value = Find(*mValues, pKey);
    return value && value->is_number_integer() ? value->get<int>() : pDefault;
}

float Settings::GetFloat(std::string_view pKey, float pDefault) const {
    const Json* value = Find(*mValues, pKey);
    return value && value->is_number_float() ? value->get<float>() : pDefault;
}

std::string Settings::GetText(std::string_view pKey, std::string_view pDefault) const {
    const Json* value = Find(*mValues, pKey);
    return value && value->is_string() ? value->get<std::string>() : std::string(pDefault);
}

bool Settings::Has(std::string_view pKey) const {
    return Find(*mValues, pKey);
}
std::vector<std::string> Settings::Keys(std::string_view pPrefix) const {
    std::vector<std::string> keys;
    for (const auto& [key, value] : mValues->items()) {
        if (key.starts_with(pPrefix)) {
            keys.push_back(key);
        }
    }
    return keys;
}
void Settings::SetInt(std::string_view pKey, int pValue) {
    Set(pKey, pValue);
}
void Settings::SetFloat(std::string_view pKey, float pValue) {
    Set(pKey, pValue);
}
void Settings::SetText(std::string_view pKey, std::string_view pValue) {
    Set(pKey, pValue);
}

void Settings::Delete(std::string_view pKey) {
    if (mValues->erase(std::string(pKey))) {
        Save();
    }
}

void Settings::DeleteAll() {
    Replace(Json::object());
    std::error_code error;
    fs::remove(Beside(".damaged"), error);
}
void Settings::TakeOver(const Settings& pOther) {
    Replace(*pOther.mValues);
}

void Settings::Replace(Json pValues) {
    *mValues = std::move(pValues);
    mIsReplaced = true;
    Save();
}

bool Settings::HasFailed() const {
    return mStorage->HasFailed();
}

bool Settings::Flush() {
    if (mHeld > 0) {
        return false;
    }
    if (mStorage->Flush()) {
        return true;
    }
    Save();
    return mStorage->Flush();
}

void Settings::Set(std::string_view pKey, Json pValue) {
    Json& value = (*mValues)[std::string(pKey)];
    if (value != pValue || value.type() != pValue.type()) {
        value = std::move(pValue);
        Save();
    }
}

Settings::OneWrite::~OneWrite() {
    if (--mSettings.mHeld == 0 && mSettings.mHasChanged) {
        mSettings.Save();
    }
}

void Settings::Save() {
    mHasChanged = mHeld > 0;
    if (mHasChanged) {
        return;
    }
    if (!mStorage->Write(WithChecksum(ToText(*mValues)))) {
        return Log::Error("Settings cannot be written to " + mFile.string());
    }
    if (std::exchange(mIsReplaced, false)) {
        Flush();  // the copy, too
    }
}

}  // namespace Engine
