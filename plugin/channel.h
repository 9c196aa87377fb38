/// An exported plug-in is two halves. The host loads the stub (stub/), which starts the program that is appended to it
/// (app/plugin/), once for each instance. This is all that the two have in common:
///
///  - shared memory, for the sound and for all that a host may ask without waiting;
///  - a bell, which the stub rings when it has left changes there;
///  - a socket for requests that have an answer. When it closes, the other half has gone.
#pragma once

#include "platform/text/encoding.h"
#include "platform/threads/ring.h"
#include "platform/threads/scheduling.h"
#include "platform/threads/waitable_counter.h"
#include "plugin/block.h"

#include <algorithm>
#include <string>

namespace channel {

/// The exporter finds this in the stub by its mark, and fills it in.
struct ProgramPlace {
    char mark[24] = "The program lies here:";
    uint64_t offset = 0, size = 0;
};

/// What the program finds open when it is started with this switch and the path of the plug-in's file.
inline constexpr char kSwitch[] = "--plugin";
enum { kSocket = 3, kMemory, kBell };

// ---- The shared memory ----------------------------------------------------------------------------------------------

inline constexpr int kMostChannels = 32;
inline constexpr int kMostFrames = 4096;
inline constexpr int kMostParameters = 65'535;
inline constexpr int kMostPrograms = 9999;

/// One side may read it while the other writes, and then sees a mixture, but always an end.
template <size_t length>
class Text {
public:
    /// Hosts refuse a plug-in with text that isn't UTF-8.
    Text& operator=(std::string_view text)
    {
        const std::string utf8 = ToUtf8(text);
        std::fill(m_letters + CutBetweenCharacters(utf8, length).copy(m_letters, length), std::end(m_letters), 0);
        return *this;
    }
    /// The target must hold `length` letters and the end.
    void CopyTo(char* target) const { *std::copy(m_letters, std::find(m_letters, m_letters + length, 0), target) = 0; }

private:
    char m_letters[length + 1];
};

/// The program fills this in before it first answers.
struct Identity {
    Text<31> name;
    Text<63> vendor;
    int32_t id, version;
    bool isInstrument, takesMidi, sendsMidi, hasPanel;
    int32_t inputs, outputs, programs, parameters;
    int16_t panelWidth, panelHeight;
};

struct Parameter {
    /// The program answers only the host's latest change. A host that read the value of an earlier one could believe
    /// that it needn't set it again.
    struct Setting {
        float value;
        uint32_t changes;
    };
    std::atomic<Setting> setting;
    Text<23> name, display;
    Text<7> label;
};

/// From the host, a new value or program; from the program, a value that its user has set.
struct Change {
    static constexpr int32_t kProgram = -1;

    int32_t parameter;
    float value;
    bool isHeld = false; ///< by the program's user, whose hand is on its knob
    uint32_t number = 0; ///< among the host's changes of this parameter
};

/// It is the program's from the moment that `asked` is raised until `done` has followed, and else the stub's.
struct Block {
    using Channels = float[kMostChannels][kMostFrames];

    Counter asked, done;
    std::atomic<ThreadId> player; ///< the program's audio thread; 0 until that runs
    int32_t frames;
    Transport transport;
    Scheduling scheduling;             ///< of the host's thread, which the program's follows
    std::chrono::nanoseconds patience; ///< for all waits within the program together
    MidiBlock midiIn, midiOut;
    alignas(64) Channels inputs, outputs;
};

/// It starts as zeros, and is never constructed: pages that are never touched cost nothing.
struct Shared {
    Identity identity;
    std::atomic<int32_t> latency;
    std::atomic<int32_t> currentProgram;
    std::atomic<bool> programsChanged;
    Ring<Change, 4096> fromHost, toHost;
    Block block;
    Text<24> programNames[kMostPrograms];
    Parameter parameters[kMostParameters];
};

/// Null when the file isn't that of a Shared, as between two versions. Undo it with Unmap.
Shared* Map(int file);
void Unmap(Shared* shared);

// ---- The socket -----------------------------------------------------------------------------------------------------

/// Each is answered by one message, when it is done and the shared memory is up to date. Start is never sent, but
/// answered all the same.
enum class Request : uint32_t {
    Start,
    CatchUp,
    SetSampleRate,
    Restart,
    SetProgramName,
    GetChunk,
    SetChunk,
    SetProgramFromChunk,
    OpenEditor,
    CloseEditor,
    TellOfCrash, ///< that of the program before this one
};

struct Message {
    Request request;
    int64_t number = 0;
    Bytes data = {};
};

/// Both fail when the other side has gone.
bool Send(int socket, const Message& message);
std::optional<Message> Receive(int socket);

/// Whether Receive would return soon, be it with nothing.
bool WaitForMessage(int socket, Clock::time_point deadline);
bool IsClosed(int socket);

} // namespace channel
