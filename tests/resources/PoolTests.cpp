/*
 * Checks the pooling of scene objects, loaded assets and plain C++ objects against small JSON and
 * text files in a temporary folder. The fixture puts that folder in place of the shipped data,
 * sets up the global event service and builds a new pool service whenever a test calls Open with
 * its own definitions. Frames pass in Run, so a test acts, runs for some seconds and then reads
 * counters such as ActiveCount or RefCount. The data folder, the event service and the clock are
 * global, so the fixture's destructor has to put them back for the next test.
 */
#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "resources/AssetGroup.h"
#include "resources/AssetNames.h"
#include "resources/ObjectGoStateRecord.h"
#include "resources/ObjectPool.h"
#include "resources/ObjectPoolItemReset.h"
#include "resources/PoolResService.h"
#include "resources/PoolUtil.h"
#include "resources/ResService.h"

using namespace ZeduvuRadur;
using Engine::Clock;
using Engine::SceneObject;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::EventService;
using ZelFramework::Core::ZelDriver;

namespace {

/// Remembers its colour, as what is seen does.
struct Paint : Engine::Component, Engine::Poolable {
    int Colour = 1;
    int Captured = 0;
    int Spawns = 0;
    void Describe(Engine::Fields& pFields) override { pFields("colour", Colour); }
    // ResetState can give back only what was captured before it: once the file's colour 7 is
    // stored, a user's 3 turns into 7 again. Spawns takes no part in this and goes on counting
    // from one use to the next.
    void CaptureState() override { Captured = Colour; }
    void ResetState() override { Colour = Captured; }
    void OnSpawned() override { ++Spawns; }
};

class Pools : public testing::Test {
protected:
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "pools";
    // Read before the constructor's body points the data folder at mFolder; the destructor needs
    // this value to restore it.
    const std::filesystem::path mShipped = Engine::Folders::Get().Data;
    const std::shared_ptr<EventService> mEvents = std::make_shared<EventService>();
    std::unique_ptr<PoolService> mPools;

