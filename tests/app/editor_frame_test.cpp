#include "app/editor_frame.h"

#include "app/handbook.h"
#include "catalogue/kinds.h"
#include "components/factory.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/offline/offline_hardware.h"
#include "platform/files/files.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

TEST(EditorFrame, TheNextSchematicIsPlayedByTheSameDevices)
{
    OfflineHardware hardware({});
    const HardwareScope scope(hardware);
    EditorFrame frame(std::make_unique<EditorDocument>());
    const auto isPlayedByKeys = [&] {
        const CInst* input = frame.Modifier().Devices().Rack().FindChildByKind(Kind::MidiIn);
        return static_cast<const CInstXMidiIn*>(input)->IsOptionSelected(CInstXMidiIn::kPcKeyboardOption);
    };
    ASSERT_TRUE(isPlayedByKeys());
    const CSynth* first = &frame.Synth();
    for (const int key : {'K', 'N'})
        frame.OnKey({.virtualKey = key, .modifiers = {.control = true}});
    EXPECT_NE(&frame.Synth(), first);
    EXPECT_FALSE(isPlayedByKeys());
}

TEST(EditorDocument, ACopyIsNotExportedUnderTheNameOfTheOriginal)
{
    const ScratchFolder folder;
    EditorDocument document(OpenModuleFile(GetPluginFolder() + "/../examples/synth.vlm", GetComponentFactory()), {});
    EXPECT_EQ(document.GetName(), "Copy of Velomander Poly");
    document.SaveAs(folder / "Bells.vlm");
    EXPECT_EQ(document.GetName(), "Bells");
    EXPECT_EQ(OpenModuleFile(folder / "Bells.vlm", GetComponentFactory()).header.title, "");
}

TEST(Handbook, TeachesWithoutWhatOnlyTheSourceHas)
{
    using testing::HasSubstr;
    using testing::Not;
    EXPECT_THAT(GetHandbook(), AllOf(HasSubstr("## A first patch\n"), HasSubstr("## Mouse and keys\n"),
                                     HasSubstr("[write one](<#Writing code>)"), HasSubstr("# Writing code\n")));
    EXPECT_THAT(GetHandbook(), AllOf(Not(HasSubstr("./")), Not(HasSubstr(".cpp)")), Not(HasSubstr("bin/"))));
}
