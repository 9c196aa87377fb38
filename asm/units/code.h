#pragma once

#include "asm/tables/shared_tables.h"
#include "asm/units/stage.h"
#include "asm/units/var.h"
#include "platform/bytes.h"

#include <array>

/// An input or output that a text declares.
struct CodeConnector {
    std::string name;
    int type; ///< the number of a ConnectorType

    bool operator==(const CodeConnector&) const = default;
};

/// A place that holds the address of a shared table, and needs it written again in another run of the program.
struct TableRef {
    /// In place of a stage: the address is the value of an int variable, and the offset is that variable's index.
    static constexpr int kInVariable = kStageCount;

    SharedTable table;
    int stage;
    int32_t offset;

    bool operator==(const TableRef&) const = default;
};

/// One component's machine code, with its connectors and variables. It never runs in place: a compile gives each
/// variable its place in the data block (PatchVar), then copies the stages behind those of the other components.
class CCode {
public:
    std::unique_ptr<CCode> Clone() const;

    std::span<const CodeConnector> Inputs() const { return m_inputs; }
    std::span<const CodeConnector> Outputs() const { return m_outputs; }
    void AddInput(CodeConnector input) { m_inputs.push_back(std::move(input)); }
    void AddOutput(CodeConnector output) { m_outputs.push_back(std::move(output)); }

    ByteSpan Stage(int stage) const { return m_stages.at(stage); }
    void SetStage(int stage, Bytes code) { m_stages.at(stage) = std::move(code); }
    /// Overwrites an immediate or a displacement; nothing where it wouldn't lie inside the stage.
    void PatchInt32(int stage, int32_t offset, int32_t value);

    /// In the order in which the text first names them.
    std::span<const std::unique_ptr<CVar>> Vars() const { return m_vars; }
    CVar& AddVar(std::unique_ptr<CVar> var);
    /// The first of that name, or null.
    CVar* FindVar(std::string_view name) const;
    /// Places a variable in the data block and makes the code address it there; nothing for an unknown name.
    void PatchVar(std::string_view name, int32_t dataOffset);
    void PatchVar(CVar& var, int32_t dataOffset);
    /// The bytes that all variables take together, those of connectors included.
    int64_t DataSize() const;

    std::span<const TableRef> TableRefs() const { return m_tableRefs; }
    void AddTableRef(TableRef ref) { m_tableRefs.push_back(ref); }

    std::string DumpText() const;

    /// The record has small counts. Of a unit that exceeds them, Save stores the connectors and no code.
    bool FitsRecord() const;
    void Save(ArchiveWriter& archive) const;
    /// Throws ArchiveError for a damaged record, and changes nothing then. What was loaded must not run before
    /// CheckStoredCode has passed it.
    void Load(ArchiveReader& archive, int version);

private:
    bool HasRoomForInt32(int stage, int32_t offset) const;
    void PatchTableRef(const TableRef& ref, int32_t address);

    std::vector<CodeConnector> m_inputs;
    std::vector<CodeConnector> m_outputs;
    std::array<Bytes, kStageCount> m_stages;
    std::vector<std::unique_ptr<CVar>> m_vars;
    std::vector<TableRef> m_tableRefs;
};
