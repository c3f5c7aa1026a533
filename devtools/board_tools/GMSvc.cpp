#include "devtools/board_tools/GMSvc.h"

#include "audio/haptics/QsVibratorManager.h"
#include "autotest/ai/AutoMachine.h"
#include "autotest/ai/Players.h"
#include "autotest/replay/AutoReshowLevelBatchHandler.h"
#include "autotest/replay/AutoReshowLevelMgr.h"
#include "autotest/replay/ReshowLevelView.h"
#include "autotest/runner/AutoTestMgr.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/CreatedByTesters.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/view/BoardView.h"
#include "board/view/CameraViewController.h"
#include "board/view/LightSimulator.h"
#include "devtools/AuthoringTools.h"
#include "devtools/Bindings.h"
#include "devtools/board_tools/CurvePathEditor.h"
#include "devtools/board_tools/EliPropertyDisplay.h"
#include "devtools/board_tools/FpsComponent.h"
#include "devtools/board_tools/ResolutionSetup.h"
#include "devtools/console/GMButtons.h"
#include "devtools/console/LogConsole.h"
#include "devtools/console/PerformanceOverlay.h"
#include "devtools/console/RunningGMConsole.h"
#include "devtools/remote/VibrationRemoteClient.h"
#include "devtools/tools/MemoryLog.h"
#include "devtools/tools/LevelRecovery.h"
#include "devtools/tools/QsShaderVariantsGetManager.h"
#include "devtools/tools/SmallTools.h"
#include "engine/async/Wait.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "game/Managers.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/rewards/RewardAnimController.h"
#include "resources/IResService.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"
#include "widgets/dialogs/TipsUtil.h"

using Engine::Input;
using Engine::Key;
using Engine::KeyOf;
using ZelFramework::HLog;
using ZelFramework::NameOf;

