#include "platform/midi/system_midi.h"

#include "platform/audio/client_name.h"
#include "platform/audio/jack_client.h"

#include <rtmidi/RtMidi.h>
#include <unistd.h>

#include <optional>

namespace {

std::string OwnName()
{
    return GetClientName() + " MIDI";
}

bool HasAlsa()
{
    return access("/dev/snd/seq", R_OK | W_OK) == 0;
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

    Library* operator->()
    {
        // Sending would fill the library's buffer and then wait for room for ever.
        if (m_server && m_server->IsGone())
            throw MidiPortError("The JACK server is gone.");
        return &*m_library;
    }

    void Connect(const std::string& theirPort, const std::string& ourPort)
    {
        for (unsigned port = 0; port < m_library->getPortCount(); ++port) {
            if (m_library->getPortName(port) == theirPort)
                return Guarded([&] { m_library->openPort(port, ourPort); });
        }
        throw MidiPortError("The MIDI port \"" + theirPort + "\" is gone.");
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

class Output final : public MidiOutputPort {
public:
    explicit Output(const std::string& name) { m_client.Connect(name, "out"); }

    void Send(ByteSpan message) override
    {
        Guarded([&] { m_client->sendMessage(message.data(), message.size()); });
    }

private:
    Client<RtMidiOut> m_client;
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
    return std::make_unique<Output>(name);
}
