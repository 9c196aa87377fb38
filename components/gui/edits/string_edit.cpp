#include "components/gui/edits/string_edit.h"

#include "components/gui/edits/typed_texts.h"
#include "model/messages/midi_message.h"
#include "model/references/reference.h"
#include "platform/files/archive.h"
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

std::optional<std::string> Describe(const MidiMessage& message)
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

void CInstEditString::SetText(const std::string& text)
{
    if (text == m_text)
        return;
    m_text = text;
    m_readings = {};
}

const std::string& CInstEditString::CurrentText(int id)
{
    CatchUp(id);
    return m_text;
}

std::string CInstEditString::R2L_GetString(int id, CInstReference* reference, int)
{
    if (!reference || !IsInReferenceMode())
        return CurrentText(id);
    const CRefVarString* variable = reference->FindVar(*this);
    return variable ? variable->GetValue() : "null";
}

std::optional<Colour> CInstEditString::R2L_GetColor(int id, int)
{
    return Kept(CurrentText(id), m_readings.colour, ParseColourText);
}

std::optional<Pen> CInstEditString::R2L_GetPen(int id, float zoom, int)
{
    Pen pen = Kept(CurrentText(id), m_readings.pen, ParsePenText);
    pen.width *= zoom;
    return pen;
}

std::optional<Font> CInstEditString::R2L_GetFont(int id, float zoom, int)
{
    Font font = Kept(CurrentText(id), m_readings.font, ParseFontText);
    font.size *= zoom;
    return font;
}

std::optional<StringFormat> CInstEditString::R2L_GetStringFormat(int id, int)
{
    return Kept(CurrentText(id), m_readings.format, ParseFormatText);
}

std::optional<RectF> CInstEditString::R2L_GetArea(int id, int)
{
    return Kept(CurrentText(id), m_readings.area, ParseAreaText);
}

const FloatArray* CInstEditString::R2L_GetFloatArray(int, int)
{
    return KeptList(m_text, m_readings.floats, LeadingReal);
}

const IntArray* CInstEditString::R2L_GetIntArray(int, int)
{
    return KeptList(m_text, m_readings.ints, LeadingInt);
}

const StringArray* CInstEditString::R2L_GetStringArray(int, int)
{
    return KeptList(m_text, m_readings.strings, [](const std::string& element) { return element; });
}

void CInstEditString::L2R_Midi(int id, const MidiMessage& message, int)
{
    if (const auto description = Describe(message))
        SetText(*description);
    SendValue(id);
}

void CInstEditString::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteText(m_text);
}

void CInstEditString::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    SetText(archive.ReadText());
}
