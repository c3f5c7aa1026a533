/*
 * Tests three developer tools without pictures: the editor for flight curves, the estimate of how
 * long a template is kept, and the console command that opens tools. Each test builds its object
 * or registry by hand and ends by quitting the shared world, so nothing is left for the next one.
 */
#include "devtools/board_tools/CurvePathEditor.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/tools/QsShaderVariantsGetManager.h"
#include "devtools/tools/ToolCommand.h"
#include "engine/core/Clock.h"
#include "engine/render/Particles.h"
#include "engine/scene/Scene.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using Eliminate::CurvePathData;

namespace {

// Steps of a sixtieth of a second, so 30 frames are half a second whatever the real time.
void Frames(int pCount) {
    for (int i = 0; i < pCount; ++i) {
        Engine::Clock::Tick(1.0 / 60);
        Engine::World::Update();
        Engine::World::EndFrame();
    }
}

// Speed and height are the same for every path; only the points differ. They are read from text
// just as a data file would be.
CurvePathData Path(const char* pPoints) {
    const std::string text =
        std::string(R"({"speed": [2, 4, 6], "height": [[0, 0], [1, 1]], "points": )") + pPoints + "}";
    return Engine::DataFile(text, "path").Root().As<CurvePathData>();
}

}  // namespace

TEST(CurvePathEditor, FliesAsTheBoardDoes) {
    Engine::Clock::StartFixed();
    auto& editor = Engine::SceneObject::Create("editor")->Add<CurvePathEditor>();
    const CurvePathData first = Path("[[0, 0], [1, 0], [1, 2]]"), third = Path("[[0, 0], [0, 1]]");
    editor.TestCurveData(first);
    // Still on its way after half a second, and done after one and a half.
    Frames(30);
    EXPECT_TRUE(editor.IsFlying());
    Frames(60);
    EXPECT_FALSE(editor.IsFlying());
    EXPECT_NEAR(editor.FlyPosition().ConvertViewVector3().x, 1, 0.01);

    editor.mTargetPos = HMath::HVector3(glm::vec3(4, 5, 0));
    // A flight of several curves must end at mTargetPos, although none of the curves leads there
    // by itself.
    editor.SimulateFly(first, third, third);
    Frames(300);
    EXPECT_FALSE(editor.IsFlying());
    EXPECT_LT(glm::distance(editor.FlyPosition().ConvertViewVector3(), glm::vec3(4, 5, 0)), 0.2f);

    // A new way, drawn from where the editor stands
    editor.CreatePoint(CurvePathEditor::StartPoint, {2, 2, 0});
    EXPECT_THROW(editor.GetEditCurvePath(), Engine::DataError) << "a way has two points";
    editor.CreatePoint(CurvePathEditor::EndPoint, {2, 5, 0});
    // Made after the end point, yet it comes second in the path. Points are stored relative to the
    // start: (4, 2) less (2, 2) is (2, 0).
    editor.CreatePoint(CurvePathEditor::PathPoint, {4, 2, 0});
    const CurvePathData drawn = editor.GetEditCurvePath();
    ASSERT_EQ(drawn.PathPointLst.size(), 3u);
    EXPECT_EQ(drawn.PathPointLst[1].ConvertViewVector3(), glm::vec3(2, 0, 0));
    EXPECT_EQ(drawn.VS_Curve_SampleCount, editor.CurveSampleCount);
    EXPECT_EQ(drawn.Evaluate(HMath::HInt(1)), 7);
    Engine::World::Quit();
}

TEST(QsShaderVariantsGetManager, KeepsTemplatesForAsLongAsTheyShowSomething) {
    auto& manager = Engine::SceneObject::Create("tools")->Add<QsShaderVariantsGetManager>();
    Engine::SceneObject& empty = *Engine::SceneObject::Create("empty");
    // Without particles there is nothing to measure, and the default applies.
    EXPECT_EQ(manager.CalculateTemplateLifetime(empty), manager.defaultInstantiateDelay);
    auto& particles = empty.Add<Engine::ParticleSystem>();
    particles.Duration = 2;
    particles.Lifetime = 1;
    EXPECT_EQ(manager.CalculateTemplateLifetime(empty), 1.5f);
    // However long the particles last, the template is kept for no more than 10.
    particles.Duration = 100;
    EXPECT_EQ(manager.CalculateTemplateLifetime(empty), 10);
    Engine::World::Quit();
}

TEST(ToolCommand, KnowsOnlyTools) {
    CommandRegistry commands;
    RegisterToolCommand(commands);
    // Listens only from here, so that errors of the registration do not count.
    const Engine::LogLines errors(Engine::LogLevel::Error);
    EXPECT_THROW(commands.Run("Tool ../../secret"), std::invalid_argument);
    EXPECT_THROW(commands.Run("Tool \"\""), std::invalid_argument);
    EXPECT_THAT(errors, testing::IsEmpty()) << "no file was looked for";
    // The tool is known this time, but its argument is not, and that is refused with the same
    // exception.
    EXPECT_THROW(commands.Run("Tool PCVideo Nothing"), std::invalid_argument);
    Engine::World::Quit();
}
