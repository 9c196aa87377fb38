/// The stored form of a code unit: inputs, outputs, variables, the four stages, and two lists of table references.

#include "asm/units/code.h"

#include "platform/files/archive.h"

#include <algorithm>

namespace {

// The archive versions that brought each piece.
constexpr int kSinceTableRefs = 26;
// Files below this version hold only floats and no kind byte, so CVar::Load doesn't try to read
// one.
constexpr int kSinceVarKinds = 36;
// Older files hold three stages, beginning with stage 1; their stage 0 stays empty.
constexpr int kSinceInitStage = 37;
// An array from an older file keeps the fill it is constructed with, all zeros.
constexpr int kSinceArrayFills = 38;
// Before this, the offset of a reference took 16 bits instead of 32.
constexpr int kSinceWideReferences = 39;
constexpr int kSinceInitTableRefs = 92;

// Counts of connectors and of table references are written as one unsigned byte.
constexpr size_t kMaxByteCount = UINT8_MAX;
// Counts of variables and of their references are written as 16 bits but read back signed, so
// 32767 is the most that survives.
constexpr size_t kMaxWordCount = INT16_MAX;

/// No real unit comes near this, and below it no sum of offsets overflows.
constexpr int64_t kMaxDataSize = 1 << 29;

// The loops that use this count run while it is above zero, so a negative one would pass for an
// empty list, and all that follows would be read from the wrong place.
int ReadWordCount(ArchiveReader& archive)
{
    const int count = archive.ReadI16();
    if (count < 0)
        throw ArchiveError("Stored code has a negative count");
    return count;
}

// ---- Connectors

void SaveConnectors(ArchiveWriter& archive, std::span<const CodeConnector> connectors)
{
    // The count must agree with the entries that follow. Unclipped, 300 connectors would be
    // announced as 44, the low byte, and a reader would take the other 256 for the next part of
    // the record.
    connectors = connectors.first(std::min(connectors.size(), kMaxByteCount));
    archive.WriteU8(connectors.size());
    for (const CodeConnector& connector : connectors) {
        archive.WriteU8(connector.type);
        archive.WriteText(connector.name);
    }
}

std::vector<CodeConnector> LoadConnectors(ArchiveReader& archive)
{
    std::vector<CodeConnector> connectors(archive.ReadU8());
    for (CodeConnector& connector : connectors) {
        connector.type = archive.ReadU8();
        connector.name = archive.ReadText();
    }
    return connectors;
}

// ---- Variables

void SaveValue(ArchiveWriter& archive, const CVar& var)
{
    // Of an array only the element count goes here; CVar::Save appends its fill after the
    // references.
    switch (var.GetKind()) {
    case VarKind::Float: return archive.WriteFloat(static_cast<const CVarFloat&>(var).GetValue());
    case VarKind::FloatArray: return archive.WriteI32(static_cast<const CVarFloatArray&>(var).GetCount());
    case VarKind::Int: return archive.WriteI32(static_cast<const CVarInt&>(var).GetValue());
    case VarKind::Double: return archive.WriteDouble(static_cast<const CVarDouble&>(var).GetValue());
    }
}

// The kind may be any byte from the file. One that matches no case leaves the switch and ends in
// the last throw.
std::unique_ptr<CVar> LoadValue(ArchiveReader& archive, VarKind kind, std::string name)
{
    switch (kind) {
    case VarKind::Float: return std::make_unique<CVarFloat>(std::move(name), archive.ReadFloat());
    case VarKind::Int: return std::make_unique<CVarInt>(std::move(name), archive.ReadI32());
    case VarKind::Double: return std::make_unique<CVarDouble>(std::move(name), archive.ReadDouble());
    case VarKind::FloatArray:
        // Checked before the array is made: at the limit of 2^24 elements of 16 bytes its size is
        // 2^28, which still fits the 32 bits of GetDataSize.
        if (const int32_t count = archive.ReadI32(); CVarFloatArray::IsValidCount(count))
            return std::make_unique<CVarFloatArray>(std::move(name), count);
        throw ArchiveError("Stored code has an array of an impossible size");
    }
    throw ArchiveError("Stored code has a variable of an unknown kind");
}

void SaveFill(ArchiveWriter& archive, const ArrayFill& fill)
{
    archive.WriteU8(static_cast<uint8_t>(fill.mode));
    if (fill.mode == ArrayFill::Mode::Value)
        archive.WriteFloat(fill.value);
    if (fill.mode == ArrayFill::Mode::Random) {
        archive.WriteFloat(fill.minimum);
        archive.WriteFloat(fill.maximum);
    }
}

ArrayFill LoadFill(ArchiveReader& archive)
{
    // The byte is cast without a check, so an unknown mode matches no case and reaches the throw
    // below.
    switch (const ArrayFill::Mode mode{archive.ReadU8()}) {
    case ArrayFill::Mode::Zero: return {};
    case ArrayFill::Mode::Value: return {.mode = mode, .value = archive.ReadFloat()};
    // Initialisers in braces are evaluated from left to right, so the minimum is read first, just
    // as SaveFill writes it.
    case ArrayFill::Mode::Random: return {.mode = mode, .minimum = archive.ReadFloat(), .maximum = archive.ReadFloat()};
    }
    throw ArchiveError("Stored code has an array that starts in an unknown way");
}

// ---- Table references
//
// Each of the two lists belongs to one stage: the main list to stage 1, the other to stage 0. A reference from anywhere
// else joins the main list with its place in the high half of the kind byte. A reader that doesn't know this sees an
// unknown kind, and patches nothing.

constexpr int kPlaceShift = 4;
// Selects the low four bits, 15, which hold the table; the place is in the bits above.
constexpr int kTableMask = (1 << kPlaceShift) - 1;

// Splits by whether a reference lies in stage 0, so each one belongs to exactly one of the two
// lists and keeps its order there.
std::vector<TableRef> TableRefsOfList(std::span<const TableRef> refs, int listStage)
{
    std::vector<TableRef> list;
    for (const TableRef& ref : refs)
        if ((ref.stage == kStageInit) == (listStage == kStageInit))
            list.push_back(ref);
    return list;
}

void SaveTableRefs(ArchiveWriter& archive, std::span<const TableRef> refs, int listStage)
{
    const std::vector<TableRef> list = TableRefsOfList(refs, listStage);
    archive.WriteU8(list.size());
    for (const TableRef& ref : list) {
        // Place 0 means the list's own stage. In the main list that is stage 1, and it can't be
        // mistaken for stage 0, whose references are all in the other list. Table number 1 used in
        // stage 2 gives 2 << 4 | 1 = 33; used in stage 1 it gives just 1.
        const int place = ref.stage == listStage ? 0 : ref.stage;
        archive.WriteU8(place << kPlaceShift | static_cast<int>(ref.table));
        archive.WriteI16(ref.offset);
    }
}

void LoadTableRefs(ArchiveReader& archive, std::vector<TableRef>& refs, int listStage)
{
    for (int count = archive.ReadU8(); count > 0; --count) {
        const int kind = archive.ReadU8();
        // Read before the kind is judged, so that a skipped entry still moves the archive on to
        // the next one.
        const int offset = archive.ReadI16();
        const int place = kind >> kPlaceShift;
        const auto table = static_cast<SharedTable>(kind & kTableMask);
        // Undoes the packing: 33 is table number 1 at place 2, while place 0 turns back into
        // listStage. Entries with an unknown table or place are dropped without an error.
        if (table != SharedTable::None && table <= SharedTable::Triangle && place <= TableRef::kInVariable)
            refs.push_back({table, place == 0 ? listStage : place, offset});
    }
}

} // namespace

