/*
 * Checks that requests which must not or cannot be sent still answer through their callback, with
 * an error code as JSON. The answer comes in the next Update and never during the call, so each
 * test ticks the fixed clock and runs one frame before it looks.
 */
#include "platform/HttpUtil.h"

#include "engine/async/Task.h"
#include "engine/core/Clock.h"

#include <gtest/gtest.h>

using Tolvar::HttpUtil;

TEST(HttpUtilTest, TheTokenGoesToCheckedPeersOnly) {
    Engine::Clock::StartFixed();
    // The list is static, so it is cleared again at the end.
    HttpUtil::TokenHosts = {"play.tolvar.example"};
    // In turn: no encryption, a host not listed, a user name before the host, a listed name that
    // merely begins a longer one, and no scheme.
    for (const std::string url :
         {"http://play.tolvar.example/x", "https://other.example/x", "https://me@play.tolvar.example/",
          "https://play.tolvar.example.evil.example/x", "play.tolvar.example"}) {
        std::string answer;
        HttpUtil::Get(url, "secret", 1, [&](bool pSucceeded, const std::string& pText) {
            EXPECT_FALSE(pSucceeded);
            answer = pText;
        });
        EXPECT_EQ(answer, "") << "not during the call";
        Engine::Clock::Tick();
        Engine::Frame::Run(Engine::Phase::Update);
        EXPECT_EQ(answer, R"({"code":100117,"data":{}})") << url;
    }
    HttpUtil::TokenHosts.clear();
}

TEST(HttpUtilTest, WhatIsNoAddressFailsAsWell) {
    Engine::Clock::StartFixed();
    std::string answer;
    HttpUtil::Download("no address", 3, [&](bool, const std::string& pText) { answer = pText; });
    EXPECT_EQ(answer, "");
    Engine::Clock::Tick();
    Engine::Frame::Run(Engine::Phase::Update);
    EXPECT_EQ(answer, R"({"code":100799,"data":{}})");
}

TEST(HttpUtilTest, EveryStatusHasANumber) {
    // 302 has no number of its own and shares 100799 with the malformed address above.
    for (auto [status, code] : {std::pair(404, 100704), {460, 100120}, {504, 100714}, {302, 100799}}) {
        EXPECT_EQ(HttpUtil::ClientErrorCode(status), code);
    }
}
