/*
 * Builds object trees, drives them frame by frame on a fixed clock and checks hooks, handles,
 * routines, poses, rectangles, searches, templates and scene changes. Witness components append
 * their hooks to the shared sTold, and Told() hands that text over and empties it, so an
 * expectation covers just what happened since the Told() before it. RunFrame() ticks the clock,
 * updates the world and ends the frame, in that order. Templates and scenes are JSON files written
 * into a temporary folder that serves as the data folder, and complaints about them are read from
 * mLog.
 */
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <cmath>
#include <stdexcept>

namespace Engine {
namespace {

// Shared by all witnesses and alive across tests, so the fixture clears it before each one;
// otherwise hooks called while one test is torn down would show up in the next.
std::string sTold;

/// Writes down its hooks, as "name.hook ".
struct Witness : Component {
    std::function<void(std::string_view)> Act;
    std::string Word = "w";
    Handle<SceneObject> Friend;
    std::vector<Handle<Witness>> Others;
    glm::vec4 Colour = glm::vec4(1);

    // These names are the keys that the JSON in the tests uses, and the ones that error messages
    // repeat. Renaming one here means changing the templates below as well.
    void Describe(Fields& pFields) override {
        pFields("word", Word);
        pFields("friend", Friend);
        pFields("others", Others);
        pFields("colour", Colour);
    }
    void Tell(const char* pHook) {
        // The hook is written down before Act runs, so it shows in the text even when Act throws
        // or destroys its own object.
        sTold += Owner().Name + "." + pHook + " ";
        Engine::Call(Act, pHook);
    }
    void OnWake() override { Tell("wake"); }
    void OnEnable() override { Tell("enable"); }
    void OnStart() override { Tell("start"); }
    void OnUpdate() override { Tell("update"); }
    void OnLateUpdate() override { Tell("late"); }
    void OnDisable() override { Tell("disable"); }
    void OnDestroy() override { Tell("destroy"); }
    void OnPause(bool) override { Tell("pause"); }
    void OnQuit() override { Tell("quit"); }
};

struct RectWitness : Component {
    int Changes = 0;
    // Counts the calls, so that a test can tell one notification from several for the same change.
    void OnRectChanged() override { ++Changes; }
};

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        sTold.clear();
        Clock::StartFixed();
        // Makes "Witness" a key that templates may use to add this component.
        RegisterComponent<Witness>("Witness");
        Folders::Get().Data = mFolder;
    }
    ~SceneTest() override {
        // Runs in the destructor's body, while mLog and mFolder still exist. The locals of the
        // test are gone by then, so an Act that captured them by reference must touch them only in
        // hooks that come during the test, as the ones here do with "update".
        World::Quit();
        std::filesystem::remove_all(mFolder);
    }

    std::string Told() { return std::exchange(sTold, {}); }
    void RunFrame() {
        Clock::Tick();
        World::Update();
        World::EndFrame();
    }
    // Without a parent the object becomes a root. If it is active, its wake and enable are written
    // during this call, which is why some tests call Told() once just to drop them.
    Witness& Add(const char* pName, SceneObject* pParent = nullptr) {
        return SceneObject::Create(pName, pParent)->Add<Witness>();
    }

    std::filesystem::path mFolder =
        std::filesystem::temp_directory_path() / ("scene_tests." + std::to_string(Random::Next()));
    LogLines mLog;
};

#define EXPECT_NEAR_VEC(a, b) EXPECT_LT(glm::length((a) - (b)), 1e-4f) << #a

TEST_F(SceneTest, HooksComeInTheirOrder) {
    SceneObject* root = SceneObject::Create("a");
    root->SetActive(false);
    root->Add<Witness>();
    // The component is switched off while its object stays active below an inactive parent. So b
    // wakes together with a, but gets no enable, start or update until it is switched on.
    Add("b", root).SetEnabled(false);
    EXPECT_EQ(Told(), "");
    root->SetActive(true);
    // The whole tree wakes before anything in it is enabled, so OnEnable can count on its
    // relatives being awake.
    EXPECT_EQ(Told(), "a.wake b.wake a.enable ");
    RunFrame();
    EXPECT_EQ(Told(), "a.start a.update a.late ");
    root->Find<Witness>("b")->SetEnabled(true);
    root->SetActive(false);
    root->SetActive(true);
    // Going off and on again within a frame repeats disable and enable, but never start: a has had
    // its start already, and b gets its first in the next frame.
    EXPECT_EQ(Told(), "b.enable a.disable b.disable a.enable b.enable ");
    RunFrame();
    EXPECT_EQ(Told(), "b.start a.update b.update a.late b.late ");
    World::Pause(false);  // was not away
    World::Pause(true);
    // Destroy() only marks the object. It still goes through the updates of the next frame, then
    // the whole tree is disabled before any of it is destroyed, parents first.
    root->Destroy();
    EXPECT_EQ(Told(), "a.pause b.pause ");
    RunFrame();
    EXPECT_EQ(Told(), "a.update b.update a.late b.late a.disable b.disable a.destroy b.destroy ");
    RunFrame();
    EXPECT_EQ(Told(), "");
}

