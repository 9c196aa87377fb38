#pragma once

#include "engine/host/host_player.h"
#include "plugin/channel.h"

#include <thread>

/// The audio thread of a plug-in's process: it sleeps until the stub hands it a block.
class AudioServer {
public:
    AudioServer(channel::Shared& shared, HostPlayer& player) : m_shared(shared), m_player(player) {}
    ~AudioServer();

    /// Once the numbers of channels are known.
    void Start();

private:
    void Run(std::stop_token stop, int inputs, int outputs);

    channel::Shared& m_shared;
    HostPlayer& m_player;
    std::jthread m_thread;
};
