/*
 * Checks the store of entities, from single components up to copies of a whole context. Entities
 * are followed by their creation index, which is not given out again within a context, so lists of
 * indices show both who is in a group and in what order. That order matters, because a copied
 * context has to visit the same entities in the same order as its source to play on alike.
 */
#include "board/model/EcsEnv.h"
#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/model/components/Obstacles.h"

#include <gmock/gmock.h>

namespace Tolvar::Eliminate {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

// Turns a list into plain numbers, which can be compared between two contexts where the addresses
// differ.
std::vector<int> Indices(const EntityList& pEntities) {
    std::vector<int> indices;
    for (Entity& entity : pEntities) {
        indices.push_back(entity.CreationIndex());
    }
    return indices;
}

TEST(Entity, CarriesComponentsAndFlags) {
    LogicContext context;
    Entity& cell = context.CreateEntity();
    Hp& hp = cell.Add<Hp>({3});
    cell.Set<IsShowing>(true);
    // Setting a flag again is allowed, whereas adding a component that is already there throws.
    cell.Set<IsShowing>(true);
    EXPECT_EQ(cell.ToString(), "Entity_0(Hp, IsShowing)");
    EXPECT_THAT([&] { cell.Add<Hp>({4}); }, ThrowsMessage<EntityError>(HasSubstr("'Hp' to Entity_0(Hp, IsShowing)!")));

    // Replace writes into the component in place, so the old reference shows 5. Remove leaves that
    // value where it is, although the entity no longer answers for it.
    cell.Replace<Hp>({5});
    EXPECT_EQ(hp.Value, 5);
    cell.Remove<Hp>();
    EXPECT_EQ(hp.Value, 5);
    EXPECT_EQ(cell.TryGet<Hp>(), nullptr);
    EXPECT_THROW(cell.Get<Hp>(), EntityError);
    EXPECT_THROW(cell.Remove<Hp>(), EntityError);

    // After this a question about a flag is still answered, with false, but each attempt to change
    // the entity throws, a second Destroy included.
    cell.Destroy();
    EXPECT_FALSE(cell.Is<IsShowing>());
    EXPECT_THROW(cell.Add<Hp>(), EntityError);
    EXPECT_THROW(cell.Set<IsShowing>(true), EntityError);
    EXPECT_THROW(cell.Destroy(), EntityError);
}

TEST(Entity, ComponentsStayWhereTheyAre) {
    LogicContext context;
    Hp& first = context.CreateEntity().Add<Hp>({1});
    // So many additions would move the first one if the components lay in a single growing array,
    // and references held by callers would dangle.
    for (int i = 0; i < 1000; ++i) {
        context.CreateEntity().Add<Hp>({i});
    }
    context.CreateEntity().Add<PufferCtrl>();
    EXPECT_EQ(first.Value, 1);
}

TEST(LogicContext, ReservingChangesNothing) {
    LogicContext plain, reserved;
    plain.CreateEntity();
    reserved.CreateEntity();
    // Making room must not change which references are handed out, or a board that reserves would
    // differ from one that does not.
    reserved.Reserve<Hp, PufferCtrl>(500);
    for (int i = 0; i < 300; ++i) {
        EXPECT_EQ(EntityRef(plain.CreateEntity()), EntityRef(reserved.CreateEntity()));
    }
}

TEST(LogicContext, ForgetsWhoIsDestroyed) {
    LogicContext context;
    Entity& grid = context.CreateEntity();
    Entity& cell = context.CreateEntity();
    grid.Add<Mid>({cell});
    EXPECT_EQ(grid.CellIn<Mid>(), &cell);

    cell.Destroy();
    EXPECT_EQ(grid.CellIn<Mid>(), nullptr);
    // The newcomer gets index 2, not the 1 of the dead cell. The reference in Mid must not lead to
    // it, even if it is stored where the cell was.
    Entity& next = context.CreateEntity();
    EXPECT_EQ(next.CreationIndex(), 2);
    EXPECT_EQ(grid.CellIn<Mid>(), nullptr);
}

TEST(LogicContext, GroupsFollowEveryChange) {
    LogicContext context;
    std::vector<Entity*> entities;
    for (int i = 0; i < 4; ++i) {
        entities.push_back(&context.CreateEntity());
        entities.back()->Add<Hp>({i});
    }
    entities[1]->Set<IsMovable>(true);
    // The order in which the types are named makes no difference: both spellings mean the same
    // group.
    EXPECT_EQ((GroupNumber<Hp, IsMovable>), (GroupNumber<IsMovable, Hp>));
    EXPECT_THAT(Indices(context.Each<IsMovable, Hp>()), ElementsAre(1));

    // Entities stand in a group in the order in which they came to fulfil it, here 1, 3, 0, and
    // not in the order of their creation.
    entities[3]->Set<IsMovable>(true);
    entities[0]->Set<IsMovable>(true);
    entities[3]->Remove<Hp>();
    entities[2]->Set<IsMovable>(true);  // takes the place that 3 has left
    EXPECT_THAT(Indices(context.Each<Hp, IsMovable>()), ElementsAre(1, 2, 0));
    EXPECT_THAT(Indices(context.Each<IsMovable>()), ElementsAre(1, 3, 0, 2));

    // A loop sees those that were there when it began and still are.
    entities[3]->Add<Hp>();
    std::vector<int> seen;
    // While 0 is visited, 1 is destroyed, 3 loses its Hp and 4 is born. Of 0, 1, 2, 3 this leaves
    // 0 and 2, and 4 has to wait for another loop.
    for (Entity& entity : context.Each<Hp>()) {
        seen.push_back(entity.CreationIndex());
        if (seen.size() == 1) {
            entities[1]->Destroy();
            entities[3]->Remove<Hp>();
            context.CreateEntity().Add<Hp>();
        }
    }
    EXPECT_THAT(seen, ElementsAre(0, 2));

    context.DestroyAllEntities();
    EXPECT_THAT(Indices(context.Each<Hp>()), IsEmpty());
}

TEST(LogicContext, TellsWhoEnteredSinceTheLastTime) {
    LogicContext context;
    Entity& first = context.CreateEntity();
    Entity& second = context.CreateEntity();
    Entity& third = context.CreateEntity();
    for (Entity* entity : {&second, &first, &third}) {
        entity->Add<ResourceInfo>();
    }
    // Replacing what has already entered does not list it twice, and whoever is destroyed before
    // the list is taken drops out, which leaves 1 and 0.
    second.Replace<ResourceInfo>();
    third.Destroy();
    EXPECT_THAT(Indices(context.TakeEntered<ResourceInfo>()), ElementsAre(1, 0));

    // A write through Get goes unnoticed; only Add and Replace count as entering.
    first.Get<ResourceInfo>().TemplateName = "unseen";
    second.Replace<ResourceInfo>();
    for (Entity& entity : context.TakeEntered<ResourceInfo>()) {
        EXPECT_EQ(&entity, &second);
        first.Replace<ResourceInfo>();  // for the next time
    }
    EXPECT_THAT(Indices(context.TakeEntered<ResourceInfo>()), ElementsAre(0));
}

TEST(LogicContext, HoldsUniqueComponents) {
    LogicContext context;
    EXPECT_FALSE(context.Has<Tick>());
    EXPECT_THROW(context.Get<Tick>(), EntityError);
    Entity& clock = context.Replace<Tick>({1});
    // The first Replace had to create an entity for the component, this one keeps it.
    context.Replace<Tick>({2});
    EXPECT_EQ(context.EntityOf<Tick>(), &clock);
    EXPECT_EQ(context.Get<Tick>().Value, 2);
    EXPECT_THROW(context.Add<Tick>(), EntityError);

    context.Set<IsFootclothLevel>(true);
    context.Set<IsFootclothLevel>(true);
    // One entity carries Tick and one the flag. Both go when what they carry is taken away.
    EXPECT_EQ(context.Entities().Size(), 2u);
    context.Set<IsFootclothLevel>(false);
    context.Remove<Tick>();
    EXPECT_TRUE(context.Entities().Empty());

    // Two carriers made by hand break the uniqueness, and the error names both. They are 2 and 3
    // because 0 and 1 were used before.
    context.CreateEntity().Add<Tick>();
    context.CreateEntity().Add<Tick>();
    EXPECT_THAT([&] { context.Get<Tick>(); }, ThrowsMessage<EntityError>(HasSubstr("Entity_2(Tick)\nEntity_3(Tick)")));
}

TEST(LogicContext, CopyPlaysOnLikeItsSource) {
    LogicContext source;
    Entity& grid = source.CreateEntity();
    Entity& cell = source.CreateEntity();
    grid.Add<Mid>({cell});
    cell.Add<Hp>({3});
    source.Add<PufferCtrl>({.Index = 1, .Children = {{0, 1}}});
    source.CreateEntity().Add<Hp>();
    source.CreateEntity().Add<Hp>();
    source.Find(grid)->Set<IsDestroy>(true);
    (*source.Each<Hp>().begin()).Set<IsStable>(true);

    LogicContext copy(source);
    // References are resolved by the context that is asked, so the same one leads to the twin in
    // the copy.
    EXPECT_EQ(copy.Find(grid)->CellIn<Mid>(), copy.Find(cell));
    EXPECT_NE(copy.Find(cell), &cell);
    copy.Find(cell)->Get<Hp>().Value = 9;
    copy.Get<PufferCtrl>().Children.push_back({0, 2});
    EXPECT_EQ(cell.Get<Hp>().Value, 3);
    EXPECT_EQ(source.Get<PufferCtrl>().Children.size(), 1u);

    // Both go on alike: places, creation indices and what was gathered.
    const EntityRef dying = cell;
    // The reference was taken beforehand, since the first round destroys the cell itself while the
    // second still has to find its twin.
    for (LogicContext* context : {&source, &copy}) {
        context->Find(dying)->Destroy();
        context->CreateEntity().Add<Hp>();
    }
    EXPECT_EQ(Indices(copy.Each<Hp>()), Indices(source.Each<Hp>()));
    // The flag was set before the copy was made, so each side has the grid on its own list, and
    // taking it from one leaves the other untouched.
    EXPECT_THAT(Indices(copy.TakeEntered<IsDestroy>()), ElementsAre(0));
    EXPECT_THAT(Indices(copy.TakeEntered<IsDestroy>()), IsEmpty());
    EXPECT_THAT(Indices(source.TakeEntered<IsDestroy>()), ElementsAre(0));
}

}  // namespace
}  // namespace Tolvar::Eliminate
