/*
 * Wraps blocking TCP streams, a TCP listener and single UDP datagrams around the system's sockets.
 * A stream or listener owns one descriptor, which its destructor closes. Close() only shuts the
 * socket down: on Linux this wakes a thread blocked in Read or Accept, while the descriptor's
 * number stays reserved until the object goes. Failures come back as null, false or empty results,
 * and Connect adds a text.
 */
#include "engine/net/Socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <cerrno>
#include <cmath>
#include <system_error>

namespace Engine {
namespace {

void SetOption(int pSocket, int pLevel, int pOption, int pValue) {
    setsockopt(pSocket, pLevel, pOption, &pValue, sizeof pValue);
}

/// Connects a socket within a time limit. Returns the system's error number, or 0.
int ConnectInTime(int pSocket, const addrinfo& pAddress, double pTimeoutSeconds) {
    // Non-blocking only while connecting, so that poll can limit the wait; the old flags return
    // below, as Read and Write count on a blocking socket.
    int flags = fcntl(pSocket, F_GETFL);
    fcntl(pSocket, F_SETFL, flags | O_NONBLOCK);
    int error = connect(pSocket, pAddress.ai_addr, pAddress.ai_addrlen) == 0 ? 0 : errno;
    if (error == EINPROGRESS) {
        pollfd waiting = {pSocket, POLLOUT, 0};
        socklen_t size = sizeof error;
        // Rounded up, so that 0.0004 seconds wait 1 ms and not 0.
        if (poll(&waiting, 1, static_cast<int>(std::ceil(pTimeoutSeconds * 1000))) != 1) {
            // Being writable only means that the attempt is over. SO_ERROR tells how it ended and
            // puts 0 or the error number into error.
            error = ETIMEDOUT;
        } else if (getsockopt(pSocket, SOL_SOCKET, SO_ERROR, &error, &size) != 0) {
            error = errno;
        }
    }
    fcntl(pSocket, F_SETFL, flags);
    return error;
}

}  // namespace

// Tries the found addresses in turn, IPv4 or IPv6, and returns the first that connects. The limit
// holds for one address, without the name lookup: two silent ones at 3 seconds take 6. If none
// connects, the text is that of the last error.
TcpStream::Attempt TcpStream::Connect(const std::string& pHost, int pPort, double pTimeoutSeconds) {
    addrinfo wanted = {};
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (int failed = getaddrinfo(pHost.c_str(), std::to_string(pPort).c_str(), &wanted, &found)) {
        return {nullptr, gai_strerror(failed)};
    }
    std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, freeaddrinfo);
    int error = 0;
    for (const addrinfo* address = found; address; address = address->ai_next) {
        int handle = socket(address->ai_family, address->ai_socktype | SOCK_CLOEXEC, address->ai_protocol);
        if (handle < 0) {
            error = errno;
            continue;
        }
        error = ConnectInTime(handle, *address, pTimeoutSeconds);
        if (error == 0) {
            return {std::unique_ptr<TcpStream>(new TcpStream(handle)), ""};
        }
        close(handle);
    }
    return {nullptr, std::generic_category().message(error)};
}

TcpStream::~TcpStream() {
    close(mSocket);
}

// Blocks until something has come and returns what is there, at most pMost bytes. An empty result
// means the end of the stream or an error.
std::string TcpStream::Read(size_t pMost) {
    std::string bytes(pMost, '\0');
    ssize_t count;
    do {
        count = recv(mSocket, bytes.data(), bytes.size(), 0);
    } while (count < 0 && errno == EINTR);
    bytes.resize(count > 0 ? static_cast<size_t>(count) : 0);
    return bytes;
}

bool TcpStream::Write(std::string_view pBytes) {
    while (!pBytes.empty()) {
        // send may take only a part, so the loop goes on with the rest. MSG_NOSIGNAL turns a
        // connection closed by the peer into an error instead of a SIGPIPE, which would end the
        // process by default. On false, some bytes may have gone out already.
        ssize_t count = send(mSocket, pBytes.data(), pBytes.size(), MSG_NOSIGNAL);
        if (count < 0 && errno != EINTR) {
            return false;
        }
        pBytes.remove_prefix(count > 0 ? static_cast<size_t>(count) : 0);
    }
    return true;
}

void TcpStream::Close() {
    shutdown(mSocket, SHUT_RDWR);
}
void TcpStream::SetNoDelay(bool pOn) {
    SetOption(mSocket, IPPROTO_TCP, TCP_NODELAY, pOn);
}
void TcpStream::SetKeepAlive(bool pOn) {
    SetOption(mSocket, SOL_SOCKET, SO_KEEPALIVE, pOn);
}

void TcpStream::SetSendTimeout(double pSeconds) {
    auto whole = static_cast<time_t>(pSeconds);
    // 2.5 becomes 2 seconds and 500000 microseconds. 0 means no limit; when the limit passes with
    // nothing sent, Write returns false.
    timeval time = {whole, static_cast<suseconds_t>((pSeconds - static_cast<double>(whole)) * 1e6)};
    setsockopt(mSocket, SOL_SOCKET, SO_SNDTIMEO, &time, sizeof time);
}

std::unique_ptr<TcpListener> TcpListener::Open(int pPort, bool pEverybody) {
    int handle = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // Has to be set before bind to let a restarted program take its port again while old
    // connections linger.
    SetOption(handle, SOL_SOCKET, SO_REUSEADDR, 1);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(pPort));
    address.sin_addr.s_addr = htonl(pEverybody ? INADDR_ANY : INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    // getsockname overwrites address with what was really bound, so for port 0 the listener learns
    // the port that the system chose.
    if (bind(handle, plain, size) != 0 || listen(handle, 16) != 0 || getsockname(handle, plain, &size) != 0) {
        close(handle);
        return nullptr;
    }
    return std::unique_ptr<TcpListener>(new TcpListener(handle, ntohs(address.sin_port)));
}

TcpListener::~TcpListener() {
    close(mSocket);
}

std::unique_ptr<TcpStream> TcpListener::Accept() {
    int handle;
    do {
        // A client that gave up while queued (ECONNABORTED) is no reason to stop; other errors
        // give null.
        handle = accept4(mSocket, nullptr, nullptr, SOCK_CLOEXEC);
    } while (handle < 0 && (errno == EINTR || errno == ECONNABORTED));
    return std::unique_ptr<TcpStream>(handle < 0 ? nullptr : new TcpStream(handle));
}

void TcpListener::Close() {
    shutdown(mSocket, SHUT_RDWR);
}

bool SendDatagram(int pPort, std::string_view pBytes, const std::string& pAddress) {
    int handle = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // Without this option the system refuses to send to a broadcast address.
    SetOption(handle, SOL_SOCKET, SO_BROADCAST, 1);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(pPort));
    // pAddress must be a dotted IPv4 address, as names are not looked up. True means that the
    // system took the whole datagram, not that it arrived.
    bool sent = inet_pton(AF_INET, pAddress.c_str(), &address.sin_addr) == 1 &&
                sendto(handle, pBytes.data(), pBytes.size(), 0, reinterpret_cast<sockaddr*>(&address),
                       sizeof address) == static_cast<ssize_t>(pBytes.size());
    close(handle);
    return sent;
}

}  // namespace Engine
