#include "components/data/routing/matrix.h"

#include "asm/engine_dialect.h"
#include "components/data/routing/silence.h"
#include "model/editing/user_edit.h"
#include "model/synth.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

// The routes

void CInstModMatrix::SetText(std::string text)
{
    m_text = std::move(text);
    m_pairs.clear();
    const StringArray numbers = SplitString(m_text, ",");
    for (size_t i = 1; i < numbers.size(); i += 2)
        m_pairs.push_back({LeadingInt(numbers[i - 1]), LeadingInt(numbers[i])});
    L2R_ReLink(NewTriggerId(), kText);
}

std::vector<CInstModMatrix::Route> CInstModMatrix::Routes() const
{
    std::vector<Route> routes;
    std::ranges::copy_if(m_pairs, std::back_inserter(routes), [this](Route route) {
        return route.row >= 0 && route.row < RowCount() && route.column >= 0 && route.column < ColumnCount();
    });
    return routes;
}

void CInstModMatrix::L2R_Trigger(int id, int in)
{
    if (in != kText)
        return;
    std::string text = In(kText).GetString(id);
    if (text == m_text)
        return;
    SetText(std::move(text));
    RedrawBody(*this);
}

// Connectors and their types

void CInstModMatrix::Provide(int rows, int columns)
{
    if (rows <= RowCount() && columns <= ColumnCount())
        return;
    m_rows.GrowTo(std::min(rows, kMostBranches) + kSpares);
    m_columns.GrowTo(std::min(columns, kMostBranches) + kSpares);
    OpenTypes();
}

CInstInput* CInstModMatrix::GetInput(int index)
{
    Provide(index, 0);
    return CInst::GetInput(index);
}

CInstOutput* CInstModMatrix::GetOutput(int index)
{
    Provide(0, index + 1);
    return CInst::GetOutput(index);
}

void CInstModMatrix::OnInputLinksChanged(int in)
{
    Provide(in, 0);
    FollowLinks();
    L2R_Trigger(NewTriggerId(), in);
}

void CInstModMatrix::OnOutputLinksChanged(int out)
{
    Provide(0, out + 1);
    FollowLinks();
}

void CInstModMatrix::FollowLinks()
{
    m_rows.Resize(1, kSpares);
    m_columns.Resize(1, kSpares);
    OpenTypes();
    L2R_ReLinkAll(NewTriggerId(), kText); // the consumers say anew what they need
}

void CInstModMatrix::OpenTypes()
{
    const auto open = [this](auto& connector) { // a stream stays as its consumers made it
        if (const ConnectorType type = DeclaredType(*connector); OpenedType(connector->GetType()) != type)
            connector->SetType(type);
    };
    std::ranges::for_each(Inputs(), open);
    std::ranges::for_each(Outputs(), open);
}

void CInstModMatrix::R2L_GetSources(Wire& wire, int out)
{
    wire.sources.push_back(out < ColumnCount() ? &Out(out) : &m_nextColumn);
}

void CInstModMatrix::L2R_GetConsumers(Wire& wire, int in)
{
    wire.consumers.push_back(in < kFirstRow + RowCount() ? &In(in) : &m_nextRow);
}

ConnectorType CInstModMatrix::DeclaredType(const CInstInput& input) const
{
    if (input.GetIndex() == kText)
        return ConnectorType::String;
    return input.GetIndex() - kFirstRow < RowCount() ? ConnectorType::Stream : ConnectorType::Template;
}

ConnectorType CInstModMatrix::DeclaredType(const CInstOutput& output) const
{
    return output.GetIndex() < ColumnCount() ? ConnectorType::Stream : ConnectorType::Template;
}

void CInstModMatrix::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(static_cast<int>(In(kFirstRow).GetType()));
    archive.WriteI32(RowCount());
    archive.WriteI32(ColumnCount());
    archive.WriteText(m_text);
}

void CInstModMatrix::LoadExtra(ArchiveReader& archive, int)
{
    const ConnectorType type = ToConnectorType(archive.ReadI32()).value_or(ConnectorType::Stream);
    const int rows = archive.ReadI32(), columns = archive.ReadI32();
    if (std::min(rows, columns) < 0 || std::max(rows, columns) >= kMostBranches)
        throw ArchiveError("A Matrix has an impossible number of connectors.");
    m_rows.Resize(rows + kSpares, kSpares);
    m_columns.Resize(columns + kSpares, kSpares);
    OpenTypes();
    R2L_SetInOutType(NewTriggerId(), type, 0);
    SetText(archive.ReadText());
}

void CInstModMatrix::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    std::vector<DrawnRoute> lines;
    for (const auto [row, column] : Routes())
        lines.push_back({In(kFirstRow + row), Out(column)});
    DrawRoutes(graphics, zoom, at, Out(0).GetType(), lines);
}

// Streams

/// In every stage, so that an output follows its sources in whichever they compute.
void CInstModMatrix::CompileStage(int id, int stage, CodeBuffer& code)
{
    const auto emit = [&](const char* statement, int offset) { AssembleText(statement, {{"slot", offset}}, code); };
    const std::vector<Route> routes = Routes();
    for (int row = 0; row < RowCount(); ++row)
        if (std::ranges::count(routes, row, &Route::row) > 0)
            In(kFirstRow + row).Compile(id, stage, code);

    std::vector<int> silent;
    for (int column = 0; column < ColumnCount(); ++column) {
        int sources = 0;
        for (const Route route : routes)
            if (route.column == column)
                emit(sources++ == 0 ? "movaps xmm0,slot;" : "addps xmm0,slot;", In(kFirstRow + route.row).GetOffset());
        if (sources > 0)
            emit("movaps slot,xmm0;", R2L_GetOffset(column));
        else if (stage == kStage1)
            silent.push_back(R2L_GetOffset(column));
    }
    if (!silent.empty())
        emit("movaps xmm0,slot;", kSilenceOffset);
    for (const int offset : silent)
        emit("movaps slot,xmm0;", offset);
}

/// An envelope holds a voice only where it is routed to an output that is heard.
void CInstModMatrix::R2L_GetEnvelopes(int id, CPolySection& section, int out)
{
    if (m_gathers[out].Enter(id))
        for (const auto [row, column] : Routes())
            if (column == out)
                In(kFirstRow + row).GetEnvelopes(id, section);
}
