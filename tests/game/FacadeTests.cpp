/*
 * Runs Lua snippets inside the started game to check what scripts can reach of the C++ side:
 * scenes, levels, tables, components, versions, the player's data, reports and the background.
 * Most checks are asserts within the snippet. What needs frames to pass is left in a Lua global,
 * which the test then polls or reads through LuaDriverEnv. Scripts in one test share those
 * globals, so a later snippet can go on with what an earlier one has stored.
 */
#include "config/Table.h"
#include "engine/core/Files.h"
#include "engine/render/Sprite.h"
#include "game/CameraMgr.h"
#include "lua/LuaMgr.h"
#include "platform/TqReporter.h"
#include "tests/game/PlayedGame.h"
#include "widgets/dialogs/TipsUtil.h"

#include <nlohmann/json.hpp>

using namespace Tolvar;

TEST_F(PlayedGame, ScriptsPutTheScenesThatTheyLoadInOrder) {
    ASSERT_TRUE(InHall());
    // The first callback receives a function and stores it as Done instead of calling it. The
    // scene may not be put in order until that function is called.
    LuaMgr::LuaEnv->Run(R"(
        Told = ""
        LuaHelper.AsyncLoadScene("scenes/login.json", function(done) Told = "loaded" Done = done end,
                                 function() Told = "in order" end)
    )",
                        "test");
    const auto told = [] { return LuaMgr::LuaDriverEnv.Get<std::string>("Told"); };
    ASSERT_TRUE(Until([&] { return told() == "loaded"; }));
    // Gives the loader ample time to go on by itself, so an unchanged text shows that it really
    // waits.
    Frames(200);
    EXPECT_EQ(told(), "loaded") << "waits for the script";
    LuaMgr::Call("Done");
    EXPECT_TRUE(Until([&] { return told() == "in order"; }));
}

