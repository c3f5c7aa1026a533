#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Engine {

/// A TCP connection. Its calls block, so it is used from a thread of its own; Close() from any thread ends them.
class TcpStream {
public:
    struct Attempt {
        std::unique_ptr<TcpStream> Stream;  ///< null when nobody answers in time
        std::string Error;                  ///< why there is no stream, in the system's words
    };
    static Attempt Connect(const std::string& pHost, int pPort, double pTimeoutSeconds);
    ~TcpStream();

    /// The next bytes that arrive; none when the connection has ended.
    std::string Read(size_t pMost = 65536);
    /// Sends all, or returns false.
    bool Write(std::string_view pBytes);
    void Close();

    void SetNoDelay(bool pOn);
    void SetKeepAlive(bool pOn);
    void SetSendTimeout(double pSeconds);

private:
    friend class TcpListener;
    explicit TcpStream(int pSocket) : mSocket(pSocket) {}
    int mSocket;
};

class TcpListener {
public:
    /// Port 0 takes a free one. Null when the port is taken. Without pEverybody only this machine can connect.
    static std::unique_ptr<TcpListener> Open(int pPort, bool pEverybody = false);
    ~TcpListener();

    int Port() const { return mPort; }
    /// Waits for the next connection; null after Close().
    std::unique_ptr<TcpStream> Accept();
    void Close();

private:
    TcpListener(int pSocket, int pPort) : mSocket(pSocket), mPort(pPort) {}
    int mSocket;
    int mPort;
};

/// Sends one datagram to everybody on the local network, or to one address.
bool SendDatagram(int pPort, std::string_view pBytes, const std::string& pAddress = "255.255.255.255");

}  // namespace Engine