TEST_F(SceneTest, ObjectsMadeInAnUpdateStartBeforeTheLateUpdates) {
    Witness& maker = Add("a");
    maker.Act = [&](std::string_view pHook) {
        if (pHook == "update") {
            maker.Act = nullptr;
            Add("b");
        }
    };
    Told();
    RunFrame();
    // Waking and enabling happen inside Add(), in the middle of a's update. b then starts in the
    // same frame and takes part in the late updates, but its first update has to wait for the next
    // frame.
    EXPECT_EQ(Told(), "a.start a.update b.wake b.enable b.start a.late b.late ");
}

TEST_F(SceneTest, HandlesAreEmptyFromTheDestructionOn) {
    Witness& parent = Add("a");
    Handle<Witness> child = &Add("b", &parent.Owner());
    Handle<SceneObject> object = &child->Owner();
    parent.Act = [&](std::string_view pHook) {
        if (pHook == "update") {
            // Destroys the object whose hook is running. The handles to it and to its child turn
            // empty at once, while the memory stays valid until the end of the frame, so the hook
            // can finish.
            parent.Owner().DestroyNow();
            EXPECT_FALSE(child || object);
            parent.Word = "still usable until the frame ends";
            // A new object may take over the place of the destroyed one. The old handle must stay
            // empty instead of pointing to the newcomer.
            SceneObject::Create("takes the free slot");
            EXPECT_FALSE(object);
        }
    };
    RunFrame();
    EXPECT_EQ(Scene::Find("a"), nullptr);
}

TEST_F(SceneTest, HooksMayThrowAndDestroyOthers) {
    Witness& first = Add("a");
    Handle<Witness> second = &Add("b");
    Add("c");
    first.Act = [&](std::string_view pHook) {
        if (pHook == "update") {
            // b is destroyed while the updates are being handed out. It has started but not
            // updated, so its update is skipped and c still gets its own.
            second->Owner().DestroyNow();
            throw std::runtime_error("bad luck");
        }
    };
    Told();
    RunFrame();
    // The exception ends only the hook that threw it: c is updated, and even a still gets its late
    // update. The log names the component and its object.
    EXPECT_EQ(Told(), "a.start b.start c.start a.update b.disable b.destroy c.update a.late c.late ");
    EXPECT_THAT(mLog, testing::ElementsAre("Witness of a: bad luck"));
}

TEST_F(SceneTest, RoutinesEndWithTheirObject) {
    Witness& host = Add("a");
    // The counter comes in as a parameter because a coroutine keeps its parameters, here a
    // reference, in its own frame, whereas captures would stay in the lambda object.
    auto count = [](int& pCount) -> Task<> {
        while (true) {
            ++pCount;
            co_await NextFrame();
        }
    };
    int switchedOff = 0;
    int destroyed = 0;
    host.StartRoutine(count(switchedOff));
    RunFrame();
    // The first routine counted once when it started and once in the frame. Switching the object
    // off ends it for good; switching it on again does not resume it, so it stays at 2.
    host.Owner().SetActive(false);
    host.Owner().SetActive(true);
    host.StartRoutine(count(destroyed));
    RunFrame();
    host.Owner().DestroyNow();
    RunFrame();
    EXPECT_EQ(switchedOff, 2);
    EXPECT_EQ(destroyed, 2);
}