    Pools() {
        mEvents->Init(ZelFramework::HEnum::ContextType::Global);
        ZelDriver::GlobalEventSvc = mEvents;
        // Files left from an earlier run could turn up among the asset names, so the folder is
        // emptied before anything is written.
        std::filesystem::remove_all(mFolder);
        // The keys in the JSON files, such as Paint or CanvasGroup, have to be known as component
        // names before a template that uses them is read.
        Engine::RegisterComponent<Paint>("Paint");
        Engine::RegisterRenderers();
        Engine::RegisterUi();
        Engine::RegisterComponent<ObjectGoStateRecord>("ObjectGoStateRecord");
        Engine::RegisterComponent<Module::ObjectPool::ObjectPoolItemReset>("ObjectPoolItemReset");
        Engine::Folders::Get().Data = mFolder;
        Clock::StartFixed();
        // One frame is a tenth of a second, and Run counts on it. Another rate here would shift
        // the times in these tests.
        Clock::SetTargetFrameRate(10);
        Engine::WriteFile(mFolder / "cells/bird.json", R"({"name": "bird", "Paint": {"colour": 7}, "children": [
            {"name": "wing", "scale": 2, "CanvasGroup": {"alpha": 0.5}, "Sprite": {"color": [1, 0, 0, 1]}},
            {"name": "shadow", "active": false}]})");
        Engine::WriteFile(mFolder / "effects/spark.json",
                          R"({"Particles": {"duration": 0.3, "loop": false, "rate": 20, "lifetime": 0.5}})");
        Engine::WriteFile(mFolder / "texts/hello.txt", "hello");
        // Names are gathered from the files that exist at this moment. A test that writes another
        // file later has to refresh again before it asks for that file by name.
        assetpack::RefreshAssetNames();
        Open("{}");
    }
    ~Pools() override {
        // The pools end first, while the events, the world and the data folder they work with are
        // still in place.
        mPools.reset();
        ZelDriver::GlobalEventSvc = nullptr;
        Engine::StopForgotten();
        Engine::World::Quit();
        Engine::World::EndFrame();
        Engine::Folders::Get().Data = mShipped;
        Clock::StartReal();
    }

    void Open(std::string_view pDefinitions, PoolAdapter pAdapter = {}, PoolGameFacts pGame = {}) {
        // The old service ends before the new one is built, so the two are not alive together. A
        // PoolStats reference taken before Open must not be used after it.
        mPools.reset();
        const Engine::DataFile file(pDefinitions, "definitions");
        mPools = std::make_unique<PoolService>(file.Root().As<PoolDefinitionCollection>(), pAdapter, std::move(pGame));
    }
    static void Run(double pSeconds) {
        // Turns seconds into frames of a tenth: 0.5 gives five, 0.1 gives one, and a part of a
        // frame counts as a whole one, so 0.25 would give three.
        for (int i = 0; i < pSeconds * 10; ++i) {
            Clock::Tick();
            Engine::Assets::Update();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    // Needs the pool of bird to be there already, since at() throws for a missing key. With
    // definitions alone there is no pool yet; a spawn or a preload makes it.
    const PoolStats& Stats() const { return mPools->Pools().at("bird")->Stats(); }
};

// Changes whatever a user might change, on the object and on its children, and expects the values
// of bird.json after the next spawn.
TEST_F(Pools, AnObjectComesBackAsNew) {
    SceneObject* bird = mPools->Spawn("bird");
    ASSERT_TRUE(bird);
    EXPECT_EQ(bird->Name, "bird(Clone)");
    EXPECT_TRUE(bird->Active());
    bird->Get<Paint>()->Colour = 3;
    bird->Get<Paint>()->SetEnabled(false);
    SceneObject* wing = bird->Find("wing");
    wing->SetLocalScale(9);
    wing->Get<Engine::CanvasGroup>()->Alpha = 0;
    wing->Get<Engine::SpriteRenderer>()->Color.a = 0;
    bird->Find("shadow")->SetActive(true);
    bird->Name = "mine";
    mPools->Recycle(bird);
    EXPECT_FALSE(bird->Active());
    // A second return of the same object has to do nothing. If it were queued twice, two later
    // users could be given the same bird.
    mPools->Recycle(bird);

    EXPECT_EQ(mPools->Spawn("bird", {.Position = glm::vec3(1, 2, 0)}), bird);
    EXPECT_EQ(bird->Name, "bird(Clone)");
    EXPECT_EQ(bird->Position(), glm::vec3(1, 2, 0));
    EXPECT_EQ(bird->Get<Paint>()->Colour, 7);
    // One for each spawn, as Paint does not reset this field. That it reaches 2 also shows that
    // the component itself was kept and not made anew.
    EXPECT_EQ(bird->Get<Paint>()->Spawns, 2);
    EXPECT_TRUE(bird->Get<Paint>()->Enabled());
    EXPECT_EQ(wing->LocalScale(), glm::vec3(2));
    EXPECT_EQ(wing->Get<Engine::CanvasGroup>()->Alpha, 0.5f);
    EXPECT_EQ(wing->Get<Engine::SpriteRenderer>()->Color, glm::vec4(1, 0, 0, 1));
    // ActiveSelf asks for the child's own switch, which the file sets to false and the user had
    // set to true.
    EXPECT_FALSE(bird->Find("shadow")->ActiveSelf());
    // The first spawn had to make the bird and the second found it waiting: one hit, and one
    // object in total.
    EXPECT_EQ(Stats().HitCount, 1);
    EXPECT_EQ(Stats().TotalCount, 1);
}

// Runs the same checks for two components that restore transforms. The template has to carry one
// of them, and its values from the file are what the parts return to.
TEST_F(Pools, PartsGoBackToTheirPlacesWhereTheTemplateSaysSo) {
    for (const std::string component : {"ObjectGoStateRecord", "ObjectPoolItemReset"}) {
        // Each turn gets a template name of its own, so the second component is not tested on a
        // pool that the first one filled.
        const std::string name = "crane" + component;
        Engine::WriteFile(mFolder / ("cells/" + name + ".json"), "{\"" + component + R"(": {}, "children": [
            {"name": "hook", "position": [1, 2, 0], "Sprite": {}},
            {"name": "sign", "rect": {"size": [30, 20], "position": [5, 5]}}]})");
        assetpack::RefreshAssetNames();
        SceneObject* crane = mPools->Spawn(name);
        SceneObject* hook = crane->Find("hook");
        Engine::RectTransform* sign = crane->Find("sign")->Rect();
        auto* sprite = hook->Get<Engine::SpriteRenderer>();
        crane->SetLocalPosition({9, 9, 9});
        hook->SetLocalPosition({9, 9, 9});
        hook->SetLocalAngles({0, 0, 90});
        sprite->Material = std::make_shared<Engine::Material>(nullptr);
        sign->SetAnchors(glm::vec2(0), glm::vec2(1));
        sign->SetSizeDelta(glm::vec2(1));
        mPools->Recycle(crane);
        // The file gives the crane no position, so it goes back to zero, while the hook goes back
        // to its own 1, 2, 0.
        EXPECT_EQ(crane->LocalPosition(), glm::vec3(0));
        EXPECT_EQ(hook->LocalPosition(), glm::vec3(1, 2, 0));
        EXPECT_EQ(hook->LocalAngles(), glm::vec3(0));
        // The sprite had no material of its own in the template, so the one set by the user has to
        // be gone and not just replaced.
        EXPECT_EQ(sprite->Material, nullptr);
        EXPECT_EQ(sign->SizeDelta(), glm::vec2(30, 20));
        EXPECT_EQ(sign->AnchoredPosition(), glm::vec2(5, 5));
    }
}

