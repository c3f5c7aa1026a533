/*
 * Checks the data behind the editor tools: inspector modules, caches of accounts and paths, names
 * of nodes, templates and models, records of pictures, play reports and drawn shapes. Much of this
 * is saved as JSON, so several tests turn an object into an Engine::DataFile and look at the names
 * and values in it, or read its text into a new object. The tests of names check what each word
 * between the underscores turns into. The test of shapes needs a scene object and quits the world
 * at its end.
 */
#include "devtools/editor_tools/AccountTools.h"
#include "devtools/editor_tools/PlayDataAnalysis.h"
#include "devtools/editor_tools/SaveDataRecordCache.h"
#include "devtools/editor_tools/ToolRecords.h"
#include "devtools/editor_tools/ToolSettings.h"
#include "devtools/editor_tools/VisitorModels.h"
#include "devtools/tools/GizmosTester.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

using namespace Orvale;
using testing::ElementsAre;

TEST(InspectorModules, KeepTheirRules) {
    QsInspectorProgressModule bar;
    bar.currentProgress = 12.5f;
    EXPECT_EQ(bar.customValueString(), "12.50/100.00");
    bar.SetMainProgress(20);
    EXPECT_EQ(bar.currentProgress, 12.5f);

    QsInspectorVerticalButtonGroupModule buttons;
    // Five labels are counted, but only the first four are kept.
    buttons.RichButtonLabels({"a", "b", "c", "d", "e"});
    EXPECT_EQ(buttons.ShowButtonNum(), 5);
    EXPECT_THAT(buttons.ButtonLabels, ElementsAre("a", "b", "c", "d"));
    int pressed = 0;
    buttons.OnClickButton = [&](int pButton) { pressed = pButton; };
    // The fold button still calls the handler, so pressed ends as 3, but it does not become the
    // selection, which stays at 2.
    buttons.FoldButtonIndex = 3;
    buttons.Press(2);
    buttons.Press(3);
    EXPECT_EQ(pressed, 3);
    EXPECT_EQ(buttons.SelectButtonIndex, 2);
    const Engine::DataFile kept = Engine::DataFile::Of(buttons);
    // Saved labels are numbered from 1, so index 3 is found under _button4Label. Files already
    // saved depend on that name.
    EXPECT_EQ(kept.Root().Find("_button4Label")->As<std::string>(), "d");
    EXPECT_EQ(kept.Root().As<QsInspectorVerticalButtonGroupModule>().SelectButtonIndex, 2);
}

TEST(AccountCache, RefusesAnAccountThatItKnows) {
    const char* file = R"({"dealWithFirstAccountLoginToolData": {"cacheUidList": [
        {"uid": 5, "name": "old"}, {"uid": 5, "name": "new"}, {"uid": 6, "name": "six"}]}})";
    auto accounts = Engine::DataFile(file, "accounts").Root().As<AccountTools::AboutAccountJsonClass>();
    // A reference into accounts, so the edits below are part of what is written and read again.
    // Loading lets the last of two equal uids win, whereas AddAccountCache refuses a known uid and
    // leaves its name alone.
    auto& data = accounts.dealWithFirstAccountLoginToolData;
    EXPECT_EQ(data.cacheUid().at(5), "new");
    EXPECT_THROW(data.AddAccountCache(6, "other"), std::invalid_argument);
    EXPECT_EQ(data.cacheUid().at(6), "six");
    data.RemoveAccountCache(5);
    data.AddAccountCache(7, "seven");
    const auto read = Engine::DataFile(Engine::DataFile::Of(accounts).Text(), "again")
                          .Root()
                          .As<AccountTools::AboutAccountJsonClass>();
    EXPECT_THAT(read.dealWithFirstAccountLoginToolData.cacheUid(),
                ElementsAre(testing::Pair(6, "six"), testing::Pair(7, "seven")));
}

