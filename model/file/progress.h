#pragma once

#include <functional>

/// Counts a schematic's records while they are loaded or saved.
class CSerializeProgress {
public:
    /// Called at each module's record, and at the end. To cancel, it answers false. It must leave the schematic alone.
    using Report = std::function<bool(int position, int total)>;

    /// The report may be empty.
    CSerializeProgress(int total, Report report) : m_report(std::move(report)), m_total(total) {}

    /// Throws ArchiveError when the report cancels.
    void Step(bool isModule);
    void Finish();
    int GetPosition() const { return m_position; }

private:
    Report m_report;
    int m_total;
    int m_position = 0;
};
