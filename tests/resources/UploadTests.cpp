#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "resources/hotupdate/CDNUpload.h"
#include "tests/engine/net/HttpServer.h"

using namespace ZelFW;
using Engine::HttpServer;

namespace {

TEST(CDNUpload, SignsWhatItSends) {
    CDNConfig config{.Host = "https://bucket.store.example", .AccessKeyID = "id", .SecretAccessKey = "secret"};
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
        return HttpServer::Answer("", refusals-- > 0 ? "503 Busy" : "200 OK");
    });
    const auto upload = [&](CDNConfig pConfig) {
        CDNUpload uploads(std::move(pConfig));
        auto task = uploads.UploadText("hello", "logs/a b.txt");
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
    EXPECT_EQ(refusals, 0);
    EXPECT_FALSE(upload({.Host = host}));
    EXPECT_EQ(refusals, 0);
}

}  // namespace
