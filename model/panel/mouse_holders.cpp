#include "model/panel/mouse_holders.h"

#include "model/messages/mouse_message.h"

void MouseHolders::EndDrags(CMouseMsg release)
{
    release.code = MouseCode::CapturedUp;
    m_dragging.ForEach([&](CInst& inst) { inst.L2R_MouseEvent(inst.NewTriggerId(), release, 0); });
}