TEST_F(SceneTest, PosesFollowTheHierarchy) {
    SceneObject* parent = SceneObject::Create("parent");
    SceneObject* child = SceneObject::Create("child", parent);
    SceneObject* leaf = SceneObject::Create("leaf", child);
    leaf->SetLocalPosition({1, 0, 0});
    EXPECT_NEAR_VEC(leaf->Position(), glm::vec3(1, 0, 0));
    child->SetLocalAngles({0, 0, 90});
    parent->SetLocalScale({2, 3, 0});
    parent->SetPosition({10, 0, 5});
    // From the leaf upwards: (1, 0, 0) turned by 90 degrees is (0, 1, 0), scaled by (2, 3, 0) it
    // is (0, 3, 0), and moved by (10, 0, 5) it is (10, 3, 5).
    EXPECT_NEAR_VEC(leaf->Position(), glm::vec3(10, 3, 5));

    // Flat objects are common; placing something below them must not give "not a number".
    leaf->SetPosition({12, 6, 5});
    EXPECT_NEAR_VEC(leaf->Position(), glm::vec3(12, 6, 5));
    // The way back: (12, 6, 5) less the parent's position is (2, 6, 0), divided by the scale (1,
    // 2, 0), and turned back by 90 degrees (2, -1, 0). The depth has scale 0 and cannot be
    // divided, so it comes out as 0.
    EXPECT_NEAR_VEC(leaf->LocalPosition(), glm::vec3(2, -1, 0));

    // Reading the version does not change it, but moving an ancestor does, so it can tell whether
    // something derived from the pose is out of date.
    uint32_t version = leaf->PoseVersion();
    EXPECT_EQ(leaf->PoseVersion(), version);
    parent->SetPosition({0, 0, 0});
    EXPECT_NE(leaf->PoseVersion(), version);
}

TEST_F(SceneTest, NewParentKeepsTheWorldPoseOrTheLocalOne) {
    SceneObject* parent = SceneObject::Create("parent");
    parent->SetPosition({5, 5, 0});
    parent->SetLocalAngles({0, 0, 90});
    parent->SetLocalScale(2);
    SceneObject* object = SceneObject::Create("object");
    object->SetPosition({1, 2, 3});
    object->SetLocalAngles({0, 0, 30});
    // Keeps the world pose by default, so the local one is worked out anew: 30 less 90 degrees is
    // -60, given as 300, and a size of 1 below a scale of 2 is 0.5.
    object->SetParent(parent);
    EXPECT_NEAR_VEC(object->Position(), glm::vec3(1, 2, 3));
    EXPECT_NEAR_VEC(object->Angles(), glm::vec3(0, 0, 30));
    EXPECT_NEAR_VEC(object->LocalAngles(), glm::vec3(0, 0, 300));
    EXPECT_NEAR_VEC(object->LocalScale(), glm::vec3(0.5f));
    glm::vec3 local = object->LocalPosition();
    // With false the local values stay and the world pose changes, so the former local position is
    // now the world position.
    object->SetParent(nullptr, false);
    EXPECT_NEAR_VEC(object->Position(), local);
    parent->SetParent(object);
    // The parent now lies below the object, so this would close a circle. The call is refused and
    // the object stays a root.
    object->SetParent(parent);
    EXPECT_EQ(object->Parent(), nullptr);
}

TEST_F(SceneTest, AnglesTurnAboutZThenXThenY) {
    SceneObject* object = SceneObject::Create("trail");
    object->SetAngles({180, 0, 90});
    // Turning about Z first takes right to (0, 1, 0), and the half turn about X then flips it to
    // (0, -1, 0). In the opposite order it would end at (0, 1, 0).
    EXPECT_NEAR_VEC(object->Right(), glm::vec3(0, -1, 0));
    // Angles come back between 0 and 360. At X = 90 the other two turn about the same axis, so
    // only their combination is known; the expected answer puts it all into Y and leaves Z at 0.
    for (glm::vec3 angles :
         {glm::vec3(20, 250, 340), glm::vec3(300, 10, 0), glm::vec3(90, 40, 0), glm::vec3(0, 0, 0)}) {
        object->SetAngles(angles);
        EXPECT_NEAR_VEC(object->Angles(), angles);
    }
}

