#include "app/editor_frame.h"

#include "app/handbook.h"
#include "catalogue/kinds.h"
#include "components/factory.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/pc_keyboard.h"
#include "engine/offline/offline_hardware.h"
#include "engine/streams/stream_engine.h"
#include "platform/files/files.h"
#include "support/fixtures.h"
#include "support/screen/typist.h"

#include <gmock/gmock.h>

TEST(EditorFrame, TheNextSchematicIsPlayedByTheSameDevices)
{
    OfflineHardware hardware({});
    const HardwareScope scope(hardware);
    EditorFrame frame(std::make_unique<EditorDocument>());
    const auto device = [&](Kind kind) {
        return static_cast<CInstOptionSelector*>(frame.Modifier().Devices().Rack().FindChildByKind(kind));
    };
    const auto isPlayedByKeys = [&] { return device(Kind::MidiIn)->IsOptionSelected(CInstXMidiIn::kPcKeyboardOption); };
    const auto place = [&](Kind kind) -> CInst& { return frame.Modifier().Place(frame.Synth().Root(), kind, {}); };
    ASSERT_TRUE(isPlayedByKeys());
    device(Kind::DirectSoundOut)->ToggleOption(0);
    const CSynth* first = &frame.Synth();
    for (const int key : {'K', 'N'})
        frame.OnKey({.virtualKey = key, .modifiers = {.control = true}});
    EXPECT_NE(&frame.Synth(), first);
    EXPECT_FALSE(isPlayedByKeys());
    frame.Modifier().Link(place(Kind::Sine).Out(0), place(Kind::ModuleOutput).In(0));
    EXPECT_TRUE(device(Kind::DirectSoundOut)->IsOptionSelected(0));
}

TEST(EditorFrame, AnEmptySchematicStartsNoDeviceAfterOneThatHadItsOwnOutput)
{
    OfflineHardware hardware({});
    const HardwareScope scope(hardware);
    EditorFrame frame(std::make_unique<EditorDocument>());
    CInst& output = frame.Modifier().Place(frame.Synth().Root(), Kind::DirectSoundOut, {});
    frame.Modifier().Link(frame.Modifier().Place(frame.Synth().Root(), Kind::Sine, {}).Out(0), output.In(0));
    static_cast<CInstOptionSelector&>(output).ToggleOption(0);
    EXPECT_TRUE(StreamsOf(frame.Synth()).GetRunningOutput());
    frame.Modifier().MarkSaved();
    frame.OnKey({.virtualKey = 'N', .modifiers = {.control = true}});
    EXPECT_FALSE(StreamsOf(frame.Synth()).GetRunningOutput());
}

TEST(EditorFrame, ASaveTakesWhatHasBeenTypedAndTypingGoesOn)
{
    const ScratchFolder folder;
    const std::string path = folder / "typed.vlm";
    for (const Kind kind : {Kind::Code, Kind::String}) {
        auto document = std::make_unique<EditorDocument>();
        document->SaveAs(path);
        EditorFrame frame(std::move(document));
        CInst& box = frame.Modifier().Place(frame.Synth().Root(), kind, {4, 4});
        const auto text = [&] { return box.PropGetValues().front(); };
        box.PropStartEdit();
        Type(frame.GetWindow(), std::string("streamout a;") + kSaveKey + "x\b//b");
        EXPECT_EQ(OpenModuleFile(path, GetComponentFactory()).synth->Root().Insts().front()->PropGetValues().front(),
                  "streamout a;");
        EXPECT_EQ(text(), "streamout a;//b");
        EXPECT_FALSE(frame.Synth().Service<PcKeyboard>().IsKeyDown('S')); // which would play no note
        EXPECT_EQ(box.OutputCount(), kind == Kind::Code ? 2 : 1);
        frame.OnKey({.virtualKey = 'Z', .modifiers = {.control = true}});
        EXPECT_EQ(text(), "streamout a;");
        EXPECT_FALSE(frame.Synth().IsModified());
    }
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