TEST(SaveDataRecordCache, ForgetsWhatHasGone) {
    Config::Define::CacheSO::SaveDataRecordCacheSO cache;
    const std::string here = std::filesystem::temp_directory_path().string();
    // A folder that does not exist is not taken over, and the path stays empty.
    cache.Remote.SetSaveFileRootPath(here + "/nowhere");
    EXPECT_EQ(cache.Remote.SaveFileRootPath(), "");
    cache.Android.SaveDataRecordPathList = {{"here", here}, {"gone", here + "/nowhere"}};
    cache.ClearInvalidPaths();
    ASSERT_EQ(cache.Android.SaveDataRecordPathList.size(), 1u);
    EXPECT_FALSE(cache.CheckDuplicateName(cache.Android.SaveDataRecordPathList, "HERE"));
    cache.GetSaveDataEditToolCacheItem(here).lastSelectDataType = "json";
    // Asking for an item creates it, so this bare call adds a second entry. Its folder does not
    // exist, and the clean-up leaves one entry.
    cache.GetSaveDataEditToolCacheItem(here + "/nowhere");
    cache.ClearInvalidSaveDataEditToolCache();
    const auto file = nlohmann::json::parse(Engine::DataFile::Of(cache).Text());
    EXPECT_EQ(file["saveDataEditToolCacheDict"].size(), 1u);
    EXPECT_EQ(file["androidSaveDataRecordPathList"][0]["path"]["objFolderPath"], here);
}

TEST(NodePrefixOption, KnowsNodesByTheirNames) {
    NodePrefixOptionSO options;
    options.hostClassOptionMap["Btn_"] = {"Btn_", "Button", "Button"};
    // The start of the name, Btn_, decides, and what follows is free. The key also works without
    // its underscore, and an unknown name gives an empty text.
    EXPECT_EQ(options.GetLuaClassStrByCompName("Btn_Ok_2"), "Button");
    EXPECT_EQ(options.GetLuaClassStrByCompName("Btn"), "Button");
    EXPECT_EQ(options.GetLuaClassStrByCompName("Ok"), "");
    EXPECT_EQ(options.GetCompTypeByKeyStr("Btn"), options.GetCompTypeByKeyStr("Btn_"));
}

TEST(VisitorNames, TellWhatATemplateIsFor) {
    using Enum::CharacterTemplateType;
    struct Case {
        const char* Name;
        CharacterTemplateType Type;
        int Index, Building, Parts;
    };
    // Parts counts the pieces between underscores. In the first name the fourth piece, 3, is the
    // index and the fifth, 6001, the building. A piece that is missing or not a number gives -1,
    // like the x in the second name. The 2 in the last one is a third piece and not taken as an
    // index.
    for (const Case& now : {Case{"template_buildCharacter_cook_3_6001", CharacterTemplateType::建筑游客, 3, 6001, 5},
                            {"template_character_girl_x", CharacterTemplateType::通用游客, -1, -1, 4},
                            {"template_storyCharacter_2", CharacterTemplateType{}, -1, -1, 3}}) {
        const Enum::VisitorTemplateNameInfo info(now.Name);
        EXPECT_EQ(info.VisitorType, now.Type) << now.Name;
        EXPECT_EQ(info.Index, now.Index) << now.Name;
        EXPECT_EQ(info.TarBuildVisitorId, now.Building) << now.Name;
        EXPECT_EQ(info.InfoLength, now.Parts) << now.Name;
    }
    // The key is a word from a file name, not the name of an enum value, so Characters means Body
    // while Body itself ends up as Other.
    EXPECT_EQ(Enum::ModelTypeHelper::GetModelTypeByKeyStr("Characters"), Enum::ModelType::Body);
    EXPECT_EQ(Enum::ModelTypeHelper::GetModelTypeByKeyStr("Body"), Enum::ModelType::Other);
    VisitorCreateToolConfigSO::CharacterSpecialNodeConfigItem node;
    node.SetPathInfo(Enum::CharacterBodyPartType::头);
    EXPECT_EQ(std::ranges::count(node.pathInfo, '\n'), 3);
}

