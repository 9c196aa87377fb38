#include "components/io/system/database.h"

#include "platform/messages.h"

namespace {

/// Tells the user when it fails.
template <class Work>
bool Succeeds(Work work)
{
    try {
        work();
        return true;
    } catch (const DatabaseError& error) {
        ShowMessage(std::string("Database error: ") + error.what());
        return false;
    }
}

} // namespace

void CInstDBDataBase::L2R_Trigger(int, int in)
{
    if (in == kOpen && Succeeds([&] { m_database = DataBase(In(kConnectString).GetString(NewTriggerId())); }))
        Out(kIsOpen).SendTrigger(NewTriggerId());
}

void CInstDBQuery::L2R_Trigger(int, int in)
{
    const DataBase* database = in == kOpen ? In(kDataBase).GetDataBase(NewTriggerId()) : nullptr;
    const auto query = [&] {
        const std::string sql = In(kSql).GetString(NewTriggerId());
        const StringArray* arguments = In(kArguments).GetStringArray(NewTriggerId());
        RecordSet records(*database, sql, arguments ? *arguments : StringArray());
        Out(kRecords).GetRecordSet(NewTriggerId(), records);
    };
    if (database && Succeeds(query))
        Out(kDone).SendTrigger(NewTriggerId());
}

void CInstDBLoop::L2R_GetRecordSet(int id, RecordSet& records, int)
{
    if (m_arrival.Enter(id))
        for (; !records.IsEOF(); records.MoveNext())
            Out(0).GetRecordSet(NewTriggerId(), records);
}

void CInstDBGetFields::L2R_GetRecordSet(int id, RecordSet& records, int in)
{
    if (in != kRecords || !m_arrival.Enter(id))
        return;
    m_text = records.GetFieldValue(In(kName).GetString(NewTriggerId()));
    Out(kText).SendTrigger(NewTriggerId());
    Out(kRecordsOut).GetRecordSet(id, records);
}
