/*
 * Checks that saved plays reach the server even when it is away, refuses or hangs up, and after
 * the game is started again. Each test has its own folder and a local server whose behaviour can
 * be changed. The uploader writes down the names still to be sent, and this list is what carries
 * them from one start to the next. Its time is moved by hand, half a second a frame, so long waits
 * pass quickly.
 */
#include "difficulty/DataUploader.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/net/Http.h"
#include "ids/LevelFolders.h"
#include "tools/peers/HttpServer.h"

#include <gmock/gmock.h>

namespace Tolvar::DynamicDifficultyAdjustment {

using Engine::HttpServer;
using testing::ElementsAre;
using testing::HasSubstr;

class Uploads : public testing::Test {
protected:
    // The old folders are kept in mFolders before this body runs. What an earlier run left behind
    // has to go first, or its list would be taken up by the first Start.
    Uploads() {
        std::filesystem::remove_all(mFolder);
        Engine::Folders::Get().Persistent = mFolder;
        Engine::Clock::StartFixed();
    }
    // The uploader goes first, then the sends still under way, which use this object and its
    // server. The folder is deleted when nobody is left to write to it.
    ~Uploads() override {
        Uploader.reset();
        Engine::StopForgotten();
        Engine::Folders::Get() = mFolders;
        std::filesystem::remove_all(mFolder);
    }

    // Replaces a running uploader with a new one, as a restart of the game would. What the new one
    // knows of earlier plays comes from the disk.
    void Start() {
        const auto upload = [this](const std::string& pRemote, const std::filesystem::path& pFile, auto pAnswer) {
            Engine::Forget(Send(pRemote, pFile, std::move(pAnswer)));
        };
        Uploader.emplace(DataUploader::Game{.GameMode = "Release",
                                            .GetVersion = [] { return "1.0.2.7"; },
                                            .GetUid = [] { return "u1"; },
                                            .Upload = upload});
    }
    // Takes its parameters by value: the caller is gone when the answer comes, and references
    // would point to nothing.
    Engine::Task<> Send(std::string pRemote, std::filesystem::path pFile,
                        std::function<void(bool, const std::string&)> pAnswer) {
        Engine::HttpRequest request;
        // Nobody listens at the second address, so the send fails without reaching the server.
        request.Url = IsReachable ? Server.Url(pRemote) : "http://127.0.0.1:1/";
        request.Method = "PUT";
        request.Body = *Engine::ReadFile(pFile);
        const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
        pAnswer(response.Succeeded(), response.Body);
    }
    // Two frames for each second. The clock moves before the frame runs, so the frame sees the new
    // time.
    static void Run(double pSeconds) {
        for (int i = 0; i < pSeconds * 2; ++i) {
            Engine::Clock::Tick(0.5);
            Engine::Frame::Run(Engine::Phase::Update);
        }
    }
    void Save(const std::string& pKey) {
        // The file has to exist before its key is handed over. Its text arrives as the body and
        // tells the plays apart.
        Engine::WriteFile(LevelFolders::LevelPlayDataDetail() / (pKey + ".json"), "play " + pKey);
        Uploader->TryUploadLevelPlayData(pKey);
    }
    static std::string List() { return *Engine::ReadFile(LevelFolders::LevelPlayDataDetail() / "UploaderData.json"); }
    // Hands over what has arrived and empties the list, so a second call returns just what came
    // since.
    std::vector<std::string> Arrived() {
        const std::lock_guard lock(mMutex);
        return std::exchange(mArrived, {});
    }

    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "uploads";
    const Engine::Folders mFolders = Engine::Folders::Get();
    std::mutex mMutex;
    std::vector<std::string> mArrived;
    std::atomic<bool> IsReachable = true;
    enum { Accepts, Refuses, CutsOff };
    std::atomic<int> Behaviour = Accepts;
    // Stands after the lock, the list and the behaviour its handler uses, and so is destroyed
    // before them.
    HttpServer Server{[this](const HttpServer::Request& pRequest) -> std::string {
        const std::lock_guard lock(mMutex);
        if (Behaviour == Accepts) {
            // Cuts the protocol version off the request line and adds the body. Refused requests
            // are not noted, so they cannot be taken for arrivals.
            mArrived.push_back(pRequest.Line.substr(0, pRequest.Line.rfind(' ')) + " " + pRequest.Body);
        }
        return Behaviour == CutsOff ? "" : HttpServer::Answer("", Behaviour == Accepts ? "200 OK" : "503 Later");
    }};
    std::optional<DataUploader> Uploader;
};

TEST_F(Uploads, NothingIsLostWhateverTheServerDoes) {
    Start();
    EXPECT_THAT(List(), HasSubstr(R"("Platform":null,"Uid":"u1","LevelPlayDataFileNames":[],)"));
    IsReachable = false;
    for (const char* key : {"a", "b", "c"}) {
        Save(key);
        // The name must be on disk when the call returns, not at some later frame, or a sudden end
        // would lose it.
        EXPECT_THAT(List(), HasSubstr("\"" + std::string(key) + "\"]")) << "at once";
    }
    // 864 seconds without a server, in 1728 frames.
    Run(24 * 60 * 60 / 100);
    IsReachable = true;
    for (const int behaviour : {Refuses, CutsOff}) {
        Behaviour = behaviour;
        Run(20);
        EXPECT_THAT(List(), HasSubstr(R"(["a","b","c"])"));
    }
    // Killed: nothing is told to the disk any more.
    Uploader.reset();
    Behaviour = Accepts;
    // Nothing is saved again, so the three names can come from the list on disk alone. They go out
    // in their old order.
    Start();
    Run(60);
    EXPECT_THAT(Arrived(), ElementsAre("PUT /Release/ANDROID/LevelPlayData/1.0.2/7/u1/a.json play a",
                                       "PUT /Release/ANDROID/LevelPlayData/1.0.2/7/u1/b.json play b",
                                       "PUT /Release/ANDROID/LevelPlayData/1.0.2/7/u1/c.json play c"));
    EXPECT_THAT(List(), HasSubstr(R"("LevelPlayDataFileNames":[])"));
}

TEST_F(Uploads, WhatCannotBeSentHoldsNothingBack) {
    Start();
    Uploader->TryUploadLevelPlayData("");
    Uploader->TryUploadLevelPlayData("gone");
    Save("here");
    Uploader->TryUploadLevelPlayData("late");
    Run(15);
    Engine::WriteFile(LevelFolders::LevelPlayDataDetail() / "late.json", "it took its time");
    Run(30);
    // "here" and "late" arrive; the empty key and the missing file do not stop them, and "late" is
    // still tried after its file was missing at first.
    EXPECT_EQ(Arrived().size(), 2);

    // The list is cut off in the middle, as if writing had been interrupted. The first start fails
    // on it, the second begins with a new one.
    Engine::WriteFile(LevelFolders::LevelPlayDataDetail() / "UploaderData.json", R"({"LevelPlayDataFileNames": ["x")");
    Start();
    EXPECT_FALSE(Uploader->IsValid());
    Start();
    EXPECT_TRUE(Uploader->IsValid()) << "a broken list is put aside";
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
