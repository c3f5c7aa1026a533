/*
 * Reads, writes and compares the records that describe a build and its content. ForEachField is
 * the one list of fields behind Parse, ToText and ToString, so the three agree on names and order.
 * The comparisons rest on Compare, which gives nothing for versions that do not match in form, and
 * each caller decides what that nothing means. The record that is asked plays the newer part and
 * pLast the older one.
 */
#include "resources/hotupdate/PackageVersionInfo.h"

#include "config/Scalars.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Strings.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cctype>
#include <optional>
#include <stdexcept>
#include <vector>

namespace ZelFW::BuildPackage {

namespace {

using nlohmann::ordered_json;

/// Calls pField with the name of each field and the field, in the order of the file.
template <class Record, class Function>
void ForEachField(Record& pRecord, Function pField) {
    // A field added to the struct has to be listed here as well, or it is neither read, written
    // nor logged. The names are the keys in the JSON text, so renaming one makes records already
    // stored lose that field.
    pField("Branch", pRecord.Branch);
    pField("Version", pRecord.Version);
    pField("NewVersion", pRecord.NewVersion);
    pField("UpdateType", pRecord.UpdateType);
    pField("ReGengXinVersion", pRecord.ReGengXinVersion);
    pField("IsCompletePackage", pRecord.IsCompletePackage);
    pField("CanSdkInit", pRecord.CanSdkInit);
    pField("IsTestMode", pRecord.IsTestMode);
    pField("RemoteAssetsHost", pRecord.RemoteAssetsHost);
    pField("RemoteReGengXinRootPath", pRecord.RemoteReGengXinRootPath);
    pField("IsReleaseServer", pRecord.IsReleaseServer);
    pField("NetType", pRecord.NetType);
    pField("GameMode", pRecord.GameMode);
    pField("IsCompressJsonAndLua", pRecord.IsCompressJsonAndLua);
}

int ParseNetType(const ordered_json& pValue) {
    // Once there were two servers, and a flag for the one in the house.
    if (pValue.is_boolean()) {
        // The old flag maps true to server 0 and false to server 2.
        return pValue.get<bool>() ? 0 : 2;
    }
    if (pValue.is_number_integer() && IsNetTypeValid(pValue.get<int>())) {
        return pValue.get<int>();
    }
    throw std::runtime_error("不支持的 PackageVersionInfo.NetType: " + pValue.dump());
}

// Cuts the text at its dots, so "1.4.2" gives 1, 4 and 2. One part that is no number makes the
// whole version unusable.
std::optional<std::vector<int>> Numbers(std::string_view pVersion) {
    std::vector<int> numbers;
    for (;;) {
        const std::size_t end = pVersion.find('.');
        const auto number = Json2Bytes::ParseScalar<int>(pVersion.substr(0, end));
        if (!number) {
            return std::nullopt;
        }
        numbers.push_back(*number);
        if (end == std::string_view::npos) {
            return numbers;
        }
        pVersion.remove_prefix(end + 1);
    }
}

/// Compares two versions: below 0 when the first is the lower one; nothing when they cannot be compared.
std::optional<int> Compare(std::string_view pName, const std::string& pA, const std::string& pB) {
    const auto a = Numbers(pA), b = Numbers(pB);
    if (!a || !b || a->size() != b->size()) {
        Engine::Log::Warning(std::string(pName) + (pA.empty() || pB.empty() ? " is null" : " is invalid"));
        return std::nullopt;
    }
    // Vectors compare number by number, so 1.10.0 is above 1.9.0, although as text it would come
    // first. Gives 1 when the first version is the higher one and 0 when both are equal.
    return *a < *b ? -1 : *a > *b;
}

}  // namespace

bool IsNetTypeValid(int pNetType) {
    return std::ranges::count(NetTypes, pNetType, &NetTypeInfo::Value) > 0;
}

PackageVersionInfo PackageVersionInfo::Parse(std::string_view pText) {
    PackageVersionInfo record;
    const ordered_json json = ordered_json::parse(pText);
    if (!json.is_object()) {
        throw std::runtime_error("not an object");
    }
    ForEachField(record, [&](std::string_view pName, auto& pField) {
        const auto at = std::find_if(json.items().begin(), json.items().end(),
                                     [&](const auto& pItem) { return Engine::EqualIgnoringCase(pItem.key(), pName); });
        // A field that is missing or null keeps its default from the struct. A null NetType goes
        // on to ParseNetType, which throws, so that it does not pass for the default server.
        if (at == json.items().end() || (at.value().is_null() && pName != "NetType")) {
            return;
        }
        if constexpr (std::is_same_v<decltype(pField), int&>) {
            // Several fields are int, and the address is what tells NetType, with its own rules,
            // from the others.
            pField = &pField == &record.NetType ? ParseNetType(at.value()) : at.value().template get<int>();
        } else {
            at.value().get_to(pField);
        }
    });
    return record;
}

std::string PackageVersionInfo::ToText() const {
    ordered_json json;
    ForEachField(*this, [&](const char* pName, const auto& pField) { json[pName] = pField; });
    return json.dump();
}

std::string PackageVersionInfo::ToString() const {
    std::string text;
    ForEachField(*this, [&]<class Field>(const char* pName, const Field& pField) {
        text.append(text.empty() ? "" : ", ").append(pName).append(": ");
        if constexpr (std::is_same_v<Field, std::string>) {
            text += pField;
        } else if constexpr (std::is_same_v<Field, bool>) {
            text += pField ? "True" : "False";
        } else if constexpr (std::is_enum_v<Field>) {
            text += Engine::NameOf(pField);
        } else {
            text += std::to_string(pField);
        }
    });
    return text;
}

bool PackageVersionInfo::CheckValid() const {
    // The parameter is unsigned because std::isalnum is undefined for negative values, which a
    // plain char can have in text beyond ASCII.
    const auto isPlain = [](unsigned char pChar) { return std::isalnum(pChar); };
    const auto version = Numbers(Version);
    // The tests run in this order and the first that fails gives the name for the log; later
    // faults go unmentioned. "1.4" fails at Version, having two numbers instead of three.
    const char* wrong = Branch.empty() || !std::ranges::all_of(Branch, isPlain) ? "Branch"
                        : !version || version->size() != 3                      ? "Version"
                        : NewVersion < 0 || NewVersion > 2                      ? "NewVersion"
                        : !Json2Bytes::ParseScalar<int>(ReGengXinVersion)       ? "ReGengXinVersion"
                                                                                : nullptr;
    if (wrong) {
        Engine::Log::Error(std::string(wrong) + " 格式不对!");
    }
    return !wrong;
}

// The content's own version is no part of the path: all contents published for 1.4.2 on one branch
// share an address under the same host and root.
std::string PackageVersionInfo::GetRemoteAssetsRootPath(std::string_view pPlatform) const {
    return RemoteAssetsHost + "/" + RemoteReGengXinRootPath + "/" + Branch + "/" + Version + "/" +
           std::string(pPlatform);
}

UpdateMsgType PackageVersionInfo::CheckNeedUpdate(const PackageVersionInfo& pLast) const {
    // Asks just whether the versions can be compared; which of them is higher does not matter
    // here.
    if (!Compare("version", Version, pLast.Version)) {
        return UpdateMsgType::NoUpdate;
    }
    if (NewVersion == 1 || NewVersion == 2) {
        // The cast relies on NeedBigUpdate being 1 and ForceBigUpdate being 2, so new values of
        // UpdateMsgType must not go in before them.
        return static_cast<UpdateMsgType>(NewVersion);
    }
    if (CheckNeedReGengXin(pLast) == UpdateMsgType::NoUpdate) {
        return UpdateMsgType::NoUpdate;
    }
    switch (UpdateType) {
        case ReGengXinType::ForceReGengXin: return UpdateMsgType::ForceReGengXin;
        case ReGengXinType::CanSkipReGengXin: return UpdateMsgType::CanSkipReGengXin;
        case ReGengXinType::ShowReGengXin: return UpdateMsgType::NeedReGengXin;
    }
    return UpdateMsgType::NoUpdate;
}

UpdateMsgType PackageVersionInfo::CheckNeedReGengXin(const PackageVersionInfo& pLast) const {
    // The arguments are swapped, so a result below 0 means that pLast has the older content.
    // Content versions that cannot be compared count as equal and bring no update.
    const bool newer = Compare("version", Version, pLast.Version) &&
                       Compare("ReGengXinVersion", pLast.ReGengXinVersion, ReGengXinVersion).value_or(0) < 0;
    return newer ? UpdateMsgType::NeedReGengXin : UpdateMsgType::NoUpdate;
}

bool PackageVersionInfo::CheckVersionCover(const PackageVersionInfo& pLast) const {
    const auto package = Compare("version", Version, pLast.Version);
    if (!package || *package < 0) {
        return false;
    }
    // At this point the package is not lower. 1.4.3 covers 1.4.2 whatever the content numbers are,
    // while 1.4.2 covers 1.4.2 only with higher content, such as 8 over 7.
    return Version != pLast.Version ||
           Compare("ReGengXinVersion", ReGengXinVersion, pLast.ReGengXinVersion).value_or(0) > 0;
}

bool PackageVersionInfo::CheckUseUrl(const PackageVersionInfo& pLast) const {
    // Versions that cannot be compared count as lower here, so the address of the older record is
    // used.
    return Compare("version", Version, pLast.Version).value_or(-1) < 0;
}

}  // namespace ZelFW::BuildPackage
