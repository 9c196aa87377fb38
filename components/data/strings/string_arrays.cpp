#include "components/data/strings/string_arrays.h"

#include "platform/text/text.h"

int strings::FindEntry(const StringArray& entries, std::string wanted, bool matchCase, bool reverse)
{
    if (!matchCase)
        wanted = ToUpper(wanted);
    const auto isWanted = [&wanted, other = InOtherEncoding(wanted)](std::string_view entry) {
        return entry == wanted || entry == other;
    };
    const int count = entries.size();
    for (int step = 0; step < count; ++step) {
        const int index = reverse ? count - 1 - step : step;
        if (matchCase ? isWanted(entries[index]) : isWanted(ToUpper(entries[index])))
            return index;
    }
    return -1;
}

void CInstStringToStringArray::Compute(const ValueRequest& request)
{
    const std::string text = In(0).GetString(request.id);
    if (TryToResize(m_value, text.size()))
        for (size_t index = 0; index < text.size(); ++index)
            m_value[index] = text[index];
}

void CInstStringArraySort::Compute(int id)
{
    m_value = Pull<StringArray>(In(0), id);
    std::ranges::sort(m_value);
}

void CInstStringArraySort::L2R_Trigger(int, int)
{
    Recompute(NewTriggerId());
    Out(0).SendTrigger(NewTriggerId());
}