TEST_F(Pools, RecordsKnowTheOrdersOfTheTemplate) {
    SceneObject* crane = SceneObject::Create("crane");
    auto& hook = crane->Add<Engine::SpriteRenderer>();
    hook.Order = 4;
    auto& record = crane->Add<ObjectGoStateRecord>();
    record.CaptureState();
    // Added after the capture, so the record knows nothing of it. Asked for its start depth, the
    // record answers with the present order, 7, whereas the hook's answer is the captured 4.
    auto& late = crane->Add<Engine::SpriteRenderer>();
    hook.Order = late.Order = 7;
    EXPECT_EQ(record.GetNodeStartDepth(hook), 4);
    EXPECT_EQ(record.GetNodeStartDepth(late), 7);
    record.ResetRendersStartDepth();
    EXPECT_EQ(hook.Order, 4);
}

// A delayed return belongs to the use it was asked for. The bird goes back early and out again
// before the half second is over, and the old request must not take it from its new user.
TEST_F(Pools, ALateRecycleDoesNotTakeTheNextUsersObject) {
    SceneObject* bird = mPools->Spawn("bird");
    mPools->Recycle(bird, 0.5);
    mPools->Recycle(bird);
    EXPECT_EQ(mPools->Spawn("bird"), bird);
    Run(1);
    EXPECT_EQ(Stats().ActiveCount, 1);

    // Two requests for the same use end in one return. With the immediate one above that makes a
    // RecycleCount of 2; the outdated request and the doubled one add nothing.
    mPools->Recycle(bird, 0.5);
    mPools->Recycle(bird, 0.5);
    Run(1);
    EXPECT_EQ(Stats().ActiveCount, 0);
    EXPECT_EQ(Stats().RecycleCount, 2);
}

// Covers the modes in which nobody calls Recycle: after a delay, when the object is switched off,
// and when its particles have ended.
TEST_F(Pools, ObjectsGoBackByThemselves) {
    mPools->Spawn("bird", {}, RecycleMode::Delay, 1.f);
    mPools->Spawn("bird", {}, RecycleMode::OnDisable)->SetActive(false);
    Run(0.5);
    // The bird that was switched off is back already; the other has half of its one second left.
    EXPECT_EQ(Stats().ActiveCount, 1);
    Run(1);
    EXPECT_EQ(Stats().ActiveCount, 0);

    mPools->Spawn("spark", {}, RecycleMode::ParticleStopped);
    const PoolStats& sparks = mPools->Pools().at("spark")->Stats();
    // The spark emits for 0.3 seconds and a particle lives for 0.5, so the last ones can be there
    // until about 0.8. At 0.5 the object is still in use, at 1.5 it has gone back.
    Run(0.5);
    EXPECT_EQ(sparks.ActiveCount, 1);
    Run(1);
    EXPECT_EQ(sparks.ActiveCount, 0);
}

