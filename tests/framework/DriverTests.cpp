/*
 * These tests cover the container that builds objects and the driver that starts managers and
 * modules, runs them frame by frame and ends them. The test doubles append words to one shared
 * string, and a test compares what was gathered since it last looked, so the order and the number
 * of calls are checked together. The Driver fixture owns the driver and advances a fixed clock one
 * Frame() at a time. Managers and some driver settings are static and outlive a test, so they are
 * put back by hand.
 */
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ManagersBase.h"
#include "framework/core/ModuleBase.h"
#include "framework/events/EventIds.h"
#include "framework/events/EventService.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace ZelFramework::Core {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

std::string sNotes;
void Note(std::string_view pText) {
    sNotes.append(pText).append(" ");
}
std::string TakeNotes() {
    // Reading also empties the notes, so each expectation sees just what happened since the one
    // before.
    return std::exchange(sNotes, "");
}

struct Shape {
    virtual ~Shape() = default;
    virtual int Corners() const = 0;
};
struct Color {
    virtual ~Color() = default;
};
struct Square : Color, Shape {  // at another address than its Color
    int Corners() const override { return 4; }
};
struct Picture {
    std::shared_ptr<Shape> mShape;
    // Picture is resolved before it is bound; the container then uses this function, which takes
    // the Shape from that same container.
    static std::shared_ptr<Picture> Create(SimpleIocContainer& pContainer) {
        return std::make_shared<Picture>(Picture{pContainer.Resolve<Shape>()});
    }
};

TEST(Container, MakesWhatIsBound) {
    SimpleIocContainer container;
    container.Bind<Shape, Square>().AsSingle();
    container.Bind<Color, Square>().AsSingle();
    container.BindByKey<Color, Square>("other");
    auto shape = container.Resolve<Shape>();
    // The pointers lead to different bases inside Square, so both are cast to Square before they
    // are compared. Equal results show that two single bindings to one class share one object.
    EXPECT_EQ(dynamic_cast<Square*>(shape.get()), dynamic_cast<Square*>(container.Resolve<Color>().get()));
    EXPECT_EQ(container.ResolveByKey<Color>("other"), container.Resolve<Color>());
    EXPECT_EQ(container.Resolve<Picture>()->mShape, shape);
    EXPECT_EQ(shape->Corners(), 4);
    EXPECT_NE(container.Resolve<Picture>(), container.Resolve<Picture>());

    container.Bind<Picture, Picture>();
    EXPECT_NE(container.Resolve<Picture>(), container.Resolve<Picture>());
    // A failed lookup gives null instead of throwing, both for a key that is bound for another
    // type and in an empty container.
    EXPECT_EQ(container.ResolveByKey<Shape>("other"), nullptr);
    EXPECT_EQ(SimpleIocContainer().Resolve<Shape>(), nullptr);
}

// Init() leaves InitDone alone, so the start of the modules waits until a test sets the flag from
// outside.
struct SlowManager : IManager {
    void Init() override { Note("slow"); }
    void Dispose() override { Note("~slow"); }
};
struct QuickManager : IManager {
    void Init() override {
        Note("quick");
        InitDone = true;
    }
    void Dispose() override { Note("~quick"); }
};

struct TestManagers : ManagersBase, IEngineUpdate {
    TestManagers() {
        // The order of registration is the order of Init() and also of Dispose(): quick comes
        // before slow in both.
        Register_Manager(Quick);
        Register_Manager(Slow);
    }
    void OnEngineUpdate() override { Note("engine"); }
    static inline QuickManager Quick;
    static inline SlowManager Slow;
};

struct TestModule : ModuleBase {
    HEnum::ContextType ContextType() const override { return HEnum::ContextType::Test; }
    void InitServices() override { Init_Service(std::make_shared<TimerService>()); }
    void Internal_Init() override {
        // The callback notes twice within one frame, as the "timer timer" in the start-up test
        // shows.
        GetService<TimerService>()->AddFrame(
            0, [](int) { Note("timer"); }, {}, 2);
        Note("module");
    }
    void Internal_Dispose() override { Note("~module"); }
    void OnLogicUpdate() override { Note("logic"); }
    void OnViewUpdate() override { Note("view"); }
    void OnLateUpdate() override { Note("late"); }
};
// It derives from a registered module without being registered itself, so asking for it shows that
// the lookup goes by the exact type.
struct OtherModule : TestModule {};

class TestDriver : public ZelDriver {
public:
    std::string mPackageError;

private:
    void Internal_RegisterAll_Managers() override { Register_Manager<TestManagers>(); }
    void Internal_RegisterAll_Modules() override {
        Register_Module<TestModule>();
        // The second registration leaves no trace: the notes hold "module" once at the start and
        // "~module" once at the end.
        Register_Module<TestModule>();
    }
    // Answers at once with the text a test has set, so a failing package needs no real files.
    void Internal_InitAssetPack(std::function<void(std::string)> pCompleted) override { pCompleted(mPackageError); }
    void Internal_InitAssetNames() override { Note("names"); }
    void Internal_LoadConfig() override { Note("config"); }
    void Internal_InitAudio() override { Note("audio"); }
    void Internal_Dispose() override { Note("~scripts"); }
};

