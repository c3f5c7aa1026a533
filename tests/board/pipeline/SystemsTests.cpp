/*
 * Runs one logic update on a bare environment and checks that the added systems raise its tick
 * from 5 to 6.
 */
#include "board/pipeline/Systems.h"

#include "board/model/components/Managers.h"

#include <gmock/gmock.h>

namespace Tolvar::Eliminate {
namespace {

TEST(Systems, ATickCounts) {
    EcsEnv env;
    env.Context.Add<Tick>({5});
    AddSystems(env);
    env.LogicUpdate();
    EXPECT_EQ(env.Context.Get<Tick>().Value, 6);
}

}  // namespace
}  // namespace Tolvar::Eliminate