TEST(CharacterObjectItem, FollowsTheNameOfItsFile) {
    using namespace Struct;
    VisitorCreateToolConfigSO config;
    config.modelTypeKeyStrConfig["characters"] = "Body";
    // Makes an item from a file name and one animation. It takes config by reference, so changes
    // made to it further down apply to later items.
    const auto item = [&](const char* pName) {
        auto file = std::make_shared<FileLoad::QsAssetObject>();
        file->fileName = pName;
        file->animList = {{"walk"}};
        return EditorShared::CharacterObjectItem(file, config);
    };
    const auto girl = item("mesh_characters_small_girl_red");
    EXPECT_TRUE(girl.createSuccessTag && girl.hasAnim);
    EXPECT_EQ(girl.belongCharacterModelType, Enum::CharacterModelType::Common);
    // The second word finds the model type through the config, and words three to five become body
    // type, name and extra info. The first word tells mesh from animesh.
    EXPECT_EQ(girl.modelBodyType + " " + girl.modelName + " " + girl.fifthInfo, "small girl red");
    EXPECT_EQ(item("animesh_characters_small_girl_red").belongCharacterModelType, Enum::CharacterModelType::AnimMesh);
    // A Body name now needs six words. The one below has five, so the item that worked before is
    // refused.
    config.modelFileNameInfoConfig = {{.modelType = Enum::ModelType::Body, .infoCount = 6}};
    EXPECT_FALSE(item("mesh_characters_small_girl_red").createSuccessTag);
    EXPECT_FALSE(item("girl").createSuccessTag);
}

TEST(ToolRecords, CountWhatTheyHold) {
    using namespace Struct::JsonConfig;
    const ReGroupCacheData groups("pictures", {{"a", "b"}, {"c"}, {}});
    EXPECT_EQ(groups.groupCount, 3);
    // The empty group counts as a group but adds no pictures: 2 + 1 + 0.
    EXPECT_EQ(groups.imageCount, 3);
    std::vector<SymmetryImageData> images(5);
    for (size_t i = 0; i < images.size(); ++i) {
        // Type 1 counts as horizontal, 2 as vertical and 3 as both, without adding to the first
        // two. Type 0 counts only as a picture, so the five give 1, 1 and 2.
        images[i].symmetryType = std::array{1, 2, 3, 0, 3}[i];
    }
    const SymmetryDetectionCacheData scan("scan", images, 90, 0);
    EXPECT_THAT((std::array{scan.horizontalCount, scan.verticalCount, scan.bothCount, scan.imageCount}),
                ElementsAre(1, 1, 2, 5));

    VisitorDecorationPropertyCache worn;
    // GetProperty creates the entry and returns a reference, so the 2 lands in the cache. The head
    // was never asked for and is saved as null.
    worn.GetProperty(Enum::CharacterBodyPartType::左手).position.x = 2;
    const auto file = nlohmann::json::parse(Engine::DataFile::Of(VisitorMgrToolCache{{worn}}).Text());
    EXPECT_EQ(file["decorationPropertyCaches"][0]["leftHandCacheProperty"]["position"]["x"], 2);
    EXPECT_TRUE(file["decorationPropertyCaches"][0]["headCacheProperty"].is_null());
}

