#pragma once

#include "config/Table.h"
#include "framework/core/Contracts.h"

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>

namespace ZelFramework {

namespace HEnum {

/// The tables that C++ reads, loaded at start, all but Level. The name of a value is the name of its table.
enum class SchemeType {
    SchemeToolsConfig,
    Cell,
    GlobalConfig,
    AutoTestScore,
    Item,
    Level,
    Level1,
    Level2,
    Level3,
    Level4,
    LevelScene,
    Cash,
    RemainStep,
    Reward,
    RewardMultiplier,
    Push,
    GlobalConfigData,
    DeviceAdapter,
    TopLevelSetting,
    TopLevel1,
    TopLevel2,
    TopLevel3,
    TopLevel4,
    Land,
    Area,
    Building,
    GlobalDecoration,
    MetaAsset,
    Vistor,
    StarLeveUp
};

}  // namespace HEnum

namespace Core {

/// The configuration tables, read by everybody: those of SchemeType are loaded at start, all others when somebody first
/// asks for them. A table that is missing or damaged is told in the log and stays away; it never stops the start.
class SchemeMgr : public IManager {
public:
    /// Gives the bytes of the file with this key, or nothing.
    using Loader = std::function<std::optional<std::string>(const std::string& pKey)>;

    /// pCompressed chooses the binary files over the JSON ones.
    SchemeMgr(Loader pLoad, bool pCompressed) : mLoad(std::move(pLoad)), mCompressed(pCompressed) {}

    void Init() override;
    void Dispose() override;

    /// Null, and a line in the log, when the table is not there; std::bad_cast when it is of another class:
    /// GetScheme<CellScheme>(SchemeType::Cell)->CellList.
    template <class T>
    const T* GetScheme(HEnum::SchemeType pType) const {
        const Scheme::Table* table = mCache.empty() ? nullptr : GetScheme(pType);
        return table ? &dynamic_cast<const T&>(*table) : nullptr;
    }
    const Scheme::Table* GetScheme(HEnum::SchemeType pType) const;
    /// Throws when it is not there.
    template <class T>
    const T& Require(HEnum::SchemeType pType) const {
        const T* table = GetScheme<T>(pType);
        return table ? *table : throw std::runtime_error("a table that is needed is missing");
    }

    /// Any table that is declared, by its name; null when it cannot be had.
    const Scheme::Table* FindScheme(std::string_view pName);

    /// Loads one table unless it is there; null when it cannot be had.
    const Scheme::Table* LoadScheme(HEnum::SchemeType pType);

    /// Loads all tables out of one bundle file. Errors in the bundle come through.
    void LoadAllSchemesUseBytes();

    /// The values of a packed column: "1,2;3" are three. Made for int, float, bool and std::string.
    template <class T>
    static std::vector<T> Trans2ArrayT(std::string_view pText);

private:
    const Scheme::Table* Load(std::string_view pName);

    Loader mLoad;
    bool mCompressed;
    // Tables by their names; null for one that could not be had.
    std::map<std::string, std::unique_ptr<Scheme::Table>, std::less<>> mCache;
};

}  // namespace Core
}  // namespace ZelFramework