TEST_F(SceneTest, RectanglesFollowTheirParent) {
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddRect().SetSizeDelta({1000, 2000});
    SceneObject* bar = SceneObject::Create("bar", canvas);
    RectTransform& rect = bar->AddRect();
    auto& witness = bar->Add<RectWitness>();
    rect.SetAnchors({0, 1}, {1, 1});
    rect.SetPivot({0.5f, 1});
    rect.SetSizeDelta({-100, 50});
    rect.SetAnchoredPosition({0, -10});
    // The anchors span the parent's width at its top edge, so the size is 1000 - 100 by 0 + 50.
    // The pivot is at the top middle, which puts the lower left corner at (-450, -50).
    EXPECT_EQ(rect.Rect(), (Rectangle{{-450, -50}, {900, 50}}));
    // The canvas reaches from -1000 to 1000 in height, so its top edge less 10 is 990.
    EXPECT_NEAR_VEC(bar->Position(), glm::vec3(0, 990, 0));

    witness.Changes = 0;
    canvas->Rect()->SetSizeDelta({500, 1000});
    EXPECT_EQ(witness.Changes, 1);
    // The canvas is now 500 by 1000 and the bar 400 wide, so its upper right corner is at x = 200
    // and y = 500 - 10.
    EXPECT_NEAR_VEC(rect.WorldCorners()[2], glm::vec3(200, 490, 0));
    // Measured from the lower anchor to the lower left corner: -200 - (-250) is 50, and 440 - 500
    // is -60.
    EXPECT_EQ(rect.OffsetMin(), glm::vec2(50, -60));

    bar->SetPosition({0, 0, 0});
    EXPECT_EQ(rect.AnchoredPosition(), glm::vec2(0, -500));
    // SetSize() asks for the final size, not the difference to the anchors; with a parent 500
    // wide, that difference has to become 10 - 500.
    rect.SetSize({10, 20});
    EXPECT_EQ(rect.Rect().Size, glm::vec2(10, 20));
}

TEST_F(SceneTest, RectanglesOfTemplatesLieAtTheirAnchors) {
    SceneObject* bar = Templates::Parse(R"({"rect": {"size": [100, 40], "pivot": [0.5, 0]}, "children": [
        {"name": "fill", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}}]})",
                                        "bar");
    // The bar's pivot is at its lower edge and the fill covers all 40 units of height, so the
    // fill's middle lies 20 above the bar's origin.
    EXPECT_EQ(bar->Find("fill")->LocalPosition(), glm::vec3(0, 20, 0));
    bar->DestroyNow();
}

TEST_F(SceneTest, SearchesByPathNameTagAndType) {
    SceneObject* root = SceneObject::Create("root");
    SceneObject* first = SceneObject::Create("x", root);
    // Two siblings are named "x" and only the second has an icon, so a path search must go on to
    // the next match when the first leads nowhere.
    Witness& hidden = Add("icon", SceneObject::Create("x", root));
    hidden.Owner().SetActive(false);
    first->Tag = "first";
    EXPECT_EQ(root->Find("x/icon"), &hidden.Owner());
    EXPECT_EQ(root->Find<Witness>("x/icon"), &hidden);
    EXPECT_EQ(root->Find<Witness>("x/gone"), nullptr);
    EXPECT_EQ(root->FindDeep("icon"), &hidden.Owner());
    EXPECT_EQ(Scene::Find("root/x"), first);
    // Searches through the scene pass over inactive objects, while Find() and FindDeep() on an
    // object return them too. The searches by type include them only when given true.
    EXPECT_EQ(Scene::Find("root/x/icon"), nullptr);
    EXPECT_EQ(Scene::FindByTag("first"), first);
    EXPECT_EQ(root->GetInChildren<Witness>(), nullptr);
    EXPECT_EQ(root->GetInChildren<Component>(true), &hidden);
    EXPECT_EQ(Scene::FindAll<Witness>(true), std::vector{&hidden});
    EXPECT_EQ(first->SiblingIndex(), 0);
    first->SetAsLastSibling();
    EXPECT_EQ(first->SiblingIndex(), 1);
}