TEST_F(PlayedGame, ScriptsLearnHowALevelGoes) {
    ASSERT_TRUE(InHall());
    const auto run = [](const char* pScript) { LuaMgr::LuaEnv->Run(pScript, "test"); };
    // Outside a level the queries answer with neutral values: state None, index -1, 0 steps and no
    // goals. The callback of Process must have run by the time the call returns, as the next line
    // asserts. The jump to level 0 is refused with a tip, which is checked below after a few
    // frames.
    run(R"(
        assert(LuaHelper.GetLevelState() == LevelState.None and LuaHelper.GetSelectedMagicIndex() == -1)
        assert(LuaHelper.GetCurLevelRemainStep() == 0 and not next(LuaHelper.GetCurLevelRemainGoals()))
        assert(LuaHelper.CalculateTriggerPropCoinRewardCountInBonusTime() == 0)
        assert(LuaHelper.GetMoveCoins(1, 2) == LuaHelper.GetMoveCoins(1) + 2)
        LevelSuccessMgr.Process(1, 1, 1, 1, function() IsShowOver = true end)
        assert(IsShowOver)
        LuaHelper.ForceJumpLevel(0)
    )");
    Frames(10);
    ASSERT_TRUE(IsIn(GameState::Hall) && (TipsUtil::Showing() != ""));

    ASSERT_TRUE(EnterLevel());
    // Lua compares tables by identity, so the checks on goals tell a shared table from a fresh
    // one: with true, the remaining goals are the very table that GetLevelGoals returned. The
    // camera is centred on 5.5 cells, the middle of twelve places numbered 0 to 11. The added
    // steps and the walk take effect later; Steps and WalkedTo carry them out of the script.
    run(R"(
        local goals = LuaHelper.GetLevelGoals(LuaHelper.GetLevel(), true)
        local cell, count = next(goals)
        assert(count > 0 and LuaHelper.GetCell(cell).Id == cell)
        assert(#LuaHelper.GetScheme("Level1") > 0 and LuaHelper.GetScheme("Cash")[1].Level)
        assert(LuaHelper.GetCurLevelRemainGoals(true) == goals and goals[cell] == count)
        assert(LuaHelper.GetCurLevelRemainGoals() ~= goals)
        assert(LuaHelper.GetLevelCompleteRateByRemainGoalsLayers() == 0)
        assert(not LuaHelper.CheckIsBonusLevel(LuaHelper.GetLevel()) and LuaHelper.GetCoinLevelCoinCollectCount() == -1)
        Steps = LuaHelper.GetCurLevelRemainStep()
        assert(Steps == LuaHelper.GetLevelStepLimit())
        assert(EliminateConst.EliSize > 0 and EliminateConst.COIN_N > 0 and SkillName.Hammer == 19)
        assert(EliminateConst.ScreenAdjust == 1 and EliminateConst.ViewDeltaTime > 0)
        local before = EliminateConst.CameraPos
        EliminateConst:CameraPosAdjust(0, 16, 0, 12)
        assert(EliminateConst.CameraPos.x == 5.5 * EliminateConst.EliSize and before.z == EliminateConst.CameraPos.z)
        LuaHelper.AddStep(3, false)
        local node = SceneObject.Create("walker")
        local walk = Tweens.Path(node, {Vector3(0, 0, 0), Vector3(4, 0, 0)}, 0.1)
        Sequence():Append(walk):AppendCallback(function() WalkedTo = node.Position.x node:Destroy() end)
    )");
    // Steps was stored before the call of AddStep, so the 3 added moves are counted from there.
    EXPECT_TRUE(
        Until([&] { return Env().LogicApi->GetRemainStep() == LuaMgr::LuaDriverEnv.Get<int>("Steps").value() + 3; }));
    EXPECT_TRUE(Until([] { return LuaMgr::LuaDriverEnv.Get<float>("WalkedTo") == 4; }));
}

TEST_F(PlayedGame, ScriptsReadEveryTableThatShips) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    // Goes through the folder itself, so a table that is added later is tested without a change
    // here.
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/Scheme/Json")) {
        const std::string name = file.path().stem();
        // The rows are the first element of the file's outermost JSON value.
        const auto rows = nlohmann::json::parse(*Engine::ReadFile(file.path())).front();
        ASSERT_FALSE(rows.empty()) << name;
        // A small script is built for each table. It compares the number of rows and looks at the
        // last one, which Lua, counting from 1, finds at rows[#rows].
        std::string script = "local rows = LuaHelper.GetScheme('" + name + "') local last = rows[#rows] ";
        script += "assert(#rows == " + std::to_string(rows.size()) + ") ";
        for (const auto& column : ZelFramework::Scheme::TableType::Find(name)->Columns()) {
            // Compares with nil instead of testing for truth, because a column that holds false is
            // present too.
            script += "assert(last." + std::string(column.Name) + " ~= nil) ";
        }
        LuaMgr::LuaEnv->Run(script, name);
    }
}

