#include "components/io/files/text_files.h"

#include "components/named_files.h"
#include "platform/files/files.h"
#include "platform/text/lines.h"

void CInstTextLoad::L2R_Trigger(int, int in)
{
    if (const auto text = in == kLoad ? TryToRead(PullPath(In(kPath))) : std::nullopt) {
        m_text = JoinLines(SplitLines(*text));
        Out(kText).SendTrigger(NewTriggerId());
        Out(kDone).SendTrigger(NewTriggerId());
    }
}

void CInstTextSave::L2R_Trigger(int, int in)
{
    if (in != kSave)
        return;
    const std::string text = In(kText).GetString(NewTriggerId());
    if (TryToWrite(PullPath(In(kPath)), AsBytes(text)))
        Out(0).SendTrigger(NewTriggerId());
}

void CInstFindFiles::L2R_Trigger(int, int in)
{
    if (in != kFind)
        return;
    m_names = FindFiles(PullPath(In(kPattern)));
    TriggerOutputsSeparately();
}
