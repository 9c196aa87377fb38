#include "platform/midi/system_midi.h"

#include "platform/audio/client_name.h"
#include "platform/audio/jack_client.h"
#include "platform/midi/message_queue.h"
#include "platform/threads/waitable_counter.h"

#include <jack/midiport.h>
#include <rtmidi/RtMidi.h>
#include <unistd.h>

#include <optional>

using namespace std::chrono_literals;

namespace {

std::string OwnName()
{
    return GetClientName() + " MIDI";
}

bool HasAlsa()
{
    return access("/dev/snd/seq", R_OK | W_OK) == 0;
}

MidiPortError PortIsGone(const std::string& name)
{
    return MidiPortError("The MIDI port \"" + name + "\" is gone.");
}

/// Runs calls into the library and lets their failures out as ours.
template <typename Action>
auto Guarded(Action action)
{
    try {
        return action();
    } catch (const RtMidiError& error) {
        throw MidiPortError(error.getMessage());
    }
}

/// A client of the library, RtMidiIn or RtMidiOut, that doesn't outlive the JACK server that it may belong to.
template <typename Library>
class Client {
public:
    Client()
    {
        if (!HasAlsa() && !m_server)
            throw MidiPortError("There is neither an ALSA sequencer nor a JACK server.");
        Guarded([&] { m_library.emplace(HasAlsa() ? RtMidi::LINUX_ALSA : RtMidi::UNIX_JACK, OwnName()); });
    }

    Library* operator->() { return &*m_library; }

    void Connect(const std::string& theirPort, const std::string& ourPort)
    {
        for (unsigned port = 0; port < m_library->getPortCount(); ++port) {
            if (m_library->getPortName(port) == theirPort)
                return Guarded([&] { m_library->openPort(port, ourPort); });
        }
        throw PortIsGone(theirPort);
    }

private:
    std::shared_ptr<JackServerLink> m_server = HasAlsa() ? nullptr : JackServerLink::Find();
    std::optional<Library> m_library;
};

/// The ports that such a client could connect to.
template <typename Library>
std::vector<std::string> PortNames(unsigned long theirSide)
{
    std::vector<std::string> names;
    if (!HasAlsa()) {
        if (const auto server = JackServerLink::Find())
            names = server->PortNames(JACK_DEFAULT_MIDI_TYPE, theirSide);
    } else {
        try {
            static Client<Library> asker; // every other program would notice a new one each time
            for (unsigned port = 0; port < asker->getPortCount(); ++port)
                names.push_back(asker->getPortName(port));
        } catch (const MidiPortError&) {
            return {};
        }
    }
    std::erase_if(names, [](const std::string& name) { return name.empty() || name.starts_with(OwnName()); });
    return names;
}

class Input final : public MidiInputPort {
public:
    Input(const std::string& name, Handler handler) : m_handler(std::move(handler))
    {
        m_client->ignoreTypes(/*midiSysex=*/false, /*midiTime=*/true, /*midiSense=*/true);
        m_client->setCallback(Receive, &m_handler);
        m_client.Connect(name, "in");
    }

private:
    static void Receive(double, std::vector<unsigned char>* message, void* handler)
    {
        (*static_cast<Handler*>(handler))(*message);
    }

    Handler m_handler; // outlives the client's thread
    Client<RtMidiIn> m_client;
};

class AlsaOutput final : public MidiOutputPort {
public:
    explicit AlsaOutput(const std::string& name) { m_client.Connect(name, "out"); }

    void Send(ByteSpan message) override
    {
        Guarded([&] { m_client->sendMessage(message.data(), message.size()); });
    }

private:
    Client<RtMidiOut> m_client;
};

/// RtMidi has no safe output to a JACK server: it frees its buffer while the server's thread may still read that.
class JackOutput final : public MidiOutputPort {
public:
    explicit JackOutput(const std::string& name)
        : m_server(JackServerLink::Find()), m_client(m_server ? m_server->OpenClient(OwnName()) : nullptr)
    {
        if (m_client)
            m_port = jack_port_register(m_client.get(), "out", JACK_DEFAULT_MIDI_TYPE, JackPortIsOutput, 0);
        if (!m_port)
            throw PortIsGone(name);
        m_next.reserve(jack_port_type_get_buffer_size(m_client.get(), JACK_DEFAULT_MIDI_TYPE));
        const auto process = [](jack_nframes_t period, void* self) {
            static_cast<JackOutput*>(self)->Process(period);
            return 0;
        };
        jack_set_process_callback(m_client.get(), process, this);
        jack_activate(m_client.get());
        const int error = jack_connect(m_client.get(), jack_port_name(m_port), name.c_str());
        if (error != 0 && error != EEXIST) // a patch bay may have been quicker
            throw PortIsGone(name);
    }

    ~JackOutput()
    {
        if (!m_server->IsGone()) // the last message may be the end of a note
            m_carried.WaitFor(m_sent, Clock::now() + 1s);
    }

    void Send(ByteSpan message) override
    {
        if (m_server->IsGone() || !m_queue.Push(message))
            throw MidiPortError("The JACK server takes no more MIDI.");
        ++m_sent;
    }

private:
    void Process(jack_nframes_t period)
    {
        if (m_carried.Get() != m_taken)
            m_carried.Set(m_taken); // the last cycle is over
        void* events = jack_port_get_buffer(m_port, period);
        jack_midi_clear_buffer(events);
        while (!m_next.empty() || m_queue.Pop(m_next)) {
            const bool hasRoom = jack_midi_event_write(events, 0, m_next.data(), m_next.size()) == 0;
            if (!hasRoom && jack_midi_get_event_count(events) > 0)
                return; // the next cycle takes it, unless it is too long for any
            m_next.clear();
            ++m_taken;
        }
    }

    std::shared_ptr<JackServerLink> m_server;
    MessageQueue m_queue;
    uint32_t m_sent = 0, m_taken = 0; ///< messages: into the queue, and out of it
    Counter m_carried;                ///< those that the server has carried
    Bytes m_next;
    jack_port_t* m_port = nullptr;
    JackClient m_client; // goes first: its thread uses the others
};

} // namespace

std::vector<std::string> SystemMidiInputNames()
{
    return PortNames<RtMidiIn>(JackPortIsOutput);
}

std::vector<std::string> SystemMidiOutputNames()
{
    return PortNames<RtMidiOut>(JackPortIsInput);
}

std::unique_ptr<MidiInputPort> OpenSystemMidiInput(const std::string& name, MidiInputPort::Handler handler)
{
    return std::make_unique<Input>(name, std::move(handler));
}

std::unique_ptr<MidiOutputPort> OpenSystemMidiOutput(const std::string& name)
{
    if (HasAlsa())
        return std::make_unique<AlsaOutput>(name);
    return std::make_unique<JackOutput>(name);
}
