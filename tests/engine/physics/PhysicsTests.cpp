/*
 * Tests the physics world by stepping it by hand, 0.02 seconds at a time, and looking at where
 * things end up. The Physics fixture builds a root object with a PhysicsWorld set to Manual; Add
 * and AddBody put colliders and bodies below that root, and Run advances the world. Witness sits
 * on an object and writes down the contacts and triggers it is told of, and can act in the middle
 * of being told. Expected positions follow from the sizes, since a shape's position is its centre.
 */
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Engine {
namespace {

struct Witness : Component, ContactHandler {
    std::vector<std::string> Told;
    std::function<void(Collider&)> Act;
    // The name is written down before Act runs, because Act may change or move objects. Act stays
    // empty in tests that only listen.
    void Tell(const char* pWhat, Collider& pOther) {
        Told.push_back(pWhat + pOther.Owner().Name);
        Engine::Call(Act, pOther);
    }
    void OnContact(const Contact& pContact) override { Tell("hits ", pContact.Other); }
    void OnTriggerEnter(Collider& pOther) override { Tell("in: ", pOther); }
};

class Physics : public testing::Test {
protected:
    Physics() {
        Clock::StartFixed();
        mRoot = SceneObject::Create("world");
        mWorld = &mRoot->Add<PhysicsWorld>();
        mWorld->Manual = true;
    }
    ~Physics() override { World::Quit(); }

    Collider& Add(const char* pName, Collider::Form pShape, glm::vec3 pPosition, glm::vec3 pSize = glm::vec3(1)) {
        SceneObject* object = SceneObject::Create(pName, mRoot);
        object->SetLocalPosition(pPosition);
        auto& collider = object->Add<Collider>();
        collider.Shape = pShape;
        collider.Size = pSize;
        // The collider already exists when its shape and size are set, so it has to be told of
        // them.
        collider.Changed();
        return collider;
    }
    Body& AddBody(const char* pName, Collider::Form pShape, glm::vec3 pPosition, glm::vec3 pSize = glm::vec3(1)) {
        return Add(pName, pShape, pPosition, pSize).Owner().Add<Body>();
    }
    void Run(float pSeconds) {
        // Run(0) makes no step and Run(0.02f) exactly one. Over longer times the rounding of the
        // sum may add a step.
        for (float time = 0; time < pSeconds; time += 0.02f) {
            mWorld->Step(0.02f);
        }
    }

    SceneObject* mRoot;
    PhysicsWorld* mWorld;
};

TEST_F(Physics, ThingsFallOntoTheFloorAndSleepThere) {
    // The floor is 1 thick with its centre at -0.5, so its top lies at 0 and a resting thing's
    // height is half its own: 0.2 for the box of 0.4, 0.5 for the ball of diameter 1, 0.03 for the
    // cylinder of 0.06.
    Add("floor", Collider::Form::Box, {0, -0.5f, 0}, {20, 1, 20});
    struct {
        Collider::Form Shape;
        glm::vec3 Size;
        float Height;
    } cases[] = {{Collider::Form::Box, {1, 0.4f, 1}, 0.2f},
                 {Collider::Form::Sphere, {1, 0, 0}, 0.5f},
                 {Collider::Form::Cylinder, {0.3f, 0.06f, 0}, 0.03f}};
    float x = -6;
    for (const auto& one : cases) {
        // The things land at x = -3, 0 and 3, clear of those that already lie there.
        Body& body = AddBody("thing", one.Shape, {x += 3, 2, 0}, one.Size);
        Run(5);
        EXPECT_NEAR(body.Owner().Position().y, one.Height, 0.01f) << "shape " << static_cast<int>(one.Shape);
        EXPECT_TRUE(body.IsAsleep());
    }
}

TEST_F(Physics, ABallBouncesOffWallsForEverAndPassesThroughNone) {
    mWorld->Gravity = glm::vec3(0);
    mWorld->Parts = 4;
    // The walls' inner faces are at -2.85 and 2.85, 5.7 apart; less the ball's diameter of 0.4
    // that leaves 5.3 to travel. At 25 units a second the ball moves 0.5 in a step, more than the
    // 0.3 of a wall's thickness, so it could skip one if only its end positions were tested.
    Add("left", Collider::Form::Box, {-3, 0, 0}, {0.3f, 4, 4});
    Add("right", Collider::Form::Box, {3, 0, 0}, {0.3f, 4, 4});
    Body& ball = AddBody("ball", Collider::Form::Sphere, {0, 0, 0}, glm::vec3(0.4f));
    auto& collider = *ball.Owner().Get<Collider>();
    collider.Bounciness = 1;
    collider.Friction = 0;
    collider.Changed();
    auto& witness = ball.Owner().Add<Witness>();
    ball.SetVelocity({25, 0, 0});
    Run(20);
    EXPECT_NEAR(std::abs(ball.Velocity().x), 25, 0.01f);
    EXPECT_LT(std::abs(ball.Position().x), 3);
    // From one wall to the other 5.3 units.
    EXPECT_NEAR(static_cast<double>(witness.Told.size()), 20 * 25 / 5.3, 5);
    // The ball sets out to the right, so hits with an even index are on the right wall. Two hits
    // on the same wall in a row would break the pattern.
    for (size_t i = 0; i < witness.Told.size(); ++i) {
        ASSERT_EQ(witness.Told[i], i % 2 ? "hits left" : "hits right");
    }
}

TEST_F(Physics, EqualTouchesMakeEqualGamesHoweverLongTheWorldHasWaited) {
    const auto play = [&](float pWait) {
        // Each game gets a new world. mRoot and mWorld must be replaced together, because Add and
        // Run work through them.
        mRoot->DestroyNow();
        mRoot = SceneObject::Create("world");
        mWorld = &mRoot->Add<PhysicsWorld>();
        mWorld->Manual = true;
        mWorld->Gravity = glm::vec3(0);
        const auto add = [&](Collider::Form pShape, int pColumn, int pRow) -> SceneObject& {
            const glm::vec3 place(0.4f * static_cast<float>(pColumn), 0, 0.8f * static_cast<float>(pRow));
            Collider& collider = Add("thing", pShape, place, glm::vec3(0.4f));
            collider.Bounciness = 1;
            collider.Friction = 0;
            collider.Changed();
            return collider.Owner();
        };
        for (int i = 0; i < 100; ++i) {
            // Five rows of 20 boxes, each 0.4 wide and 0.4 from the next, so neighbours touch and
            // a ball can meet two of them at once. The first box is at x = 0, z = 3.2.
            add(Collider::Form::Box, i % 20, i / 20 + 4);
        }
        Run(pWait);
        std::vector<Body*> balls;
        for (int i = 0; i < 30; ++i) {
            // The balls start in rows 0 to 2, in front of the boxes, and fly towards them with
            // sideways speeds from -3 to 3.
            balls.push_back(&add(Collider::Form::Sphere, i % 10 * 2, i / 10).Add<Body>());
            balls.back()->SetVelocity({static_cast<float>(i % 7) - 3, 0, 9});
        }
        Run(4);
        std::vector<glm::vec3> places;
        for (const Body* ball : balls) {
            places.push_back(ball->Position());
        }
        return places;
    };
    const auto first = play(0);
    for (const float wait : {0.02f, 0.06f, 0.3f, 1.0f}) {
        // Compared without tolerance: a different order of handling equal touches would show in
        // the last digits.
        EXPECT_EQ(play(wait), first);
    }
}

TEST_F(Physics, ATriggerTellsOnceAndNothingOfWhatHasGoneMeanwhile) {
    auto& gate = Add("gate", Collider::Form::Box, {0, 0, 0}, {6, 1, 6});
    gate.Trigger = true;
    gate.Changed();
    auto& witness = gate.Owner().Add<Witness>();
    AddBody("a", Collider::Form::Sphere, {-2, 2, 0});
    Body& b = AddBody("b", Collider::Form::Sphere, {2, 2, 0});
    // Both arrive in one step. The second is gone, and in use again elsewhere, before it is told.
    witness.Act = [&](Collider&) {
        // Runs while the gate is being told of "a". When its turn comes, "b" is active again but
        // far above the gate, so it must not be reported.
        b.Owner().SetActive(false);
        b.Owner().SetPosition({0, 50, 0});
        b.Owner().SetActive(true);
    };
    Run(2);
    EXPECT_EQ(witness.Told, std::vector<std::string>{"in: a"});
    EXPECT_LT(mRoot->FindDeep("a")->Position().y, -3) << "nothing holds it up";
}

TEST_F(Physics, WhatLeansOnSomethingWakesWhenThatGoes) {
    Collider& table = Add("table", Collider::Form::Box, {0, 0, 0}, {4, 1, 4});
    // The table's top is at 0.5 and so is the box's underside, so the box rests from the start and
    // falls asleep.
    Body& box = AddBody("box", Collider::Form::Box, {0, 1, 0});
    Run(4);
    ASSERT_TRUE(box.IsAsleep());
    table.Owner().DestroyNow();
    Run(1);
    EXPECT_LT(box.Position().y, -2);
}

TEST_F(Physics, AKinematicBodyPushesAsFarAsItIsTold) {
    Add("floor", Collider::Form::Box, {0, -1, 0}, {40, 1, 40});
    Body& pusher = AddBody("pusher", Collider::Form::Box, {-2, 0, 0});
    pusher.SetKinematic(true);
    Body& box = AddBody("box", Collider::Form::Box, {0, 0, 0});
    for (int i = 1; i <= 100; ++i) {
        // The target is set anew before each step, 0.04 further on, and reaches x = 2 after 100
        // steps.
        pusher.MoveTo({-2 + 0.04f * static_cast<float>(i), 0, 0});
        mWorld->Step(0.02f);
    }
    EXPECT_NEAR(pusher.Owner().Position().x, 2, 0.001f);
    // Both boxes are 1 wide, so when they touch the pushed one is at 3. The range allows for
    // slight sinking in and for a little sliding ahead.
    EXPECT_GT(box.Position().x, 2.95f);
    EXPECT_LT(box.Position().x, 3.5f);
}

TEST_F(Physics, WhatIsPutSomewhereBetweenTwoStepsGoesOnFromThere) {
    SceneObject& coin = AddBody("coin", Collider::Form::Cylinder, {0, 9, 0}, {0.3f, 0.06f, 0}).Owner();
    Run(0.1f);
    const glm::vec3 place(3, 5, 1);
    for (const bool isNew : {false, true}) {
        // In the first round this changes nothing and the coin is merely moved; in the second it
        // is switched off and on again before the move.
        coin.SetActive(!isNew);
        coin.SetActive(true);
        coin.SetPosition(place);
        // Showing a moment between two steps must not draw the coin back towards where it was
        // before it was placed.
        mWorld->Show(0.5f);
        EXPECT_EQ(coin.Position(), place);
        Run(0.02f);
        EXPECT_LT(glm::distance(coin.Position(), place), 0.1f);
    }
}

TEST_F(Physics, QuestionsAnswerWithTheNearestOnTheirLayers) {
    Add("near", Collider::Form::Box, {0, 0, 3}).Owner().Layer = 4;
    Add("far", Collider::Form::Box, {0, 0, 6}).Owner().Layer = 5;
    Collider& screen = Add("screen", Collider::Form::Mesh, {0, 0, 9});
    screen.Mesh = Mesh::Quad();
    screen.Owner().SetLocalScale(4);
    screen.Changed();
    screen.Owner().Layer = 6;
    const Ray ray{{0, 0, 0}, {0, 0, 1}};
    EXPECT_EQ(mWorld->RayCast(ray, 20)->Collider->Owner().Name, "near");
    // The far box is centred at 6 and 1 deep, so its face is at 5.5. The mask skips the near box,
    // and a ray of length 5 ends too early.
    EXPECT_NEAR(mWorld->RayCast(ray, 20, {1 << 5})->Distance, 5.5f, 0.01f);
    EXPECT_FALSE(mWorld->RayCast(ray, 5, {1 << 5}));
    EXPECT_EQ(mWorld->RayCast(ray, 20, {1 << 6})->Collider, &screen);
    // At x = 1 the ray passes both boxes and meets the screen, 4 wide and centred on 0: 1 / 4 +
    // 0.5 = 0.75 across and -1 / 4 + 0.5 = 0.25 up.
    const auto hit = mWorld->RayCast({{1, -1, 0}, {0, 0, 1}}, 20);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->Uv.x, 0.75f, 0.001f);
    EXPECT_NEAR(hit->Uv.y, 0.25f, 0.001f);

    // The ball's centre passes 0.3 beside the box's edge at x = 0.5, z = 2.5. With radius 0.5 they
    // meet 0.4 before the edge, at 2.1, and the normal's x is 0.3 / 0.5 = 0.6.
    const auto ball = mWorld->SphereCast({{0.8f, 0, 0}, {0, 0, 1}}, 0.5f, 20);
    ASSERT_TRUE(ball);
    EXPECT_EQ(ball->Collider->Owner().Name, "near");
    EXPECT_GT(ball->Normal.x, 0.5f) << "it meets the edge";
    EXPECT_NEAR(ball->Distance, 2.1f, 0.05f);
    // The sphere reaches from 3.3 to 5.7, just into the near box, which ends at 3.5, and the far
    // one, which begins at 5.5.
    EXPECT_EQ(mWorld->OverlapSphere({0, 0, 4.5f}, 1.2f).size(), 2u);
}

}  // namespace
}  // namespace Engine
