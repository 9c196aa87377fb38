#include "components/gui/pictures/colour_matrices.h"

#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

/// Answers whether the text was all the entries, and nothing else.
bool ReadEntries(std::string_view text, std::span<float> entries)
{
    for (float& entry : entries) {
        const size_t comma = std::min(text.find(','), text.size());
        const std::optional<double> number = ParseReal(Trim(text.substr(0, comma)));
        if (!number)
            return false;
        entry = *number;
        text.remove_prefix(std::min(comma + 1, text.size()));
    }
    return Trim(text).empty();
}

} // namespace

void CInstColourMatrix::L2R_Trigger(int id, int in)
{
    if (in != kParse)
        return;
    m_success = ReadEntries(In(kText).GetString(id), m_matrix.entries);
    Out(kSuccess).SendTrigger(NewTriggerId());
}

ColourMatrix* CInstColourMatrixSet::R2L_GetColourMatrix(int id, int)
{
    ColourMatrix* matrix = In(kMatrix).GetColourMatrix(id);
    if (!matrix)
        return nullptr;
    const unsigned row = In(kRow).GetInt(id), column = In(kColumn).GetInt(id);
    const float value = In(kValue).GetFloat(id);
    if (std::max(row, column) < ColourMatrix::kSide)
        matrix->entries[row * ColourMatrix::kSide + column] = value;
    return matrix;
}
