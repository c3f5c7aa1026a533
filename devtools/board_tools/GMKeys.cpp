/*
 * Runs developer commands for keys and mouse buttons. Tables pair a key with a function, and
 * HandleGMKeys, which GMSvc::OnUpdate calls, goes through them in order: commands that work
 * anywhere, then, once a running level has been found, the level's keys, those held with Space,
 * and clicks on the grid under the pointer. The level functions take that check for granted. What
 * has to last from one frame to another, such as whether Space was pressed alone, stays in statics
 * of the functions.
 */
#include "devtools/board_tools/GMKeys.h"

#include "autotest/ai/Players.h"
#include "board/model/components/Managers.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/view/BoardView.h"
#include "board/view/CameraViewController.h"
#include "board/view/LightSimulator.h"
#include "devtools/AuthoringTools.h"
#include "devtools/board_tools/GMSvc.h"
#include "devtools/board_tools/ResolutionSetup.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/input/Input.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/timers/TimerService.h"
#include "game/Managers.h"
#include "ids/GlobalEvent.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/rewards/RewardAnimController.h"
#include "resources/IResService.h"
#include "widgets/dialogs/TipsUtil.h"

using Engine::Input;
using Engine::Key;
using Engine::KeyOf;
using Engine::NameOf;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

namespace {

// pFirst is the code of the key for 1, and the codes run on from there to 9 and then 0. Adding 9
// modulo 10 turns 1 into offset 0, 9 into 8 and 0 into 9, so Digit(1) is 30 and Keypad(0) is 98.
constexpr Key NumberKey(int pFirst, int pDigit) {  // 0 comes last on keyboards
    return static_cast<Key>(pFirst + (pDigit + 9) % 10);
}
constexpr Key Digit(int pDigit) {
    return NumberKey(30, pDigit);
}
constexpr Key Keypad(int pDigit) {
    return NumberKey(89, pDigit);
}

BoardView& View() {
    return *EliminateModule::Instance().View;
}

// ---- Anywhere

void UsualSpeed() {
    GMSvc::Speed<100>();
    // The module or its board may be missing; the speed has gone back to a ratio of 1 by then, and
    // just the forecast of the remaining steps is left out.
    if (const DDAModule* difficulty = DDAModule::Instance(); difficulty && difficulty->Board) {
        Engine::Log::Warning(ZelFramework::Format("预测关卡完成时的剩余步数：{0}",
                                                  difficulty->Board->Recorder.PredictRemainStepInLevelFail()));
    }
}

void TellMove() {
    if (EcsEnv* env = GMSvc::Board()) {
        const auto move = AutoTestNew::LookAheadPlayer(1).AITurn(*env);
        HLog::Debug(move ? move->ToString() : "no move");
    }
}

/// 1 for views, 2 for effects.
template <int Kind>
void TellPools() {
    View().GetPool().DebugPoolsInfo(Kind);
}

void AddTopLevelTip() {
    ZelDriver::GlobalEventSvc->Publish(ZelFramework::GlobalEvent::Global_Add50PVPLevelTip);
}

// These run without arguments and before HandleGMKeys looks for a level, so TellMove and
// ToggleSuperRainbowMode ask GMSvc::Board() themselves. The latter needs a lambda, since a
// function pointer drops the default of its parameter. Speeds are percentages: T gives the ratio 5
// / 100 = 0.05 and R gives 16. B also serves GridClicks, so pressing it for a click logs the view
// pools as well.
constexpr std::pair<Key, void (*)()> AnywhereKeys[] = {
    {KeyOf('T'), &GMSvc::Speed<5>},
    {KeyOf('Q'), &GMSvc::Speed<20>},
    {KeyOf('W'), &UsualSpeed},
    {KeyOf('E'), &GMSvc::Speed<400>},
    {KeyOf('R'), &GMSvc::Speed<1600>},
    {KeyOf('X'), &TellMove},
    {KeyOf('B'), &TellPools<1>},
    {KeyOf('C'), &TellPools<2>},
    {KeyOf('S'), [] { GMSvc::ToggleSuperRainbowMode(); }},
    {KeyOf('Y'), &AddTopLevelTip},
};

// ---- In a level

template <int Count>
void AddStep(EcsEnv& pEnv) {
    pEnv.LogicApi->AddStep(Count, false);
}

void UseStep(EcsEnv& pEnv) {
    pEnv.MatchApi->TryMatchInCurFrame();
    pEnv.LogicApi->UseStep(0);
}

void Charge(EcsEnv& pEnv) {
    pEnv.ChargeApi->AddChargeScore(500);
}

void Win(EcsEnv& pEnv) {
    const LevelState state = pEnv.LogicApi->GetLevelState();
    if (state == LevelState::DeadGame) {
        HLog::Error("死局关卡不可空格跳过!");
    } else if (state == LevelState::Running) {
        pEnv.LogicApi->SetLevelState(LevelState::Success);
    } else {  // its introduction would find the level over, and "Out of moves" would stay
        TipsUtil::Show("The level does not run");
    }
}

void RefreshPools(EcsEnv&) {
    using ParticleShadow2D::Core::ResRefresh;
    if (const auto pools = ZelDriver::GlobalResSvc->LoadAsset<ResRefresh>("GameData/Config/ResRefresh.json")) {
        pools->Refresh();
    }
}

constexpr std::pair<Key, void (*)(EcsEnv&)> LevelKeys[] = {
    {KeyOf('A'), &AddStep<-1>}, {KeyOf('Z'), &AddStep<1>},   {KeyOf('D'), &UseStep},
    {KeyOf('U'), &Charge},      {KeyOf('V'), &RefreshPools},
};

// ---- In a level, with the blank held: for films, and to see how things look

/// Null when the scene has no such object, which the log tells.
Engine::SceneObject* FindInScene(const char* pName) {
    Engine::SceneObject* object = Engine::Scene::Find(pName);
    if (!object) {
        HLog::Warning("The scene has no {0}", pName);
    }
    return object;
}

void SwitchBackground() {
    // The flag, not the sprite, says what comes next: the first press enables the sprite, the
    // second disables it. Presses without VideoBg do not count. A colour chosen later in
    // ResolutionSetup shows after the next switch.
    static bool sIsGreen = false;
    if (const Engine::SceneObject* background = FindInScene("VideoBg")) {
        auto* sprite = background->Get<Engine::SpriteRenderer>();
        sprite->SetEnabled(sIsGreen ^= true);
        sprite->Color = ResolutionSetup::Color();
    }
}

void SwitchBoard() {
    static EntityRef sGreen;  // the board; each level has another one
    constexpr int White = 999;
    LogicContext& context = GMSvc::Board()->Context;
    // The exchange empties sGreen before the old value is looked up. If that board is in this
    // level, it is the coloured one, and the level's own views come back. Otherwise, on the first
    // press or with a board from an earlier level, the present board is noted and coloured.
    // GMSvc::Board() needs no null test here, as HandleGMKeys has already found a level.
    if (context.Find(std::exchange(sGreen, {}))) {
        View().InitCombineViews(EliminateModule::Instance().Scenes->GetBoardId());
    } else {
        sGreen = *context.EntityOf<Board>();
        View().InitCombineViews(White, ResolutionSetup::Color());
    }
}

void SwitchInterface() {
    std::vector<Engine::SceneObject*> shown = {Managers::LuaUI->GetWindow("Level"), GMSvc::Instance()->View.Go()};
    std::erase(shown, nullptr);
    // Both are hidden as soon as one of them shows, and shown when neither does. With the level
    // window open and the panel hidden, the first press hides both and the second shows both, the
    // panel included.
    const bool isHidden = std::ranges::none_of(shown, &Engine::SceneObject::ActiveSelf);
    for (Engine::SceneObject* object : shown) {
        object->SetActive(isHidden);
    }
    TipsUtil::Show(isHidden ? "Open UI" : "Close UI", TipsColor::Orange);
}

/// How far apart the board's depths look: ten pieces behind one another, where the pointer is.
void TestDepths(const glm::vec3& pPoint) {
    static std::vector<Engine::Handle<Engine::SceneObject>> sPoints;
    for (const auto& point : std::exchange(sPoints, {})) {
        ZelDriver::GlobalResSvc->ReleaseInstance(point);
    }
    const glm::vec3 eye = Engine::Camera::Main()->Owner().Position();
    // Ten steps of 0.99 lead from 9.9 to 0.99, so the z of place goes from -9.9 to -0.99. That
    // decides the seen x, y and scale; the piece itself gets a z from -10 to -8.2 in steps of 0.2,
    // and an Order from 5000 down to 4991.
    float depth = 9.9f;
    for (int i = 0; i < 10; ++i, depth -= 0.98999995f) {
        const glm::vec3 place(pPoint.x, pPoint.y, -depth);
        const glm::vec3 seen = CameraViewController::WorldPos2PerspectivePos(place, eye);
        Engine::SceneObject* point = ZelDriver::GlobalResSvc->Instantiate("template_elicell_normal1");
        point->SetPosition({seen.x, seen.y, static_cast<float>(i) * 0.2f - 10});
        point->SetLocalScale(CameraViewController::Scale2PerspectiveScale(place, eye) * LightSimulator::CellSkinScale);
        auto* skin = point->Find<Engine::SpriteRenderer>("skin1");
        skin->Sprite = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>("sprite_elicell_normal1");
        skin->Order = 5000 - i;
        sPoints.push_back(point);
    }
}

void TestCoins(const glm::vec3& pPoint) {
    const auto flight =
        RewardAnimController::Instance().CreateRewardFlyAnim(RewardFlyAnimType::LevelSuccess_CollectCoin);
    Engine::SceneObject* target = FindInScene("coinbegin1");
    if (flight && target) {
        flight->SetAutoDestroy();
        flight->ProcessAnim({.Count = 1501, .BeginPos = pPoint, .Target = target, .Completed = [] {
                                 HLog::Debug("collectAnim done!");
                             }});
    }
}

constexpr std::pair<Key, void (*)()> FilmKeys[] = {
    {Keypad(0), &SwitchBackground},
    {Keypad(1), &SwitchBoard},
    {Keypad(3), &SwitchInterface},
};
constexpr std::pair<int, void (*)(const glm::vec3& pPoint)> FilmButtons[] = {{0, &TestCoins}, {1, &TestDepths}};

// ---- On the grid that the pointer is on, with a key held

std::string CellEntity2String(const Entity* pCell) {
    if (!pCell) {
        return "null";
    }
    // A piece without a colour or without Hp is told as None and 0, for example a Row without both
    // as [Row, None, 0]; so 0 can also mean that there is no Hp at all.
    const ColorType color = pCell->Has<CellColor>() ? pCell->Get<CellColor>().Value : ColorType::None;
    const int hp = pCell->Has<Hp>() ? pCell->Get<Hp>().Value : 0;
    return ZelFramework::Format("[{0}, {1}, {2}]", NameOf(pCell->Get<Cell>().CellType), NameOf(color), hp);
}

void TellGrid(const Entity& pGrid) {
    using ZelFramework::LogColor;
    std::string text = "Grid : " + HLog::AddColor(pGrid.Get<GridPos>().Value.ToString(), LogColor::Green) + "\n";
    const auto add = [&](const char* pName, const Entity* pCell, LogColor pColor) {
        text += std::string(pName) + " : " + HLog::AddColor(CellEntity2String(pCell), pColor) + "\n";
    };
    add("top", pGrid.CellIn<Top>(), LogColor::Red);
    add("mid", pGrid.CellIn<Mid>(), LogColor::Orange);
    add("bottom", pGrid.CellIn<Bottom>(), LogColor::Blue);
    if (pGrid.Has<LockingGrid>()) {
        const auto& lock = pGrid.Get<LockingGrid>();
        text += ZelFramework::Format("Grid locked : {0}, {1}/{2}\n", NameOf(lock.LockReason), lock.CurFrame,
                                     lock.TargetFrame);
    }
    HLog::Debug(text);

    // A label on the grid shows the topmost piece for a moment.
    const Entity* seen = pGrid.CellIn<Top>() ? pGrid.CellIn<Top>() : pGrid.CellIn<Mid>();
    const Engine::Handle<Engine::SceneObject> info = GMSvc::Instance()->View.CreateTinyInfo(
        CellEntity2String(seen), {0, 0, 0, 0.8f}, pGrid.Get<Position>().Value.ConvertViewVector3());
    // The label may be missing from the start, as CreateTinyInfo can return null, or may be gone
    // when the two seconds are over; the handle is tested for both.
    const auto remove = [info](int) {
        if (info) {
            info->Destroy();
        }
    };
    ZelDriver::GlobalTimerSvc->AddTimer(2, ZelFramework::Core::TimeUnit::Second, remove);
}

template <bool IsShown>
void ShowOutline(const Entity& pGrid) {
    View().SetGridActive(pGrid.Get<GridPos>().Value, IsShown);
}

constexpr struct {
    Key Held;
    int Button;
    void (*Run)(const Entity& pGrid);
} GridClicks[] = {
    {KeyOf('B'), 0, &ShowOutline<false>},
    {KeyOf('B'), 1, &ShowOutline<true>},
    {Keypad(9), 0, &TellGrid},
    {Digit(9), 0, &TellGrid},
};

/// What the right button puts on a grid while a key is held.
constexpr struct Piece {
    Key Held;
    CellType Type;
    ColorType Color = ColorType::None;
} Pieces[] = {
    {Keypad(0), CellType::Row},
    {Keypad(1), CellType::Col},
    {Keypad(2), CellType::Fly},
    {Keypad(3), CellType::Bomb},
    {Keypad(4), CellType::Rainbow},
    {Digit(1), CellType::Normal, ColorType::Color1},
    {Digit(2), CellType::Normal, ColorType::Color2},
    {Digit(3), CellType::Normal, ColorType::Color3},
    {Digit(4), CellType::Normal, ColorType::Color4},
    {Digit(5), CellType::Normal, ColorType::Color5},
    {Digit(7), CellType::Normal, ColorType::RandColor},
    {Digit(8), CellType::Normal, ColorType::Colorful},
};

void Create(EcsEnv& pEnv, GridPosition pPlace, const Piece& pPiece) {
    using enum RecordableOperationDataType;
    // RandColor is turned into one of the level's colours here, for the piece on the board; the
    // record below gets the colour as the table has it.
    const ColorType color =
        pPiece.Color == ColorType::RandColor
            ? static_cast<ColorType>(pEnv.EliminateRand.GetRandomColor(pEnv.CurLevelData->ColorCount))
            : pPiece.Color;
    pEnv.GenerateApi->CreateByTest({pPiece.Type, color}, pPlace);
    // Records count special pieces as their types do, and all others as the colours.
    const bool isNormal = pPiece.Type == CellType::Normal;
    // The record type is the first of its group plus a distance, so Row gives CreatePropRow itself
    // and Color1 gives CreateNormal1. The record types must therefore keep the order and the gaps
    // of CellType and ColorType, or a record would name another piece.
    const int first = static_cast<int>(isNormal ? CreateNormal1 : CreatePropRow);
    const int index = isNormal ? static_cast<int>(pPiece.Color) - static_cast<int>(ColorType::Color1)
                               : static_cast<int>(pPiece.Type) - static_cast<int>(CellType::Row);
    pEnv.RecordData(static_cast<RecordableOperationDataType>(first + index), pPlace);
}

void HandleGrid(EcsEnv& pEnv) {
    const GridPosition place = View().GetGridPosByMousePos(Input::Pointer());
    Entity* grid = pEnv.LogicApi->GetGrid(place);
    if (!grid) {
        return;
    }
    // Both loops go on after a hit: a right click with two piece keys held creates both pieces at
    // this place, in the order of the table.
    for (const auto& [held, button, run] : GridClicks) {
        if (Input::KeyHeld(held) && Input::ButtonDown(button)) {
            run(*grid);
        }
    }
    for (const Piece& piece : Pieces) {
        if (Input::KeyHeld(piece.Held) && Input::ButtonDown(1)) {
            Create(pEnv, place, piece);
        }
    }
}

/// Runs the commands of all keys that have just been pressed. Returns false when there are none.
template <class Keys, class... Arguments>
bool RunDown(const Keys& pKeys, Arguments&... pArguments) {
    // Later keys still run after a hit, as several can go down in one frame. HandleBlank uses the
    // result to tell whether Space was alone.
    bool isAny = false;
    for (const auto& [key, run] : pKeys) {
        if (Input::KeyDown(key)) {
            run(pArguments...);
            isAny = true;
        }
    }
    return isAny;
}

/// Space held with another key or a mouse button serves for films. Space alone wins the level when it is released.
void HandleBlank(EcsEnv& pEnv) {
    // Static, because Space may go down and up in different frames. Space down sets it, a film
    // command clears it, and the release reads and clears it: Space, keypad 1, release wins
    // nothing, while Space, release does. Keys outside the film tables do not clear it, so Z
    // pressed meanwhile adds its step and the level is still won.
    static bool sIsAlone = false;
    sIsAlone |= Input::KeyDown(Key::Space);
    if (Input::KeyHeld(Key::Space)) {
        // The &= runs RunDown even when the flag is already false; with && in its place, a second
        // film key during the same hold would do nothing.
        sIsAlone &= !RunDown(FilmKeys);
        for (const auto& [button, run] : FilmButtons) {
            if (Input::ButtonDown(button)) {
                run(Engine::Camera::Main()->ScreenToWorld(glm::vec3(Input::Pointer(), 0)));
                sIsAlone = false;
            }
        }
    }
    if (Input::KeyUp(Key::Space) && std::exchange(sIsAlone, false)) {
        Win(pEnv);
    }
}

}  // namespace

void HandleGMKeys() {
    RunDown(AnywhereKeys);
    EcsEnv* env = EcsController::MainEnv();
    if (!env || GameFacts::Get().State != GameState::LevelGoing || !env->Context.Has<LevelStateMgr>()) {
        return;
    }
    RunDown(LevelKeys, *env);
    HandleBlank(*env);
    HandleGrid(*env);
}

}  // namespace Tolvar
