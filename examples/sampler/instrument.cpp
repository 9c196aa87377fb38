#include "instrument.h"

#include "../kit/remark.h"
#include "../panel/look.h"
#include "components/io/presets/program_parameter.h"

namespace {

constexpr RectF kMap{1, 3, 30, 16.5f}, kStatus{1, 20, 30, 2}, kButton{8, 22.6f, 16, 3.4f};

constexpr const char* kOpcodes[] = {"lokey",     "hikey", "lovel",     "hivel",   "pitch_keycenter",
                                    "transpose", "tune",  "loopstart", "loopend", "loopmode"};

Ingredient Named(Ingredient bus, std::span<const char* const> names, Recipe::Place at = {})
{
    std::string list;
    for (const char* name : names)
        list += (list.empty() ? "" : ",") + std::string(name);
    return Around(bus).Add(Kind::String, at).Holding(list).Sized({16, 2}) >> bus;
}

/// Its output is the waves' array; behind it come their rates and their lengths.
Recipe AddSamples(const Recipe& parent)
{
    const Recipe samples = parent.Module({}, "Samples");
    Remark(
        samples,
        "Gives the array a slot for each path, and loads the files one by one. It plays WAV files of 16 or 24 bits.");
    const auto paths = samples.Input(ConnectorType::StringArray, {}, "Paths"),
               start = samples.Input(ConnectorType::Trigger, {}, "Load");
    const auto path = paths >> samples.Add(Kind::StringArrayGetAt);
    const auto waves = path >> samples.Add(Kind::WaveFileArray)["Path"];
    paths >> waves["N"];
    start >> waves["Resize"];

    const auto loop = paths >> samples.Add(Kind::IntLoop)["N"];
    "true" >> loop["NoLim"];
    start >> loop["Start"];
    loop >> path["Index"];
    loop >> waves["Index"];
    // In case the file is missing. A bus passes each event on once, so this is not the one that loads.
    loop >> waves["Del"];
    loop[1] >> path["Get"];
    path[1] >> waves["Load"];

    // Of a file that is missing or has other bits, the length is 0. The first of those is named.
    const auto silent = paths >> samples.Add(Kind::StringArrayGetAt);
    const auto find = waves[2] >> samples.Add(Kind::StringAdd) >> samples.Add(Kind::StringArrayFind);
    "0" >> find["Find"];
    find >> silent["Index"];
    loop[2] >> silent["Get"];
    silent >> samples.Output(ConnectorType::String, {}, "Silent");

    waves >> samples.Output(ConnectorType::MemArray, {}, "Waves");
    waves[1] >> samples.Output(ConnectorType::IntArray, {}, "Rates");
    waves[2] >> samples.Output(ConnectorType::IntArray, {}, "Lengths");
    return samples;
}

Recipe AddZones(const Recipe& parent)
{
    const Recipe zones = parent.Module({}, "Zones");
    Remark(zones, "The parser saves nothing, so each of its arrays is held.");
    const auto read = Extract(zones.Input(ConnectorType::Bus, {}, "Read"), kOpcodes);
    const Formula hold = zones.Input(ConnectorType::Trigger, {}, "Hold");

    std::vector<const char*> names{"rate", "length"};
    names.insert(names.end(), std::begin(kOpcodes), std::end(kOpcodes));
    const auto bus = Named(zones.Add(Kind::BusCreate), names);
    zones.Input(ConnectorType::IntArray, {}, "Rates") >> bus[1];
    zones.Input(ConnectorType::IntArray, {}, "Lengths") >> bus[2];
    for (int opcode = 0; opcode < std::ssize(kOpcodes); ++opcode)
        Formula::Apply(Kind::IntArraySampleAndHold, {read[opcode], hold}) >> bus[3 + opcode];
    bus >> zones.Output(ConnectorType::Bus, {}, "Zones");
    return zones;
}

/// Says what became of a file, by the parser's result, its zones, and the path of a sample that couldn't be loaded.
Ingredient AddStatus(const Ingredient& result, const LinkEnd& zones, const LinkEnd& silent)
{
    const Recipe reader = Around(result);
    const auto lastFolder = silent >> reader.Add(Kind::StringFind);
    "\\" >> lastFolder["Find"];
    "true" >> lastFolder["Rev"];
    const Formula name = Formula::Apply(Kind::StringExtract, {silent, lastFolder + 1, 30});
    const auto wasRead =
        Formula::Apply(Kind::IntGreater, {name >> reader.Add(Kind::StringLength), 0}) >> reader.Add(Kind::Selector);
    "Keys across, velocities upward" >> wasRead[1];
    "Can't play " >> (name >> reader.Add(Kind::StringAdd)[1])[0] >> wasRead[2];

    const auto keys = Extract(zones, std::array{"lokey"}) >> reader.Add(Kind::StringLength);
    const auto hasZones = Formula::Apply(Kind::IntGreater, {keys, 0}) >> reader.Add(Kind::Selector);
    "That file has no zones" >> hasZones[1];
    wasRead >> hasZones[2];

    const auto status = result >> reader.Add(Kind::Selector);
    hasZones >> status[1];
    for (const char* text : {"That file can't be opened", "Its samples must be WAV files"})
        text >> status[status->InputCount() - 1];
    return status;
}

Recipe AddReader(const Recipe& parent)
{
    const Recipe reader = parent.Module({}, "Reader");
    Remark(reader, "Reads the file's zones, and then their samples. A file that can't be read changes nothing.");
    const auto sfz = reader.Input(ConnectorType::String, {}, "Path") >> reader.Add(Kind::SfzParser);
    reader.Input(ConnectorType::Trigger, {}, "Load") >> sfz["Load"];
    const Formula wasRead = Formula::Apply(Kind::TriggerSwitch, {sfz, Formula::Apply(Kind::IntEquals, {sfz, 0})});

    const Recipe zones = AddZones(reader), samples = AddSamples(reader);
    sfz[1] >> zones["Read"];
    wasRead >> zones["Hold"];
    Extract(sfz[1], std::array{"sample"}) >> samples["Paths"];
    wasRead >> samples["Load"];
    samples["Rates"] >> zones["Rates"];
    samples["Lengths"] >> zones["Lengths"];
    samples["Waves"] >> reader.Output(ConnectorType::MemArray, {}, "Waves");
    zones >> reader.Output(ConnectorType::Bus, {}, "Zones");

    // The parser reads the file again when the schematic opens, and by then it may have gone. The box keeps the result.
    const auto result = sfz >> reader.Add(Kind::Int);
    AddStatus(result, zones["Zones"], samples["Silent"]) >> reader.Output(ConnectorType::String, {}, "Status");
    return reader;
}

void AddZoneMap(const Painter& card, const Recipe& reader)
{
    constexpr double kValues = 128, kGap = 0.15;
    const auto [map, screen] = card.Nest("Zone map", {kMap.x, kMap.y, kMap.width, kStatus.Bottom() - kMap.y});
    Remark(map, "The draw loop runs once for each zone, and looks up its keys and its velocities.");
    const auto limits =
        Extract(screen.Take(reader["Zones"], "Zones", ConnectorType::Bus), std::span(kOpcodes).first(4));
    const auto status = screen.Take(reader["Status"], "Status", ConnectorType::String);

    const RectF well = RectF{0, 0, kMap.width, kMap.height}.Inflated(-0.1f), plot = well.Inflated(-0.9f);
    screen.Box(well, look::kWell, 1.2f);
    screen.Text(kStatus.Moved(PointF{} - kMap.TopLeft()), {look::kDim, "Arial,1.3"}, status);

    std::vector<Ingredient> entries;
    for (int limit = 0; limit < limits->OutputCount(); ++limit)
        entries.push_back(limits[limit] >> map.Add(Kind::IntArrayGetAt));
    const auto [zone, index] = screen.Counted(limits[0]);
    for (const Ingredient& entry : entries) {
        index >> entry["Index"];
        index >> entry["Get"];
    }
    const Formula lowKey = entries[0], highKey = entries[1], lowVelocity = entries[2], highVelocity = entries[3];
    const double across = plot.width / kValues, upward = plot.height / kValues;
    zone.Box(Area::Of(plot.x + across * lowKey, plot.Bottom() - upward * (highVelocity + 1),
                      across * (highKey - lowKey + 1) - kGap, upward * (highVelocity - lowVelocity + 1) - kGap),
             {look::kAmber, 1.5 * highVelocity});
    screen.RedrawOn(status);
    screen.RedrawOn(limits[3]);
}

Recipe AddOpenButton(const Painter& card)
{
    const auto [button, face] = card.Nest("Button", kButton);
    const RectF body = RectF{0, 0, kButton.width, kButton.height}.Inflated(-0.15f);
    face.Box(body, look::kCardEdge, 1.2f);
    face.Text(body, look::kLabel, "Open SFZ…");
    (face.Mouse(body) >> button.Add(Kind::MouseLeftUp))[2] >> button.Output(ConnectorType::Trigger, {}, "Pressed");
    return button;
}

} // namespace

