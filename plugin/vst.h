/// The VST 2 interface as 64-bit Linux has it, as far as this program uses it: to host plug-ins, and to be one.
#pragma once

#include <cstddef>
#include <cstdint>

struct AEffect;

/// Both sides call each other in this way: with a vst::Command, and with a vst::Query.
using VstCall = intptr_t (*)(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* data, float number);
using VstEntry = AEffect* (*)(VstCall host);
using VstProcess = void (*)(AEffect* effect, float** inputs, float** outputs, int32_t frames);

struct AEffect {
    static constexpr int32_t kMagic = 0x56737450; // "VstP"
    enum Flag : int32_t { kHasEditor = 1 << 0, kCanReplace = 1 << 4, kHasChunk = 1 << 5, kIsSynth = 1 << 8 };

    int32_t magic = kMagic;
    VstCall dispatcher;
    VstProcess process; ///< adds to what the outputs hold
    void (*setParameter)(AEffect* effect, int32_t index, float value);
    float (*getParameter)(AEffect* effect, int32_t index);
    int32_t numPrograms, numParams, numInputs, numOutputs;
    int32_t flags;
    intptr_t unused1[2];
    int32_t latency;
    int32_t unused2[3];
    void* object; ///< the plug-in's
    void* user;   ///< the host's
    int32_t id, version;
    VstProcess processReplacing;
    char unused3[64];
};
static_assert(offsetof(AEffect, latency) == 80 && offsetof(AEffect, processReplacing) == 120 && sizeof(AEffect) == 192);

/// How every event begins.
struct VstEvent {
    enum Type : int32_t { kMidi = 1, kSysEx = 6 };

    int32_t type;
    int32_t byteSize;
    int32_t frame; ///< within the block
    int32_t flags;
};

struct VstMidiEvent {
    VstEvent head{VstEvent::kMidi, 24};
    int32_t unused1[2];
    uint8_t bytes[4];
    uint8_t unused2[4];
};
static_assert(offsetof(VstMidiEvent, bytes) == 24 && sizeof(VstMidiEvent) == 32);

struct VstSysExEvent {
    VstEvent head{VstEvent::kSysEx, sizeof(VstSysExEvent)};
    int32_t size;
    intptr_t unused1;
    const uint8_t* bytes;
    intptr_t unused2;
};

template <int capacity>
struct VstEventList {
    int32_t count;
    intptr_t unused;
    VstEvent* events[capacity];
};
/// As it arrives: the other side has made room for as many as it counts.
using VstEvents = VstEventList<1 << 20>;
static_assert(offsetof(VstEvents, events) == 16);

struct VstTimeInfo {
    enum Flag : int32_t {
        kPlaying = 1 << 1,
        kHasQuarterNotes = 1 << 9,
        kHasTempo = 1 << 10,
        kHasBarStart = 1 << 11,
        kHasSignature = 1 << 13,
    };

    double samplePosition = 0;
    double sampleRate = 44'100;
    double nanoseconds = 0;
    double quarterNotes = 0;
    double tempo = 120;
    double barStart = 0;
    double cycleStart = 0, cycleEnd = 0;
    int32_t numerator = 4, denominator = 4;
    int32_t timeCodeOffset = 0, timeCodeRate = 1;
    int32_t samplesToNextClock = 0;
    int32_t flags = 0;
};
static_assert(offsetof(VstTimeInfo, numerator) == 64 && sizeof(VstTimeInfo) == 88);

struct ERect {
    int16_t top, left, bottom, right;
};

namespace vst {

/// From the host to the plug-in.
enum class Command : int32_t {
    Open = 0,
    Close = 1,
    SetProgram = 2,
    GetProgram = 3,
    SetProgramName = 4,
    GetProgramName = 5,
    GetParamLabel = 6,
    GetParamDisplay = 7,
    GetParamName = 8,
    SetSampleRate = 10,
    SetBlockSize = 11,
    MainsChanged = 12,
    EditGetRect = 13,
    EditOpen = 14,
    EditClose = 15,
    EditIdle = 19,
    EditTop = 20,
    GetChunk = 23,
    SetChunk = 24,
    ProcessEvents = 25,
    CanBeAutomated = 26,
    GetProgramNameIndexed = 29,
    GetCategory = 35,
    GetEffectName = 45,
    GetVendorString = 47,
    GetProductString = 48,
    GetVendorVersion = 49,
    CanDo = 51,
    GetVstVersion = 58,
};

/// From the plug-in to the host.
enum class Query : int32_t {
    Automate = 0,
    Version = 1,
    CurrentId = 2,
    WantMidi = 6,
    GetTime = 7,
    ProcessEvents = 8,
    TempoAt = 10,
    GetParameterQuantization = 12,
    IoChanged = 13,
    NeedIdle = 14,
    GetSampleRate = 16,
    GetBlockSize = 17,
    GetProcessLevel = 23,
    GetVendorString = 32,
    GetProductString = 33,
    GetVendorVersion = 34,
    CanDo = 37,
    GetLanguage = 38,
    UpdateDisplay = 42,
    BeginEdit = 43,
    EndEdit = 44,
};

/// What a chunk is for.
enum ChunkPart { kAllPrograms = 0, kCurrentProgram = 1 };
enum ProcessLevel { kRealTime = 2, kOffline = 4 };
enum Category { kEffect = 1, kSynth = 2 };

/// A library exports one of these, or both.
inline constexpr const char* kEntryNames[] = {"VSTPluginMain", "main"};

} // namespace vst
