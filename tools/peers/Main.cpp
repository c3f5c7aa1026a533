#include "tools/peers/Peers.h"

#include <csignal>
#include <cstdio>

/// Runs until it is ended; says its address first.
int main() {
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    const Engine::Peers peers;
    std::printf("%s\n", peers.Url().c_str());
    std::fflush(stdout);
    int end = 0;
    sigwait(&ends, &end);
}
