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
const Array* KeptList(const std::string& text, std::optional<Array>& reading, ReadElement readElement)
{
    const Array& array = Kept(text, reading, [&](std::string_view list) {
        Array elements;
        for (const std::string& element : ParseListText(list))
            elements.push_back(readElement(element));
        return elements;
    });
    return array.empty() ? nullptr : &array;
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
    return KeptList(m_text, m_readings.floats, LeadingReal);
}

const IntArray* TextValue::AsInts()
{
    return KeptList(m_text, m_readings.ints, LeadingInt);
}

const StringArray* TextValue::AsStrings()
{
    return KeptList(m_text, m_readings.strings, [](const std::string& element) { return element; });
}
