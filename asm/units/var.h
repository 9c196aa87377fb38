#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

class ArchiveReader;
class ArchiveWriter;

/// Every stream value is an SSE register's worth: four lanes of 32 bits, one for each voice.
inline constexpr int kLaneCount = 4;
inline constexpr int kLaneBytes = 4;
inline constexpr int kVectorBytes = kLaneCount * kLaneBytes;

/// The numbers are stored in files.
enum class VarKind : uint8_t { Float = 1, FloatArray = 2, Int = 3, Double = 4 };

/// A displacement in the code that addresses a variable.
struct VarReference {
    int32_t offset;  ///< within the stage
    uint8_t element; ///< counts 32-bit words from the variable's start
    uint8_t stage;

    bool operator==(const VarReference&) const = default;
};

/// A named value of stream code: what it starts as, where it lies in the data block, and which instructions address it.
class CVar {
public:
    static constexpr int32_t kUnplaced = -1;

    virtual ~CVar() = default;
    virtual std::unique_ptr<CVar> Clone() const = 0;

    virtual VarKind GetKind() const = 0;
    const std::string& GetName() const { return m_name; }

    /// Given by CCode::PatchVar.
    int32_t GetDataOffset() const { return m_dataOffset; }
    bool IsPlaced() const { return m_dataOffset >= 0; }
    virtual int32_t GetDataSize() const = 0;

    /// Starts one lane of the variable in a data block, doubles with their wider lanes too. Nothing when unplaced.
    void InitialiseLane(void* dataBlock, int lane) const;
    /// The same, given the lane's address.
    virtual void WriteInitialValue(void* destination) const = 0;

    void AddReference(VarReference reference) { m_references.push_back(reference); }
    std::span<const VarReference> GetReferences() const { return m_references; }

    /// Such as gain=0.500000.
    std::string Describe() const { return m_name + DescribeValue(); }
    /// Its lines in a dump: the same, and its references.
    std::string GetString() const;

    void Save(ArchiveWriter& archive) const;
    /// The variable comes back unplaced: an offset from a file means nothing in this run's data blocks.
    static std::unique_ptr<CVar> Load(ArchiveReader& archive, int version);

protected:
    explicit CVar(std::string name) : m_name(std::move(name)) {}
    CVar(const CVar&) = default;

private:
    friend class CCode;

    virtual std::string DescribeValue() const = 0;

    std::string m_name;
    int32_t m_dataOffset = kUnplaced;
    std::vector<VarReference> m_references;
};

/// One number in each lane.
template <class T, VarKind kind>
class ScalarVar final : public CVar {
public:
    ScalarVar(std::string name, T value) : CVar(std::move(name)), m_value(value) {}
    std::unique_ptr<CVar> Clone() const override { return std::make_unique<ScalarVar>(*this); }

    VarKind GetKind() const override { return kind; }
    int32_t GetDataSize() const override { return kLaneCount * sizeof(T); }
    void WriteInitialValue(void* destination) const override;

    T GetValue() const { return m_value; }
    void SetValue(T value) { m_value = value; }

private:
    std::string DescribeValue() const override;

    T m_value;
};

using CVarFloat = ScalarVar<float, VarKind::Float>;
using CVarInt = ScalarVar<int32_t, VarKind::Int>;
using CVarDouble = ScalarVar<double, VarKind::Double>;

/// What the elements of an array start as.
struct ArrayFill {
    enum class Mode : uint8_t { Zero = 0, Value = 1, Random = 2 }; ///< stored in files

    Mode mode = Mode::Zero;
    float value = 0;
    float minimum = 1;
    float maximum = 1;
};

/// A row of vectors: element i of lane l lies at 16 i + 4 l.
class CVarFloatArray final : public CVar {
public:
    /// Up to 256 MB, which is six minutes of sound.
    static constexpr bool IsValidCount(int32_t count) { return count >= 0 && count <= 1 << 24; }

    CVarFloatArray(std::string name, int32_t count, ArrayFill fill = {})
        : CVar(std::move(name)), m_count(count), m_fill(fill)
    {
    }
    std::unique_ptr<CVar> Clone() const override { return std::make_unique<CVarFloatArray>(*this); }

    VarKind GetKind() const override { return VarKind::FloatArray; }
    int32_t GetDataSize() const override { return m_count * kVectorBytes; }
    void WriteInitialValue(void* destination) const override;

    int32_t GetCount() const { return m_count; }
    const ArrayFill& GetFill() const { return m_fill; }
    void SetFill(const ArrayFill& fill) { m_fill = fill; }

private:
    std::string DescribeValue() const override;

    int32_t m_count;
    ArrayFill m_fill;
};
