#pragma once

#include "components/dsp/frames/frame_base.h"
#include "plugin/native.h"

/// Velomander plugin: lets a library that was written against plugin/native.h compute frames. A schematic doesn't
/// remember which.
class CInstVLPlugin final : public CInstFrameBase {
public:
    using CInstFrameBase::CInstFrameBase;

    /// By its file name, from the folder VLPlugins. The user is told when that fails.
    void LoadLibrary(const std::string& name);

    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }
    void L2R_Trigger(int id, int in) override;

    Rect GetRect(float zoom) const override;
    bool IsClickArea(PointF at) override;
    void OnSchematicClick(CMouseMsg& message) override;

private:
    void BuildConnectors();
    OutputSlot GetOutputSlot(int out) const override { return {kFrameBytes, DataLayout::Shape::Frame}; }
    void AllocateExtra(DataLayout& layout) override;
    void ProcessFrame() noexcept override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;

    PluginHostRecord m_host{};
    PluginObject* m_object = nullptr; ///< the library's to keep

    // The object knows one layout, the latest, while the code of the one before may still be playing. So each piece of
    // code shows the stamp of its own before it calls. These change under the engine lock.
    std::vector<int32_t> m_inputOffsets, m_outputOffsets;
    int32_t m_stamp = 0;
    Low<int32_t> m_callersStamp;
};
