/// Key Down and Key Up.
#pragma once

#include "engine/devices/midi/pc_keyboard.h"
#include "model/inst.h"
#include "model/synth.h"
#include "platform/window/input.h"

#include <array>

/// While its input is true, tells of each key that the window hears of.
class KeyReporter : public CInst, protected KeyHandler {
public:
    using CInst::CInst;

protected:
    virtual Roster<KeyHandler>& HandlersOf(PcKeyboard& keyboard) const = 0;

private:
    enum { kEnable };

    void Register() override { HandlersOf(GetSynth().Service<PcKeyboard>()).Add(*this); }
    void Unregister() override { HandlersOf(GetSynth().Service<PcKeyboard>()).Remove(*this); }

    void OnPcKey(const KeyEvent& key) override
    {
        if (!In(kEnable).GetBoolean(NewTriggerId()))
            return;
        constexpr int kRepeatCount = 1; // each repeat comes by itself
        m_answers = {key.virtualKey, kRepeatCount, key.Flags()};
        TriggerOutputs(NewTriggerId());
    }

    int R2L_GetInt(int id, int out) override { return m_answers[out]; }

    std::array<int, 3> m_answers{};
};

class CInstKeyDown : public KeyReporter {
public:
    using KeyReporter::KeyReporter;

private:
    Roster<KeyHandler>& HandlersOf(PcKeyboard& keyboard) const override { return keyboard.KeyDownHandlers(); }
};

class CInstKeyUp : public KeyReporter {
public:
    using KeyReporter::KeyReporter;

private:
    Roster<KeyHandler>& HandlersOf(PcKeyboard& keyboard) const override { return keyboard.KeyUpHandlers(); }
};
