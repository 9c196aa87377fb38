#include "model/texts/text_readings.h"

#include "model/texts/typed_texts.h"
#include "platform/text/numbers.h"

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

} // namespace

void TextReadings::Follow(std::string text)
{
    if (text == m_text)
        return;
    m_text = std::move(text);
    m_readings = {};
}

std::optional<Colour> TextReadings::AsColour()
{
    return Kept(m_text, m_readings.colour, ParseColourText);
}

std::optional<Pen> TextReadings::AsPen(float zoom)
{
    Pen pen = Kept(m_text, m_readings.pen, ParsePenText);
    pen.width *= zoom;
    return pen;
}

std::optional<Font> TextReadings::AsFont(float zoom)
{
    Font font = Kept(m_text, m_readings.font, ParseFontText);
    font.size *= zoom;
    return font;
}

std::optional<StringFormat> TextReadings::AsFormat()
{
    return Kept(m_text, m_readings.format, ParseFormatText);
}

std::optional<RectF> TextReadings::AsArea()
{
    return Kept(m_text, m_readings.area, ParseAreaText);
}

const FloatArray* TextReadings::AsFloats()
{
    return KeptList(m_text, m_readings.floats, m_lists, LeadingReal);
}

const IntArray* TextReadings::AsInts()
{
    return KeptList(m_text, m_readings.ints, m_lists, LeadingInt);
}

const StringArray* TextReadings::AsStrings()
{
    return KeptList(m_text, m_readings.strings, m_lists, [](const std::string& element) { return element; });
}
