// Presets: text files in both formats, and the chunk that a host keeps of a plug-in.

#include "reader.h"

#include "components/factory.h"
#include "components/io/presets/preset_manager.h"
#include "components/io/presets/preset_table.h"
#include "model/synth.h"
#include "platform/files/zip.h"

namespace {

constexpr std::string_view kColumns = "Presets\nNumber of programs = 2\nNumber of parameters = 2\n\n"
                                      "Cutoff\nFloat\nPrograms = 2\n0.25\n0.5\n"
                                      "Steps\nFloat Array\nPrograms = 2\nEntries = 2\n1\n2\n3\n4\n";

/// Three programs of a parameter of each kind.
struct Instrument {
    Instrument()
    {
        root.Add(Kind::Int).Holding(3) >> manager["NPrgs"];
        textFile[1] >> manager["Names"];
        Add(Kind::VstParameter, "Cutoff");
        Add(Kind::VstPresetString, "Wave");
        root.Add(Kind::Int).Holding(2) >> Add(Kind::VstParameterArray, "Steps")["N"];
    }

    Ingredient Add(Kind kind, const char* name) const
    {
        const Ingredient parameter = root.Add(kind);
        root.Add(Kind::String).Holding(name) >> parameter["Name"];
        textFile >> parameter;
        return manager >> parameter;
    }

    CInstPresetManager& Manager() const { return manager.As<CInstPresetManager>(); }

    CSynth synth{GetComponentFactory()};
    const Recipe root{synth};
    const Ingredient manager = root.Add(Kind::PresetManager), textFile = root.Add(Kind::PresetTextFile);
};

std::vector<Bytes> MakeSeeds()
{
    using Row = PresetTable::Parameter;
    PresetTable table{.programCount = 2,
                      .programNames = {"Bass", "Lead"},
                      .parameters = {{"Cutoff", Row::kFloat, 1, {{"0.25", "0.8"}}},
                                     {"Wave", Row::kString, 0, {{"saw", ""}}},
                                     {"Steps", Row::kFloatArray, -1, {{"1", "2"}, {"3", "4"}}}}};
    const std::string plain = table.ToText();
    table.hasOrder = true;
    const std::string ordered = table.ToText();

    const Bytes chunk = Instrument().Manager().SaveChunk();
    std::vector<Bytes> seeds{chunk, UnzipFirstEntry(chunk, SIZE_MAX)};
    for (const std::string_view text : {std::string_view(plain), std::string_view(ordered), kColumns})
        seeds.emplace_back(text.begin(), text.end());
    return seeds;
}

bool Read(ByteSpan input)
{
    const Instrument instrument;
    instrument.root.Add(Kind::String).Holding(PutInFile("input.txt", input)) >> instrument.textFile["Path"];
    Fire(instrument.textFile["Load"]);
    for (const char* option : {"Curr", "Order"})
        instrument.root.Add(Kind::Int).Holding(1) >> instrument.textFile[option];
    Fire(instrument.textFile["Load"]);

    // No change gets past the checksum of a zip, so the input is also taken for what is inside one.
    return instrument.Manager().LoadChunk(input) || instrument.Manager().LoadChunk(ZipOneEntry("programs", input)) ||
           PresetTable::FromText(AsText(input));
}

} // namespace

const Reader kPresetReader{"preset", MakeSeeds, Read};