TEST_F(PlayedGame, ScriptsFindAndMakePartsOfObjectsByTheirClasses) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    // A component is found by its own class or a base class, and only on the object or path that
    // was named. Sprite is no component, so asking for one must raise an error, which pcall
    // catches. The last argument of ForbidUIResponse decides whether children are included: the
    // picture on the child stays touchable until it is true. The clone starts at position 0
    // although its model was moved to (1, 2, 3). LuaTableToDict turns keys into text, drops the
    // empty key and makes an empty dictionary of nil.
    LuaMgr::LuaEnv->Run(R"(
        local bar = SceneObject.Create("bar")
        local close = SceneObject.Create("close", bar)
        local picture = LuaHelper.GetOrCreateComponent(close, Picture)
        assert(LuaHelper.GetOrCreateComponent(picture, Graphic) == picture, "a derived class will do")
        assert(LuaHelper.GetComponent(bar, Picture, "close") == picture and not LuaHelper.GetComponent(bar, Picture))
        assert(not LuaHelper.GetComponent(bar, Picture, "open") and not LuaHelper.GetComponent(nil, Picture, ""))
        assert(LuaHelper.IsInstanceOfType(Graphic, picture) and not LuaHelper.IsInstanceOfType(Label, picture))
        assert(not pcall(LuaHelper.GetOrCreateComponent, bar, Sprite), "no component")
        assert(LuaHelper.IsInstanceOfType(SpriteRenderer, LuaHelper.GetOrCreateComponent(bar, SpriteRenderer)))

        LuaHelper.ForbidUIResponse(bar, true, false)
        assert(picture.RaycastTarget)
        LuaHelper.ForbidUIResponse(bar, true, true)
        assert(not picture.RaycastTarget)

        close.LocalPosition = Vector3(1, 2, 3)
        local copy = LuaHelper.CloneSceneObject(picture, bar, "copy")
        assert(copy.Name == "copy" and copy.Parent == bar and copy.LocalPosition.x == 0 and copy:Get("Picture"))

        Calls = 0
        LuaHelper.ExecPerFrame(3, function() Calls = Calls + 1 end, close)
        LuaHelper.ExecPerFrame(0, function() Calls = 100 end, close)
        assert(Calls == 0)

        local dict = LuaHelper.LuaTableToDict({[1] = "one", [true] = "yes", [""] = "lost"})
        assert(dict["1"] == "one" and dict["true"] == "yes" and not dict[""] and not next(LuaHelper.LuaTableToDict(nil)))
        Bar = bar
    )",
                        "test");
    Frames(10);
    // Ten frames have passed, yet the function ran three times, as often as asked. The request for
    // 0 runs never set the counter to 100.
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Calls"), 3);
    // The global Bar still refers to the object after its destruction. The null check comes two
    // frames later, in a script of its own.
    LuaMgr::LuaEnv->Run("Bar:Destroy()", "test");
    Frames(2);
    LuaMgr::LuaEnv->Run("assert(LuaHelper.IsNullBySceneObject(Bar) and not LuaHelper.IsNullByTransform(Camera.Main()))",
                        "test");
}

TEST_F(PlayedGame, ScriptsReachTheFieldsOfComponents) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    // The local function set writes a field and reads it back, so each assert covers the
    // conversion in both directions, for numbers, texts, lists of objects, curves and configs. A
    // value of the wrong type must raise an error that names the class, the field and both types.
    // The search for that message passes true to find, which turns off patterns; otherwise the dot
    // would match any character. A skeleton without the clip answers false instead of failing.
    LuaMgr::LuaEnv->Run(R"(
        local node = SceneObject.Create("all")
        local function set(class, field, value)
            local part = LuaHelper.GetOrCreateComponent(node, class)
            part[field] = value
            return part[field]
        end
        assert(set(TextAnimComp, "autoPlayTiming", 2) == 2 and set(TextAnimComp, "disableScaleCheck", true))
        local config = AnimConfig.New()
        config.TotalTime = 3
        assert(set(TextAnimComp, "Config", config).TotalTime == 3)
        assert(set(MutiplyTextTitle, "ShowConfig", config) == config)
        assert(set(QsAnimItemController, "playAnimOnStartName", "Open") == "Open", "of an abstract base")
        assert(set(UITogglePanel, "startSelectedIndex", 2) == 2)
        assert(set(ClickScale, "scaleOtherUITransforms", {node})[1] == node)
        local offset = RatioPositionOffset()
        offset.ratio, offset.offset = 2, Vector3(0, 5, 0)
        assert(set(ScreenSizeAdapter, "ratio2PositionOffsets", {offset})[1].offset.y == 5)
        assert(set(CustomProgress, "FullSpeedCurve", Curve.Of({{0, 4}})):Evaluate(0) == 4)
        local done, message = pcall(set, UIDepth, "Order", "high")
        assert(not done and message:find("UIDepth.Order does not take string, but int", 1, true), message)
        local skeleton = LuaHelper.GetOrCreateComponent(node, Skeleton)
        assert(SkeletalUtil.PlayAnim(skeleton, "wave", 0.5, true) == false, "it begins later, and has no such clip")
        assert(SkeletalUtil.PlayAnimation(skeleton, "wave", true, nil, 2) == false)
        node:Destroy()
    )",
                        "test");
}

