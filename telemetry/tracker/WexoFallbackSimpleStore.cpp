#include "telemetry/tracker/WexoFallbackSimpleStore.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <array>
#include <cerrno>
#include <cstring>

namespace KELV_SDK::WexoFallbackSimpleStore {
namespace {

constexpr std::array Members = {
    std::pair(SimpleDataType::SessionID, "sessionId"), std::pair(SimpleDataType::EventTime, "eventTime"),
    std::pair(SimpleDataType::LastKnownUid, "lastKnownUid"), std::pair(SimpleDataType::TempUid, "tempUidJson")};

std::filesystem::path StorePath() {
    return Engine::Folders::Get().Persistent / "wexo_sdk_basic_store.json";
}

}  // namespace

SimpleData Load() {
    SimpleData data;
    std::string text = Engine::ReadFile(StorePath()).value_or("");
    if (text.starts_with("\xEF\xBB\xBF")) {
        text.erase(0, 3);
    }
    JsonMap members;
    WexoJsonParser::TryDeserialize(text, members, WexoJsonParser::StoredMaxDepth);
    for (const auto& [type, name] : Members) {
        const JsonValue* value = members.Find(name);
        if (value && value->index() != 0 && !value->ToText().empty()) {
            data[type] = value->ToText();
        }
    }
    return data;
}

void Save(const SimpleData& pData) {
    JsonMap members;
    for (const auto& [type, name] : Members) {
        if (const auto value = pData.find(type); value != pData.end() && !value->second.empty()) {
            members.Set(name, value->second);
        }
    }
    if (!Engine::WriteFile(StorePath(), WexoJsonParser::SerializeDictionary(members))) {
        Engine::Log::Warning(std::string("[WexoFallbackSimpleStore] 写入失败: ") + std::strerror(errno));
    }
}

void ClearAll() {
    std::error_code error;
    std::filesystem::remove(StorePath(), error);
    if (error) {
        Engine::Log::Warning("[WexoFallbackSimpleStore] 清空失败: " + error.message());
    }
}

}  // namespace KELV_SDK::WexoFallbackSimpleStore
