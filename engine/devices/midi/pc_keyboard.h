#pragma once

#include "model/roster.h"
#include "model/synth_service.h"

#include <cstdint>
#include <set>

class CSynth;
struct KeyEvent;

/// A component that hears of keys.
class KeyHandler {
public:
    virtual void OnPcKey(const KeyEvent& key) = 0;

protected:
    ~KeyHandler() = default;
};

/// The computer's keyboard as a schematic sees it: keys for its handlers, and two octaves of a piano.
class PcKeyboard final : public SynthService {
public:
    explicit PcKeyboard(CSynth& synth) : m_synth(synth) {}

    Roster<KeyHandler>& KeyDownHandlers() { return m_keyDownHandlers; }
    Roster<KeyHandler>& KeyUpHandlers() { return m_keyUpHandlers; }

    /// The window calls these for every key, repeats included.
    void OnPcKeyDown(const KeyEvent& key);
    void OnPcKeyUp(const KeyEvent& key);
    bool IsKeyDown(int virtualKey) const { return m_keysDown.contains(virtualKey); }

private:
    void Play(int16_t status, const KeyEvent& key);

    CSynth& m_synth;
    Roster<KeyHandler> m_keyDownHandlers, m_keyUpHandlers;
    std::set<int> m_keysDown;   ///< by virtual key
    std::set<int> m_keysPlayed; ///< those of them that were pressed as no command
};
