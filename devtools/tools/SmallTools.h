#pragma once

#include "board/pipeline/LevelDataLoader.h"
#include "devtools/board_tools/FpsComponent.h"
#include "framework/scene/DeveloperTool.h"

namespace Engine {
class Sprite;
}

namespace Tolvar {

/// Draws the game with fewer pixels, step by step, and shows how long a frame takes then.
class DynamicResolutionTest : public Engine::DebugGui {
public:
    float minResolutionWidthScale = 0.5f, minResolutionHeightScale = 0.5f;
    float maxResolutionWidthScale = 1, maxResolutionHeightScale = 1;
    float scaleWidthIncrement = 0.1f, scaleHeightIncrement = 0.1f;

    void Describe(Engine::Fields& pFields) override;

private:
    void OnGui() override;
    void Step(float pWay);
    glm::vec2 mScale = glm::vec2(1);
    FrameTimings mTimings;
};

/// Shows what is known of the device, and how good it is for that.
class TqDeviceTierTest : public Engine::DebugGui {
public:
    void OnStart() override;

private:
    void OnGui() override;
};

/// Files that lie beside the program, for whoever films the game: two folders above its data, "PCTexture" has pictures
/// to stand behind a level, "PCConfig/Config.json" names the one to use, and "PCSprite" holds others in any folders.
/// Levels are in "PCLevel", see GameFacts.
class PCVideo : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<Operation> Operations() override;
    /// An empty one, to be filled in.
    static void CreateNewConfigInEditor();
    static void LoadLevelBg();
    /// A level of the folder "PCLevel"; null when it is not there or cannot be played.
    static std::shared_ptr<const Eliminate::LevelData> LoadLevelData(int pLevel, Eliminate::ELevelMode pMode);
    /// A sprite by the name of its file; the first of a name counts. Null when there is none.
    std::shared_ptr<Engine::Sprite> GetSprite(const std::string& pName);

private:
    std::map<std::string, std::shared_ptr<Engine::Sprite>> spriteFiles;
};

/// Tells whether the board in play can be a sample for the model of moves. With --tools the log says why not.
class FeatureDataHelper : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<Operation> Operations() override;
};

/// Has the visitors of the home world play an animation.
class TestVisitorAction : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<Operation> Operations() override;
};

/// Tells where the interface has a point of the world.
class RuntimeHelperInEditor : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<Operation> Operations() override;
};

}  // namespace Tolvar
