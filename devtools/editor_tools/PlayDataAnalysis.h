#pragma once

#include "engine/scene/Component.h"
#include "framework/scene/DeveloperTool.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

/// What whoever tunes levels does with the reports of players' tries: counts them, keeps those that are of interest,
/// and looks at them in a spreadsheet.
namespace DataAnalysis {

/// A report, see Tolvar::Eliminate::DDA::LevelPlayDataMgr.
struct LevelPlayData {
    struct DDAModel {
        int Index = 0, DifficultyConfigId = 0;
    };
    struct StepModel {
        float LeftGoal = 0;  ///< what was still to be done after it, 1 for all
        int Difficulty = 0;
    };

    int adjustLeftStep = 0, dataType = 0;
    std::optional<DDAModel> ddaModel;
    float leftGoal = 0;
    int leftStep = 0, level = 0, levelVersion = 0;
    std::string region;  ///< empty when nobody has told it
    int resultState = 0;
    std::vector<StepModel> stepModelList;
    int64_t timestamp = 0;
    int totalStep = 0;
    int64_t uid = 0;
    int useDDA = 0;

    /// Throws std::exception for a text that is no report.
    void Clone(const std::string& pReport);
    /// How much a move has brought: on average, and at best.
    std::pair<float, float> CalculateDeltaGoalDatas() const;
    /// Moves beyond those that the level gives.
    int CalculateAddStep() const { return leftStep < 0 ? -leftStep : 0; }
};

/// The reports of one version of a level.
struct LevelPlayDatas {
    using List = std::vector<LevelPlayData>;
    int Level = 0, LevelVersion = 0;
    List Lst;

    /// How many reports there are of each region; a region stands where its first report does.
    std::vector<std::pair<std::string, int>> GetRegionCounter() const;

    // Each gives those that fit, in their order.
    static List FilterByRegion(const List& pList, std::span<const std::string> pRegions);
    static List FilterByResultState(const List& pList, std::span<const int> pStates);
    static List FilterByLeftStep(const List& pList, int pMin, int pMax);
    /// Tries with at most this share of the goals left, and all that are won. From 1 on everything fits.
    static List FilterByLeftGoal(const List& pList, float pMax);
    static List FilterByUseDDA(const List& pList, bool pUseDDA);
    static List FilterByDDAIndex(const List& pList, std::span<const int> pIndexes);
};

/// Has the script tools/DDA/DataTranslate/DataTranslate.py write reports into a spreadsheet.
class DataTranslate : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<int> levelEditorIds, resultStates = {0, 1, 2, 3};
    int levelVersion = 0;
    std::string readPath, writePath;  ///< a folder of reports, that of this device when empty, and the new file
    float maxLeftGoal = 1;

    bool TranslateToExcel() const;
    /// Installs what the script needs.
    static bool InitTranslator();

    /// What the script is called with.
    std::vector<std::string> PackParams() const;
    /// A text as one word of a command line. Throws for one that no program can be given.
    static std::string Quote(const std::string& pText);

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;

private:
    static bool RunCmd(const std::string& pName, const std::string& pLines);
};

}  // namespace DataAnalysis
