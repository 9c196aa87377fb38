#pragma once

#include "platform/bytes.h"
#include "platform/threads/clock.h"

#include <jack/types.h>

#include <deque>
#include <mutex>
#include <string>

/// Another program on the JACK server, written against the library alone: it plays a ramp on "peer:out", records
/// "peer:in", and is a MIDI keyboard ("peer:keys") and a sound module ("peer:module"). Times are in samples since it
/// began.
class JackPeer {
public:
    struct Event {
        size_t sample;
        Clock::time_point time;
        Bytes message;
    };

    JackPeer();
    ~JackPeer();
    JackPeer(const JackPeer&) = delete;

    static float RampAt(size_t sample) { return static_cast<float>(sample % 1000 + 1) / 1024; }

    void Connect(const std::string& from, const std::string& to);
    void Disconnect(const std::string& from, const std::string& to);
    bool AreConnected(const std::string& from, const std::string& to) const;
    /// For a connection that the program makes. Answers whether it has come.
    bool AwaitConnection(const std::string& from, const std::string& to) const;
    void SetPeriod(int samples);

    /// At the start of the next cycle.
    void Send(Bytes message);
    std::vector<Event> Sent() const;
    std::vector<Bytes> Received() const;

    size_t Now() const;
    /// Turns the event loop until it has heard that much.
    std::vector<float> Recording(size_t from, size_t count) const;

private:
    void Process(jack_nframes_t period);

    jack_client_t* m_client;
    jack_port_t *m_out, *m_in, *m_keys, *m_module;

    mutable std::mutex m_mutex; // the server waits for us, so its thread may lock and allocate
    std::deque<float> m_recording;
    std::vector<Bytes> m_toSend;
    std::vector<Event> m_sent;
    std::vector<Bytes> m_received;
};
