#pragma once

#include "engine/devices/audio/audio_selector.h"
#include "platform/audio/audio_driver.h"

/// What ASIO In and ASIO Out share: the list of drivers, the button for the control panel, and one connector for each
/// of the driver's channels. Those are outputs on ASIO In, and inputs on ASIO Out: that is the Side.
template <class Side>
class AsioSelector : public AudioSelector {
public:
    /// Follows a driver that has been started.
    void SelectDevice(int driver);

    void FillOptions() override;
    void FollowDriver() override { RefreshChannels(); }
    void Refresh() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void Draw(Graphics& graphics, float zoom) override;
    bool IsClickArea(PointF at) override;
    void OnSchematicClick(CMouseMsg& message) override;

protected:
    explicit AsioSelector(const Placement& placement);

    int GetListRows() const override;
    void StopDevice() override;
    /// Once it has its seat: starts its own driver, or joins that of the other ASIO component.
    void JoinDriver();

    /// Makes the connectors up to this one, so that they can be linked before a driver is open.
    Side* GetChannel(int index);
    /// While the driver runs, makes the connectors match its channels.
    void RefreshChannels();

    virtual void OnControlPanelClosed() = 0;

private:
    static constexpr bool kIsInput = std::is_same_v<Side, CInstOutput>;
    static constexpr auto kDirection = kIsInput ? ChannelDirection::Input : ChannelDirection::Output;

    const std::vector<std::unique_ptr<Side>>& Channels() const;
    void AppendChannel();
    void FitChannels(int count);

    RectF GetButtonRect() const;
    bool HitsButton(PointF at) const { return HasDevice() && GetButtonRect().Contains(at); }
};
