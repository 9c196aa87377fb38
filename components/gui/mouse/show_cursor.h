#pragma once

#include "model/inst.h"
#include "platform/window/pointer.h"

/// "Show Cursor". However many there are, the pointer is hidden once: by the first, until any of them shows it again.
class CInstShowCursor : public CInst {
public:
    using CInst::CInst;

private:
    enum { kShow, kHold };

    void L2R_Trigger(int id, int in) override
    {
        if (in != kShow)
            return;
        if (In(kShow).GetBoolean(id))
            Show();
        else if (!s_hider && IsLive())
            Hide(In(kHold).GetBoolean(id) ? std::optional(GetPointerPosition()) : std::nullopt);
    }

    // Where no component is left to show the pointer again, it returns by itself.
    void OnInputLinksChanged(int in) override
    {
        if (in == kShow && !In(kShow).IsLinked())
            Show();
    }

    void Unregister() override
    {
        if (s_hider == this)
            Show();
    }

    void Hide(std::optional<Point> heldAt)
    {
        s_hider = this;
        m_hidden.emplace();
        m_heldAt = heldAt;
    }

    void Show()
    {
        CInstShowCursor* hider = std::exchange(s_hider, nullptr);
        if (!hider)
            return;
        if (hider == this && m_heldAt)
            MovePointer(*m_heldAt);
        hider->m_hidden.reset();
    }

    static inline CInstShowCursor* s_hider = nullptr;
    std::optional<HiddenPointer> m_hidden;
    std::optional<Point> m_heldAt;
};
