/*
 * Declares the link between the difficulty logic and the running game: each question of the
 * interface is answered by an override, and finished levels are saved in the background. Uploading
 * is switched on separately through StartUploads.
 */
#pragma once

#include "difficulty/DDAGame.h"
#include "difficulty/DataUploader.h"
#include "engine/async/Task.h"

namespace Tolvar {

/// The player's own game, as the difficulty sees it: scripts, tables and files.
class LiveDDAGame : public DynamicDifficultyAdjustment::DDAGame {
    using LevelPlayData = DynamicDifficultyAdjustment::Emotion::LevelPlayData;
    using DecisionTreeModel = DynamicDifficultyAdjustment::DecisionTreeModel;

public:
    // Static, so that texts can be read where no object exists; LoadText only passes on to it.
    static std::optional<std::string> Load(const std::string& pAddress);

    std::string GetUid() override;
    int GetTestId() override;
    std::optional<int> GetDDAIndex(int pLevel) override;
    int GetDDAVersion() override;
    void SetDDAVersion(int pVersion) override;
    bool GetIsSuperRainbowActive() override;

    int GetLevel() override;
    DynamicDifficultyAdjustment::DDALevel GetLevelFacts(int pLevel) override;
    std::optional<std::string> LoadText(const std::string& pAddress) override { return Load(pAddress); }
    void LoadModel(const std::string& pName,
                   std::function<void(std::shared_ptr<const DecisionTreeModel>)> pCompleted) override;

    int CountTry(const std::string& pName) override;
    void DescribeStart(LevelPlayData& pData) override;
    void DescribeEnd(LevelPlayData& pData) override;
    void Save(std::shared_ptr<LevelPlayData> pData) override;
    std::string GetRecordKey() override;

    void OnDDARatioChangeInLevel(const DynamicDifficultyAdjustment::DDARatioChangeInLevelData& pChange) override;
    void EventRecord(const DynamicDifficultyAdjustment::EventRecordData& pMove) override;

    /// What was saved goes to the developers from now on, also that of earlier runs.
    void StartUploads();

private:
    // Takes the pointer by value, so that the coroutine's frame holds the data across its waits.
    Engine::Task<> SaveAsync(std::shared_ptr<LevelPlayData> pData);
    void UploadOperationData(const std::string& pKey);

    // Empty until StartUploads; saving works without it.
    std::optional<DynamicDifficultyAdjustment::DataUploader> mUploader;
    // Runs the coroutines of LoadModel and Save. Declared after mUploader and therefore destroyed
    // before it, which matters because SaveAsync uses the uploader.
    Engine::Routines mRoutines;
};

}  // namespace Tolvar