TEST(PlayDataAnalysis, ReadsAndFiltersReports) {
    using DataAnalysis::LevelPlayData, DataAnalysis::LevelPlayDatas;
    LevelPlayData data;
    // ddaModel and stepModelList are JSON packed into strings and have to be parsed a second time.
    // The uid does not fit into 32 bits.
    data.Clone(R"({"adjustLeftStep":-3,"dataType":0,"ddaModel":"{\"Index\":2,\"DifficultyConfigId\":1}","leftGoal":0.3,
        "leftStep":-3,"level":7,"levelVersion":1,"region":null,"resultState":2,"timestamp":1700000000000,"totalStep":20,
        "stepModelList":"[{\"LeftGoal\":1,\"Difficulty\":0},{\"LeftGoal\":0.6,\"Difficulty\":1},{\"LeftGoal\":0.7,\"Difficulty\":0}]",
        "uid":12345678901,"useDDA":1})");
    EXPECT_EQ(data.ddaModel->Index, 2);
    EXPECT_EQ(data.CalculateAddStep(), 3);
    EXPECT_NEAR(data.CalculateDeltaGoalDatas().first, 0.1667, 0.0001);
    EXPECT_NEAR(data.CalculateDeltaGoalDatas().second, 0.4, 0.0001);
    // Missing members throw instead of leaving defaults, so an incomplete report is not counted as
    // a real one.
    EXPECT_THROW(data.Clone("{}"), std::exception);

    // ddaModel stays unset in these reports, which is why the filter for index 0 finds none of
    // them.
    const auto with = [&](int pState, float pGoal, int pStep, const char* pRegion) {
        LevelPlayData other;
        other.resultState = pState;
        other.leftGoal = pGoal;
        other.leftStep = pStep;
        other.region = pRegion;
        return other;
    };
    const LevelPlayDatas::List all = {with(0, 0.9f, 5, "CN"), with(2, 0.3f, -1, "US"), with(2, 0.1f, -1, "CN")};
    EXPECT_EQ(LevelPlayDatas::FilterByLeftGoal(all, 0.2f).size(), 2u);
    EXPECT_EQ(LevelPlayDatas::FilterByLeftGoal(all, 1).size(), 3u);
    EXPECT_EQ(LevelPlayDatas::FilterByDDAIndex(all, std::array{0}).size(), 0u);
    // The extra parentheses keep the commas inside the braces from splitting the arguments of the
    // macro.
    EXPECT_THAT((LevelPlayDatas{7, 1, all}.GetRegionCounter()),
                ElementsAre(testing::Pair("CN", 2), testing::Pair("US", 1)));
    // Single quotes keep a shell from expanding $(rm). A quote cannot be escaped inside them, so
    // the text is closed, an escaped quote added and the text opened again. A zero byte would end
    // the argument early and is refused.
    EXPECT_EQ(DataAnalysis::DataTranslate::Quote("a 'b'; $(rm)\n"), "'a '\\''b'\\''; $(rm)\n'");
    EXPECT_THROW(DataAnalysis::DataTranslate::Quote(std::string("a\0b", 3)), std::invalid_argument);
}

TEST(GizmosTester, DrawsShapes) {
    using namespace Component_1;
    auto& tester = Engine::SceneObject::Create("gizmos")->Add<GizmosTester>();
    // The settings stay on the tester after the call, so the later Draw that counts areas still
    // shows the solid cube of size 1.
    const auto count = [&](GizmosTester::GizmosShape pShape, bool pIsWire, float pSize) {
        tester.shape = pShape;
        tester.wireframeOnly = pIsWire;
        tester.size = pSize;
        return tester.Draw().Lines.size();
    };
    using enum GizmosTester::GizmosShape;
    EXPECT_EQ(count(Tetrahedron, true, 1), 6u);
    // The wire form has each of the 6 edges once. The solid one goes by faces, and 4 times 58
    // lines make 232.
    EXPECT_EQ(count(Tetrahedron, false, 1), 4u * (3 + 55));
    // The number of lines stays the same from size 0.5 to 10, so a larger plane does not cost more
    // to draw. Size 0 draws nothing.
    for (const float size : {0.5f, 1.0f, 3.0f, 10.0f}) {
        EXPECT_EQ(count(Plane, false, size), 121u) << size;
    }
    EXPECT_EQ(count(Plane, false, 0), 0u);
    EXPECT_EQ(count(Cube, false, 1), 0u);
    EXPECT_EQ(tester.Draw().Areas.size(), 6u);
    Engine::World::Quit();
}
