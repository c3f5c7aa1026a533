/*
 * Keeps the configuration tables by name in mCache, filled from the bytes that the loader gives
 * for a key. JSON is first turned into the binary payload, so both formats end in the same
 * Deserialize. Init loads the tables of SchemeType, FindScheme adds others on demand, and
 * GetScheme only looks up what is there. A table that failed stays in the cache as a null entry.
 */
#include "config/SchemeMgr.h"

#include "config/Json2BytesBundle.h"
#include "config/Scalars.h"
#include "config/TableWriter.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "telemetry/launch/LaunchTrackerMgr.h"

namespace ZelFramework::Core {

using HEnum::SchemeType;
using Scheme::Table;
using Scheme::TableType;

namespace {

std::string KeyOf(std::string_view pFile) {
    return std::string("Assets/GameData/Scheme/Json/").append(pFile);
}

}  // namespace

void SchemeMgr::Init() {
    if (HasInit) {
        return;
    }
    const Tolvar::LaunchTrackerMgr::Stage stage(Tolvar::LaunchTrackerStage::InitSchemeMgr);
    Engine::Log::Info(std::string("======> 初始化配置管理器 SchemeMgr 是否使用压缩配置: ") +
                      (mCompressed ? "True" : "False"));
    // Between these two flags Dispose does nothing, so it cannot clear the cache while tables are
    // being loaded into it.
    HasInit = true;
    InitDone = false;
    Engine::VisitEnumerators<SchemeType>([this](std::string_view, SchemeType pType) { LoadScheme(pType); });
    InitDone = true;
}

void SchemeMgr::Dispose() {
    if (!HasInit || !InitDone) {
        return;
    }
    HasInit = InitDone = false;
    mCache.clear();
}

const Table* SchemeMgr::LoadScheme(SchemeType pType) {
    return pType == SchemeType::Level ? nullptr : Load(Engine::NameOf(pType));
}

const Table* SchemeMgr::FindScheme(std::string_view pName) {
    // A null entry counts as known: a table that failed before is neither tried nor logged again
    // here. LoadScheme does try again.
    const auto known = mCache.find(pName);
    return known == mCache.end() ? Load(pName) : known->second.get();
}

const Table* SchemeMgr::Load(std::string_view pName) {
    const std::string name(pName);
    // Makes the entry before anything can fail, which is how a failure leaves its null behind.
    // References into a std::map stay valid when others are added.
    std::unique_ptr<Table>& table = mCache[name];
    if (table) {
        return table.get();
    }
    const TableType* type = TableType::Find(name);
    if (!type) {
        Engine::Log::Error("加载配置表出错！配置表（" + name + "）不存在");
        return nullptr;
    }
    const std::string key = KeyOf(name + (mCompressed ? ".bytes" : ".json"));
    std::optional<std::string> bytes = mLoad(key);
    if (!bytes || bytes->empty()) {
        Engine::Log::Error("加载配置表出错！配置表（" + name + "）不存在，\nKey：" + key);
        return nullptr;
    }
    try {
        if (!mCompressed) {
            bytes = Json2Bytes::Core::WritePayload(*type, Json2Bytes::Core::ParseJson(*bytes),
                                                   Json2Bytes::Core::Keys::AnyCase);
        }
        table = Json2Bytes::Runtime::Deserialize(*type, *bytes);
    } catch (const std::exception& error) {
        // The assignment to table did not happen when something threw, so null is returned below.
        Engine::Log::Error("反序列化配置表 " + name + " 出错；\nError：" + error.what());
    }
    return table.get();
}

void SchemeMgr::LoadAllSchemesUseBytes() {
    const std::string key = KeyOf("bundle.bytes");
    std::optional<std::string> bytes = mLoad(key);
    if (!bytes || bytes->empty()) {
        Engine::Log::Error("加载配置表出错！配置表 bundle 不存在，\nKey：" + key);
        return;
    }
    const auto bundle = Json2Bytes::Runtime::Json2BytesBundle::Load(*std::move(bytes));
    Engine::VisitEnumerators<SchemeType>([&](std::string_view pName, SchemeType) {
        if (!bundle.TryGetEntry(pName)) {
            Engine::Log::Error("加载配置表出错！配置表（" + std::string(pName) + "）不存在");
        } else if (std::unique_ptr<Table>& table = mCache[std::string(pName)]) {
            // Only a table that is really there counts as loaded; a null entry from an earlier
            // failure is filled. After Init has loaded tables, this needs a Dispose first.
            throw std::logic_error("Loaded twice: " + std::string(pName));
        } else {
            table = bundle.Deserialize(pName, *TableType::Find(pName));
        }
    });
}

const Table* SchemeMgr::GetScheme(SchemeType pType) const {
    const auto at = mCache.find(Engine::NameOf(pType));
    if (at != mCache.end() && at->second) {
        return at->second.get();
    }
    Engine::Log::Error("GetScheme error! 尚未加载配置表：" + Engine::NameOf(pType));
    return nullptr;
}

template <class T>
std::vector<T> SchemeMgr::Trans2ArrayT(std::string_view pText) {
    std::vector<T> values;
    for (;;) {
        // "1,2;3" is cut at 1, then at 3, and the last round finds no separator and takes the
        // rest. A separator at the end leaves one more, empty value: a std::string accepts it, a
        // bool throws.
        const size_t end = pText.find_first_of(",;");
        std::optional<T> value = Json2Bytes::ParseScalar<T>(pText.substr(0, end));
        if (!value) {
            throw std::invalid_argument("Not a value: " + std::string(pText.substr(0, end)));
        }
        values.push_back(*std::move(value));
        if (end == std::string_view::npos) {
            return values;
        }
        pText.remove_prefix(end + 1);
    }
}

template std::vector<int> SchemeMgr::Trans2ArrayT(std::string_view);
template std::vector<float> SchemeMgr::Trans2ArrayT(std::string_view);
template std::vector<std::string> SchemeMgr::Trans2ArrayT(std::string_view);
template std::vector<bool> SchemeMgr::Trans2ArrayT(std::string_view);

}  // namespace ZelFramework::Core
