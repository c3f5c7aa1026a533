#include "devtools/board_tools/CurvePathEditor.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/tools/QsShaderVariantsGetManager.h"
#include "devtools/tools/ToolCommand.h"
#include "engine/core/Clock.h"
#include "engine/render/Particles.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace Tolvar;
using Eliminate::CurvePathData;

namespace {

void Frames(int pCount) {
    for (int i = 0; i < pCount; ++i) {
        Engine::Clock::Tick(1.0 / 60);
        Engine::World::Update();
        Engine::World::EndFrame();
    }
}

CurvePathData Path(const char* pPoints) {
    const std::string text = std::string(R"({"speed": [2, 4, 6], "height": [[0, 0], [1, 1]], "points": )") + pPoints + "}";
    return Engine::DataFile(text, "path").Root().As<CurvePathData>();
}

}  // namespace

TEST(CurvePathEditor, FliesAsTheBoardDoes) {
    Engine::Clock::StartFixed();
    auto& editor = Engine::SceneObject::Create("editor")->Add<CurvePathEditor>();
    const CurvePathData first = Path("[[0, 0], [1, 0], [1, 2]]"), third = Path("[[0, 0], [0, 1]]");
    editor.TestCurveData(first);
    Frames(30);
    EXPECT_TRUE(editor.IsFlying());
    Frames(60);
    EXPECT_FALSE(editor.IsFlying());
    EXPECT_NEAR(editor.FlyPosition().ConvertViewVector3().x, 1, 0.01);

    editor.mTargetPos = HMath::HVector3(glm::vec3(4, 5, 0));
    editor.SimulateFly(first, third, third);
    Frames(300);
    EXPECT_FALSE(editor.IsFlying());
    EXPECT_LT(glm::distance(editor.FlyPosition().ConvertViewVector3(), glm::vec3(4, 5, 0)), 0.2f);
    Engine::World::Quit();
}

TEST(QsShaderVariantsGetManager, KeepsTemplatesForAsLongAsTheyShowSomething) {
    auto& manager = Engine::SceneObject::Create("tools")->Add<QsShaderVariantsGetManager>();
    Engine::SceneObject& empty = *Engine::SceneObject::Create("empty");
    EXPECT_EQ(manager.CalculateTemplateLifetime(empty), manager.defaultInstantiateDelay);
    auto& particles = empty.Add<Engine::ParticleSystem>();
    particles.Duration = 2;
    particles.Lifetime = 1;
    EXPECT_EQ(manager.CalculateTemplateLifetime(empty), 1.5f);
    particles.Duration = 100;
    EXPECT_EQ(manager.CalculateTemplateLifetime(empty), 10);
    Engine::World::Quit();
}

TEST(ToolCommand, KnowsOnlyTools) {
    CommandRegistry commands;
    RegisterToolCommand(commands);
    EXPECT_THROW(commands.Run("Tool ../../secret"), std::invalid_argument);
    EXPECT_THROW(commands.Run("Tool PCVideo Nothing"), std::invalid_argument);
}