void CVar::Save(ArchiveWriter& archive) const
{
    archive.WriteU8(static_cast<uint8_t>(GetKind()));
    archive.WriteText(m_name);
    SaveValue(archive, *this);
    // Holds the position of the data offset, which Load reads and ignores.
    archive.WriteI32(kUnplaced);
    // The caller must have made sure that the count fits; CCode::Save does so through FitsRecord.
    archive.WriteI16(m_references.size());
    for (const VarReference& reference : m_references) {
        archive.WriteI32(reference.offset);
        archive.WriteU8(reference.stage);
        archive.WriteU8(reference.element);
    }
    if (const auto* array = dynamic_cast<const CVarFloatArray*>(this))
        SaveFill(archive, array->GetFill());
}

std::unique_ptr<CVar> CVar::Load(ArchiveReader& archive, int version)
{
    // Read in a statement of its own, because the order in which the arguments of the next call
    // are evaluated isn't fixed.
    const VarKind kind = version >= kSinceVarKinds ? VarKind{archive.ReadU8()} : VarKind::Float;
    std::unique_ptr<CVar> var = LoadValue(archive, kind, archive.ReadText());
    archive.ReadI32(); // the data offset
    for (int count = ReadWordCount(archive); count > 0; --count) {
        VarReference& reference = var->m_references.emplace_back();
        reference.offset = version >= kSinceWideReferences ? archive.ReadI32() : archive.ReadI16();
        reference.stage = archive.ReadU8();
        reference.element = archive.ReadU8();
    }
    if (auto* array = dynamic_cast<CVarFloatArray*>(var.get()); array && version >= kSinceArrayFills)
        array->SetFill(LoadFill(archive));
    return var;
}

