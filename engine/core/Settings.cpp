#include "engine/core/Settings.h"

#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <nlohmann/json.hpp>

#include <atomic>
#include <mutex>
#include <optional>
#include <thread>
#include <tuple>
#include <utility>

namespace Engine {
using Json = nlohmann::json;
namespace {

constexpr const char* ChecksumKey = "checksum";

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
    Json values = Json::parse(pText.value_or(""), nullptr, false);
    if (!values.is_object()) {
        return std::nullopt;
    }
    const Json* stored = Find(values, ChecksumKey);
    const std::string checksum = stored && stored->is_string() ? stored->get<std::string>() : "";
    values.erase(ChecksumKey);
    const bool isWhole = checksum.empty() || checksum == Sha256(ToText(values));
    return isWhole || !pWhole ? std::optional(std::move(values)) : std::nullopt;
}

}  // namespace

/// Has the disk take over each write, and keeps a copy of it, on a thread of its own: no frame waits for that.
class Settings::Flusher {
public:
    Flusher(std::filesystem::path pFile, std::filesystem::path pCopy)
        : mFile(std::move(pFile)), mCopy(std::move(pCopy)) {}
    ~Flusher() {
        if (mThread.joinable()) {
            mThread.request_stop();
            OnWritten();
        }
    }

    void OnWritten() {
        ++mWrites;
        mWrites.notify_one();
        if (!mThread.joinable()) {
            mThread = std::jthread([this](const std::stop_token& pStop) { Work(pStop); });
        }
    }
    /// False when the disk has not taken the file, or has it damaged. Only another write helps then.
    bool Flush() {
        const std::lock_guard lock(mMutex);
        return (!mHasFailed || mFlushed != mWrites) && Take();
    }

private:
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
        const std::optional<std::string> text = FlushFile(mFile) ? ReadFile(mFile) : std::nullopt;
        mHasFailed = !FromText(text, true);
        if (!mHasFailed && text != ReadFile(mCopy)) {
            WriteFile(mCopy, *text, true);
        }
        return !mHasFailed;
    }

    const std::filesystem::path mFile, mCopy;
    std::atomic<int> mWrites = 0, mFlushed = 0;
    std::mutex mMutex;  // while the disk is asked
    bool mHasFailed = false;
    std::jthread mThread;
};

Settings& Settings::Get() {
    static Settings sSettings(Folders::Get().Persistent / "settings.json");
    return sSettings;
}

Settings::Settings(std::filesystem::path pFile)
    : mFile(std::move(pFile)),
      mValues(std::make_unique<Json>(Json::object())),
      mFlusher(std::make_unique<Flusher>(mFile, Beside(".last"))) {
    const std::optional<std::string> text = ReadFile(mFile), copy = ReadFile(Beside(".last"));
    if (std::optional<Json> values = FromText(text, true)) {
        *mValues = std::move(*values);
        if (text != copy) {
            WriteFile(Beside(".last"), *text, true);
        }
        return;
    }
    std::error_code error;
    if (!copy && !std::filesystem::exists(mFile, error)) {
        return;  // the first start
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

std::filesystem::path Settings::Beside(const char* pEnding) const {
    std::filesystem::path file = mFile;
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
}
void Settings::TakeOver(const Settings& pOther) {
    Replace(*pOther.mValues);
}

void Settings::Replace(Json pValues) {
    *mValues = std::move(pValues);
    mIsReplaced = true;
    Save();
}

bool Settings::Flush() {
    if (mHeld > 0) {
        return false;
    }
    if (!mIsUnsaved && mFlusher->Flush()) {
        return true;
    }
    Save();
    return !mIsUnsaved && mFlusher->Flush();
}

void Settings::Set(std::string_view pKey, Json pValue) {
    Json& value = (*mValues)[std::string(pKey)];
    if (value != pValue || value.type() != pValue.type()) {
        value = std::move(pValue);
        Save();
    }
}

Settings::OneWrite::~OneWrite() {
    if (--mSettings.mHeld == 0 && mSettings.mIsUnsaved) {
        mSettings.Save();
    }
}

void Settings::Save() {
    mIsUnsaved = true;
    if (mHeld > 0) {
        return;
    }
    mValues->erase(ChecksumKey);
    const std::string values = ToText(*mValues);
    std::string text = "{\n \"" + std::string(ChecksumKey) + "\": \"" + Sha256(values) + "\"";
    text.append(mValues->empty() ? "" : ",").append(values, 1);
    mIsUnsaved = !WriteFile(mFile, text);
    if (mIsUnsaved) {
        return Log::Error("Settings cannot be written to " + mFile.string());
    }
    mFlusher->OnWritten();
    if (std::exchange(mIsReplaced, false)) {
        Flush();  // the copy, too
    }
}

}  // namespace Engine
