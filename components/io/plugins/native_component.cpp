#include "components/io/plugins/native_component.h"

#include "components/io/plugins/libraries.h"
#include "model/editing/user_edit.h"
#include "model/messages/mouse_message.h"
#include "model/synth.h"
#include "platform/drawing/shapes.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/messages.h"
#include "platform/system/library.h"
#include "platform/text/text.h"

namespace {

/// In grid squares from the component's position.
constexpr RectF kBrowseButton{1, 1, 6, 6};

std::string NativeFolder()
{
    return JoinPath(GetInstallFolder(), "VLPlugins");
}

template <class Side>
std::unique_ptr<Side> MakeConnector(CInst& owner, Point at, int32_t type, const char* name)
{
    auto connector =
        std::make_unique<Side>(owner, Pin{ToConnectorType(type).value_or(ConnectorType::Template), at.x, at.y});
    connector->SetName(name ? name : "");
    return connector;
}

int32_t OffsetAt(const std::vector<int32_t>& offsets, int32_t index)
{
    return index >= 0 && index < std::ssize(offsets) ? offsets[index] : kUnlinkedOffset;
}

} // namespace

void CInstVLPlugin::LoadLibrary(const std::string& name)
{
    const std::string path = FindLibrary({NativeFolder()}, name);
    if (path.empty() || !Library(path).IsLoaded())
        return ShowMessage("error loading " + JoinPath(NativeFolder(), name));
    const auto entry = Library(path).Find<decltype(&VelomanderPluginMain)>("main");

    m_host = {[](void* self, int32_t out) { return OffsetAt(static_cast<CInstVLPlugin*>(self)->m_outputOffsets, out); },
              [](void* self, int32_t in) { return OffsetAt(static_cast<CInstVLPlugin*>(self)->m_inputOffsets, in); },
              this};
    PluginObject* object = entry ? entry(&m_host) : nullptr;
    if (!object)
        return ShowMessage("error trying to find plugin's main");

    m_object = object;
    BuildConnectors();
    RecompileCall(Format("int stamp=0; mov eax,stamp[0]; mov ebx,%d; mov [ebx],eax;", AddressOf(m_callersStamp)));
    GetSynth().Redraw();
}

void CInstVLPlugin::BuildConnectors()
{
    for (int in = 0, count = m_object->GetInputCount(); in < count; ++in)
        AddInput(
            MakeConnector<CInstInput>(*this, {0, 2 * in + 3}, m_object->GetInputType(in), m_object->GetInputName(in)));
    for (int out = 0, count = m_object->GetOutputCount(); out < count; ++out)
        AddOutput(MakeConnector<CInstOutput>(*this, {8, 2 * out + 3}, m_object->GetOutputType(out),
                                             m_object->GetOutputName(out)));
}

void CInstVLPlugin::L2R_Trigger(int id, int in)
{
    if (m_object)
        m_object->Trigger(id, in);
}

// The sound

void CInstVLPlugin::AllocateExtra(DataLayout& layout)
{
    CInstFrameBase::AllocateExtra(layout);
    if (!m_object)
        return;

    const std::scoped_lock lock(GetSynth().EngineLock());
    m_stamp = layout.Size();
    const auto note = [this](std::vector<int32_t>& offsets, int count, auto offsetOf) {
        offsets.resize(count);
        for (int index = 0; index < count; ++index)
            m_stamp = m_stamp * 31 + (offsets[index] = offsetOf(index));
    };
    note(m_inputOffsets, InputCount(), [this](int in) { return In(in).GetOffset(); });
    note(m_outputOffsets, OutputCount(), [this](int out) { return R2L_GetOffset(out); });
    TellCode("stamp", m_stamp, layout);

    int32_t end = layout.Size();
    m_object->AllocateOffsets(&end);
    if (const int wanted = std::min(end - layout.Size(), DataLayout::kLargestSize); wanted > 0)
        layout.Allocate(*this, (wanted + kVectorBytes - 1) / kVectorBytes * kVectorBytes);
}

void CInstVLPlugin::ProcessFrame() noexcept
{
    if (*m_callersStamp != m_stamp || m_stamp == 0)
        return;
    for (int lane = 0; lane < kLaneCount; ++lane) {
        if (!IsLaneHeard(lane))
            continue;
        if (const bool isNewVoice = std::exchange(State(lane), 1) == 0; isNewVoice)
            m_object->InitSound(BlockOfFrame(), lane);
        m_object->ProcessFrame(BlockOfFrame(), kFrameSamples, lane);
    }
}

// The body

bool CInstVLPlugin::IsClickArea(PointF at)
{
    return !m_object && kBrowseButton.Contains(at);
}

void CInstVLPlugin::OnSchematicClick(CMouseMsg& message)
{
    if (message.code != MouseCode::LeftDown || m_object)
        return;
    const WeakRef self(this);
    const std::string name =
        CDlgVstSelect{NativeFolder(), CDlgVstSelect::Folder::Fixed}.DoModal(GetDialogParent(GetSynth()));
    if (self && !name.empty())
        LoadLibrary(name);
}

Rect CInstVLPlugin::GetRect(float zoom) const
{
    return ToPixels({-1, 0, 10, std::max(8, 2 * std::max(InputCount(), OutputCount()) + 2)}, zoom);
}

void CInstVLPlugin::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    if (m_object)
        return CInst::DrawBox(graphics, zoom, at);
    const RectF button = kBrowseButton.Moved(at).Scaled(zoom);
    FillRoundRect(graphics, Colour{0x80FFFFFF}, button, zoom);
    graphics.DrawString("<browse>", {"Arial Black", zoom}, Colour{0x80FF0000}, button, kCentredText);
}
