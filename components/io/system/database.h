/// Components that read databases. A Query hands its records down a chain of Loops and Get Fields, and all of that
/// happens within its trigger.
#pragma once

#include "components/data/triggers/after_load.h"
#include "platform/system/database.h"

class CInstDBDataBase : public SpeaksAfterLoad {
public:
    using SpeaksAfterLoad::SpeaksAfterLoad;

private:
    enum { kConnectString, kOpen };
    enum { kDataBase, kIsOpen };

    void L2R_Trigger(int id, int in) override;
    DataBase* R2L_GetDataBase(int id, int out) override { return m_database ? &*m_database : nullptr; }
    bool R2L_GetBoolean(int id, int out) override { return m_database.has_value(); }
    void Speak() override { Out(kIsOpen).SendTrigger(NewTriggerId()); }

    std::optional<DataBase> m_database;
};

/// It reports the errors of the whole chain behind it. Only a query without one is Done.
class CInstDBQuery : public CInst {
public:
    using CInst::CInst;

private:
    enum { kDataBase, kSql, kOpen, kArguments };
    enum { kRecords, kDone };

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; } // a statement may write
};

/// "Loop": hands the record set on once for each record.
class CInstDBLoop : public CInst {
public:
    using CInst::CInst;

private:
    void L2R_GetRecordSet(int id, RecordSet& records, int in) override;

    OncePerId m_arrival;
};

/// "Get Fields": one field of the current record, as a text.
class CInstDBGetFields : public CInst {
public:
    using CInst::CInst;

private:
    enum { kRecords, kName };
    enum { kRecordsOut, kText };

    void L2R_GetRecordSet(int id, RecordSet& records, int in) override;
    std::string R2L_GetString(int id, CInstReference*, int out) override { return m_text; }

    std::string m_text;
    OncePerId m_arrival;
};