TEST_F(Pools, KeepTheirLimits) {
    // The limits come from two places: MaxInstances from the bird's own settings, MaxInactive from
    // the defaults of its key. Both have to hold together.
    Open(R"({"Definitions": [{"Key": "cells", "BindAssets": [{"Name": "bird", "Settings": {"MaxInstances": 2}}],
             "DefaultSetting": {"InstanceSettings": {"Expandable": "Disable", "MaxInactive": 1},
                                "InstanceTrimMode": "IdleTimeout", "InstanceIdleSeconds": 10}}]})");
    SceneObject* first = mPools->Spawn("bird");
    SceneObject* second = mPools->Spawn("bird");
    // Two birds are out and the pool may not grow, so the caller gets null and has to be ready for
    // it.
    EXPECT_EQ(mPools->Spawn("bird"), nullptr);
    mPools->Recycle(first);
    mPools->Recycle(second);
    // Both came back, but just one may wait, so the other is destroyed at once.
    EXPECT_EQ(Stats().TotalCount, 1);
    // The idle time is 10 seconds: after 5.5 the waiting bird has to be there, after 15.5 it has
    // to be gone.
    Run(5.5);
    EXPECT_EQ(Stats().TotalCount, 1);
    Run(10);
    EXPECT_EQ(Stats().TotalCount, 0);
}

// Objects can be destroyed behind the pool's back, one in use and one waiting here. Both counts
// have to follow, and the next spawn must not hand out the dead one.
TEST_F(Pools, CountWhatOthersDestroy) {
    SceneObject* used = mPools->Spawn("bird");
    SceneObject* waiting = mPools->Spawn("bird");
    mPools->Recycle(waiting);
    used->DestroyNow();
    waiting->DestroyNow();
    Engine::World::EndFrame();
    EXPECT_EQ(Stats().ActiveCount, 0);
    EXPECT_EQ(Stats().TotalCount, 0);
    EXPECT_TRUE(mPools->Spawn("bird"));

    // Recycling something that came from no pool destroys it, unless its name carries [keep] as
    // the lamp's does. The handles tell this apart, since they turn false when their object is
    // gone, which a plain pointer cannot do.
    SceneObject* stranger = SceneObject::Create("stranger");
    SceneObject* keep = SceneObject::Create("lamp[keep]");
    const Engine::Handle<SceneObject> gone = stranger, kept = keep;
    PoolExtends::Recycle(stranger);
    PoolExtends::Recycle(keep);
    Run(0.1);
    EXPECT_FALSE(gone);
    EXPECT_TRUE(kept);
    keep->DestroyNow();
}

TEST_F(Pools, PreloadForTheirEvent) {
    // Three copies times the scale of 1.5 are 4.5, rounded up to 5. At two in a frame, the first
    // frame makes 2 and the rest follow in later ones.
    Open(R"({"PreloadLimitLevel": 0, "Definitions": [{"Key": "cells", "AutoPreloadEvent": 1006,
             "BindAssets": [{"Name": "bird", "Settings": {"PreloadCount": 3, "PreloadPerFrame": 2}}]}]})",
         {.preloadScale = 1.5f});
    // Tests that publish events call Init before the first of them; the others do without it.
    mPools->Init();
    // An event other than the one in the definition must not start anything, not even make an
    // empty pool.
    mEvents->PublishImmediately(GlobalEvent::Global_BackHall);
    Run(1);
    EXPECT_TRUE(mPools->Pools().empty());
    mEvents->PublishImmediately(GlobalEvent::Global_StartLevel);
    Run(0.1);
    EXPECT_EQ(Stats().InactiveCount, 2);
    Run(1);
    EXPECT_EQ(Stats().InactiveCount, 5);
    // Copies that wait in a pool keep their template in use, so releasing unused assets leaves the
    // five alone.
    mPools->ForceReleaseUnusedAssets();
    EXPECT_EQ(Stats().InactiveCount, 5);
}

TEST_F(Pools, SpawnWhenTheTemplateIsThereOrAtOnce) {
    auto later = mPools->SpawnAsync("bird");
    EXPECT_FALSE(later.Done());
    Run(0.5);
    ASSERT_TRUE(later.Done());
    EXPECT_TRUE(later.Result());
    // Complete brings a task to its end at once, without any call of Run. For a name that does not
    // exist the result is null.
    EXPECT_TRUE(mPools->SpawnAsync("bird").Complete());
    EXPECT_EQ(mPools->SpawnAsync("nobody").Complete(), nullptr);
}