TEST_F(SceneTest, TemplatesMakeObjectsWithReferencesToTheirOwnParts) {
    WriteFile(mFolder / "badge.json", R"({"name": "badge", "Witness": {"word": "badge", "friend": "dot"},
        "children": [{"name": "dot"}, {"name": "dot"}]})");
    WriteFile(mFolder / "cell.json", R"({
        // comments are welcome
        "name": "cell", "layer": "UI", "position": [1, 2], "scale": 2,
        "Witness": {"others": ["left", "right"], "colour": "#ff000080"},
        "children": [
            {"template": "badge.json", "name": "left", "active": false, "children": [{"name": "dot", "tag": "mine"}]},
            {"template": "badge.json", "name": "right", "Witness": {"word": "changed"}}
        ]})");
    SceneObject* cell = Templates::Instantiate("cell.json");
    ASSERT_TRUE(cell) << testing::PrintToString(mLog);
    // "left" is inactive, so its witness does not wake. As with objects made in code, all wakes
    // come before the first enable.
    EXPECT_EQ(Told(), "cell(Clone).wake right.wake cell(Clone).enable right.enable ");
    EXPECT_EQ(cell->Layer, Layers::Find("UI"));
    EXPECT_NEAR_VEC(cell->Find("right")->Position(), glm::vec3(1, 2, 0));
    // The "dot" listed under "left" changes the dot that the template already has instead of
    // adding a third.
    EXPECT_EQ(cell->Find("left")->Children().size(), 2u);
    EXPECT_EQ(cell->Find("left/dot")->Tag, "mine");
    auto* witness = cell->Get<Witness>();
    // The last two hex digits are the opacity: 80 is 128 of 255.
    EXPECT_NEAR_VEC(witness->Colour, glm::vec4(1, 0, 0, 128 / 255.0f));
    ASSERT_EQ(witness->Others.size(), 2u);
    EXPECT_EQ(witness->Others[1]->Word, "changed");
    EXPECT_EQ(&witness->Others[1]->Owner(), cell->Find("right"));
    // The friend named in badge.json is looked up inside this use of the badge, not among the
    // parts of the cell or of the other badge.
    EXPECT_EQ(witness->Others[0]->Friend, cell->Find("left/dot"));

    SceneObject* stranger = SceneObject::Create("stranger");
    witness->Friend = stranger;
    // References to parts of the copied tree are turned to the matching parts of the copy, while
    // those to objects outside, such as the stranger, stay as they are.
    SceneObject* copy = Templates::Copy(*cell, stranger);
    EXPECT_EQ(copy->Get<Witness>()->Friend, stranger);
    EXPECT_EQ(&copy->Get<Witness>()->Others[0]->Owner(), copy->Find("left"));
}

TEST_F(SceneTest, BadTemplatesAreRefusedWithFileAndField) {
    struct {
        const char* Text;
        const char* Message;
    } const cases[] = {
        {"{\n\"name\": }", "bad.json: line 2 is no JSON"},
        {R"({"children": [{"Witness": {"word": 5}}]})", "bad.json: children[0].Witness.word must be a text"},
        {R"({"Witness": {"wrod": "x"}})", "bad.json: Witness.wrod is no field here"},
        {R"({"Wittness": {}})", "bad.json: Wittness is neither a field nor a component"},
        {R"({"Witness": {"friend": "a/b"}})", "bad.json: Witness.friend leads to no object of this file"},
        {R"({"children": [{"template": "bad.json"}]})", "bad.json: children[0].template leads back to this file"},
        {R"({"position": [1]})", "bad.json: position must be a list of 2 to 3 numbers"},
        {R"({"layer": "Moon"})", "bad.json: layer is no known layer"},
        {R"([])", "bad.json: must be an object"},
    };
    for (const auto& [text, message] : cases) {
        WriteFile(mFolder / "bad.json", text);
        EXPECT_EQ(Templates::Instantiate("bad.json"), nullptr);
        EXPECT_EQ(mLog.front(), message);
        // Only the first message is compared, so the log must be empty before the next case or an
        // old message would be read again.
        mLog.clear();
    }
    EXPECT_EQ(Templates::Instantiate("../secret.json"), nullptr);
}

TEST_F(SceneTest, ScenesReplaceEachOtherAndSomeObjectsStay) {
    WriteFile(mFolder / "one.json", R"({"children": [{"name": "a", "Witness": {"friend": "b"}}, {"name": "b"}]})");
    WriteFile(mFolder / "two.json", R"({"children": [{"name": "c"}]})");
    ASSERT_TRUE(Scene::Load("one.json"));
    EXPECT_EQ(Scene::Find("a")->Get<Witness>()->Friend, Scene::Find("b"));
    SceneObject* kept = SceneObject::Create("kept", Scene::Find("b"));
    // Taken out of b before the scene changes, since b is destroyed with its scene.
    kept->SetParent(nullptr);
    kept->KeepAcrossScenes();
    // A scene that cannot be loaded leaves the present one untouched, so a is still there.
    EXPECT_EQ(Scene::Load("missing.json"), nullptr);
    EXPECT_TRUE(Scene::Find("a"));
    Told();
    Scene* two = Scene::Load("two.json");
    // Only witnesses write anything, so the end of b and the making of c do not show.
    EXPECT_EQ(Told(), "a.disable a.destroy ");
    EXPECT_EQ(Scene::Find("b"), nullptr);
    EXPECT_EQ(Scene::Find("kept"), kept);
    EXPECT_EQ(Scene::Find("c")->GetScene(), two);
    EXPECT_EQ(SceneObject::Create("new")->GetScene(), two);
    // With true the scene is added to those already loaded, so a and c exist side by side.
    Scene::Load("one.json", true);
    EXPECT_TRUE(Scene::Find("a") && Scene::Find("c"));
}

}  // namespace
}  // namespace Engine
