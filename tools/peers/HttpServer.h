/*
 * Accepts connections one after the other on its own thread, reads a single request from each and
 * writes back the string that Handle returns. The thread starts in the constructor's body, when
 * the listener is already open, so Url can tell the port at once. Handle runs on that thread, so
 * whatever it shares with others needs a lock. The destructor closes the listener first, because
 * join waits until Accept gives nothing more.
 */
#pragma once

#include "engine/net/Socket.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

namespace Engine {

/// A small HTTP server on the loopback address, for tests. Handle answers each request, on the server's thread.
class HttpServer {
public:
    struct Request {
        std::string Line;     ///< "GET /path HTTP/1.1"
        std::string Headers;  ///< with the line
        std::string Body;
    };
    /// The whole answer, see Answer(); an empty one breaks the connection.
    std::function<std::string(const Request&)> Handle;

    explicit HttpServer(std::function<std::string(const Request&)> pHandle) : Handle(std::move(pHandle)) {
        mThread = std::thread([this] {
            while (auto stream = mListener->Accept()) {
                Serve(*stream);
            }
        });
    }
    ~HttpServer() {
        mListener->Close();
        mThread.join();
    }

    std::string Url(const std::string& pPath = "") const {
        return "http://127.0.0.1:" + std::to_string(mListener->Port()) + "/" + pPath;
    }
    static std::string Answer(const std::string& pBody, const std::string& pStatus = "200 OK",
                              const std::string& pHeaders = "") {
        return "HTTP/1.1 " + pStatus + "\r\nContent-Length: " + std::to_string(pBody.size()) + "\r\n" + pHeaders +
               "Connection: close\r\n\r\n" + pBody;
    }

private:
    void Serve(TcpStream& pStream) {
        std::string bytes;
        size_t end;
        // The head may come in several pieces, so the search runs again after each one; a peer
        // that stops before the blank line gets no answer.
        while ((end = bytes.find("\r\n\r\n")) == std::string::npos) {
            std::string more = pStream.Read();
            if (more.empty()) {
                return;
            }
            bytes += more;
        }
        // Headers keeps the last line's "\r\n", so that every header in it ends alike; the body
        // begins after all four bytes.
        Request request{bytes.substr(0, bytes.find("\r\n")), bytes.substr(0, end + 2), bytes.substr(end + 4)};
        size_t length = request.Headers.find("Content-Length: ");
        // 16 is the length of "Content-Length: ", and stoul stops at the line's end:
        // "Content-Length: 5\r\n" gives 5. Without the header no body is waited for.
        size_t wanted = length == std::string::npos ? 0 : std::stoul(request.Headers.substr(length + 16));
        while (request.Body.size() < wanted) {
            std::string more = pStream.Read();
            if (more.empty()) {
                return;
            }
            request.Body += more;
        }
        pStream.Write(Handle(request));
    }

    std::unique_ptr<TcpListener> mListener = TcpListener::Open(0);
    std::thread mThread;
};

}  // namespace Engine