TEST_F(PlayedGame, ScriptsKnowTheirVersionAndProveWhereTheyComeFrom) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    LuaMgr::LuaEnv->Run(R"(
        assert(LuaHelper.OnGetVersion() == "1.0.0.1")  -- of the game that runs
        local record = PackageVersionInfo()
        record.Version, record.ReGengXinVersion = "1.2.3", "45"
        LuaHelper.OnSetPackageVersionInfo(record)
        assert(LuaHelper.OnGetVersion() == "1.2.3.45" and LuaHelper.OnGetPackageVersionInfo() == record)
        local older = record:CloneSelf()
        older.Version = "1.2.2"
        assert(older:CheckUseUrl(record) and not record:CheckUseUrl(older))
        older:InitCDNConfig("https://host", "root")
        older:UseReleaseBranchName()
        assert(older:GetRemoteAssetsRootPath() == "https://host/root/BrenmoorMainAndroid/1.2.2/Android")

        assert(PackageVersionInfo.GetReleaseNetTypeValues()[2] == PackageVersionInfo.OutLineNetType)
        assert(PackageVersionInfo.GetNetServiceBaseUrl(0) == PackageVersionInfo.GetNetServerUrl(0) .. "api-service/")
        assert(not PackageVersionInfo.GetNetServiceBaseUrl(7))

        local proof = LuaHelper.GetVersionUrlNeedTimeAndKey()
        assert(tonumber(proof[1]) > 0 and #proof[2] == 32)
        LuaHelper.ClearSaveDataFiles()
        assert(LuaHelper.GetSaveDataFolderPath():sub(-10) == "/SaveData/")
        assert(LuaHelper.GetDeviceLv() == 0 and LuaHelper.GetVisitorAdapter() == 1 and LuaHelper.ShowTestVersionInfo())
        local speed = LuaHelper.GetGameSpeed()
        assert(LuaHelper.ChangeGameSpeed() ~= speed)
    )",
                        "test");
}

TEST_F(PlayedGame, WhatThePlayerOwnsChangesWholeOrNotAtAll) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    // Player.Change works like a transaction. The function fail sets the gold to 0 and removes the
    // seeds before it raises an error, so both the table and the saved text must come back as they
    // were. A function stored as a value is refused for the same reason, and so is a purchase for
    // one coin more than the player has. Clearing package.loaded makes require load the module
    // anew, as a later start would. Begin then merges: seeds[17] is kept, trees is added with 3,
    // and fountain returns to 1 because the saved text does not fit a number.
    LuaMgr::LuaEnv->Run(R"(
        Player.Begin {garden = {fountain = 1, seeds = {}}}
        Player.Change(function()
            Player.garden.seeds[17] = 2
            Player.garden.fountain = "broken"
        end)
        local before = Settings.GetText("Player")
        local gold = Player.gold
        local function fail()
            Player.gold = 0
            Player.garden.seeds[17] = nil
            error("no room in the garden")
        end
        local done, problem = pcall(Player.Change, fail)
        assert(not done and problem:find("no room"))
        assert(not pcall(Player.Change, function() Player.garden.seeds[18] = fail end), "it could not be read again")
        assert(not Player.Buy("box", gold + 1, fail))
        assert(Player.gold == gold and Player.garden.seeds[17] == 2 and Settings.GetText("Player") == before)

        package.loaded.Player = nil
        require "Player"
        Player.Begin {garden = {fountain = 1, seeds = {}, trees = 3}}
        assert(Player.gold == gold and Player.garden.seeds[17] == 2, "what was saved goes on")
        assert(Player.garden.trees == 3 and Player.garden.fountain == 1, "what is new, or of another type, begins")
    )",
                        "test");
}

TEST_F(PlayedGame, ReportsTellWhichContentTheyAreAbout) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    TqReporter::Report("broken");
    EXPECT_EQ(SDKMgr::Recorded().back().Fields.At("resVersion").ToText(), "1");
    // The event is sent without a table of fields and must still be recorded under its name.
    LuaMgr::LuaEnv->Run("SDKMgr.EventRecordWithParamsAmpAndIAS('WithoutFields')", "test");
    EXPECT_EQ(SDKMgr::Recorded().back().Name, "WithoutFields");
}

