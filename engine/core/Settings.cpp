#include "engine/core/Settings.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <nlohmann/json.hpp>

#include <utility>

namespace Engine {
using Json = nlohmann::json;
namespace {

const Json* Find(const Json& pValues, std::string_view pKey) {
    auto found = pValues.find(pKey);
    return found == pValues.end() ? nullptr : &*found;
}

}  // namespace

Settings& Settings::Get() {
    static Settings sSettings(Folders::Get().Persistent / "settings.json");
    return sSettings;
}

Settings::Settings(std::filesystem::path pFile)
    : mFile(std::move(pFile)), mValues(std::make_unique<Json>(Json::object())) {
    std::filesystem::path lastStart = mFile, aside = mFile;
    lastStart += ".last";
    aside += ".damaged";
    const std::optional<std::string> text = ReadFile(mFile);
    if (!text) {
        return;
    }
    Json values = Json::parse(*text, nullptr, false);
    if (values.is_object()) {
        WriteFile(lastStart, *text);
        *mValues = std::move(values);
        return;
    }
    // Kept aside: the next change would otherwise write over what may still be mended by hand.
    std::error_code error;
    std::filesystem::rename(mFile, aside, error);
    values = Json::parse(ReadFile(lastStart).value_or(""), nullptr, false);
    const bool hasLast = values.is_object();
    if (hasLast) {
        *mValues = std::move(values);
    }
    Log::Error("Settings in " + mFile.string() + " cannot be read; starting with " +
               (hasLast ? "those of the last start" : "none") + ", the file is kept as " + aside.string());
}

Settings::~Settings() = default;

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
    *mValues = Json::object();
    Save();
}

void Settings::Set(std::string_view pKey, Json pValue) {
    Json& value = (*mValues)[std::string(pKey)];
    if (value != pValue || value.type() != pValue.type()) {
        value = std::move(pValue);
        Save();
    }
}

Settings::OneWrite::~OneWrite() {
    if (--mSettings.mHeld == 0 && std::exchange(mSettings.mHasChanged, false)) {
        mSettings.Save();
    }
}

void Settings::Save() {
    if (mHeld > 0) {
        mHasChanged = true;
        return;
    }
    // Bytes that are no UTF-8 would make the whole file unreadable; they are replaced.
    if (!WriteFile(mFile, mValues->dump(1, ' ', false, Json::error_handler_t::replace))) {
        Log::Error("Settings cannot be written to " + mFile.string());
    }
}

}  // namespace Engine
