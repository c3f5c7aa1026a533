/*
 * Tests HTTP requests and TCP sockets against a small server in the same process. The HttpTest
 * fixture starts that server with Handle as its callback, which stores the request in mSeen and
 * picks an answer by the path. The tests then compare what the client made of the answer, or what
 * mSeen shows the client to have sent. A replacement for getaddrinfo makes one host name slow to
 * look up and passes other names on to the system. The socket test needs neither of these and
 * connects a listener and a client directly.
 */
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/net/Http.h"
#include "engine/net/Socket.h"
#include "tools/peers/HttpServer.h"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <netdb.h>

#include <atomic>
#include <chrono>
#include <future>
#include <thread>

namespace {
// Atomic because the test reads it while the lookup is still sleeping on another thread.
std::atomic<bool> sIsLookingUp = false;
}

/// Stands before the system's own, and takes two seconds to find nobody behind "late.example".
extern "C" int getaddrinfo(const char* pHost, const char* pPort, const addrinfo* pWanted, addrinfo** pFound) {
    if (std::string_view(pHost ? pHost : "") == "late.example") {
        sIsLookingUp = true;
        std::this_thread::sleep_for(std::chrono::seconds(2));
        sIsLookingUp = false;
        return EAI_AGAIN;
    }
    // RTLD_NEXT finds the next definition after this one. A plain call to getaddrinfo would end up
    // here again and never return.
    static const auto sSystems = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return sSystems(pHost, pPort, pWanted, pFound);
}

namespace Engine {
namespace {

class HttpTest : public testing::Test {
protected:
    // The callback uses mSeen and mRelease, so mServer is declared after them: it is built last
    // and destroyed first.
    HttpTest() : mServer([this](const HttpServer::Request& pRequest) { return Handle(pRequest); }) {
        Clock::StartFixed();
    }

    std::string Handle(const HttpServer::Request& pRequest) {
        mSeen = pRequest;
        // Cuts the path out of the request line: "GET /moved HTTP/1.1" gives "moved". A line
        // without a space after the path would make erase throw.
        auto path = pRequest.Line.substr(pRequest.Line.find('/') + 1);
        path.erase(path.find(' '));
        if (path == "moved") {
            return HttpServer::Answer("", "302 Found", "Location: /there\r\n");
        }
        if (path == "missing") {
            return HttpServer::Answer("no such thing", "404 Not Found");
        }
        if (path == "broken") {
            // Promises 100 bytes and sends 9, so the client sees the connection end too early.
            return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this";
        }
        if (path == "packed") {  // 10,000 letters
            // The length is given because the data contains zero bytes, at which a plain C string
            // would end.
            return HttpServer::Answer(
                {"\x78\xda\xed\xc1\x01\x0d\0\0\0\xc2\xa0\xac\xef\x5f\xc2\x1c\x6e\x40\x01\0\0\0\0\0\0"
                 "\0\0\xc0\xbf\x01\x9f\xbb\xcd\xe3",
                 34},
                "200 OK", "Content-Encoding: deflate\r\n");
        }
        if (path == "slow") {
            // A promise hands out its future only once, so a test may ask for "slow" a single
            // time.
            mRelease.get_future().wait();
        }
        return HttpServer::Answer("hello from " + path, "200 OK", "X-Kind: Test\r\n");
    }

    HttpResponse Get(const std::string& pPath) { return Http::Send({.Url = mServer.Url(pPath)}).Complete(); }

