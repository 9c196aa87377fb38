#include "support/live/jack_peer.h"

#include "support/fixtures.h"

#include <jack/jack.h>
#include <jack/midiport.h>

#include <cerrno>

JackPeer::JackPeer() : m_client(jack_client_open("peer", JackNoStartServer, nullptr))
{
    if (!m_client)
        throw std::runtime_error("no JACK server");
    m_out = jack_port_register(m_client, "out", JACK_DEFAULT_AUDIO_TYPE, JackPortIsOutput, 0);
    m_in = jack_port_register(m_client, "in", JACK_DEFAULT_AUDIO_TYPE, JackPortIsInput, 0);
    m_keys = jack_port_register(m_client, "keys", JACK_DEFAULT_MIDI_TYPE, JackPortIsOutput, 0);
    m_module = jack_port_register(m_client, "module", JACK_DEFAULT_MIDI_TYPE, JackPortIsInput, 0);
    const auto process = [](jack_nframes_t period, void* self) {
        static_cast<JackPeer*>(self)->Process(period);
        return 0;
    };
    jack_set_process_callback(m_client, process, this);
    jack_activate(m_client);
}

JackPeer::~JackPeer()
{
    jack_client_close(m_client);
}

void JackPeer::Connect(const std::string& from, const std::string& to)
{
    const int error = jack_connect(m_client, from.c_str(), to.c_str()); // the program may have done it before
    if ((error != 0 && error != EEXIST) || !AwaitConnection(from, to))
        throw std::runtime_error("can't connect " + from + " to " + to);
}

void JackPeer::Disconnect(const std::string& from, const std::string& to)
{
    jack_disconnect(m_client, from.c_str(), to.c_str());
}

bool JackPeer::AwaitConnection(const std::string& from, const std::string& to) const
{
    // The server changes its graph between cycles, some time after it has answered, and may lose what is sent in the
    // first of them.
    return WaitUntil([&] { return AreConnected(from, to); }) && !Recording(Now(), 1024).empty();
}

bool JackPeer::AreConnected(const std::string& from, const std::string& to) const
{
    const jack_port_t* port = jack_port_by_name(m_client, from.c_str());
    return port && jack_port_connected_to(port, to.c_str());
}

void JackPeer::SetPeriod(int samples)
{
    jack_set_buffer_size(m_client, samples);
}

void JackPeer::Send(Bytes message)
{
    const std::scoped_lock lock(m_mutex);
    m_toSend.push_back(std::move(message));
}

std::vector<JackPeer::Event> JackPeer::Sent() const
{
    const std::scoped_lock lock(m_mutex);
    return m_sent;
}

std::vector<Bytes> JackPeer::Received() const
{
    const std::scoped_lock lock(m_mutex);
    return m_received;
}

size_t JackPeer::Now() const
{
    const std::scoped_lock lock(m_mutex);
    return m_recording.size();
}

std::vector<float> JackPeer::Recording(size_t from, size_t count) const
{
    if (!WaitUntil([&] { return Now() >= from + count; }))
        throw std::runtime_error("the JACK server stands still");
    const std::scoped_lock lock(m_mutex);
    return {m_recording.begin() + from, m_recording.begin() + from + count};
}

void JackPeer::Process(jack_nframes_t period)
{
    const std::scoped_lock lock(m_mutex);
    const size_t now = m_recording.size();

    const auto* in = static_cast<const float*>(jack_port_get_buffer(m_in, period));
    m_recording.insert(m_recording.end(), in, in + period);
    auto* out = static_cast<float*>(jack_port_get_buffer(m_out, period));
    for (size_t i = 0; i < period; ++i)
        out[i] = RampAt(now + i);

    void* keys = jack_port_get_buffer(m_keys, period);
    jack_midi_clear_buffer(keys);
    for (Bytes& message : m_toSend) {
        jack_midi_event_write(keys, 0, message.data(), message.size());
        m_sent.push_back({now, Clock::now(), std::move(message)});
    }
    m_toSend.clear();

    void* module = jack_port_get_buffer(m_module, period);
    jack_midi_event_t event;
    for (uint32_t i = 0; jack_midi_event_get(&event, module, i) == 0; ++i)
        m_received.emplace_back(event.buffer, event.buffer + event.size);
}