namespace Tolvar {

using namespace Eliminate;

void RegisterDevTools() {
    using namespace AutoTestNew;
    Engine::RegisterComponent<ReshowLevel::AutoReshowLevelMgr>("AutoReshowLevelMgr");
    Engine::RegisterComponent<ReshowLevel::AutoReshowLevelBatchHandler>("AutoReshowLevelBatchHandler");
    Engine::RegisterComponent<ReshowLevel::ReshowLevelView>("ReshowLevelView");
    Engine::RegisterComponent<AutoTest::AutoTestMgr>("AutoTestMgr");
    Engine::RegisterComponent<AutoMachine>("AutoMachine");
    Engine::RegisterComponent<ParticleShadow2D::Core::BackgroundCreator>("BackgroundCreator");
    Engine::RegisterComponent<GMSvc>("GMSvc");
    Engine::RegisterComponent<FpsComponent>("FpsComponent");
    Engine::RegisterComponent<GMButtons>("GMButtons");
    Engine::RegisterComponent<GMVibrationTestWin>("GMVibrationTestWin");
    Engine::RegisterComponent<LogConsole>("LogConsole");
    Engine::RegisterComponent<PerformanceOverlay>("PerformanceOverlay");
    Engine::RegisterComponent<RunningGMConsole>("RunningGMConsole");
    Engine::RegisterComponent<CurvePathEditor>("CurvePathEditor");
    Engine::RegisterComponent<DynamicResolutionTest>("DynamicResolutionTest");
    Engine::RegisterComponent<EliPropertyDisplay>("EliPropertyDisplay");
    Engine::RegisterComponent<LevelRecovery>("LevelRecovery");
    Engine::RegisterComponent<PCVideo>("PCVideo");
    Engine::RegisterComponent<QsAnimAndSkeletalPlayManager>("QsAnimAndSkeletalPlayManager");
    Engine::RegisterComponent<QsShaderVariantsGetManager>("QsShaderVariantsGetManager");
    Engine::RegisterComponent<RuntimeHelperInEditor>("RuntimeHelperInEditor");
    Engine::RegisterComponent<TestVisitorAction>("TestVisitorAction");
    VibrationFallbackUtil::OpenFromGm = &VibrationRemoteClient::OpenFromGm;
    LuaMgr::Offer(&BindDevTools);
}

namespace {

Key Keypad(int pDigit) {
    constexpr int One = 89;
    return static_cast<Key>(pDigit == 0 ? One + 9 : One + pDigit - 1);
}

void Speed(float pRatio) {
    EliminateModule::Instance().SetGameRatio(pRatio);
}

void RefreshPools(EcsEnv&) {
    using ParticleShadow2D::Core::ResRefresh;
    if (const auto pools = Engine::Assets::Load<ResRefresh>("GameData/Config/ResRefresh.json")) {
        pools->Refresh();
    }
}

void Win(EcsEnv& pEnv) {
    if (pEnv.LogicApi->GetLevelState() == LevelState::DeadGame) {
        HLog::Error("死局关卡不可空格跳过!");
    } else {
        pEnv.LogicApi->SetLevelState(LevelState::Success);
    }
}

void TellMove() {
    if (EcsEnv* env = EcsController::MainEnv()) {
        const auto move = AutoTestNew::LookAheadPlayer(1).AITurn(*env);
        HLog::Debug(move ? move->ToString() : "no move");
    }
}

constexpr std::pair<Key, void (*)()> AnywhereKeys[] = {
    {KeyOf('X'), &TellMove},
    {KeyOf('Q'), [] { Speed(0.2f); }},
    {KeyOf('W'),
     [] {
         Speed(1);
         if (const DDAModule* difficulty = DDAModule::Instance(); difficulty && difficulty->Board) {
             Engine::Log::Warning(ZelFramework::Format("预测关卡完成时的剩余步数：{0}",
                                                       difficulty->Board->Recorder.PredictRemainStepInLevelFail()));
         }
     }},
    {KeyOf('E'), [] { Speed(4); }},
    {KeyOf('R'), [] { Speed(16); }},
    {KeyOf('T'), [] { Speed(0.05f); }},
    {KeyOf('B'), [] { EliminateModule::Instance().View->GetPool().DebugPoolsInfo(1); }},
    {KeyOf('C'), [] { EliminateModule::Instance().View->GetPool().DebugPoolsInfo(2); }},
    {KeyOf('Y'),
     [] {
         ZelFramework::Core::ZelDriver::GlobalEventSvc->Publish(ZelFramework::GlobalEvent::Global_Add50PVPLevelTip);
     }},
    {KeyOf('S'),
     [] {
         if (const auto isOn = GMSvc::ToggleSuperRainbowMode()) {
             TipsUtil::Show(std::string("Super Prop Mode: ") + (*isOn ? "On" : "Off"));
         }
     }},
};
constexpr std::pair<Key, void (*)(EcsEnv&)> LevelKeys[] = {
    {KeyOf('A'), [](EcsEnv& pEnv) { pEnv.LogicApi->AddStep(-1, false); }},
    {KeyOf('Z'), [](EcsEnv& pEnv) { pEnv.LogicApi->AddStep(1, false); }},
    {KeyOf('D'),
     [](EcsEnv& pEnv) {
         pEnv.MatchApi->TryMatchInCurFrame();
         pEnv.LogicApi->UseStep(0);
     }},
    {KeyOf('U'), [](EcsEnv& pEnv) { pEnv.ChargeApi->AddChargeScore(500); }},
    {KeyOf('V'), &RefreshPools},
    {Key::Space, &Win},
};

/// What the right button puts on a grid while a key is held.
struct Piece {
    Key Held;
    CellType Type;
    ColorType Color;
    RecordableOperationDataType Record;
};
const auto Pieces = [] {
    using enum RecordableOperationDataType;
    std::vector<Piece> pieces = {
        {Keypad(0), CellType::Row, ColorType::None, CreatePropRow},
        {Keypad(1), CellType::Col, ColorType::None, CreatePropCol},
        {Keypad(2), CellType::Fly, ColorType::None, CreatePropFly},
        {Keypad(3), CellType::Bomb, ColorType::None, CreatePropBomb},
        {Keypad(4), CellType::Rainbow, ColorType::None, CreatePropRainbow},
    };
    for (int digit = 1; digit <= 5; ++digit) {
        pieces.push_back({static_cast<Key>(static_cast<int>(Key::Digit1) + digit - 1), CellType::Normal,
                          static_cast<ColorType>(digit),
                          static_cast<RecordableOperationDataType>(static_cast<int>(CreateNormal1) + digit - 1)});
    }
    pieces.push_back({Key{36}, CellType::Normal, ColorType::RandColor, CreateNormalRand});  // 7
    pieces.push_back({Key{37}, CellType::Normal, ColorType::Colorful, CreateNormal8});      // 8
    return pieces;
}();

void Create(EcsEnv& pEnv, GridPosition pPlace, const Piece& pPiece) {
    const ColorType color = pPiece.Color == ColorType::RandColor
                                ? static_cast<ColorType>(pEnv.EliminateRand.GetRandomColor(pEnv.CurLevelData->ColorCount))
                                : pPiece.Color;
    CreateByTest(pEnv, pPlace, pPiece.Type, color);
    pEnv.RecordData(pPiece.Record, pPlace);
}

/// How far apart the board's depths look: ten pieces behind one another, where the pointer is.
void TestDepths(const glm::vec3& pPoint) {
    static std::vector<Engine::Handle<Engine::SceneObject>> sPoints;
    for (const auto& point : std::exchange(sPoints, {})) {
        ZelFramework::Core::ZelDriver::GlobalResSvc->ReleaseInstance(point);
    }
    const glm::vec3 eye = Engine::Camera::Main()->Owner().Position();
    float depth = 9.9f;
    for (int i = 0; i < 10; ++i, depth -= 0.98999995f) {
        const glm::vec3 place(pPoint.x, pPoint.y, -depth);
        const glm::vec3 seen = CameraViewController::WorldPos2PerspectivePos(place, eye);
        Engine::SceneObject* point = ZelFramework::Core::ZelDriver::GlobalResSvc->Instantiate("template_elicell_normal1");
        point->SetPosition({seen.x, seen.y, static_cast<float>(i) * 0.2f - 10});
        point->SetLocalScale(CameraViewController::Scale2PerspectiveScale(place, eye) * LightSimulator::CellSkinScale);
        sPoints.push_back(point);
    }
}

void TestCoins(const glm::vec3& pPoint) {
    const auto flight =
        RewardAnimController::Instance().CreateRewardFlyAnim(RewardFlyAnimType::LevelSuccess_CollectCoin);
    Engine::SceneObject* target = Engine::Scene::Find("coinbegin1");
    if (flight && target) {
        flight->ProcessAnim({.Count = 1501, .BeginPos = pPoint, .Target = target, .Completed = [] {
                                 HLog::Debug("collectAnim done!");
                             }});
        flight->SetAutoDestroy();
    }
}

std::string CellEntity2String(const Entity* pCell) {
    if (!pCell) {
        return "null";
    }
    const ColorType color = pCell->Has<CellColor>() ? pCell->Get<CellColor>().Value : ColorType::None;
    const int hp = pCell->Has<Hp>() ? pCell->Get<Hp>().Value : 0;
    return ZelFramework::Format("[{0}, {1}, {2}]", NameOf(pCell->Get<Cell>().CellType), NameOf(color), hp);
}

void TellGrid(const Entity& pGrid, GridPosition pPlace) {
    using ZelFramework::LogColor;
    std::string text = "Grid : " + HLog::AddColor(pPlace.ToString(), LogColor::Green) + "\n";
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
}

}  // namespace

void GMSvc::Describe(Engine::Fields& pFields) {
    pFields("gameUser", GameUser, {"Player", "Persk"});
}

// ---- On and off

void GMSvc::SetGMState(bool pIsEnable) {
    FpsComponent::Enable = pIsEnable;
    if (sInstance) {
        sInstance->Enable = pIsEnable;
        pIsEnable ? sInstance->View.Show() : sInstance->View.Hide();
    }
    if (RunningGMConsole* console = RunningGMConsole::Instance(); console && pIsEnable) {
        console->OnRefreshDebugConsoleEnable(true);
    }
}

void GMSvc::Start() {
    Enable = true;
    View.Show();
    Guide::GuideModule::Instance()->IsEnable = Engine::Settings::Get().GetInt("QsEditorTool_EditorUseGuideSystem", 1) != 0;
    mErrorListener = Engine::Log::AddListener([this](const Engine::LogEntry& pEntry) {
        if (pEntry.Level == Engine::LogLevel::Exception) {
            Engine::Frame::Post([self = Engine::Handle<GMSvc>(this), text = std::string(pEntry.Text)] {
                if (self) {
                    self->mErrorView.Show(text);
                }
            });
        }
    });
}

void GMSvc::OnQuit() {
    Engine::Log::RemoveListener(mErrorListener);
}

static bool IsTyping() {
    const Engine::SceneObject* selected = Engine::EventSystem::Selected();
    return selected && selected->Get<Engine::InputField>();
}

void GMSvc::OnUpdate() {
    const GameFacts& facts = GameFacts::Get();
    if (!facts.IsDevelopment) {
        return;
    }
    if (std::exchange(mState, facts.State) != facts.State) {
        MemoryStageLogger::Log(NameOf(mState));
        if (mState == GameState::Hall) {
            MemoryTrendLogger::Log("Hall");
        }
    }
    if (mState < GameState::GameInit) {
        return;
    }
    if (!mErrorListener) {
        Start();
    }
    const bool isFor = GameUser == User::Persk || ZelFW::PackageVersionInfoStorage::IsForDevelopers;
    if (Enable && isFor && !IsTyping()) {
        HandleKeys();
    }
}

// ---- Keys

void GMSvc::HandleKeys() {
    for (const auto& [key, action] : AnywhereKeys) {
        if (Input::KeyDown(key)) {
            action();
        }
    }
    EcsEnv* env = EcsController::MainEnv();
    if (!env || mState != GameState::LevelGoing || !env->Context.Has<LevelStateMgr>()) {
        return;
    }
    for (const auto& [key, action] : LevelKeys) {
        if (Input::KeyDown(key)) {
            action(*env);
        }
    }
    if (Input::KeyHeld(Key::Space)) {
        SwitchPictures();
        const glm::vec3 point = Engine::Camera::Main()->ScreenToWorld(glm::vec3(Input::Pointer(), 0));
        if (Input::ButtonDown(1)) {
            TestDepths(point);
        }
        if (Input::ButtonDown(0)) {
            TestCoins(point);
        }
    }
    const GridPosition place = EliminateModule::Instance().View->GetGridPosByMousePos(Input::Pointer());
    Entity* grid = env->LogicApi->GetGrid(place);
    if (!grid) {
        return;
    }
    if (Input::ButtonDown(1)) {
        for (const Piece& piece : Pieces) {
            if (Input::KeyHeld(piece.Held)) {
                Create(*env, place, piece);
            }
        }
    }
    if (Input::ButtonDown(0) && (Input::KeyHeld(Keypad(9)) || Input::KeyHeld(Key{38}))) {
        TellGrid(*grid, place);
    }
}

std::optional<bool> GMSvc::ToggleSuperRainbowMode() {
    EcsEnv* env = EcsController::MainEnv();
    return env ? std::optional(env->IsSuperRainbowActive ^= true) : std::nullopt;
}

void GMSvc::ShuffleBoard() {
    EcsEnv* env = EcsController::MainEnv();
    if (!env) {
        return;
    }
    HintApi::Arrangement pieces;
    env->LogicApi->EachShowingGrid([&](Entity& pGrid) {
        const bool isFree = pGrid.Get<GState>().Value == GridState::Idle && !pGrid.Has<LockingGrid>() &&
                            !pGrid.Has<FallingCell>() && LogicApi::CheckGridIsShiftable(pGrid);
        if (isFree && pGrid.CellIn<Mid>() && !pGrid.CellIn<Top>()) {
            pieces.Grids.push_back(pGrid);
            pieces.Cells.push_back(*pGrid.CellIn<Mid>());
        }
    });
    env->EliminateRand.Rand.Shuffle(pieces.Grids);
    env->HintApi->ShuffleBoard(pieces, true);
}

// ---- For films

void GMSvc::SwitchPictures() {
    if (Input::KeyDown(Keypad(0))) {
        const Engine::SceneObject* background = Engine::Scene::Find("VideoBg");
        if (auto* sprite = background ? background->Get<Engine::SpriteRenderer>() : nullptr) {
            sprite->SetEnabled(mBgIsGreen ^= true);
            sprite->Color = ResolutionSetup::Color();
        }
    } else if (Input::KeyDown(Keypad(1))) {
        EliminateModule::Instance().View->InitCombineViews((mBoardIsGreen ^= true) ? 999 : 1);
    } else if (Input::KeyDown(Keypad(3))) {
        HideInterface();
    }
}

void GMSvc::HideInterface() {
    mDisableUI ^= true;
    for (Engine::SceneObject* object : {Managers::LuaUI->GetWindow("Level"), View.Go()}) {
        if (object) {
            object->SetActive(!mDisableUI);
        }
    }
    TipsUtil::Show(mDisableUI ? "Close UI" : "Open UI", TipsColor::Orange);
}

}  // namespace Tolvar
