#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"

#include "model/messages/midi_message.h"

namespace {

class Values : public SchematicTest {
protected:
    /// An input that the text is linked to.
    CInstInput& Reading(const std::string& text)
    {
        return (root.Add(Kind::String).Holding(text) >> root.Add(Kind::Float))->In(0);
    }

    int NewId() { return synth.NewTriggerId(); }
};

} // namespace

TEST_F(Values, OperatorsSurviveTheirEdges)
{
    const struct {
        Kind kind;
        std::vector<const char*> operands;
        const char* result;
    } cases[] = {
        {Kind::FloatSubtract, {"1", "3"}, "-2"},
        {Kind::FloatDivide, {"-1", "0"}, "inf"},
        {Kind::FloatInvert, {"0"}, "3.40282e+38"},
        {Kind::FloatInverse, {"0"}, "0"},
        {Kind::FloatPower, {"0.5", "9"}, "3"},
        {Kind::IntDivide, {"-7", "2"}, "-3"},
        {Kind::IntDivide, {"7", "0"}, "0"},
        {Kind::IntDivide, {"-2147483648", "-1"}, "-2147483648"},
        {Kind::IntModulus, {"-2147483648", "-1"}, "0"},
        {Kind::IntShiftLeft, {"1", "33"}, "2"},
        {Kind::IntShiftRight, {"-8", "1"}, "-4"},
        {Kind::FloatLess, {"1", "2"}, "True"},
        {Kind::Tan, {"1.5707964"}, "0"},
        {Kind::FloatTangent, {"1"}, "1.55741"},
        {Kind::SinInverse, {"1.0000001"}, "0"},
        {Kind::Log10, {"0"}, "0"},
    };
    for (const auto& [kind, operands, result] : cases) {
        const auto op = root.Add(kind);
        for (size_t in = 0; in < operands.size(); ++in)
            root.Add(Kind::String).Holding(operands[in]) >> op[in];
        EXPECT_EQ(op->Out(0).GetString(NewId()), result) << op->GetName();
    }
}

TEST_F(Values, AFormatCanOnlyFormatOneNumber)
{
    const std::pair<const char*, const char*> cases[] = {
        {"%.2f Hz", "3.14 Hz"}, {"%03d%%", "003%"}, {"%-6.1lf|", "3.1   |"},
        {"plain", "plain"},     {"%s", ""},         {"%5s", ""},
        {"%hhn", ""},           {"%*d", ""},        {"%d %d", ""},
        {"%99999d", ""},        {"50%", ""},
    };
    const auto pi = root.Add(Kind::Float).Holding(3.14159);
    for (const auto& [format, result] : cases) {
        const auto formatter = pi >> root.Add(Kind::FormatString);
        root.Add(Kind::String).Holding(format) >> formatter["Format"];
        EXPECT_EQ(formatter->Out(0).GetString(NewId()), result) << format;
    }
}

TEST_F(Values, AFormattedTextThatIsEmptyIsMadeAnewAtEachPullAndAnyOtherAtATrigger)
{
    Probe& format = Probe::AddTo(synth.Root(), {}, {ConnectorType::String});
    const auto formatter = root.Add(Kind::Float).Holding(1) >> root.Add(Kind::FormatString);
    synth.Root().Connect(format.Out(0), formatter->In(1));
    for (const auto& [text, result] : {std::pair("", ""), {"%.0f", "1"}, {"%.1f", "1"}}) {
        format.text = text;
        EXPECT_EQ(formatter->Out(0).GetString(NewId()), result);
    }
    format.Out(0).SendTrigger(NewId());
    EXPECT_EQ(formatter->Out(0).GetString(NewId()), "1.0");
}

TEST_F(Values, ATextStandsForAColourAPenOrAFont)
{
    const std::pair<const char*, uint32_t> colours[] = {
        {"Red", 0xFFFF0000},           {"tgrey", 0x80808080},        {" RED", 0xFFFFFFFF},
        {"(128:255:0:0)", 0x80FF0000}, {"(300:-5:0:0)", 0xFF000000}, {"(1:2:3)", 0xFFFFFFFF},
    };
    for (const auto& [text, argb] : colours)
        EXPECT_EQ(Reading(text).GetColor(NewId())->argb, argb) << text;

    EXPECT_EQ(Reading("BLUE,2,dot").GetPen(NewId(), 8), (Pen{{0xFF0000FF}, 16, DashStyle::Dot}));
    EXPECT_EQ(Reading("Tahoma").GetFont(NewId(), 8), (Font{"Arial", 8}));
    EXPECT_EQ(Reading("Tahoma,2,bolditalic").GetFont(NewId(), 4), (Font{"Tahoma", 8, Font::kBold | Font::kItalic}));
    EXPECT_EQ(Reading("1,5").GetArea(NewId()), (RectF{1, 0, 0, 5}));
    EXPECT_EQ(Reading("").GetFloatArray(NewId()), nullptr);
}

TEST_F(Values, AChangedTextIsReadAgain)
{
    const auto text = root.Add(Kind::String).Holding("1,2");
    CInstInput& reader = (text >> root.Add(Kind::Float))->In(0);
    EXPECT_EQ(*reader.GetIntArray(NewId()), (IntArray{1, 2}));
    text.Holding("3");
    EXPECT_EQ(*reader.GetIntArray(NewId()), IntArray{3});

    text->L2R_Midi(NewId(), {MidiMessage::kNoteOn, 1, 60, 100}, 0);
    EXPECT_EQ(reader.GetString(NewId()), "NOTEON note=60 vel=100 ch=1");
}

TEST_F(Values, ABoxThatIsPulledBeforeItsTriggerArrivesIsUpToDate)
{
    const auto source = root.Add(Kind::Float), box = root.Add(Kind::Float), sum = root.Add(Kind::FloatAdd);
    const auto first = sum >> root.Add(Kind::FloatPower); // it keeps what it sees at the first trigger
    root.Add(Kind::Float).Holding(2) >> first[1];
    source >> sum[0];
    source >> box >> sum[1];
    source.Holding(3);
    EXPECT_EQ(first->Out(0).GetFloat(NewId()), 64);
}

TEST_F(Values, ABoxKeepsThePropertyRowOfAnOldRecord)
{
    // Version 60 stores no counts: the width, both flags, two layouts, two positions, and the value.
    const std::string layouts = "0000803f 00000040 14000000 03000000 00009041 0000803f"
                                "00000041 00000040 14000000 03000000 00002041 0000803f";
    const Bytes old = FromHex("0000c040 01 01" + layouts + "0100 0000 e8030000");
    const auto box = root.Add(Kind::Int);
    ArchiveReader reader(old);
    box->LoadExtra(reader, 60);

    ArchiveWriter saved;
    box->SaveExtra(saved);
    EXPECT_EQ(saved.Written(), FromHex("0000c040 01 01 02000000" + layouts + "02000000 0100 0000 e8030000"));
    EXPECT_EQ(box->Out(0).GetPinOffset().x, 8);
}