// A definition's kind decides what its names may be used for. Names for instances load as
// templates and nothing else, and names for assets cannot be spawned or get a pool.
TEST_F(Pools, AKeyServesOnlyWhatItIsFor) {
    Open(R"({"Definitions": [{"Key": "objects", "BindAssets": [{"Name": "bird"}]},
                             {"Key": "texts", "Kind": "Asset", "BindAssets": [{"Name": "hello"}]}]})");
    EXPECT_EQ(PoolExtends::LoadAsset<Engine::RawAsset>("bird"), nullptr);
    EXPECT_EQ(PoolExtends::LoadAssetAsync<Engine::RawAsset>("bird").Complete(), nullptr);
    EXPECT_TRUE(PoolExtends::LoadAsset<Engine::Template>("bird"));
    EXPECT_EQ(mPools->Spawn("hello"), nullptr);
    EXPECT_FALSE(mPools->FindPool("hello"));

    SceneObject* bird = mPools->Spawn("bird");
    // The definitions change while a bird is out. New spawns are refused, but the pool stays, so
    // the bird can still go back to it and counts as inactive.
    mPools->SetDefinitions({{.Kind = PoolEntryKind::Asset, .BindAssets = {{"bird", {}}}}});
    EXPECT_EQ(mPools->Spawn("bird"), nullptr);
    mPools->Recycle(bird);
    EXPECT_EQ(Stats().InactiveCount, 1);
}

TEST_F(Pools, WhatIsForTheHallWaitsForIt) {
    int level = 1;
    Open(R"({"Definitions": [{"Key": "hall", "PauseInstanceLeaveHall": true, "BindAssets": [{"Name": "bird"}]}]})", {},
         {.CurrentLevel = [&] { return level; }});
    mPools->Init();
    mEvents->PublishImmediately(GlobalEvent::Global_StartLevel);
    SceneObject* bird = nullptr;
    auto task = mPools->SpawnAsync("bird", {}, [&](SceneObject* pObject) { bird = pObject; });
    Run(2);
    // Outside the hall the request just waits; not even the template is loaded.
    EXPECT_FALSE(mPools->Cache().IsLoaded("bird"));

    // New players see the hall before anything else happens there.
    mEvents->PublishImmediately(GlobalEvent::Global_BackHall);
    Run(5);
    // At level 1 the callback gets the bird some time before the task ends. Whoever waits for the
    // task goes on later, between 5 and 11 seconds after the return to the hall.
    EXPECT_TRUE(bird);
    EXPECT_FALSE(task.Done());
    Run(6);
    EXPECT_EQ(task.Result(), bird);
    // At level 2 there is no such wait, and the same request is done within half a second.
    level = 2;
    mEvents->PublishImmediately(GlobalEvent::Global_StartLevel);
    mEvents->PublishImmediately(GlobalEvent::Global_BackHall);
    task = mPools->SpawnAsync("bird");
    Run(0.5);
    EXPECT_TRUE(task.Done());
}

TEST_F(Pools, PreloadsCanBeHurriedUp) {
    auto task = mPools->PreloadEach({{"bird", 9}, {"spark", 3}});
    // Three frames are too few for nine birds, which shows that the work is spread out.
    // ForcePreloadAll then needs no more than one further frame for what is left.
    Run(0.3);
    EXPECT_LT(Stats().InactiveCount, 9);
    mPools->ForcePreloadAll();
    Run(0.1);
    EXPECT_EQ(Stats().InactiveCount, 9);
    EXPECT_TRUE(task.Done());
}