    std::promise<void> mRelease;
    HttpServer::Request mSeen;
    HttpServer mServer;
};

TEST_F(HttpTest, AnswersAndErrorsAreToldApart) {
    HttpResponse good = Get("moved");
    EXPECT_TRUE(good.Succeeded()) << good.Error;
    EXPECT_EQ(good.Body, "hello from there");
    // The server wrote "X-Kind", so header names are found whatever their case.
    EXPECT_EQ(good.Header("x-kind"), "Test");

    HttpResponse missing = Get("missing");
    EXPECT_EQ(missing.Outcome, HttpOutcome::ProtocolError);
    EXPECT_EQ(missing.Status, 404);
    EXPECT_EQ(missing.Body, "no such thing");

    EXPECT_EQ(Get("broken").Outcome, HttpOutcome::ConnectionError);
    EXPECT_EQ(Http::Send({.Url = "http://127.0.0.1:1/"}).Complete().Outcome, HttpOutcome::ConnectionError);
    EXPECT_EQ(Http::Send({.Url = "file:///etc/passwd"}).Complete().Outcome, HttpOutcome::ConnectionError);
}

TEST_F(HttpTest, TakesNoMoreThanItWants) {
    const auto get = [this](size_t pMost) {
        return Http::Send({.Url = mServer.Url("packed"), .MostBytes = pMost}).Complete();
    };
    // The limit counts unpacked bytes: the answer's body is 34 bytes long on the wire, yet 9,999
    // is too little for it.
    EXPECT_EQ(get(10'000).Body.size(), 10'000u);
    EXPECT_EQ(get(9'999).Outcome, HttpOutcome::DataError);
}

TEST_F(HttpTest, GoesOnlyWhereItMay) {
    HttpRequest request = {.Url = mServer.Url("moved"), .OnlyHosts = {"127.0.0.1"}};
    EXPECT_TRUE(Http::Send(request).Complete().Succeeded());
    request.OnlyHosts = {"elsewhere"};
    EXPECT_EQ(Http::Send(request).Complete().Error, "refused to go on to /there");
    // The first request does go out although its host is not listed; only the redirect is held to
    // the list. Had it been followed, mSeen would show /there.
    EXPECT_EQ(mSeen.Line, "GET /moved HTTP/1.1");
}

TEST_F(HttpTest, SendsBodiesFormsAndFiles) {
    Http::Send({.Url = mServer.Url(), .Method = "POST", .Headers = {{"X-Key", "7"}}, .Body = std::string("a\0b", 3)})
        .Complete();
    EXPECT_TRUE(mSeen.Line.starts_with("POST "));
    EXPECT_NE(mSeen.Headers.find("X-Key: 7\r\n"), std::string::npos);
    EXPECT_EQ(mSeen.Body, std::string("a\0b", 3));

    Http::Send({.Url = mServer.Url(), .Method = "POST", .Form = {{"log", "text", "log.txt", "text/plain"}}}).Complete();
    EXPECT_NE(mSeen.Body.find("name=\"log\"; filename=\"log.txt\"\r\nContent-Type: text/plain\r\n\r\ntext\r\n"),
              std::string::npos);

    auto file = std::filesystem::temp_directory_path() / "net_tests.bin";
    WriteFile(file, std::string(300'000, 'x'));
    Http::Send({.Url = mServer.Url(), .Method = "PUT", .BodyFile = file}).Complete();
    EXPECT_TRUE(mSeen.Line.starts_with("PUT "));
    EXPECT_EQ(mSeen.Body.size(), 300'000u);

    auto progress = std::make_shared<HttpProgress>();
    EXPECT_TRUE(Http::Send({.Url = mServer.Url("file"), .SaveTo = file, .Progress = progress}).Complete().Succeeded());
    EXPECT_EQ(ReadFile(file), "hello from file");
    // "hello from file" has 15 bytes. They replace the 300,000 that the file held before.
    EXPECT_EQ(progress->Done, 15);
    std::filesystem::remove(file);
    EXPECT_EQ(Http::Send({.Url = mServer.Url(), .BodyFile = file}).Complete().Error, "cannot open " + file.string());
}

TEST_F(HttpTest, TimesOutAndCancels) {
    // The timeout has to pass in real time, so the fixture's fixed clock is replaced.
    Clock::StartReal();
    Task<HttpResponse> late = Http::Send({.Url = mServer.Url("slow"), .Timeout = 0.05});
    EXPECT_EQ(late.Complete().Outcome, HttpOutcome::ConnectionError);
    std::stop_source cancel;
    Task<HttpResponse> cancelled = Http::Send({.Url = mServer.Url("behind-the-slow-one")}, cancel.get_token());
    Frame::Run(Phase::Update);
    EXPECT_FALSE(cancelled.Done());
    cancel.request_stop();
    // The request to stop takes effect when the next update runs, not at once.
    Frame::Run(Phase::Update);
    ASSERT_TRUE(cancelled.Done());
    EXPECT_EQ(cancelled.Result().Outcome, HttpOutcome::Cancelled);
    // Lets Handle return. Otherwise it would still be waiting when mServer is destroyed, since
    // mRelease outlives the server.
    mRelease.set_value();
}

TEST_F(HttpTest, WaitsForNoNameLongerThanItMay) {
    Clock::StartReal();
    EXPECT_FALSE(Http::Send({.Url = "http://late.example/", .Timeout = 0.2}).Complete().Succeeded());
    // The request gave up after 0.2 of the 2 seconds, so the lookup is still under way, and the
    // next request must succeed meanwhile.
    EXPECT_TRUE(sIsLookingUp);
    EXPECT_TRUE(Get("others").Succeeded());
}

TEST(Http, EscapesQueries) {
    // The letter outside ASCII becomes its three UTF-8 bytes, each escaped; the dot stays as it
    // is.
    EXPECT_EQ(Http::Query({{"name", "a b&c"}, {"日", "1.0"}}), "name=a%20b%26c&%E6%97%A5=1.0");
}

TEST(Socket, ClosingEndsBlockedCalls) {
    // Port 0 lets the system choose a free one, which Port() then tells.
    auto listener = TcpListener::Open(0);
    auto client = TcpStream::Connect("127.0.0.1", listener->Port(), 1).Stream;
    auto server = listener->Accept();
    ASSERT_TRUE(client && server);
    client->SetNoDelay(true);
    EXPECT_TRUE(client->Write("line"));
    EXPECT_EQ(server->Read(), "line");

    auto reading = std::async(std::launch::async, [&] { return server->Read(); });
    auto accepting = std::async(std::launch::async, [&] { return listener->Accept() == nullptr; });
    // Still waiting after 20 ms shows that Read really blocks, so that it is Close that ends it
    // below.
    EXPECT_EQ(reading.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    server->Close();
    listener->Close();
    EXPECT_EQ(reading.get(), "");
    EXPECT_TRUE(accepting.get());
    EXPECT_EQ(TcpStream::Connect("127.0.0.1", listener->Port(), 1).Error, "Connection refused");
}

}  // namespace
}  // namespace Engine
