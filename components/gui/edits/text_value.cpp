#include "components/gui/edits/text_value.h"

#include "components/gui/edits/typed_texts.h"
#include "model/messages/midi_message.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

/// What `read` makes of the text, kept in `reading` until that is emptied.
template <class Value, class Read>
const Value& Kept(const std::string& text, std::optional<Value>& reading, Read read)
{
    if (!reading)
        reading = read(text);
    return *reading;
}

/// Null for an empty list.
template <class Array, class ReadElement>
const Array* KeptList(const std::string& text, const Array*& reading, auto& lists, ReadElement readElement)
{
    if (!reading) {
        Array& elements = std::get<Array>(lists) = Array();
        for (const std::string& element : ParseListText(text))
            elements.push_back(readElement(element));
        reading = &elements;
    }
    return reading->empty() ? nullptr : reading;
}

std::optional<std::string> DescriptionOf(const MidiMessage& message)
{
    const auto [status, channel, data1, data2, sysEx, port] = message;
    switch (status) {
    case MidiMessage::kNoteOff: return Format("NOTEOFF note=%d vel=%d ch=%d", data1, data2, channel);
    case MidiMessage::kNoteOn: return Format("NOTEON note=%d vel=%d ch=%d", data1, data2, channel);
    case MidiMessage::kControlChange: return Format("CC data1=%d data2=%d ch=%d", data1, data2, channel);
    case MidiMessage::kProgramChange: return Format("PROGCHG data1=%d data2=%d ch=%d", data1, data2, channel);
    case MidiMessage::kChannelPressure: return Format("ATOUCH data1=%d data2=%d ch=%d", data1, data2, channel);
    case MidiMessage::kPitchBend: return Format("PBEND bend=%d ch=%d", data2, channel);
    default: return std::nullopt;
    }
}

} // namespace

void TextValue::Set(const std::string& text)
{
    if (text == m_text)
        return;
    m_text = text;
    m_readings = {};
}

void TextValue::Describe(const MidiMessage& message)
{
    if (const auto description = DescriptionOf(message))
        Set(*description);
}

Colour TextValue::AsColour()
{
    return Kept(m_text, m_readings.colour, ParseColourText);
}

Pen TextValue::AsPen(float zoom)
{
    Pen pen = Kept(m_text, m_readings.pen, ParsePenText);
    pen.width *= zoom;
    return pen;
}

Font TextValue::AsFont(float zoom)
{
    Font font = Kept(m_text, m_readings.font, ParseFontText);
    font.size *= zoom;
    return font;
}

StringFormat TextValue::AsFormat()
{
    return Kept(m_text, m_readings.format, ParseFormatText);
}

RectF TextValue::AsArea()
{
    return Kept(m_text, m_readings.area, ParseAreaText);
}

const FloatArray* TextValue::AsFloats()
{
    return KeptList(m_text, m_readings.floats, m_lists, LeadingReal);
}

const IntArray* TextValue::AsInts()
{
    return KeptList(m_text, m_readings.ints, m_lists, LeadingInt);
}

const StringArray* TextValue::AsStrings()
{
    return KeptList(m_text, m_readings.strings, m_lists, [](const std::string& element) { return element; });
}

std::string PullTextFor(const CInst& box, const TextValue& held, CInstInput& input, int id)
{
    // Such a loop may go only one round for each event, so that no link ever counts it.
    constexpr size_t kLongestFedBack = 64 << 10;
    std::string text = input.GetString(id);
    if (!box.Out(0).IsSending() || text.size() <= std::max(kLongestFedBack, held.Get().size()))
        return text;
    input.GiveUpOnText();
    return {};
}
