/*
 * Reads play reports from JSON, counts and filters them, and has a script turn a folder of reports
 * into a spreadsheet. Clone fills one report, and the filters return new lists, so they can be
 * chained while the source list stays as it was. The spreadsheet does not use these parsed
 * reports: PackParams turns the settings into words, TranslateToExcel quotes them into a command
 * line, and RunCmd writes that into a shell script and runs it.
 */
#include "devtools/editor_tools/PlayDataAnalysis.h"

#include "engine/core/Data.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "ids/LevelFolders.h"

#include <nlohmann/json.hpp>

#include <array>
#include <cstdio>
#include <limits>

using ZelFramework::Format;

namespace DataAnalysis {

// ---- One report

void LevelPlayData::Clone(const std::string& pReport) {
    const auto report = nlohmann::json::parse(pReport);
    // Both at and get_to throw, for a missing name and for a wrong type, so every field taken this
    // way is required. Fields taken before the throw keep their new values.
    const auto take = [&](const char* pName, auto& pField) { report.at(pName).get_to(pField); };
    take("adjustLeftStep", adjustLeftStep);
    take("dataType", dataType);
    take("leftGoal", leftGoal);
    take("leftStep", leftStep);
    take("level", level);
    take("levelVersion", levelVersion);
    take("resultState", resultState);
    take("timestamp", timestamp);
    take("totalStep", totalStep);
    take("uid", uid);
    take("useDDA", useDDA);
    // The name must be there, but its value may be null or another type, which becomes an empty
    // region.
    region = report.at("region").is_string() ? report.at("region") : "";
    // Two fields are texts that hold JSON again.
    ddaModel.reset();
    // The text of the model is parsed only when useDDA is set, so otherwise it may hold anything.
    // The reset above drops a model left from an earlier Clone.
    if (useDDA != 0) {
        const auto model = nlohmann::json::parse(report.at("ddaModel").get<std::string>());
        ddaModel = {model.at("Index"), model.at("DifficultyConfigId")};
    }
    // Without this, a second Clone into the same object would append its steps to the old ones.
    stepModelList.clear();
    for (const auto& step : nlohmann::json::parse(report.at("stepModelList").get<std::string>())) {
        stepModelList.push_back({step.at("LeftGoal"), step.at("Difficulty")});
    }
}

std::pair<float, float> LevelPlayData::CalculateDeltaGoalDatas() const {
    // Answered here because the division below would be zero by zero.
    if (stepModelList.empty()) {
        return {0, 0};
    }
    float sum = 0, most = std::numeric_limits<float>::lowest();
    for (size_t i = 1; i < stepModelList.size(); ++i) {
        const float change = std::abs(stepModelList[i].LeftGoal - stepModelList[i - 1].LeftGoal);
        sum += change;
        most = std::max(most, change);
    }
    return {sum / static_cast<float>(stepModelList.size()), most};
}

// ---- Many

namespace {

template <class Test>
LevelPlayDatas::List Filter(const LevelPlayDatas::List& pList, Test pTest) {
    // Holds full copies of the reports, step lists included, so the result does not depend on
    // pList afterwards.
    LevelPlayDatas::List fitting;
    std::ranges::copy_if(pList, std::back_inserter(fitting), pTest);
    return fitting;
}
template <class List, class T>
bool Has(const List& pList, const T& pValue) {
    return std::ranges::count(pList, pValue) > 0;
}

}  // namespace

std::vector<std::pair<std::string, int>> LevelPlayDatas::GetRegionCounter() const {
    std::vector<std::pair<std::string, int>> counts;
    for (const LevelPlayData& data : Lst) {
        // A linear search in a vector keeps the order of first appearance, which a map would lose:
        // regions B, A, B give {B, 2}, {A, 1}. The insert may move the storage, hence known takes
        // the iterator it returns.
        auto known = std::ranges::find(counts, data.region, &std::pair<std::string, int>::first);
        if (known == counts.end()) {
            known = counts.insert(known, {data.region, 0});
        }
        ++known->second;
    }
    return counts;
}

LevelPlayDatas::List LevelPlayDatas::FilterByRegion(const List& pList, std::span<const std::string> pRegions) {
    // The lambda copies the span, not the texts it points to, which is enough because Filter is
    // done before this returns.
    return Filter(pList, [=](const LevelPlayData& pData) { return Has(pRegions, pData.region); });
}
LevelPlayDatas::List LevelPlayDatas::FilterByResultState(const List& pList, std::span<const int> pStates) {
    return Filter(pList, [=](const LevelPlayData& pData) { return Has(pStates, pData.resultState); });
}
LevelPlayDatas::List LevelPlayDatas::FilterByLeftStep(const List& pList, int pMin, int pMax) {
    return Filter(pList, [=](const LevelPlayData& pData) {
        // Both ends belong to the range: 3 to 5 keeps 3, 4 and 5. With pMin above pMax nothing
        // fits.
        return pMin <= pData.adjustLeftStep && pData.adjustLeftStep <= pMax;
    });
}
LevelPlayDatas::List LevelPlayDatas::FilterByLeftGoal(const List& pList, float pMax) {
    return Filter(pList, [=](const LevelPlayData& pData) {
        // With pMax 0.2, a report of resultState 1 and leftGoal 0.1 stays when leftStep is 0 and
        // goes when it is 2. A resultState of 0 passes whatever the other two hold.
        return !(pMax < 1) || pData.resultState == 0 || (pData.leftGoal <= pMax && pData.leftStep <= 0);
    });
}
LevelPlayDatas::List LevelPlayDatas::FilterByUseDDA(const List& pList, bool pUseDDA) {
    return Filter(pList, [=](const LevelPlayData& pData) { return pData.useDDA == static_cast<int>(pUseDDA); });
}
LevelPlayDatas::List LevelPlayDatas::FilterByDDAIndex(const List& pList, std::span<const int> pIndexes) {
    // The model is tested before its Index is read, since Clone leaves it empty when useDDA is 0.
    return Filter(pList,
                  [=](const LevelPlayData& pData) { return pData.ddaModel && Has(pIndexes, pData.ddaModel->Index); });
}

// ---- The spreadsheet

namespace {

/// The project's, two folders above that of the build.
std::filesystem::path ScriptFolder() {
    // weakly_canonical resolves the ".." parts and accepts a path whose end does not exist, so
    // RunCmd has to check for the folder itself.
    return std::filesystem::weakly_canonical(Engine::Folders::Get().Data / "../../../tools/DDA/DataTranslate");
}

}  // namespace

std::vector<std::string> DataTranslate::PackParams() const {
    const auto list = [](const std::vector<int>& pNumbers) { return nlohmann::json(pNumbers).dump(); };
    const std::string from = readPath.empty() ? Tolvar::LevelFolders::LevelPlayData().string() : readPath;
    // The script gets these by position, so their order is part of the agreement with it. A list
    // becomes one word, {3, 5} being "[3,5]", and an empty writePath still takes its place once
    // quoted.
    return {list(levelEditorIds), std::to_string(levelVersion), from, writePath,
            list(resultStates),   Format("{0}", maxLeftGoal)};
}

std::string DataTranslate::Quote(const std::string& pText) {
    // Command lines are C strings, which would end at the zero and lose the rest.
    if (pText.find('\0') != std::string::npos) {
        throw std::invalid_argument("A path has a zero in it");
    }
    std::string quoted = "'";
    for (const char letter : pText) {
        // Within single quotes the shell takes everything literally except the quote itself, so
        // each one closes the text, adds an escaped quote and opens it again: it's becomes
        // 'it'\''s'.
        quoted += letter == '\'' ? std::string("'\\''") : std::string(1, letter);
    }
    return quoted + "'";
}

/// Writes the lines into a file of their own, for whoever wants to do it again, and runs that.
bool DataTranslate::RunCmd(const std::string& pName, const std::string& pLines) {
    const std::filesystem::path script = ScriptFolder() / pName;
    // The cd lets the lines name files relative to the script's folder, as "./DataTranslate.py"
    // does.
    const std::string text = "cd " + Quote(ScriptFolder().string()) + "\n" + pLines + "\n";
    if (!std::filesystem::is_directory(ScriptFolder()) || !Engine::WriteFile(script, text)) {
        throw std::runtime_error("The script " + script.string() + " cannot be written");
    }
    // popen hands back only standard output, so errors are joined to it for the log. Starting it
    // through sh means the script needs no execute permission.
    std::FILE* const output = popen(("sh " + Quote(script.string()) + " 2>&1").c_str(), "r");
    std::string told;
    // Each call reads at most 255 characters, so a longer line arrives in pieces that are joined
    // again. If popen failed, the loop does not start.
    for (std::array<char, 256> part; output && std::fgets(part.data(), part.size(), output);) {
        told += part.data();
    }
    told = Engine::Trimmed(told);
    // pclose waits for the script and gives its status, 0 for success. The test of output keeps a
    // null pointer away from it.
    const bool isDone = output && pclose(output) == 0;
    if (isDone) {
        Engine::Log::Info(told);
    } else {
        Engine::Log::Error(Format("RunCmd error! cmdPath:{0} args:{1}\nerror:{2}", script.string(), "", told));
    }
    return isDone;
}

bool DataTranslate::TranslateToExcel() const {
    std::string line = "./DataTranslate.py";
    for (const std::string& word : PackParams()) {
        line += " " + Quote(word);
    }
    return RunCmd("DataTranslate.sh", line);
}

bool DataTranslate::InitTranslator() {
    return RunCmd("InitTranslator.sh", "apt-get install --yes python3-xlsxwriter");
}

std::vector<ZelFramework::DeveloperTool::Operation> DataTranslate::Operations() {
    // The first operation holds this, so the list must not outlive the object.
    return {{"TranslateToExcel",
             [this](const std::string& pFile) {
                 // A chosen file stays in writePath for later runs; an empty one means the earlier
                 // choice.
                 writePath = pFile.empty() ? writePath : pFile;
                 TranslateToExcel();
             }},
            {"InitTranslator", [] { InitTranslator(); }}};
}

void DataTranslate::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(levelEditorIds, levelVersion, readPath, writePath, resultStates, maxLeftGoal);
}

}  // namespace DataAnalysis
