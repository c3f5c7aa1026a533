#include "engine/core/Settings.h"

#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <nlohmann/json.hpp>

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <fstream>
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

/// A little of the disk that nobody else can take. Where a file finds no room, the reserve takes its bytes, and the two
/// exchange their names. Were the reserve deleted instead, its room might be anybody's before it could be used.
class Settings::Reserve {
public:
    explicit Reserve(std::filesystem::path pFile) : mFile(std::move(pFile)) {}

    /// As WriteFile. Spaces may follow the bytes, which Read leaves out.
    bool Write(const std::filesystem::path& pFile, std::string_view pBytes, bool pFlush = false) {
        if (WriteFile(pFile, pBytes, pFlush)) {
            return true;
        }
        const std::lock_guard lock(mMutex);
        return Fill(pBytes) && TakeNameOf(pFile);
    }
    std::optional<std::string> Read(const std::filesystem::path& pFile) {
        const std::lock_guard lock(mMutex);  // the file may have become the reserve once it is open
        std::optional<std::string> text = ReadFile(pFile);
        if (text) {
            text->resize(text->find_last_not_of(' ') + 1);
        }
        return text;
    }
    /// What it has kept of the files that it took the place of is gone.
    void Forget() {
        const std::lock_guard lock(mMutex);
        Fill("");
    }
    /// Gives it as much room as there is, and the same to the files, since each may be the next reserve.
    void Lay(const std::filesystem::path& pFile, const std::filesystem::path& pCopy) {
        constexpr off_t Least = 4 << 10, Whole = 128 << 10;
        const std::lock_guard lock(mMutex);
        std::ofstream(mFile, std::ios::app);  // there may be none yet
        std::error_code unknown;
        const bool isScarce = std::filesystem::space(mFile, unknown).available < 4 * Whole;
        for (off_t room = isScarce ? Least : Whole; room <= Whole; room *= 2) {  // so that each has its share
            for (const std::filesystem::path& path : {mFile, pFile, pCopy}) {
                if (const int file = open(path.c_str(), O_WRONLY | O_CLOEXEC); file >= 0) {
                    fallocate(file, FALLOC_FL_KEEP_SIZE, 0, room);
                    close(file);
                }
            }
        }
    }

private:
    /// In place, so that no room is given away. Unless the disk has it before it takes a file's name, a power failure
    /// could bring back what was there.
    bool Fill(std::string_view pBytes) const {
        std::error_code missing;
        const auto size = std::filesystem::file_size(mFile, missing);
        std::fstream file(mFile, std::ios::in | std::ios::out | std::ios::binary);
        file << pBytes << std::string(missing || size < pBytes.size() ? 0 : size - pBytes.size(), ' ');
        file.close();
        return file && FlushFile(mFile);
    }
    bool TakeNameOf(const std::filesystem::path& pFile) const {
        return renameat2(AT_FDCWD, mFile.c_str(), AT_FDCWD, pFile.c_str(), RENAME_EXCHANGE) == 0 ||
               std::rename(mFile.c_str(), pFile.c_str()) == 0;  // there is none yet, or the system cannot exchange
    }

    const std::filesystem::path mFile;
    std::mutex mMutex;
};

/// Has the disk take over each write, and keeps a copy of it, on a thread of its own: no frame waits for that.
class Settings::Flusher {
public:
    Flusher(std::filesystem::path pFile, std::filesystem::path pCopy, Reserve& pReserve)
        : mFile(std::move(pFile)), mCopy(std::move(pCopy)), mReserve(pReserve) {}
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
    bool HasFailed() const { return mHasFailed; }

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
        const std::optional<std::string> text = FlushFile(mFile) ? mReserve.Read(mFile) : std::nullopt;
        mHasFailed = !FromText(text, true);
        if (!mHasFailed && text != mReserve.Read(mCopy)) {
            mReserve.Write(mCopy, *text, true);
        }
        mReserve.Lay(mFile, mCopy);
        return !mHasFailed;
    }

    const std::filesystem::path mFile, mCopy;
    Reserve& mReserve;
    std::atomic<int> mWrites = 0, mFlushed = 0;
    std::mutex mMutex;  // while the disk is asked
    std::atomic<bool> mHasFailed = false;
    std::jthread mThread;
};

Settings& Settings::Get() {
    static Settings sSettings(Folders::Get().Persistent / "settings.json");
    return sSettings;
}

Settings::Settings(std::filesystem::path pFile)
    : mFile(std::move(pFile)),
      mValues(std::make_unique<Json>(Json::object())),
      mReserve(std::make_unique<Reserve>(Beside(".reserve"))),
      mFlusher(std::make_unique<Flusher>(mFile, Beside(".last"), *mReserve)) {
    const std::optional<std::string> text = mReserve->Read(mFile), copy = mReserve->Read(Beside(".last"));
    if (std::optional<Json> values = FromText(text, true)) {
        *mValues = std::move(*values);
        if (text != copy) {
            mReserve->Write(Beside(".last"), *text, true);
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

bool Settings::HasFailed() const {
    return mIsUnsaved || mFlusher->HasFailed();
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
    if (--mSettings.mHeld == 0 && mSettings.mHasChanged) {
        mSettings.Save();
    }
}

void Settings::Save() {
    mHasChanged = mHeld > 0;
    if (mHasChanged) {
        return;
    }
    mValues->erase(ChecksumKey);
    const std::string values = ToText(*mValues);
    std::string text = "{\n \"" + std::string(ChecksumKey) + "\": \"" + Sha256(values) + "\"";
    text.append(mValues->empty() ? "" : ",").append(values, 1);
    mIsUnsaved = !mReserve->Write(mFile, text);
    if (mIsUnsaved) {
        return Log::Error("Settings cannot be written to " + mFile.string());
    }
    mFlusher->OnWritten();
    if (std::exchange(mIsReplaced, false)) {
        Flush();  // the copy, too
        mReserve->Forget();
    }
}

}  // namespace Engine
