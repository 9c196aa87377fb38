/// The code component, saved and loaded.

#include "dsp_probes.h"

#include "asm/assembler.h"
#include "code/code_edit.h"
#include "engine/offline/offline_player.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"
#include "platform/text/text.h"
#include "support/fixtures.h"
#include "support/schematic.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

Bytes StoredCode(const std::string& assemblerText)
{
    ArchiveWriter archive;
    AssembleAsmCode(assemblerText).code->Save(archive);
    return archive.Written();
}

std::string Constant(float value)
{
    return Format("streamout b; float c=%g; movaps xmm0,c; movaps b,xmm0;", value);
}

void Load(Ingredient code, ByteSpan record, int version = GetSchematicVersion())
{
    ArchiveReader reader(record);
    code->LoadExtra(reader, version);
    EXPECT_EQ(reader.BytesLeft(), 0u);
}

Bytes Saved(CSynth& synth, bool exported)
{
    ModuleHeader header;
    header.exported = exported;
    return SaveModuleFile(synth.Root(), header);
}

class CodeEditRecord : public SchematicTest {
protected:
    float Heard(Ingredient code)
    {
        code[1] >> root.Output(ConnectorType::Mono);
        return OfflinePlayer(synth).Play(0.001).Channel(0).back();
    }
};

/// The record's fields from the edit area to the counts of connectors: 20 by 18, no input, one output.
const Bytes kBody = FromHex("0000A041 00009041 00 01");

} // namespace

TEST_F(CodeEditRecord, ProbesAreRightInANewProcess)
{
    const ScratchFolder folder;
    const std::vector<DspProbe> probes = DspProbes();
    for (const bool exported : {false, true}) {
        // A schematic has room for all the short ones together, and for a long one alone.
        for (size_t first = 0, end = 0; first < probes.size(); first = end) {
            CSynth schematic(GetComponentFactory());
            const Recipe recipe(schematic);
            const auto half = recipe.Add(Kind::Assembler).Holding(Constant(0.5));
            do {
                const auto code = recipe.Add(Kind::Code).Holding(probes[end].text);
                half["b"] >> code["a"];
                code["b"] >> recipe.Output(ConnectorType::Mono);
            } while (++end < probes.size() && probes[end].text.size() < 1000);

            WriteFile(folder / "probes.vlm", Saved(schematic, exported));
            ASSERT_TRUE(RunWorkbench({"render", folder / "probes.vlm", "--seconds", "0.001", "--format", "float",
                                      "--channels", std::to_string(end - first), "-o", folder / "probes.wav"}));
            const Wave wave = ParseWaveFile(ReadFile(folder / "probes.wav"));
            for (size_t i = first; i < end; ++i)
                EXPECT_EQ(wave.Channel(i - first).back(), probes[i].expected) << probes[i].text.substr(0, 100);
        }
    }
}

TEST_F(CodeEditRecord, EveryVersionIsReadAndTheTextCountsOverTheStoredCode)
{
    const std::string text = "streamout b; b = 0.25;";
    for (const int version : {6, 24, 70, 72, 85, 104}) {
        ArchiveWriter record;
        if (version >= 25) {
            Bytes code = StoredCode(Constant(0.75));
            code.resize(code.size() - (version < 92)); // the second list of table references
            record.WriteBool(true);
            record.WriteBytes(code);
        }
        record.WriteText(text);
        if (version >= 7)
            record.WriteBytes(kBody);
        if (version >= 71)
            record.WriteText(Constant(0.5));
        if (version >= 73)
            record.WriteBool(true);
        if (version >= 86)
            record.WriteBool(false);

        const auto code = root.Add(Kind::Code);
        Load(code, record.Written(), version);
        EXPECT_EQ(code->Out(1).GetName(), "b") << version;
        EXPECT_NE(code->R2L_GetCode(0, 0)->FindVar("F0P25"), nullptr) << version;
    }
}

TEST_F(CodeEditRecord, AnUntranslatedComponentRunsTheAssemblerTextOfItsRecord)
{
    const auto code = root.Add(Kind::CodeGraphEdit).Holding(Constant(0.25));
    EXPECT_EQ(code->OutputCount(), 1);
    code.Record(false, "a drawing", kBody, Constant(0.5), true, false).Holding("another");
    EXPECT_EQ(Heard(code), 0.5);
}

TEST_F(CodeEditRecord, TheCodeForThisProcessorIsChosen)
{
    const bool sse2 = false;
    const auto code = root.Add(Kind::Code);
    code.Record(true, StoredCode(Constant(0.25)), "", kBody, "", sse2, true, StoredCode(Constant(0.5)));
    EXPECT_EQ(Heard(code), 0.5);
}

TEST_F(CodeEditRecord, StoredCodeThatFailsItsCheckDoesNotRun)
{
    const auto code = root.Add(Kind::Code);
    code.Record(true, StoredCode(Constant(0.25) + "mov eax,0; call eax;"), "", kBody, "", true, false);
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("will not be run")));
    EXPECT_EQ(code->Out(1).GetName(), "b");
    EXPECT_EQ(Heard(code), 0);
}

TEST_F(CodeEditRecord, AnExportWorksWithoutItsTexts)
{
    const auto events = root.Add(Kind::Events);
    const auto code = root.Add(Kind::Code);
    events.Holding("floatin go; floatout level; go.midievent(status,channel,data1,data2){}"
                   "go.trigger(){ level = 0.25; level.trigger(); } a secret");
    code.Holding("streamin a; streamout b; float t[2]=2; b = a*t[1]; // a secret");
    events["level"] >> code["a"];
    code["b"] >> root.Output(ConnectorType::Mono);

    const ScopedValue plain(GetAppSettings().fileCompression, false);
    Bytes file = Saved(synth, true);
    EXPECT_THAT(std::string(AsText(file)), testing::Not(HasSubstr("secret")));

    // What came from an export may be saved again, either way.
    for (const bool exportedNext : {false, true, true}) {
        const std::unique_ptr<CSynth> loaded = LoadModuleFile(file, synth.Factory()).synth;
        file = Saved(*loaded, exportedNext);
        const auto& insts = loaded->Root().Insts();
        EXPECT_EQ(insts[0]->PropGetValues(), StringArray{""});
        EXPECT_EQ(insts[1]->PropGetValues(), StringArray{""});
        EXPECT_EQ(insts[1]->Out(0).GetString(0), "");

        OfflinePlayer player(*loaded);
        insts[0]->L2R_Trigger(loaded->NewTriggerId(), 0);
        EXPECT_EQ(player.Play(0.001).Channel(0).back(), 0.5);
    }
}

TEST_F(CodeEditRecord, CodeThatWouldNotRunFromAnExportIsNotExported)
{
    root.Add(Kind::Assembler).Holding("pop ebp; ret;");
    EXPECT_NO_THROW(Saved(synth, false));
    EXPECT_THROW(Saved(synth, true), ArchiveError);
}

TEST_F(CodeEditRecord, ConnectorsThatAreNoLongerDeclaredKeepAllTheirLinks)
{
    const auto first = root.Add(Kind::Code).Holding("streamout a; streamout b;");
    const auto second = root.Add(Kind::Code).Holding("streamin a; streamin b;");
    first["a"] >> second["a"];
    first["b"] >> second["b"];
    first.Holding("");
    second.Holding("");
    EXPECT_EQ(Reloaded()->Root().Contents().Links().size(), 2u);
}
