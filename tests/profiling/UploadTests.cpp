/*
 * Sends files to a small HTTP server inside the test and checks both what arrives there and what
 * the uploader reports. The fixture writes two files, points the configuration at the server and
 * can make it refuse a chosen number of requests. Wait drives an upload to its end by running
 * frames. The tests cover the form and its token, retries, redirects to another server, the queue
 * of waiting files and the operation that starts an upload by hand.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/scene/Scene.h"
#include "profiling/export/ProfileRemoteUploader.h"
#include "tools/peers/HttpServer.h"

#include <gmock/gmock.h>

#include <thread>

namespace GamePerformanceProfiling::Export {
namespace {

using Engine::HttpServer;
using testing::ElementsAre;
using testing::HasSubstr;

/// A collection server that answers as it is told, and a folder with files for it.
class RemoteUploads : public testing::Test {
protected:
    RemoteUploads() {
        Engine::Clock::StartFixed();
        Engine::Device::Get().Network = Engine::Reachability::Local;
        Engine::WriteFile(Folder / "a.csv", "frame,1\n");
        Engine::WriteFile(Folder / "b.csv", "frame,2\n");
        Config.endpointUrl = Server.Url("profiles");
    }
    ~RemoteUploads() override {
        Engine::Device::Get().Network = mNetwork;
        std::filesystem::remove_all(Folder);
    }

    /// Runs frames until the task has ended.
    template <class T>
    static T Wait(Engine::Task<T> pTask) {
        std::optional<T> result;
        // The lambda captures nothing and gets the task and the result as parameters, because a
        // coroutine keeps its parameters but not the lambda object, which is gone after this
        // statement.
        Engine::Forget([](Engine::Task<T> pWaited, std::optional<T>& pResult) -> Engine::Task<> {
            pResult = co_await std::move(pWaited);
        }(std::move(pTask), result));
        for (int i = 0; i < 1000 && !result; ++i) {
            // Real time has to pass for the network, while the fixed clock moves only through
            // Tick. A thousand rounds allow at least 5 real seconds and 20 seconds on the clock.
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Engine::Clock::Tick(0.02);
            Engine::Frame::Run(Engine::Phase::Update);
        }
        // Throws if the task has not ended by then, which fails the test.
        return result.value();
    }
    std::string File(const char* pName) const { return Folder / pName; }

    const std::filesystem::path Folder = std::filesystem::temp_directory_path() / "profile_uploads";
    std::atomic<int> Refusals = 0;              ///< so many requests fail
    std::vector<HttpServer::Request> Requests;  // read after the answers have come
    // Declared after Refusals and Requests, which its handler uses, so it starts after them and is
    // destroyed before them.
    HttpServer Server{[this](const HttpServer::Request& pRequest) {
        Requests.push_back(pRequest);
        // The counter drops with each request and goes below zero once requests are granted, so a
        // test sets it anew: with 2, the first two fail and the third is stored.
        return Refusals-- > 0 ? HttpServer::Answer("", "503 Busy " + std::to_string(Requests.size()))
                              : HttpServer::Answer("stored");
    }};
    ProfileRemoteUploadConfig Config;

private:
    // Initialised before the constructor body sets the network to Local, so it holds the earlier
    // value for the destructor to put back.
    const Engine::Reachability mNetwork = Engine::Device::Get().Network;
};

TEST_F(RemoteUploads, PostTheFileAsAFormWithTheToken) {
    Config.authToken = "t0ken";
    const auto result = Wait(ProfileRemoteUploader::UploadFileAsync(Config, File("a.csv")));
    EXPECT_TRUE(result.Succeeded) << result.Text;
    EXPECT_EQ(result.Text, "stored");
    ASSERT_EQ(Requests.size(), 1u);
    EXPECT_EQ(Requests[0].Line, "POST /profiles HTTP/1.1");
    EXPECT_THAT(Requests[0].Headers, HasSubstr("Authorization: Bearer t0ken\r\n"));
    EXPECT_THAT(Requests[0].Headers, HasSubstr("Content-Type: multipart/form-data; boundary="));
    // Only the file's own name is sent, without its folder. After the content come a line break
    // and the two dashes that begin the closing boundary.
    EXPECT_THAT(Requests[0].Body, HasSubstr("name=\"file\"; filename=\"a.csv\"\r\n"
                                            "Content-Type: application/octet-stream\r\n\r\nframe,1\n\r\n--"));
}

TEST_F(RemoteUploads, AreTriedAgainAtOnceAsOftenAsTheSettingsSay) {
    struct Case {
        int RetryCount, Refusals;
        bool Succeeds;
        size_t Requests;
    };
    // One retry means two requests at most: they get past one refusal but not past two. A negative
    // count works like none and still sends the first request.
    for (const Case& test : {Case{1, 1, true, 2}, Case{1, 2, false, 2}, Case{-3, 1, false, 1}}) {
        SCOPED_TRACE(testing::Message() << test.RetryCount << " retries, " << test.Refusals << " refusals");
        Requests.clear();
        Config.retryCount = test.RetryCount;
        Refusals = test.Refusals;
        const auto result = Wait(ProfileRemoteUploader::UploadFileAsync(Config, File("a.csv")));
        EXPECT_EQ(result.Succeeded, test.Succeeds);
        EXPECT_FALSE(result.Text.empty());
        ASSERT_EQ(Requests.size(), test.Requests);
        // The configuration has no token here, so the header must be absent altogether and not
        // just empty.
        EXPECT_THAT(Requests[0].Headers, testing::Not(HasSubstr("Authorization")));
    }
}

TEST_F(RemoteUploads, KeepTheTokenFromOtherServers) {
    // Notes its requests in the same list as the fixture's server. The handler set below notes
    // nothing, so the single entry is the redirected request: it was followed, but without the
    // token.
    HttpServer other([this](const HttpServer::Request& pRequest) {
        Requests.push_back(pRequest);
        return HttpServer::Answer("taken");
    });
    Server.Handle = [&](const HttpServer::Request&) {
        return HttpServer::Answer("", "307 Temporary Redirect", "Location: " + other.Url("profiles") + "\r\n");
    };
    Config.authToken = "t0ken";
    Wait(ProfileRemoteUploader::UploadFileAsync(Config, File("a.csv")));
    ASSERT_EQ(Requests.size(), 1u);
    EXPECT_THAT(Requests[0].Headers, testing::Not(HasSubstr("t0ken")));
}

TEST_F(RemoteUploads, GoOnAfterAFileThatIsGone) {
    // The queue is shared by the whole program, so what earlier tests may have left is thrown away
    // first.
    ProfileRemoteUploadQueue::Drain();
    ProfileRemoteUploadQueue::Enqueue(" ");
    // The second "a.csv" is dropped, as is the blank name above, and the order of the rest is
    // kept.
    for (const char* name : {"a.csv", "gone.csv", "b.csv", "a.csv"}) {
        ProfileRemoteUploadQueue::Enqueue(File(name));
    }
    const std::vector<std::string> files = ProfileRemoteUploadQueue::Drain();
    EXPECT_THAT(files, ElementsAre(File("a.csv"), File("gone.csv"), File("b.csv")));
    EXPECT_EQ(ProfileRemoteUploadQueue::Count(), 0);

    // The result lists the files that failed. The missing one stops neither the next upload nor
    // causes a request, so the server sees two.
    EXPECT_THAT(Wait(ProfileRemoteUploader::UploadFilesAsync(Config, files)), ElementsAre(File("gone.csv")));
    EXPECT_EQ(Requests.size(), 2u);
    EXPECT_EQ(Wait(ProfileRemoteUploader::UploadFileAsync(Config, File("gone.csv"))).Text,
              "File not found: " + File("gone.csv"));
}

TEST_F(RemoteUploads, BeginWhenADeveloperSaysSo) {
    ProfileRemoteUploadQueue::Drain();
    ProfileRemoteUploadQueue::Enqueue(File("b.csv"));
    auto& uploads = Engine::SceneObject::Create("Uploads")->Add<ProfileUploads>();
    uploads.config = std::make_shared<ProfileRemoteUploadConfig>(Config);
    const auto operations = uploads.Operations();
    ASSERT_STREQ(operations.at(0).Name, "Upload");
    // The first run uses up both refusals, with one try and one retry, and keeps the file in the
    // queue. The second run succeeds at once, which makes three requests.
    Refusals = 2;
    for (const int left : {1, 0}) {  // what was refused waits for the next time
        operations[0].Run("");
        // Gives the upload one second of clock time, which is about 50 rounds of Wait. The true is
        // there because Wait needs a value to return.
        Wait([]() -> Engine::Task<bool> { co_return (co_await Engine::Seconds(1), true); }());
        EXPECT_EQ(ProfileRemoteUploadQueue::Count(), left);
    }
    EXPECT_EQ(Requests.size(), 3u);
    Engine::World::Quit();
}

}  // namespace
}  // namespace GamePerformanceProfiling::Export
