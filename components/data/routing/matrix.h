#pragma once

#include "components/data/routing/growing.h"
#include "engine/streams/stream_component.h"

/// "Matrix": each output is the sum of the inputs that a text gives it, in pairs of numbers: "0,1,2,1" sends the first
/// and the third to the second. On both sides the last connector is a spare.
///
/// All inputs are laid out and only the routed ones compiled, so another text is only a relink, and the voices go on.
class CInstModMatrix final : public CInstGrowing<CInstDynBase2> {
public:
    using CInstGrowing::CInstGrowing;
    bool KeepsWhenUnlinked() const override { return true; }

private:
    enum { kText, kFirstRow };

    struct Route {
        int row, column;
    };

    int RowCount() const { return InputCount() - kFirstRow - kSpares; }
    int ColumnCount() const { return OutputCount() - kSpares; }
    /// Those of the text whose ends exist, in its order.
    std::vector<Route> Routes() const;
    void SetText(std::string text);

    /// Makes room for so many rows and columns, and spares.
    void Provide(int rows, int columns);
    void FollowLinks();
    void OpenTypes();

    // For the wire, a spare is already the row or the column that it becomes when it is linked.
    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;

    CInstInput* GetInput(int index) override;
    CInstOutput* GetOutput(int index) override;
    ConnectorType DeclaredType(const CInstInput& input) const override;
    ConnectorType DeclaredType(const CInstOutput& output) const override;
    void OnInputLinksChanged(int in) override;
    void OnOutputLinksChanged(int out) override;
    void L2R_Trigger(int id, int in) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;

    void CompileStage(int id, int stage, CodeBuffer& code) override;
    void R2L_GetEnvelopes(int id, CPolySection& section, int out) override;

    Branches m_rows{*this, Side::Inputs}, m_columns{*this, Side::Outputs};
    const CInstInput m_nextRow{*this, Pin{ConnectorType::Stream}};
    const CInstOutput m_nextColumn{*this, Pin{ConnectorType::Stream}};
    std::string m_text;
    std::vector<Route> m_pairs;
    std::array<OncePerId, kMostBranches> m_gathers; ///< by output
};
