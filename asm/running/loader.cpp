#include "asm/running/loader.h"

#include "asm/forms/decoder.h"
#include "platform/text/text.h"

#include <cstring>

namespace {

constexpr uint8_t kAddressOf32Bits = 0x67;

/// The register's number is added to the last byte of both.
constexpr uint8_t kShortDec = 0x48;
constexpr uint8_t kLongDec[] = {0xFF, 0xC8};

class Widener {
public:
    explicit Widener(ByteSpan code) : m_code(code), m_placeInCopy(code.size(), kInsideAnInstruction)
    {
        m_copy.reserve(LargestLoadedSize(code.size()));
        for (size_t position = 0; position < m_code.size();) {
            m_placeInCopy[position] = std::ssize(m_copy);
            position += m_code[position] == kNop ? 1 : CopyInstruction(position);
        }
        for (const Jump& jump : m_jumps)
            Aim(jump);
    }

    Bytes TakeCopy() && { return std::move(m_copy); }

    std::optional<int32_t> FindLoop(LoopNumber loop) const
    {
        for (const Jump& jump : m_jumps)
            if (jump.IsBack() && NumberOfLoop(m_copy.data() + jump.endInCopy) == loop)
                return jump.position;
        return std::nullopt;
    }

private:
    static constexpr int32_t kInsideAnInstruction = -1;

    struct Jump {
        int32_t position;
        int64_t target;
        int32_t endInCopy = 0; ///< its distance stands just before, and counts from here

        bool IsBack() const { return target <= position; }
    };

    /// Answers its size.
    size_t CopyInstruction(size_t position)
    {
        const std::optional<Instruction> instruction = DecodeInstruction(m_code.subspan(position));
        if (!instruction)
            throw LoadError(Format("bytes that are no instruction (byte %zu)", position));
        const Form& form = *instruction->form;
        const ByteSpan bytes = m_code.subspan(position, form.Size());

        const bool jumps = form.OffsetOf(FieldKind::Jump).has_value();
        const int32_t end = position + form.Size();
        Jump jump{static_cast<int32_t>(position), int64_t{end} + instruction->operands.displacement};
        if (jumps && jump.IsBack())
            Append(kCountRound);

        if (form.Wraps())
            Append({{kAddressOf32Bits}});
        if (const uint8_t reg = bytes.front() - kShortDec; reg < 8)
            Append({{kLongDec[0], static_cast<uint8_t>(kLongDec[1] + reg)}});
        else
            Append(bytes);

        if (jumps) {
            jump.endInCopy = std::ssize(m_copy);
            m_jumps.push_back(jump);
        }
        return bytes.size();
    }

    void Append(ByteSpan bytes) { m_copy.insert(m_copy.end(), bytes.begin(), bytes.end()); }

    void Aim(const Jump& jump)
    {
        if (jump.target < 0 || jump.target >= std::ssize(m_code) || m_placeInCopy[jump.target] == kInsideAnInstruction)
            throw LoadError(Format("a jump to where no instruction begins (byte %d)", jump.position));
        const int32_t distance = m_placeInCopy[jump.target] - jump.endInCopy;
        std::memcpy(&m_copy[jump.endInCopy - sizeof distance], &distance, sizeof distance);
    }

    ByteSpan m_code;
    Bytes m_copy;
    std::vector<int32_t> m_placeInCopy; ///< for each byte of the code
    std::vector<Jump> m_jumps;
};

} // namespace

Bytes WidenCode(ByteSpan function)
{
    return Widener(function).TakeCopy();
}

ExecutableMemory LoadCode(ByteSpan function)
{
    const Bytes copy = WidenCode(function);
    ExecutableMemory memory(copy.size());
    memory.Fill(copy);
    return memory;
}

std::optional<int32_t> FindLoop(ByteSpan piece, LoopNumber loop)
{
    Bytes function(piece.begin(), piece.end());
    function.push_back(kNop); // a piece may jump to its end
    try {
        return Widener(function).FindLoop(loop);
    } catch (const LoadError&) { // it jumps out of itself
        return std::nullopt;
    }
}
