#include "components/io/system/machine.h"

#include "platform/files/archive.h"
#include "platform/text/lines.h"
#include "platform/text/text.h"

void CInstHDSerial::L2R_Trigger(int id, int)
{
    const auto serial = GetVolumeSerial();
    m_text = serial ? Format("%X", *serial) : "";
    Out(0).SendTrigger(id);
}

void CInstMAC::L2R_Trigger(int id, int)
{
    constexpr std::string_view kDialUp = "44-45-53-54-00"; // the same on every machine
    const auto addresses = GetMacAddresses();
    if (!addresses) {
        m_text = "Not Supported";
        return;
    }
    StringArray texts;
    for (const MacAddress& bytes : *addresses) {
        const auto [a, b, c, d, e, f] = bytes;
        const std::string text = Format("%02X-%02X-%02X-%02X-%02X-%02X", a, b, c, d, e, f);
        if (bytes != MacAddress() && !text.starts_with(kDialUp) && std::ranges::count(texts, text) == 0)
            texts.push_back(text);
    }
    m_text = JoinLines(texts, ",");
    Out(0).SendTrigger(id);
}

void CInstSystemTime::L2R_Trigger(int id, int)
{
    if (!m_trigger.Enter(id))
        return;
    m_time = GetLocalTime();
    TriggerOutputs(id);
}

void CInstSystemTime::SaveExtra(ArchiveWriter& archive)
{
    for (const uint16_t field : m_time)
        archive.WriteU16(field);
}

void CInstSystemTime::LoadExtra(ArchiveReader& archive, int)
{
    for (uint16_t& field : m_time)
        field = archive.ReadU16();
}
