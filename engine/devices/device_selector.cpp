#include "engine/devices/device_selector.h"

#include "model/synth.h"

DeviceSelector::DeviceSelector(const Placement& placement, Mode mode, const Look& look)
    : CInstOptionSelector(placement, mode, look)
{
}

bool DeviceSelector::MayUseDevices() const
{
    return IsLive() && !GetSynth().IsLoading();
}

void DeviceSelector::Register()
{
    GetSynth().Service<DeviceFollowers>().Add(*this);
    FillOptions(); // they may have changed while it was away
    if (MayUseDevices())
        UseSelectedDevices();
    GetSynth().QueueAfterLoad(*this);
}

void DeviceSelector::Unregister()
{
    GetSynth().Service<DeviceFollowers>().Remove(*this);
}

void DeviceSelector::Refresh()
{
    if (IsLive() && GetSynth().IsLoading()) // the last step of a load that has read everything
        UseSelectedDevices();
}

void DeviceSelector::FollowDevices()
{
    FillOptions();
    RedrawList();
}