class Driver : public testing::Test {
protected:
    Driver() {
        Engine::Clock::StartFixed();
        Engine::Folders::Get().Persistent = std::filesystem::temp_directory_path() / "driver_tests";
        mDriver = std::make_unique<TestDriver>();
        TakeNotes();
        // A flag set by an earlier test would let the modules start without waiting, so both
        // static managers are made new.
        TestManagers::Quick = {};
        TestManagers::Slow = {};
    }
    ~Driver() override {
        // One test has already called Dispose() by itself, so a second call must do no harm.
        mDriver->Dispose();
        // The folder is deleted while Persistent still names it; after the next line the path
        // would be the old one.
        std::filesystem::remove_all(Engine::Folders::Get().Persistent);
        Engine::Folders::Get().Persistent = mOldFolder;
    }

    std::string Frame() {
        // The tick comes first so that DeltaTime() belongs to the frame being run.
        Engine::Clock::Tick();
        mDriver->ViewUpdate(Engine::Clock::DeltaTime());
        return TakeNotes();
    }

    const std::filesystem::path mOldFolder = Engine::Folders::Get().Persistent;
    std::unique_ptr<TestDriver> mDriver;
    // It is built before the constructor body runs, so it also catches what is logged while the
    // driver is made.
    Engine::LogLines mLog;
};

TEST_F(Driver, StartsEverythingInOrderAndEndsIt) {
    EXPECT_EQ(mLog.back(), "Set engine targetFrameRate : 60");
    mDriver->Init();
    ZelDriver::GlobalEventSvc->Subscribe(FrameworkEvent::FrameworkInitDone,
                                         EventCallback([](int, const Value&, const Value&) { Note("told"); }, this));
    mDriver->mPackageError = "no disk";
    // The package error is logged but does not stop the start: "ready" still comes later, once the
    // modules are up.
    mDriver->InitAssetPack([] { Note("ready"); }, true);
    EXPECT_THAT(mLog.back(), StartsWith("AssetPack初始化错误：no disk"));
    EXPECT_EQ(mDriver->GetModule<TestModule>(), nullptr);

    // The services take part from the second frame on, and the modules' start waits for a frame.
    EXPECT_EQ(Frame() + Frame(), "");
    EXPECT_EQ(Frame(), "names config audio quick slow ");
    // Only the managers' own update runs, because the slow manager has not reported that it is
    // done.
    EXPECT_EQ(Frame(), "engine ");
    TestManagers::Slow.InitDone = true;
    // In one frame the module starts, then the completion callback runs, then the event goes out.
    // The view step first runs a frame later.
    EXPECT_EQ(Frame(), "engine module ready told late ");
    EXPECT_NE(mDriver->GetModule<TestModule>(), nullptr);
    EXPECT_EQ(Frame(), "engine view timer timer late ");
    mDriver->LogicUpdate();
    // ViewUpdate() never noted "logic"; that step runs from LogicUpdate() alone.
    EXPECT_EQ(TakeNotes(), "logic ");

    EXPECT_EQ(mDriver->GetModule<OtherModule>(), nullptr);
    EXPECT_THAT(mLog.back(), StartsWith("GetModule error! 尚未注册模块：OtherModule"));
    mDriver->Dispose();
    // Modules end before the managers they may use, and the driver's own clean-up comes last.
    EXPECT_EQ(TakeNotes(), "~module ~quick ~slow ~scripts ");
    EXPECT_EQ(mLog.back(), "ZelDriver dispose done.");
    EXPECT_EQ(Frame(), "");
}

TEST_F(Driver, RunsTheViewStepAtAFixedRateWhenAsked) {
    mDriver->Init();
    mDriver->InitModules({});
    // Set before its Init() runs, the flag stays set, so no extra frame is spent waiting for this
    // manager.
    TestManagers::Slow.InitDone = true;
    Frame();
    Frame();
    Frame();
    auto views = [&](float pRatio, float pDelta) {
        ZelDriver::GameRatio = pRatio;
        mDriver->ViewUpdate(pDelta);
        std::string notes = TakeNotes();
        int count = 0;
        // Each search starts one character past the last hit, or the same "view" would be found
        // forever.
        for (size_t at = 0; (at = notes.find("view", at)) != notes.npos; ++at) {
            ++count;
        }
        return count;
    };
    // With the custom rate off, one call gives one view step however long the delta is.
    EXPECT_EQ(views(1, 0.04f), 1);
    ZelDriver::UseCustomViewFrameCount = true;
    EXPECT_EQ(views(1, 0.01f), 0);
    EXPECT_EQ(views(1, 0.03f), 2);
    // The same 0.03 that gave two steps gives four, as the ratio doubles the speed of the game.
    EXPECT_EQ(views(2, 0.03f), 4);
    // Both settings are static and would otherwise reach into later tests.
    ZelDriver::UseCustomViewFrameCount = false;
    ZelDriver::GameRatio = 1;
}

TEST_F(Driver, CountsItsTicksAnewAfterFiveSeconds) {
    // The count starts again after 300 frames, five seconds at 60 a second, so 310 frames leave
    // 10. Init() is not called, so the ticks do not depend on it.
    for (int i = 0; i < 310; ++i) {
        Frame();
    }
    EXPECT_EQ(ZelDriver::CurEngineTick, 10);
}

}  // namespace
}  // namespace ZelFramework::Core
