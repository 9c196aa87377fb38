// The VST plugin component as the user sees it and clicks on it.

#include "catalogue/palette.h"
#include "components/io/plugins/libraries.h"
#include "components/io/plugins/vst_component.h"
#include "components/io/plugins/vst_editor.h"
#include "model/editing/user_edit.h"
#include "model/messages/mouse_message.h"
#include "model/synth.h"
#include "platform/application.h"
#include "platform/drawing/labels.h"
#include "platform/drawing/shapes.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/messages.h"
#include "platform/text/text.h"

namespace {

constexpr float kUsualHeight = 6, kTitleHeight = 1.5f, kTextSize = 1.1f;
/// Between the body's edge and the snapshot.
constexpr float kMargin = 2;

std::string DescribeFailure(const std::string& name)
{
    return "Failed to load the VST plugin:\n " + JoinPath(GetAppSettings().pluginsFolder, name);
}

} // namespace

bool CInstVst2::IsClickArea(PointF at)
{
    return at.x >= kMargin && at.x <= kBodyWidth + kMargin && at.y >= kMargin && at.y <= GetBodyHeight() + kMargin;
}

void CInstVst2::OnSchematicClick(CMouseMsg& message)
{
    if (message.code != MouseCode::LeftDown)
        return;
    if (m_plugin)
        OpenToUser();
    else if (m_fileName.empty())
        ChoosePlugin();
    else
        ReportMissing();
}

void CInstVst2::ReportMissing() const
{
    if (GetSynth().IsAtRest())
        return;
    ShowMessage(DescribeFailure(m_fileName) +
                Format("\n\nCopy %s to the VST folder and restart VL.", m_fileName.c_str()));
}

void CInstVst2::ChoosePlugin()
{
    const WeakRef self(this);
    CAppSettings& settings = GetAppSettings();
    CDlgVstSelect chooser{settings.pluginsFolder, CDlgVstSelect::Folder::UsersChoice};
    const std::string name = chooser.DoModal(GetDialogParent(GetSynth()));
    if (!self || name.empty())
        return;
    if (std::exchange(settings.pluginsFolder, chooser.folder) != chooser.folder)
        settings.Save();
    if (!LoadPlugin(name))
        return ShowMessage(DescribeFailure(name));
    OpenToUser();
    GetSynth().Compile();
    GetSynth().Redraw();
}

/// A plug-in needn't tell us what is done in its window.
void CInstVst2::OpenToUser()
{
    ShowEditor(false);
    NoteChangeWithoutUndo(*this);
}

void CInstVst2::ShowEditor(bool forSnapshotOnly)
{
    // A player shows no bodies.
    if (!Application::HasDisplay() ||
        (forSnapshotOnly && (GetSynth().IsPlayer() || !m_plugin->Has(AEffect::kHasEditor))))
        return;
    if (!m_editor)
        m_editor = std::make_unique<CDlgVstGui>(*m_plugin, m_fileName, [this] { GetSynth().Redraw(); });
    m_editor->Show(forSnapshotOnly ? CDlgVstGui::Purpose::SnapshotOnly : CDlgVstGui::Purpose::Editing);
}

// Drawing

float CInstVst2::GetBodyHeight() const
{
    const Size picture = m_editor ? m_editor->GetSnapshot().GetSize() : Size{};
    return picture.width > 0 ? kBodyWidth * picture.height / picture.width : kUsualHeight;
}

Rect CInstVst2::GetRect(float zoom) const
{
    const int rows = std::max(InputCount(), OutputCount());
    Rect pixels = ToPixels({-1, 0, int(kBodyWidth) + 6, 0}, zoom);
    pixels.height = std::max((GetBodyHeight() + 3) * zoom, (2 * rows + 2) * zoom + 1);
    return pixels;
}

void CInstVst2::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    const auto pixels = [&](const RectF& squares) { return squares.Moved(at).Scaled(zoom); };
    const Font font{.size = kTextSize * zoom};
    const int rows = std::max(InputCount(), OutputCount());
    const RectF body{0, 0, kBodyWidth + 2 * kMargin, std::max(GetBodyHeight() + kMargin, 2.0f * rows + 3)};
    FillRoundRect(graphics, palette::kShadow, pixels(body.Moved(palette::kShadowOffset)), zoom);
    FillRoundRect(graphics, palette::kBoxGrey, pixels(body), zoom);

    if (!m_plugin) {
        const RectF prompt = pixels({kMargin + 0.5f, 2.3f, kBodyWidth - 2.5f, 1.6f});
        graphics.DrawString(Shortened("Load plugin...", font, prompt.width - zoom / 4), font, kWhite, prompt,
                            {Alignment::Near, Alignment::Centre, StringFormat::kNoWrap});
    } else if (m_editor) {
        const Image& snapshot = m_editor->GetSnapshot();
        graphics.DrawImage(snapshot, pixels({kMargin, kMargin, kBodyWidth, GetBodyHeight()}),
                           ToRectF(snapshot.Bounds()));
    }
    DrawConnectors(graphics, zoom, at);

    graphics.FillRectangle(kWhite, pixels({0, 0, body.width, kTitleHeight}));
    graphics.DrawString("VST Plugin", font, kBlack, pixels({0, 0.125f, body.width, kTitleHeight}), kCentredText);
    DrawLabel(graphics, zoom, at);
}
