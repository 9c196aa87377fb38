/// How components that the user works by hand reach the window.
#pragma once

#include "model/inst.h"
#include "model/synth_service.h"

class Window;

/// What HitTestEdit and L2R_GetMouseCursor answer.
namespace BodyCursor {
inline constexpr int kHand = 0, kText = 1;
}

/// One change that the user makes to a component's values, for as long as this lives: from the first key or press to
/// the last. The window makes one step of it for undo, by PropGetValues and PropSetValues. One that starts during
/// another belongs to the same step. If both are of the same component, it is a part of the first.
class UserEdit {
public:
    /// What is done to a control on a row of a properties panel is done to the row's owner.
    explicit UserEdit(CInst& inst);
    ~UserEdit();
    UserEdit(const UserEdit&) = delete;

    /// Answers whether there was something to take back.
    bool TakeBack();

private:
    WeakRef<CInst> m_subject; ///< null for a part
    StringArray m_before;
    std::shared_ptr<void> m_step;
};

/// For a change by the user that is saved with the component but is no step for undo: a tick in a menu, a hosted
/// plug-in's knobs. Within a UserEdit it is a part of that.
void NoteChangeWithoutUndo(const CInst& inst);

/// The Custom Dialog that is open, the innermost of several.
struct OpenDialog : SynthService {
    explicit OpenDialog(CSynth&) {}
    Window* window = nullptr;
};

/// What the user is working in: that dialog, or else the schematic's window. Null where there is none.
Window* GetDialogParent(CSynth& synth);

/// Repaints a component's body, if it is in the schematic that the window shows.
void RedrawBody(const CInst& inst);