// Puts both services through the same calls, so that callers can change from one to the other.
// They may differ in what happens to a released object: one can keep it, the other can destroy it.
TEST_F(Pools, ResourceServicesDifferOnlyInWhoKeepsThings) {
    Engine::WriteFile(mFolder / "icons/dot.png", Engine::Texture::White().ToPng());
    Engine::WriteFile(mFolder / "sounds/hall.json", "{}");
    assetpack::RefreshAssetNames();
    const std::shared_ptr<ZelFramework::Core::IResService> services[] = {
        std::make_shared<Tolvar::Res::PoolResService>(), std::make_shared<ZelFramework::Core::ResService>()};
    for (const auto& service : services) {
        EXPECT_EQ(service->LoadAsset<Engine::RawAsset>("hello")->Bytes, "hello");
        EXPECT_EQ(service->LoadAsset<Engine::RawAsset>("nobody"), nullptr);
        EXPECT_EQ(service->LoadAssetAsync<Engine::RawAsset>("hello").Complete()->Bytes, "hello");
        EXPECT_EQ(service->LoadAsset<Engine::Sprite>(""), nullptr);
        EXPECT_TRUE(service->LoadAsset<Engine::Sprite>("icons[dot]"));

        SceneObject* nest = SceneObject::Create("nest");
        nest->SetPosition({5, 0, 0});
        SceneObject* bird = service->Instantiate("bird", {.Parent = nest, .Position = glm::vec3(1, 2, 0)});
        EXPECT_EQ(bird->Parent(), nest);
        // Position is meant in the world, not relative to the parent. The nest stands at x = 5, so
        // the bird's local x has to be -4.
        EXPECT_EQ(bird->Position(), glm::vec3(1, 2, 0));
        const Engine::Handle<SceneObject> later = service->InstantiateAsync("bird").Complete();
        service->ReleaseInstance(bird);
        service->ReleaseInstance(later);
        EXPECT_EQ(service->Instantiate("nobody"), nullptr);
        // The callback is for objects that were made; for a failed request it must not be called
        // with null.
        const auto fail = [](SceneObject*) { ADD_FAILURE(); };
        EXPECT_EQ(service->InstantiateAsync("nobody", {}, fail).Complete(), nullptr);
        // The parent dies while the request is still under way. The result has to be null, not a
        // bird without its nest.
        auto orphan = service->InstantiateAsync("bird", {.Parent = nest});
        nest->DestroyNow();
        Run(0.5);
        EXPECT_EQ(orphan.Result(), nullptr);
        // Holds for both services: the handle is empty when the object was destroyed, and the
        // object is inactive when it went back to a pool.
        EXPECT_FALSE(later && later->Active());

        const std::string bank = service->LoadBank("hall");
        EXPECT_EQ(bank, "hall");
        EXPECT_EQ(service->LoadBankAsync("nobody").Complete(), "");
        service->UnloadBank(bank);
    }
}

// Each returned pointer counts as one reference, and the policy of the key decides what happens
// when the last one is dropped: unload at once, or wait for an idle time.
TEST_F(Pools, AssetsStayAsLongAsTheirPolicySays) {
    Open(R"({"Definitions": [
        {"Key": "once", "Kind": "Asset", "BindAssets": [{"Name": "hello"}], "DefaultSetting": {"AssetReleaseMode": "Immediately"}},
        {"Key": "texts", "Kind": "Asset", "IsTypePool": true, "AssetKind": "TextAsset",
         "DefaultSetting": {"AssetReleaseMode": "IdleTimeout", "AssetIdleSeconds": 10}}]})");
    const auto& cache = mPools->Cache();
    auto text = PoolExtends::LoadAsset<Engine::RawAsset>("hello");
    auto same = PoolExtends::LoadAsset<Engine::RawAsset>("hello");
    ASSERT_TRUE(text && same);
    EXPECT_EQ(text->Bytes, "hello");
    EXPECT_EQ(cache.Entries().at("hello")->RefCount, 2);
    // Asking for the wrong class gives null and must leave the count at 2, or the asset could stay
    // loaded for good.
    EXPECT_EQ(PoolExtends::LoadAsset<Engine::Template>("hello"), nullptr);
    EXPECT_EQ(cache.Entries().at("hello")->RefCount, 2);
    text.reset();
    EXPECT_TRUE(cache.IsLoaded("hello"));
    same.reset();
    EXPECT_FALSE(cache.IsLoaded("hello"));

    // The path is not the bound name hello, so it gets an entry of its own, under the definition
    // that takes assets by their kind.
    const std::string path = "texts/hello.txt";
    text = PoolExtends::LoadAsset<Engine::RawAsset>(path);
    // Idle time does not run while somebody holds the asset, so a minute changes nothing.
    Run(60);
    EXPECT_TRUE(cache.IsLoaded(path));
    text.reset();
    Run(20);
    text = PoolExtends::LoadAsset<Engine::RawAsset>(path);
    text.reset();
    // After the second release the asset has to be there at 35 seconds and gone at 46, so it stays
    // for longer than the 10 of AssetIdleSeconds.
    Run(35);
    EXPECT_TRUE(cache.IsLoaded(path));
    Run(11);
    EXPECT_FALSE(cache.IsLoaded(path));
}