TEST_F(PlayedGame, TheBackgroundFallsAwayForAChangeOfTheScreen) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    // Looks the node up at each call, so every comparison sees its present position.
    const auto height = [] { return Engine::Camera::Main()->Owner().Find("Canvas/SceneBG")->LocalPosition().y; };
    const float before = height();
    LuaMgr::LuaEnv->Run("CameraMgr.OnPlayBgAction(function() HasFallen = true end)", "test");
    // Far enough into the fall to see the background more than 100 units lower, and before its
    // end.
    Frames(25);
    EXPECT_LT(height(), before - 100);
    ASSERT_TRUE(Until([] { return LuaMgr::LuaDriverEnv.Get<bool>("HasFallen").value_or(false); }, 1));
    // The callback comes after the background has been put back, exactly where it was.
    EXPECT_EQ(height(), before);
    // Having no picture, with true as the last argument, hides the background. OnGameInit must
    // show it again, or it would stay hidden in the next game.
    LuaMgr::LuaEnv->Run(R"(
        assert(CameraMgr.SceneBgRect() == CameraMgr.Camera().Owner:Find("Canvas/SceneBG"))
        assert(CameraMgr.Canvas().Owner == CameraMgr.SceneBgRect().Parent)
        assert(CameraMgr.BoardMask().Size.x > 1)
        CameraMgr.OnSetBgTexture(nil, nil, true)
        assert(not CameraMgr.SceneBgRect().ActiveSelf)
        CameraMgr.OnGameInit()
        assert(CameraMgr.SceneBgRect().ActiveSelf)
    )",
                        "test");
}

TEST_F(PlayedGame, BackgroundsCoverEveryScreen) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    Engine::Device& device = Engine::Device::Get();
    const auto picture = [](int pWidth, int pHeight) {
        return Engine::Sprite::Create(Engine::Texture::Create(pWidth, pHeight));
    };
    struct Case {
        int Width, Height;  // of the screen
        glm::vec2 Size;     // of a background of 1440 × 2400
        float Ratio;
    };
    // The proportions of 1440 to 2400 are kept in all three cases: 1536 / 2560 = 1872 / 3120 =
    // 1265.625 / 2109.375 = 0.6. On the two narrow screens the height is 4/3 of the screen's: 1920
    // × 4/3 = 2560 and 2340 × 4/3 = 3120. The wide screen has sizes of its own.
    for (const auto& [width, height, size, ratio] :
         {Case{1080, 1920, {1536, 2560}, 1536 / 1080.0f}, Case{1080, 2340, {1872, 3120}, 1872 / 1080.0f},
          Case{1536, 2048, {1265.625f, 2109.375f}, 4 / 3.0f * 1.171875f}}) {
        // The screen changes before the picture is set, so the picture is measured against the new
        // size.
        device.ScreenWidth = width;
        device.ScreenHeight = height;
        CameraMgr::OnSetBgTexture(picture(1440, 2400));
        EXPECT_LT(glm::distance(CameraMgr::SceneBgRect()->SizeDelta(), size), 0.01f) << width << " × " << height;
        EXPECT_NEAR(CameraMgr::BgScaleRatio(), ratio, 1e-4f) << width << " × " << height;
        // The two scales are reciprocal. For the first screen the ratio is 1536 / 1080, so
        // LevelBgScale is 1080 / 1536 = 0.703125.
        LuaMgr::LuaEnv->Run("assert(math.abs(EliminateConst.LevelBgScale * CameraMgr.BgScaleRatio() - 1) < 1e-5)",
                            "test");
        for (const int side : {800, 4000}) {  // of levels, high and wide
            CameraMgr::OnSetBgTexture_Eliminate(picture(1500, side));
            const glm::vec2& covered = CameraMgr::SceneBgRect()->SizeDelta();
            EXPECT_GT(covered.x, 1080);
            // The height to cover follows from a width of 1080 units: a screen of 1536 × 2048
            // needs 1080 × 2048 / 1536 = 1440.
            EXPECT_GE(covered.y, 1080.0f * static_cast<float>(height) / static_cast<float>(width));
        }
    }
    // Lets go of the last level picture, which the loop leaves set.
    CameraMgr::ReleaseEliminateBg();
}