// Tells whether each count and offset fits its field, and whether the data stays within the limit
// that Load enforces. The main list counts the references of stages 1 to 3 and those in variables
// together.
bool CCode::FitsRecord() const
{
    const auto varFits = [](const auto& var) { return var->GetReferences().size() <= kMaxWordCount; };
    const auto refFits = [](const TableRef& ref) { return ref.offset <= INT16_MAX; };
    const auto listFits = [this](int stage) { return TableRefsOfList(m_tableRefs, stage).size() <= kMaxByteCount; };

    return std::max(m_inputs.size(), m_outputs.size()) <= kMaxByteCount && m_vars.size() <= kMaxWordCount &&
           DataSize() <= kMaxDataSize && std::ranges::all_of(m_vars, varFits) &&
           std::ranges::all_of(m_tableRefs, refFits) && listFits(kStage1) && listFits(kStageInit);
}

void CCode::Save(ArchiveWriter& archive) const
{
    // No address of this run goes into the file, nor any place that a compile gave to a variable, so the same schematic
    // always gives the same bytes.
    const std::unique_ptr<CCode> stored = FitsRecord() ? Clone() : std::make_unique<CCode>();
    // Patches the copy, so the unit itself keeps its addresses. This has to precede the writing of
    // the variables, since a reference of place kInVariable changes the value of an int.
    for (const TableRef& ref : stored->m_tableRefs)
        stored->PatchTableRef(ref, 0);
    for (const auto& var : stored->m_vars)
        for (const VarReference& reference : var->GetReferences())
            stored->PatchInt32(reference.stage, reference.offset, 0);

    // Taken from the unit and not from the copy: one that doesn't fit the record loses its code
    // and variables, but keeps up to 255 inputs and outputs.
    SaveConnectors(archive, m_inputs);
    SaveConnectors(archive, m_outputs);
    archive.WriteI16(stored->m_vars.size());
    for (const auto& var : stored->m_vars)
        var->Save(archive);
    for (const Bytes& stage : stored->m_stages) {
        archive.WriteI32(stage.size());
        archive.WriteBytes(stage);
    }
    SaveTableRefs(archive, stored->m_tableRefs, kStage1);
    SaveTableRefs(archive, stored->m_tableRefs, kStageInit);
}

// Everything is read into a local unit and moved over at the end, so an exception on the way
// leaves this one as it was.
void CCode::Load(ArchiveReader& archive, int version)
{
    CCode loaded;
    loaded.m_inputs = LoadConnectors(archive);
    loaded.m_outputs = LoadConnectors(archive);
    for (int count = ReadWordCount(archive); count > 0; --count)
        loaded.AddVar(CVar::Load(archive, version));
    // Each array passed its own check, but three of the largest, 2^28 bytes each, would together
    // exceed the limit of 2^29.
    if (loaded.DataSize() > kMaxDataSize)
        throw ArchiveError("Stored code asks for too much memory");

    for (int stage = version >= kSinceInitStage ? kStageInit : kStage1; stage < kStageCount; ++stage) {
        const ByteSpan code = archive.ReadBytes(archive.ReadCount(1));
        loaded.SetStage(stage, {code.begin(), code.end()});
    }
    // The references came with the variables, ahead of the code, so only now can they be held
    // against the stages.
    for (const auto& var : loaded.m_vars)
        std::erase_if(var->m_references,
                      [&](const VarReference& ref) { return !loaded.HasRoomForInt32(ref.stage, ref.offset); });

    if (version >= kSinceTableRefs)
        LoadTableRefs(archive, loaded.m_tableRefs, kStage1);
    if (version >= kSinceInitTableRefs)
        LoadTableRefs(archive, loaded.m_tableRefs, kStageInit);
    // The file has zeros in these fields. This run's addresses go in once the variables and stages
    // exist, as both may be patched.
    for (const TableRef& ref : loaded.m_tableRefs)
        loaded.PatchTableRef(ref, TableAddress(ref.table));

    *this = std::move(loaded);
}

// For a reference in a variable the offset is an index into m_vars, not a count of bytes. An index
// out of range, or a variable that isn't an int, changes nothing.
void CCode::PatchTableRef(const TableRef& ref, int32_t address)
{
    if (ref.stage != TableRef::kInVariable)
        PatchInt32(ref.stage, ref.offset, address);
    else if (ref.offset >= 0 && ref.offset < std::ssize(m_vars))
        if (auto* var = dynamic_cast<CVarInt*>(m_vars[ref.offset].get()))
            var->SetValue(address);
}
