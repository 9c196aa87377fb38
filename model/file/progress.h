#pragma once

#include <functional>

class CSynth;

/// Counts a schematic's records for as long as it lives, while they are loaded or saved.
class CSerializeProgress {
public:
    /// Called at each module's record, and at the end. To cancel, it answers false. It must leave the schematic alone.
    using Report = std::function<bool(int position, int total)>;

    /// A total below 1 stands for the number of components that the schematic has. The report may be empty.
    CSerializeProgress(CSynth& synth, int total, Report report);
    ~CSerializeProgress();
    CSerializeProgress(const CSerializeProgress&) = delete;

    /// Throws ArchiveError when the report cancels.
    void Step(bool isModule);
    void Finish();
    int GetPosition() const { return m_position; }

private:
    CSynth& m_synth;
    Report m_report;
    int m_total;
    int m_position = 0;
};
