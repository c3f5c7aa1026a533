/*
 * Plays a copy of the open level on a worker while the game goes on, and shows the progress on a
 * slider. AutoTestLogic makes one try; AutoTestLogicManyTimes awaits it repeatedly and restarts
 * the level in between. mProgress is both the mark that a try is under way and the number that the
 * worker writes and OnUpdate reads. When the component is destroyed, mStop tells the worker's
 * callback to give up.
 */
#include "devtools/board_tools/AutoTestButtons.h"

#include "autotest/AutoMachine.h"
#include "autotest/ai/DecisionTreePlayer.h"
#include "board/pipeline/Boards.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "devtools/board_tools/GMSvc.h"
#include "engine/async/Jobs.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/ReadNumber.h"
#include "engine/ui/Controls.h"
#include "framework/util/Format.h"
#include "game/Managers.h"
#include "level/EliminateModule.h"
#include "widgets/dialogs/TipsUtil.h"

using Engine::ReadNumber;
using ZelFramework::Format;

namespace Tolvar {

using namespace Eliminate;

/// Waits until the player could make a move, and gives the level; null when none is open.
static Engine::Task<EcsEnv*> LevelAtRest() {
    // Looks again in each frame, so a level that closes during the wait ends it with null. A
    // missing board while the state is LevelGoing just means waiting on.
    while (GameFacts::Get().State == GameState::LevelGoing) {
        EcsEnv* env = GMSvc::Board();
        if (env && env->LogicApi->GetLevelState() == LevelState::Running && env->LogicApi->CheckBoardIsStable() &&
            env->InputApi->AllowInputFrameLoop()) {
            co_return env;
        }
        co_await Engine::NextFrame();
    }
    co_return nullptr;
}

// Drops the result, so that a single try becomes the same kind of task as the series.
static Engine::Task<> Alone(Engine::Task<bool> pTest) {
    co_await pTest;
}

void AutoTestButtons::OnWake() {
    const auto onClick = [this](const char* pName, std::function<void()> pAction) {
        Node(pName).Get<Engine::Button>()->Clicked.Add(std::move(pAction));
    };
    onClick("Btn_AutoTestSwitch", [] { TipsUtil::Show("尚不支持在手机端使用该功能！"); });
    onClick("Btn_AutoTestLogicSwitch", [this] { StartRoutine(Alone(AutoTestLogic())); });
    auto* times = Node("Ipt_AutoTestLogicManyTimes").Get<Engine::InputField>();
    // Text that is no number counts as 0, which runs no try.
    onClick("Btn_AutoTestLogicManyTimes",
            [this, times] { StartRoutine(AutoTestLogicManyTimes(ReadNumber<int>(times->Value()).value_or(0))); });
    times->Ended.Add([times](const std::string& pText) {
        if (!ReadNumber<int>(pText)) {
            TipsUtil::Show("次数输入有误！");
            times->Set("1");
        }
    });
}

void AutoTestButtons::OnUpdate() {
    if (mProgress) {
        Node("Sli_AutoTestLogicProgress").Get<Engine::Slider>()->Set(*mProgress);
    }
}

Engine::Task<bool> AutoTestButtons::AutoTestLogic() {
    // The mark is set before the first wait, so a second click during LevelAtRest is turned away
    // here, although the button is disabled only later.
    if (mProgress) {
        co_return false;
    }
    const auto progress = mProgress = std::make_shared<std::atomic<float>>(0.0f);
    struct Trying {  // the next try may begin after its end, also when the machine could not play
        AutoTestButtons& Buttons;
        Engine::Handle<Engine::Button> Button;
        ~Trying() {
            Buttons.mProgress.reset();
            if (Button) {
                Button->Interactable = true;
            }
        }
    } trying{*this, Node("Btn_AutoTestLogicSwitch").Get<Engine::Button>()};
    const EcsEnv* level = co_await LevelAtRest();
    if (!level) {
        TipsUtil::Show("当前不在消除关卡中");
        co_return false;
    }
    // The worker plays on this copy and leaves the open level as it is. Copying waits for a board
    // at rest, so no move is caught halfway.
    const std::shared_ptr<EcsEnv> board = CopyBoard(*level);
    const auto player =
        std::make_shared<AutoTestNew::DecisionTreePlayer>(AutoTestNew::AutoTestCfg::Load(), *Managers::Scheme);
    // Everything is captured by value, so the worker touches nothing of this component and can
    // outlast it.
    const auto play = [board, player, progress, stop = mStop.get_token()] {
        const auto count = [&] {
            return glm::vec2(board->LogicApi->GetRemainGoalTotalCnt(), board->LogicApi->GetRemainStep());
        };
        // At least 1, so the division below is never by zero. From 20 goals and 15 steps down to 5
        // and 9, the shares are 0.75 and 0.4, and the bar shows the larger, 0.75. The clamp covers
        // counts that grow.
        const glm::vec2 total = glm::max(count(), 1.0f);
        return AutoTestNew::PlayOut(*board, *player, [&] {
            const glm::vec2 done = (total - count()) / total;
            *progress = glm::clamp(std::max(done.x, done.y), 0.0f, 1.0f);
            return !stop.stop_requested();
        });
    };
    trying.Button->Interactable = false;
    const double start = Engine::Clock::RealTime();
    auto playing = Engine::OnWorker(play);
    const int moves = co_await playing;
    TipsUtil::Show(Format("自动化测试完成! 耗时：{0} ms", std::lround(1000 * (Engine::Clock::RealTime() - start))),
                   TipsColor::Orange);
    Engine::Log::Info(Format("{0} after {1} moves, {2} are left", Engine::NameOf(board->LogicApi->GetLevelState()),
                             moves, board->LogicApi->GetRemainStep()));
    *progress = 1;
    co_await Engine::UnscaledSeconds(1);
    *progress = 0;
    // Called by hand because Trying clears mProgress on return, after which OnUpdate would leave
    // the slider where it was.
    OnUpdate();
    co_return true;
}

// The first try plays on from the level's present state. A restart follows each finished try, also
// the last one.
Engine::Task<> AutoTestButtons::AutoTestLogicManyTimes(int pTimes) {
    TipsUtil::Show(Format("开始{0}次自动测试...", pTimes), TipsColor::Orange);
    for (int left = pTimes; left > 0; --left) {
        // False means that no level is open or another try is running; the series then ends
        // without its closing message.
        if (!co_await AutoTestLogic()) {
            co_return;
        }
        const EcsEnv* level = GMSvc::Board();
        if (!level) {
            co_return;
        }
        const auto isBack = std::make_shared<bool>(false);  // shared: the level may open after this routine has ended
        const std::function<void()> onBack = [isBack] { *isBack = true; };
        EliminateModule::Instance().RestartLevel(level->CurLevelData->Level, onBack);
        // Leaving for the hall also ends the wait, since the restarted level might then never
        // report back.
        const std::function<bool()> isOver = [isBack] { return *isBack || GameFacts::Get().State == GameState::Hall; };
        co_await Engine::Until(isOver);
    }
    TipsUtil::Show(Format("自动测试{0}次完成！", pTimes), TipsColor::Green);
}

}  // namespace Tolvar