Ingredient Extract(const LinkEnd& bus, std::span<const char* const> names, Recipe::Place at)
{
    const Recipe::Place listAt = at ? *at + Point{-24, 2} : Recipe::Place();
    return bus >> Named(Around(bus.owner).Add(Kind::BusExtract, at), names, listAt)[1];
}

void AddInstrument(const Card& card, const std::string& firstFile)
{
    const Recipe& module = card.Module();
    const auto dialog = AddOpenButton(card.Face()) >> module.Add(Kind::FileDialog);
    "SFZ instruments|*.sfz||" >> dialog["filt"];

    // Programs and hosts keep the path. An empty one stands for the instrument that comes with the schematic.
    const auto path = module.WirelessIn(ConnectorType::Preset, {}, "") >> module.Add(Kind::VstPresetString);
    "Instrument" >> path["Name"];
    dialog >> path[1];

    const Recipe reader = AddReader(module);
    path >> reader["Path"];
    const Formula length = Formula::Apply(Kind::StringLength, {path});
    Formula::Apply(Kind::TriggerSwitch, {path, Formula::Apply(Kind::IntGreater, {length, 0})}) >> reader["Load"];
    reader["Waves"] >> module.Output(ConnectorType::MemArray, {}, "Waves");
    reader["Zones"] >> module.Output(ConnectorType::Bus, {}, "Zones");
    AddZoneMap(card.Face(), reader);

    dialog.Holding(firstFile); // as if the user had chosen it
    path.As<ProgramParameter>().SetStored(0, "");
    path.As<ProgramParameter>().RecallProgram();
}
