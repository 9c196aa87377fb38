/// All that it takes to write a plug-in for the component "Velomander plugin". This header stands alone: copy it.
///
///     class Gain : public PluginObject { ... };
///     PluginObject* VelomanderPluginMain(PluginHostRecord* host) { return new Gain(host); }
///
/// Build a 64-bit library (g++ -shared -fPIC) and put it into the folder VLPlugins of the install folder.
///
/// Streams live in data blocks: one for the mono section, and one for every four voices. Each value there is 16 bytes
/// wide, four for each lane, and a lane is a voice. The value of a Frame connector is, for each lane, the address of
/// 256 floats. These addresses are FOUR bytes long, since all blocks lie below 2 GiB: read them with FrameAt.
#pragma once

#include <cstdint>
#include <cstring>

/// It lasts as long as the component. An offset counts bytes from the start of a data block. It is 0, where the block
/// holds zeros, for an input without a link, for a connector that there isn't, and before the first compile. It is
/// always 0 for a kFloat input, which only hears of triggers: read numbers from a kMono one.
struct PluginHostRecord {
    int32_t (*GetOutputOffset)(void* component, int32_t index);
    int32_t (*GetInputOffset)(void* component, int32_t index);
    void* component = nullptr;
};

/// The order of these ten is the interface. The host never deletes the object, and never unloads its library.
class PluginObject {
public:
    enum ConnectorType : int32_t { kFloat = 2, kMono = 6, kTrigger = 9, kFrame = 22, kStream = 39 };

    virtual int32_t GetInputCount() = 0;
    virtual int32_t GetOutputCount() = 0;
    virtual const char* GetInputName(int32_t index) = 0;
    virtual const char* GetOutputName(int32_t index) = 0;
    virtual int32_t GetInputType(int32_t index) = 0;
    virtual int32_t GetOutputType(int32_t index) = 0;

    /// On the user-interface thread, and perhaps during a ProcessFrame.
    virtual void Trigger(int32_t id, int32_t input) = 0;
    /// On the audio thread: for each lane that is heard, once in 256 samples.
    virtual void ProcessFrame(uint8_t* block, int32_t samples, int32_t lane) = 0;
    /// At each compile, between two frames. To have values of its own, an object notes the offset and adds 16 for each.
    virtual void AllocateOffsets(int32_t* nextOffset) = 0;
    /// On the audio thread, before a lane's first frame.
    virtual void InitSound(uint8_t* block, int32_t lane) = 0;

protected:
    ~PluginObject() = default;
};

/// A lane's samples at a Frame connector; null for an input without a link.
inline float* FrameAt(const uint8_t* block, int32_t offset, int32_t lane)
{
    uint32_t address;
    std::memcpy(&address, block + offset + lane * sizeof address, sizeof address);
    return reinterpret_cast<float*>(uintptr_t{address});
}

/// The library's one export, by the name "main".
extern "C" [[gnu::visibility("default")]] PluginObject* VelomanderPluginMain(PluginHostRecord* host) asm("main");
