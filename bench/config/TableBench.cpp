/*
 * Times how long a scheme manager takes to load its tables, from one binary bundle and from JSON
 * text. The bundle is built ahead of the timed loop, saved to a temporary file and read back, so
 * its loop takes the bytes from memory. The JSON loop reads its files while it is timed.
 */
#include "config/Json2BytesBundle.h"
#include "config/LevelTables.h"
#include "config/TableWriter.h"
#include "engine/core/Files.h"

#include <benchmark/benchmark.h>

using namespace Json2Bytes;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::Scheme::TableType;

namespace {

/// The shipped tables, with the cell table repeated up to 5,000 rows.
std::string BigBundle() {
    const auto file = std::filesystem::temp_directory_path() / "tolvar_bench.bytes";
    Runtime::Json2BytesBundle bundle;
    std::map<std::string, std::string> texts = ZelFramework::Core::LevelTables("assets");
    for (const auto& entry : std::filesystem::directory_iterator("assets/GameData/Scheme/Json")) {
        // emplace leaves an existing entry alone, so a table that LevelTables gave wins over a
        // file with the same stem.
        texts.emplace(entry.path().stem(), Engine::ReadFile(entry.path()).value());
    }
    for (const auto& [name, text] : texts) {
        Core::JsonValue table = Core::ParseJson(text);
        std::vector<Core::JsonValue>& rows = table.Items[0].Items;
        // Copies run after the originals and then after earlier copies: with 3 rows, i = 3 repeats
        // the first copy. The table needs at least one row to start from.
        for (size_t i = 0; name == "Cell" && rows.size() < 5000; ++i) {
            rows.push_back(Core::JsonValue(rows[i]));
        }
        bundle.AddEntry(name, Core::WritePayload(*TableType::Find(name), table, Core::Keys::Exact));
    }
    // A bundle has this one, too, which does not ship.
    bundle.AddEntry("Level", Core::WritePayload(*TableType::Find("Level"), Core::ParseJson(R"({"LevelList": []})"),
                                                Core::Keys::Exact));
    bundle.SaveToFile(file);
    return Engine::ReadFile(file).value();
}

void StartUpTablesFromTheBundle(benchmark::State& pState) {
    const std::string bytes = BigBundle();
    for (auto _ : pState) {
        SchemeMgr tables([&](const std::string&) { return bytes; }, true);
        tables.LoadAllSchemesUseBytes();
    }
}
BENCHMARK(StartUpTablesFromTheBundle)->Unit(benchmark::kMillisecond);

void StartUpTablesFromJson(benchmark::State& pState) {
    for (auto _ : pState) {
        // The key is taken by value because replace changes it: only its first character becomes
        // "a".
        SchemeMgr tables([](std::string pKey) { return Engine::ReadFile(pKey.replace(0, 1, "a")); }, false);
        tables.Init();
    }
}
BENCHMARK(StartUpTablesFromJson)->Unit(benchmark::kMillisecond);

}  // namespace
