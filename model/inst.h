#pragma once

#include "catalogue/kind.h"
#include "model/interface/properties.h"
#include "model/once_per_id.h"
#include "model/wiring/input.h"
#include "model/wiring/output.h"

class CSymbol;
class CSynth;

/// What every component is built from.
struct Placement {
    CSynth& synth;
    CInstCustom* parent; ///< null for the root module
    const CSymbol& symbol;
    Point at;
};

/// The base of every component. It has what they all have: connectors, a place on a module's grid, a label and a
/// record. What they can be asked stands in model/interface/, one header for each conversation.
///
/// Components live on the user-interface thread.
class CInst : public InstProperties {
public:
    /// Gives the component the connectors that its symbol declares.
    explicit CInst(const Placement& placement);
    ~CInst() override;

    CSynth& GetSynth() const { return m_synth; }
    CInstCustom* GetParent() const { return m_parent; }
    const CSymbol& GetSymbol() const { return m_symbol; }
    Kind GetKind() const;
    /// Its position among its module's children; -1 before it is one.
    int GetIndexInParent() const { return m_indexInParent; }

    virtual CInstCustom* AsModule() { return nullptr; }

    const std::string& GetLabel() const { return m_label; }
    void SetLabel(std::string label) { m_label = std::move(label); }

    /// The grid is 256 squares each way, and a position beyond it wraps.
    Point GetPos() const { return {m_x, m_y}; }
    void SetPos(Point at) override;
    void MoveBy(Point distance) { SetPos(GetPos() + distance); }

    // Connectors

    CInstInput& In(int index) const { return *m_inputs[index]; }
    CInstOutput& Out(int index) const { return *m_outputs[index]; }
    int InputCount() const { return m_inputs.size(); }
    int OutputCount() const { return m_outputs.size(); }
    const std::vector<std::unique_ptr<CInstInput>>& Inputs() const { return m_inputs; }
    const std::vector<std::unique_ptr<CInstOutput>>& Outputs() const { return m_outputs; }

    /// Null where there is no such connector. A component whose connectors come on demand makes it here.
    virtual CInstInput* GetInput(int index);
    virtual CInstOutput* GetOutput(int index);
    bool HasConnectorType(ConnectorType type) const;
    /// The type that a connector has before any link has a say: its pin's in the symbol.
    virtual ConnectorType DeclaredType(const CInstInput& input) const;
    virtual ConnectorType DeclaredType(const CInstOutput& output) const;

    // Events

    /// Names a new event or pass. Ids wrap, so only the difference of two tells which is newer.
    int NewTriggerId() const;

    /// Before a trigger leaves by this output: if it takes several ways, announces it to all that lies behind.
    virtual void AnnounceAtFork(int id, CInstOutput& output);
    void L2R_AnnounceTrigger(int id, int in) override;
    /// A trigger that comes over a link.
    void TakeTrigger(int id, int in);
    bool ActsOn(int in) const override;
    /// Before it is asked for a value: reads the inputs that have pending triggers. Its own triggers are delayed until
    /// those have come.
    void CatchUp()
    {
        if (m_announced.inputs != 0)
            ReadPendingInputs();
    }
    bool IsCatchingUp() const { return m_isCatchingUp; }
    /// A bit for the input whose announced trigger it takes, or that it reads early, or none.
    uint32_t GetInputAtHand() const { return m_inputAtHand; }
    /// Whether a trigger is still to come at an input that CatchUp has read.
    bool HasReadEarly() const;
    /// The id under which its outputs tell of the event `id`. Where that takes several ways, an action is an event of
    /// its own, for components that have passed on the first one wouldn't listen to it again.
    int IdToSend(int id) const { return m_actionId != -1 && id - m_actionId < 0 ? m_actionId : id; }

    // Life

    /// As the component leaves the schematic.
    void EndLinks();

    /// Calls Register or Unregister, when that is a change.
    void SetLive(bool live);
    bool IsLive() const { return m_live; }

    void SaveBin(ArchiveWriter& archive) override;
    void LoadBin(ArchiveReader& archive, int version) override;

    // What the symbol answers, unless a class knows better

    std::string GetName() const override;
    std::string GetHelp() const override;
    bool IsHighLevel() const override;

    Rect GetRect(float zoom) const override;
    void Draw(Graphics& graphics, float zoom) override;
    void DrawSymbol(Graphics& graphics, float zoom, Point at) override;

    // How Stream connectors follow their links

    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;
    void L2R_ReLinkAll(int id, int in) override;
    void L2R_RelinkInLinksChanged(int id, int in) override;
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
    void SetInputType(int in, ConnectorType type) override;
    void SetOutputType(int out, ConnectorType type) override;

protected:
    /// Triggers these outputs in turn, or all. A component that is asked between two of them knows that the others will
    /// come.
    void TriggerOutputs(int id, std::initializer_list<int> outputs = {}) const;
    /// The same, but each trigger has an id of its own.
    void TriggerOutputsSeparately(std::initializer_list<int> outputs = {}) const;

    /// For components whose connectors come and go.
    CInstInput& AddInput(std::unique_ptr<CInstInput> input);
    CInstOutput& AddOutput(std::unique_ptr<CInstOutput> output);
    std::unique_ptr<CInstInput> TakeInput(int index);
    std::unique_ptr<CInstOutput> TakeOutput(int index);
    /// For good, with its links.
    void Drop(std::shared_ptr<Connector> connector);

    /// For GetRect: the pixels of a rectangle that is given in grid squares from the component's position.
    Rect ToPixels(const Rect& body, float zoom) const;

    /// The standard picture; `at` is its position on the grid. A class may draw more over it.
    virtual void DrawBox(Graphics& graphics, float zoom, PointF at) const;
    // Its layers, from the lowest.
    void DrawShadows(Graphics& graphics, float zoom, PointF at) const;
    void DrawPinShadows(Graphics& graphics, float zoom, PointF at) const;
    void DrawConnectors(Graphics& graphics, float zoom, PointF at) const;
    void DrawLabel(Graphics& graphics, float zoom, PointF at) const;

    // Two guards, since a consumer sends its request upstream while the notice that woke it is still under way.
    OncePerId m_relinkPass, m_typeRequest;

private:
    friend class CInstCustomContents;

    /// Triggers that were announced and have not come.
    struct Announced {
        uint64_t cause = 0;
        int id = -1;
        uint32_t inputs = 0;    ///< a bit for each that they will tell of a value
        uint32_t readEarly = 0; ///< a bit for each that CatchUp has read
        OncePerId question;     ///< to the sources, once for each CInstOutput::GetPendingNumber
    };

    template <class NextId>
    void SendTriggers(std::initializer_list<int> outputs, NextId nextId) const;
    void ReadPendingInputs();

    CSynth& m_synth;
    CInstCustom* m_parent;
    const CSymbol& m_symbol;
    std::vector<std::unique_ptr<CInstInput>> m_inputs;
    std::vector<std::unique_ptr<CInstOutput>> m_outputs;
    std::vector<std::shared_ptr<Connector>> m_dropped; ///< during an event, which may still be passing through them
    std::string m_label;
    Announced m_announced;
    int m_actionId = -1; ///< while a trigger makes it do something
    uint32_t m_inputAtHand = 0;
    int m_indexInParent = -1;
    uint8_t m_x, m_y;
    bool m_live = false;
    bool m_isCatchingUp = false;
};
