#pragma once

#include "editor/editing/grid.h"
#include "editor/editing/sync.h"
#include "editor/undo/undo_stack.h"
#include "engine/devices/hidden_devices.h"

/// Every edit of a schematic, and their history. It knows no pixels: positions are on the grid.
///
/// Each edit is one action. It is made in the module's synchronised copies too, and heard at once. One that can't be
/// made throws Refusal and changes nothing. None may be called while an event is on its way through the schematic.
class CSchematicModifier {
public:
    /// Makes the schematic heard, through devices that are no part of it.
    explicit CSchematicModifier(CSynth& synth);

    CSynth& GetSynth() const { return m_synth; }
    HiddenDevices& Devices() { return m_devices; }

    // Components

    CInst& Place(CInstCustom& module, Kind kind, Point at);
    void Delete(const Selection& selection);
    /// The bends of the links between them go along.
    void Move(const InstList& insts, Point by);
    /// Pushes the neighbours that it would run into.
    void Resize(CInst& inst, Size size);
    CInstCustom& MakeModule(InstList insts);
    InstList Paste(CInstCustom& module, ByteSpan clipping, Point at);
    /// Copies of living components, of which the modules stay alike with their originals.
    InstList PasteSynchronised(CInstCustom& module, const InstList& originals, Point at);

    /// A Module Input's caption stands behind its label and the two characters \n.
    static std::string GetLabelText(CInst& inst);
    void SetLabelText(CInst& inst, const std::string& text);
    /// The connector that the type chooser is for, if the component has just one such.
    static Connector* FindChoosable(CInst& inst);
    void ChooseType(CInst& inst, ConnectorType type);

    // Links

    void Link(CInstOutput& start, CInstInput& end);
    /// Leads it to another input.
    void Replug(CLink& link, CInstInput& end);
    void Bend(CLink& link, const std::vector<Point>& bends);
    /// Among the links of its input.
    void SetOrder(CLink& link, int order);

    // Whatever else changes one component

    using Change = std::function<void(CInst& inst)>;
    /// As a part of the module in which it is seen, however deep within that it lies.
    void Edit(std::string name, CInstCustom& module, CInst& inst, const Change& change);
    /// For what a module shares with its own copies, such as its size. Those of other components have no copies.
    void EditWithCopies(std::string name, CInst& inst, const Change& change);

    /// The user's hand on the components themselves: a knob is held, a number is typed. It is heard meanwhile. All that
    /// a file would hold of it, from the first press to the last release, is one action; playing a key is none.
    class HandWork;
    /// Null during an edit: the answer to a dialog that this opens is a part of it.
    std::shared_ptr<HandWork> StartHandWork();

    /// After what has changed one component's values: typing, spinning, choosing.
    void OnEditFinished(CInst& inst, const StringArray& before);
    bool IsHandAtWork() const { return !m_handWork.expired(); }
    /// Ticking a device in a menu is no action, and no undo leads back from it. But it is work that can be lost.
    void OnChangedWithoutUndo();

    // History

    const UndoStack& History() const { return m_history; }
    /// Where a change is seen.
    struct Changed {
        CInstCustom* module;
        InstList insts;
    };
    /// Both answer nothing when there was nothing to do.
    std::optional<Changed> Undo();
    std::optional<Changed> Redo();
    void MarkSaved();

private:
    void Perform(std::string name, CInstCustom& module, const std::function<void(const Twin& in)>& edit,
                 Reach reach = Reach::Everything);
    /// Connects what an edit has changed, and answers all that it has come to.
    Action Complete(const std::function<Action()>& asAction, Reach reach);
    void Record(Action action);
    Changed GoTo(Action::Side side, Action& action);
    /// Makes the links that go through the air.
    void WireUp();
    /// Or if a compile is owed. Redraws, and answers whether it has compiled.
    bool CompileIf(bool isRewired);

    CSynth& m_synth;
    HiddenDevices m_devices;
    UndoStack m_history;
    Snapshot m_before; ///< the latest edit
    std::weak_ptr<HandWork> m_handWork;
    bool m_isEditing = false;
};
