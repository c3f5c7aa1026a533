/*
 * Checks the upload of text over HTTP: first the signature of a PUT request against a fixed value,
 * then whole uploads to a small local server that refuses as many requests as it is told to. That
 * count also shows how many requests were really sent.
 */
#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "resources/hotupdate/CDNUpload.h"
#include "tools/peers/HttpServer.h"

using namespace ZelFW;
using Engine::HttpServer;

namespace {

TEST(CDNUpload, SignsWhatItSends) {
    CDNConfig config{.Host = "https://bucket.store.example", .AccessKeyID = "id", .SecretAccessKey = "secret"};
    // The time is passed in, so the signature is the same on each run. It depends on the key, the
    // host, the path and the time; changing one of them here calls for a new expected value.
    const auto headers = SignPut(config, "logs/a b+1.txt", "20240131T090507Z");
    EXPECT_EQ(headers.back().second,
              "AWS4-HMAC-SHA256 Credential=id/20240131/ap-southeast-1/s3/aws4_request,"
              "SignedHeaders=host;x-amz-content-sha256;x-amz-date,"
              "Signature=cda75b3123d2f63d2eb7c7ccb91253e43d1aa90cac6dc1e1afd49782065788c8");
}

TEST(CDNUpload, TriesThreeTimes) {
    int refusals = 2;
    std::string got;
    HttpServer server([&](const HttpServer::Request& pRequest) {
        got = pRequest.Line + " " + pRequest.Body;
        // Counts down with each request. From 2, two are refused and the third is accepted.
        return HttpServer::Answer("", refusals-- > 0 ? "503 Busy" : "200 OK");
    });
    std::vector<std::string> states;
    const auto upload = [&](CDNConfig pConfig) {
        CDNUpload uploads(std::move(pConfig));
        uploads.RegisterUploadFinishEvent([&](const CDNUpload::LogData& pLog) { states.push_back(pLog.State); });
        auto task = uploads.UploadText("hello", "logs/a b.txt");
        // Nothing else drives the frames here, so the task would not end without these two calls.
        while (!task.Done()) {
            Engine::Clock::Tick();
            Engine::Frame::Run(Engine::Phase::Update);
        }
        return task.Result();
    };
    const std::string host = server.Url().substr(0, server.Url().size() - 1);
    EXPECT_TRUE(upload({.TypeName = "HFS", .Host = host}));
    EXPECT_EQ(got, "PUT /logs/a%20b.txt HTTP/1.1 hello");
    refusals = 3;
    EXPECT_FALSE(upload({.TypeName = "HFS", .Host = host}));
    // Three requests took it from 3 to 0. A fourth would have made it -1.
    EXPECT_EQ(refusals, 0);
    // Without a key nothing is sent, so the count stays where it is, yet the failure is still
    // reported.
    EXPECT_FALSE(upload({.Host = host}));
    EXPECT_EQ(refusals, 0);
    EXPECT_TRUE(upload({.Host = host, .SecretAccessKey = "secret", .UseUnsignedPayload = false}));
    // One state for each upload, not for each try.
    EXPECT_THAT(states, testing::ElementsAre("ok", "error", "error", "ok"));

    // The uploads end with it.
    std::optional<CDNUpload> ended(std::in_place, CDNConfig{.TypeName = "HFS", .Host = host});
    auto late = ended->UploadText("late", "late.txt");
    ended.reset();
    EXPECT_FALSE(late.Complete());
}

}  // namespace
