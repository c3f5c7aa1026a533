/*
 * Checks the chain of steps that runs before the game starts: each registered task gets an action
 * that leads on to the next one, and the callback given to OnInt comes last. One test fills the
 * chain with steps that fail, the other with a step that holds its action back.
 */
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "platform/AuthorityMgr.h"
#include "platform/PhoneService.h"
#include "platform/SDKMgr.h"

#include <gmock/gmock.h>

#include <stdexcept>

namespace Tolvar {
namespace {

using testing::ElementsAre;

TEST(Start, GoesOnAFrameLaterWhateverFails) {
    std::vector<std::string> order;
    const auto step = [&](const std::string& pName) {
        return [&order, pName](const AuthorityMgr::Action& pNext) {
            order.push_back(pName);
            pNext();
        };
    };
    AuthorityMgr& authority = AuthorityMgr::Instance();
    authority.RegisterTask(step("consent"));
    authority.RegisterTask(nullptr);
    authority.RegisterTask([](const AuthorityMgr::Action&) { throw std::runtime_error("no such service"); });
    // This step goes on twice and then throws, yet "game" may appear only once. The empty task and
    // the throwing one before it must be passed over without stopping the chain.
    authority.RegisterTask([&](const AuthorityMgr::Action& pNext) {
        step("friends")(pNext);
        pNext();
        throw std::runtime_error("after it was done");
    });
    Engine::Clock::StartFixed();
    SDKMgr::OnInt([&] { order.push_back("game"); });
    EXPECT_THAT(order, ElementsAre("consent", "friends"));
    for (int frame = 0; frame < 3; ++frame) {
        Engine::Clock::Tick(0.1);
        Engine::Frame::Run(Engine::Phase::Update);
    }
    EXPECT_THAT(order, ElementsAre("consent", "friends", "game"));
}

TEST(Start, WaitsForAStepThatTakesItsTime) {
    bool isCompleted = false;
    AuthorityMgr::Action next;
    AuthorityMgr& authority = AuthorityMgr::Instance();
    authority.RegisterTask([&](AuthorityMgr::Action pNext) { next = std::move(pNext); });
    authority.OnInt([&] { isCompleted = true; });
    // Nothing completes until the kept action is called, however long that takes.
    EXPECT_FALSE(isCompleted);
    next();
    EXPECT_TRUE(isCompleted);
}

}  // namespace
}  // namespace Tolvar
