/*
 * Checks that Keeper::Instance() makes its own host object while none is set, prefers a component
 * passed to SetInstance, and makes a host again once that one is destroyed.
 */
#include "engine/scene/Scene.h"
#include "framework/scene/ComponentSingleton.h"

#include <gtest/gtest.h>

namespace ZelFramework {
namespace {

class Keeper : public Utility::ComponentSingleton<Keeper> {};

TEST(ComponentSingleton, HasAHostOfItsOwnUntilOneIsSet) {
    Keeper& first = Keeper::Instance();
    EXPECT_EQ(&Keeper::Instance(), &first);
    EXPECT_EQ(first.Owner().Name, "Keeper");
    EXPECT_EQ(first.Owner().GetScene(), &Engine::Scene::Lasting());

    // With the first host gone, the last lookup cannot find it again and has to make another.
    first.Owner().DestroyNow();
    Keeper& placed = Engine::SceneObject::Create("placed")->Add<Keeper>();
    Keeper::SetInstance(placed);
    EXPECT_EQ(&Keeper::Instance(), &placed);
    placed.Owner().DestroyNow();
    EXPECT_EQ(Keeper::Instance().Owner().Name, "Keeper");
    Engine::World::Quit();
}

}  // namespace
}  // namespace ZelFramework