TEST_F(Pools, AllWhoWaitForAnAssetGetIt) {
    Open(R"({"Definitions": [{"Key": "once", "Kind": "Asset", "BindAssets": [{"Name": "hello"}],
             "DefaultSetting": {"AssetReleaseMode": "Immediately"}}]})");
    std::string heard;
    // Each reader drops its pointer as it ends, which unloads the asset at once under this policy.
    // The readers that come after must still get theirs. The lambda has a name because a coroutine
    // reaches its captures through the lambda object, which has to outlive it.
    const auto read = [&]() -> Engine::Task<> {
        const auto text = co_await PoolExtends::LoadAssetAsync<Engine::RawAsset>("hello");
        heard += text ? text->Bytes : "nothing ";  // and lets go of it
    };
    const Engine::Task<> readers[] = {read(), read(), read()};
    Run(0.5);
    EXPECT_EQ(heard, "hellohellohello");
    EXPECT_FALSE(mPools->Cache().IsLoaded("hello"));
}

TEST_F(Pools, WhatIsUsedOftenStaysLonger) {
    Open(R"({"Definitions": [{"Key": "texts", "Kind": "Asset", "BindAssets": [{"Name": "hello"}],
             "DefaultSetting": {"AssetReleaseMode": "LFU", "AssetIdleSeconds": 10}}]})");
    for (int i = 0; i < 8; ++i) {
        // The result is dropped on the spot, so each turn is one complete use. Eight of them
        // stretch the idle time of 10 seconds to more than 50, but not to 100.
        PoolExtends::LoadAsset<Engine::RawAsset>("hello");
    }
    Run(50);
    EXPECT_TRUE(mPools->Cache().IsLoaded("hello"));
    Run(50);
    EXPECT_FALSE(mPools->Cache().IsLoaded("hello"));
}

// The first request settles the class while the load is still running. The second one, for another
// class, gets null, and this does not count as a failed load.
TEST_F(Pools, AnAssetHasOneClass) {
    auto first = PoolExtends::LoadAssetAsync<Engine::Template>("bird");
    auto second = PoolExtends::LoadAssetAsync<Engine::RawAsset>("bird");
    Run(0.5);
    EXPECT_EQ(second.Result(), nullptr);
    EXPECT_TRUE(first.Result());
    EXPECT_EQ(mPools->Cache().Entries().at("bird")->FailedCount, 0);
    // Both tasks are still alive here, so a task must hold no reference once its result has been
    // taken.
    EXPECT_EQ(mPools->Cache().Entries().at("bird")->RefCount, 0);
}

TEST_F(Pools, AMissingAssetCanComeLater) {
    EXPECT_EQ(PoolExtends::LoadAsset<Engine::RawAsset>("news"), nullptr);
    Engine::WriteFile(mFolder / "texts/news.txt", "new");
    assetpack::RefreshAssetNames();
    auto first = PoolExtends::LoadAssetAsync<Engine::RawAsset>("news");
    auto second = PoolExtends::LoadAssetAsync<Engine::RawAsset>("news");
    Run(0.5);
    EXPECT_EQ(first.Result(), second.Result());
    // The failed try counts as a load, and the two later requests share the second one; the
    // request that joined it is the cache hit.
    EXPECT_EQ(mPools->Cache().Entries().at("news")->LoadCount, 2);
    EXPECT_EQ(mPools->Cache().Entries().at("news")->CacheHitCount, 1);
}

}  // namespace

