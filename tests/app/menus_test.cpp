#include "app/menus.h"

#include "engine/devices/devices.h"
#include "engine/offline/offline_hardware.h"
#include "support/schematic.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class DeviceMenus : public SchematicTest {
protected:
    enum { kAudio, kMidiIn, kMidiOut };

    void MakeInstrument()
    {
        root.Input(ConnectorType::Midi);
        root.Output(ConnectorType::Mono);
        AddMissingDeviceComponents(synth);
    }

    /// "[x] Ticked", "[ ] Not ticked", "(Greyed)", "-".
    std::vector<std::string> Shown(int menu) const
    {
        std::vector<std::string> lines;
        for (const MenuItem& item : menus[menu].items()) {
            const std::string line = (item.ticked ? *item.ticked ? "[x] " : "[ ] " : "") + item.text;
            lines.push_back(line.empty() ? "-" : item.choose ? line : '(' + line + ')');
        }
        return lines;
    }

    void Choose(int menu, int item) const { menus[menu].items().at(item).choose(); }

    const std::vector<Menu> menus = MakeDeviceMenus([&] { return std::vector{&synth.Root()}; });
};

TEST_F(DeviceMenus, SayWhenThereIsNothingToChoose)
{
    MakeInstrument();
    EXPECT_THAT(Shown(kAudio),
                ElementsAre("(JACK Out (low latency))", "(<no devices>)", "-", "(Sound Card Out)", "(<no devices>)"));
    EXPECT_THAT(Shown(kMidiIn), ElementsAre("[ ] PC Keyboard\tCtrl+K"));
    EXPECT_THAT(Shown(kMidiOut), ElementsAre("(<not used>)"));
}

TEST_F(DeviceMenus, OneAudioDeviceIsTickedAtATimeAndAnyNumberOfMidiInputs)
{
    OfflineHardware hardware({});
    const HardwareScope scope(hardware);
    MakeInstrument();

    Choose(kAudio, 1);
    EXPECT_THAT(Shown(kAudio),
                ElementsAre("(JACK Out (low latency))", "[x] Offline", "-", "(Sound Card Out)", "[ ] Offline"));
    Choose(kAudio, 4);
    EXPECT_THAT(Shown(kAudio),
                ElementsAre("(JACK Out (low latency))", "[ ] Offline", "-", "(Sound Card Out)", "[x] Offline"));

    Choose(kMidiIn, 0);
    Choose(kMidiIn, 1);
    EXPECT_THAT(Shown(kMidiIn), ElementsAre("[x] PC Keyboard\tCtrl+K", "[x] Offline"));
    Choose(kMidiIn, 0);
    EXPECT_THAT(Shown(kMidiIn), ElementsAre("[ ] PC Keyboard\tCtrl+K", "[x] Offline"));
}

} // namespace