TEST_F(Pools, CopiesOfWhatIsThereWaitForTheirNextUser) {
    SceneObject* shelf = SceneObject::Create("shelf");
    SceneObject* item = SceneObject::Create("item");
    SceneObject* first = Orvale::ObjectPool::Get(item, shelf);
    EXPECT_EQ(first->Parent(), shelf);
    Orvale::ObjectPool::Put(first);
    // Putting a copy back twice must count once. Otherwise both calls of Get that follow would
    // return it, and the last comparison would fail.
    Orvale::ObjectPool::Put(first);
    EXPECT_FALSE(first->ActiveSelf());
    EXPECT_EQ(Orvale::ObjectPool::Get(item, shelf), first);
    EXPECT_TRUE(first->ActiveSelf());
    EXPECT_NE(Orvale::ObjectPool::Get(item, shelf), first);

    Orvale::ObjectPool::Put(first);
    const Engine::Handle<SceneObject> waiting = first;
    // The waiting copies belong to their original and have to go with it, at the latest by the
    // second end of a frame.
    item->Destroy();
    Engine::World::EndFrame();
    Engine::World::EndFrame();
    EXPECT_FALSE(waiting);

    // Given a name and not an object, Get works with the pools of the service, so the bird carries
    // a PooledInstance.
    SceneObject* bird = Orvale::ObjectPool::Get("bird", shelf);
    Orvale::ObjectPool::Put(bird);
    EXPECT_TRUE(bird->Get<PooledInstance>()->IsInPool());
}

TEST_F(Pools, GroupsOfAssetsGoTogether) {
    AssetGroup& group = AssetGroup::Of("texts").AddAssets({"hello", "hello", "missing", ""});
    // The doubled name and the empty one are dropped. The missing asset does count, and the group
    // still has to reach IsDone without it.
    EXPECT_EQ(group.TotalCount(), 2u);
    EXPECT_FALSE(group.PrepareAssets<Engine::RawAsset>().IsDone());
    EXPECT_FALSE(group.AcquireAsset<Engine::RawAsset>("hello"));
    Run(0.5);
    EXPECT_TRUE(group.IsDone());
    auto held = group.AcquireAsset<Engine::RawAsset>("hello");
    ASSERT_TRUE(held);
    // Watches the asset without keeping it alive, so the test can see when the last owner lets go.
    const std::weak_ptr<Engine::RawAsset> asset = held;
    // The group lets go, but the test still holds the asset, so it can be had again. Once held is
    // empty too, the same call ends it.
    group.UnloadAll(false);
    EXPECT_EQ(group.AcquireAsset<Engine::RawAsset>("hello", false), held);
    held = nullptr;
    group.UnloadAll(false);
    EXPECT_TRUE(asset.expired());
    EXPECT_FALSE(group.AcquireAsset<Engine::RawAsset>("hello", false));

    group.PrepareAssets<Engine::RawAsset>();
    // The group goes while its assets are loading. What arrives afterwards must leave no reference
    // behind.
    AssetGroup::DisposeGroup("texts");
    Run(0.5);
    EXPECT_EQ(mPools->Cache().Entries().at("hello")->RefCount, 0);
}

TEST(PlainPools, KeepTheLastOnesReturned) {
    struct Note {
        int Told = 0;
        void OnRecycled() { ++Told; }
    };
    Pool<Note>::Initialize(2, 3);
    {
        // Handles return their notes when the list ends. Five come back, but three stay, the limit
        // given as the second number to Initialize.
        std::vector<Pool<Note>::PoolHandle> lent;
        for (int i = 0; i < 5; ++i) {
            lent.push_back(Pool<Note>::Get());
        }
        EXPECT_EQ(Pool<Note>::Count(), 0);
    }
    EXPECT_EQ(Pool<Note>::Count(), 3);
    Pool<Note>::Clear();
    // The handle is a temporary and gives its note back at the end of this line, so the next Get
    // has to return the same one, told once. The pointer is kept for the comparison alone.
    const Note* last = Pool<Note>::Get().get();
    const auto again = Pool<Note>::Get();
    EXPECT_EQ(again.get(), last);
    EXPECT_EQ(again->Told, 1);
    PoolUtil::TriggerTrimPool(0);
    EXPECT_EQ(Pool<Note>::Count(), 0);

    Pool<Note>::SetBuilder({.Create = [] { return std::make_unique<Note>(5); }});
    {
        // Without the type at compile time the result is an untyped pointer, and the cast does not
        // check it. The note still finds its way back, as the count of 1 shows.
        const auto untyped = std::static_pointer_cast<Note>(PoolUtil::Get(typeid(Note)));
        EXPECT_EQ(untyped->Told, 5);
    }
    EXPECT_EQ(Pool<Note>::Count(), 1);
    EXPECT_FALSE(PoolUtil::Get(typeid(int)));
}
