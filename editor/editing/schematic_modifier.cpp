#include "editor/editing/schematic_modifier.h"

#include "catalogue/kinds.h"
#include "editor/editing/clipping.h"
#include "editor/editing/make_module.h"
#include "editor/editing/panel_places.h"
#include "editor/editing/placing.h"
#include "editor/undo/background.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/streams/stream_engine.h"
#include "model/contents/arrangement.h"
#include "model/module/ports.h"
#include "model/panel/module_gui.h"
#include "model/presets/preset_managers.h"
#include "model/properties/property_rows.h"
#include "model/synth.h"
#include "model/wireless/matching.h"
#include "model/wiring/can_link.h"
#include "model/wiring/journey.h"
#include "model/wiring/midi_ways.h"
#include "platform/scope.h"

namespace {

constexpr std::string_view kBeforeCaption = "\\n", kNoCaption = "<0>";

CInstCustom& ModuleOf(const Selection& selection)
{
    if (selection.insts.empty() && selection.links.empty())
        throw Refusal("Select something first.");
    return *(selection.insts.empty() ? selection.links.front()->End().GetOwner() : *selection.insts.front())
                .GetParent();
}

void RefuseUnlessLinkable(const CInstOutput& start, const CInstInput& end)
{
    if (const std::string reason = WhyNotLink(start, end); !reason.empty())
        throw Refusal(reason);
}

/// The module's connector of a port; null for any other component, and for the outermost module.
const Connector* OutsideOf(CInst& inst)
{
    if (!inst.GetParent()->GetParent())
        return nullptr;
    if (auto* port = dynamic_cast<CInstAllIn*>(&inst))
        return &port->Outside();
    auto* port = dynamic_cast<CInstAllOut*>(&inst);
    return port ? &port->Outside() : nullptr;
}

bool LinksCarry(const Connector& connector)
{
    return std::ranges::all_of(connector.Links(),
                               [](CLink* link) { return WhyNotCarry(link->Start(), link->End()).empty(); });
}

void SetBends(CLink& link, const std::vector<Point>& bends)
{
    if (std::ssize(bends) > CLinkPoints::kMost)
        throw Refusal("A link bends 255 times at the most.");
    std::ranges::for_each(bends, OnGridOrRefused);
    link.Arrange(link.GetOrders(), bends);
}

/// One of the two ways in which a component grows.
struct Axis {
    Point unit;
    InstList (*collectNeighbours)(const CInst&, int distance);

    int Along(Point point) const { return point.x * unit.x + point.y * unit.y; }
    int Start(const CInst& inst) const { return Along(inst.GetRect(1).TopLeft()); }
    int End(const CInst& inst) const { return Along(inst.GetRect(1).BottomRight()); }

    /// Moves them behind an edge, and so those that they run into.
    void Push(const InstList& neighbours, int edge) const
    {
        for (CInst* neighbour : neighbours) {
            if (const int distance = edge - Start(*neighbour); distance > 0) {
                Push(collectNeighbours(*neighbour, distance), End(*neighbour) + distance);
                neighbour->SetPos(OnGridOrRefused(neighbour->GetPos() + unit * distance));
            }
        }
    }
};

constexpr Axis kRightwards{{1, 0}, CollectRightNeighbours}, kDownwards{{0, 1}, CollectBelowNeighbours};

int CountSharedColumns(const Rect& one, const Rect& other)
{
    const Rect shared = one.Intersected(other);
    return shared.IsEmpty() ? 0 : shared.width;
}

/// Moves what a box has come to cover to the right of it or below it, whichever is nearer.
void Uncover(const CInst& inst, const Rect& before)
{
    const Rect box = inst.GetRect(1);
    InstList right, below;
    for (const auto& other : inst.GetParent()->Insts()) {
        const Rect rect = other->GetRect(1);
        const int known = CountSharedColumns(rect, before), covered = CountSharedColumns(rect, box);
        if (other.get() != &inst && covered > known && known < 2) // pins may have lain on pins
            (box.Right() - rect.x < box.Bottom() - rect.y ? right : below).push_back(other.get());
    }
    const auto push = [&](const Axis& axis, const InstList& covered) {
        try {
            axis.Push(covered, axis.End(inst));
        } catch (const Refusal&) { // the paper ends there, so these stay covered
        }
    };
    push(kRightwards, right);
    push(kDownwards, below);
}

/// The edit may enlarge the module's box. Where the modules around it show their panels, their boxes may grow too.
void EditWithin(CInstCustom& module, const std::function<void()>& edit)
{
    if (!module.GetParent())
        return edit();
    const Rect before = module.GetRect(1);
    EditWithin(*module.GetParent(), edit);
    Uncover(module, before);
}

/// Moving a component or bending a link changes no other component. But ports stand in their module's order, and copies
/// follow.
Reach ReachOfMove(const CInstCustom& module, const InstList& moving)
{
    for (const CInstCustom* outer = &module; outer; outer = outer->GetParent())
        if (outer->GetSyncId() != 0)
            return Reach::Everything;
    const auto isPort = [](const CInst* inst) { return dynamic_cast<const CInstPort*>(inst) != nullptr; };
    return std::ranges::any_of(moving, isPort) ? Reach::Everything : Reach::Children;
}

} // namespace

CSchematicModifier::CSchematicModifier(CSynth& synth) : m_synth(synth), m_devices(synth)
{
    if (m_devices.FollowPorts())
        synth.Compile();
}

// Components

CInst& CSchematicModifier::Place(CInstCustom& module, Kind kind, Point at)
{
    CInst* placed = nullptr;
    Perform("Place", module, [&](const Twin& in) {
        placed = &PlaceOrRefuse(in.Module(), kind, at);
        if (CInstModStart* panel = in.Module().Panels().Current(); panel == placed && !module.GetParent())
            panel->SetSize(kFirstPanel.GetSize()); // no box shows how small it is
    });
    return *placed;
}

void CSchematicModifier::Delete(const Selection& selection)
{
    Perform("Delete", ModuleOf(selection), [&](const Twin& in) {
        const Selection doomed = in(selection);
        for (const auto& link : std::vector<WeakRef<CLink>>(doomed.links.begin(), doomed.links.end()))
            if (link)
                in.Module().Contents().DeleteLink(*link.Get());
        for (CInst* inst : doomed.insts)
            in.Module().Contents().RemoveInst(*inst);
    });
}

void CSchematicModifier::Move(const InstList& insts, Point by)
{
    CInstCustom& module = ModuleOf({insts});
    const auto move = [&](const Twin& in) {
        const InstList moving = in(Selection{insts}).insts;
        for (CLink* link : LinksBetween(moving)) {
            std::vector<Point> bends = link->BendPoints().All();
            for (Point& bend : bends)
                bend = bend + by;
            SetBends(*link, bends);
        }
        for (CInst* inst : moving)
            inst->SetPos(OnGridOrRefused(inst->GetPos() + by));
    };
    Perform("Move", module, move, ReachOfMove(module, insts));
}

void CSchematicModifier::Resize(CInst& inst, Size size)
{
    EditWithCopies("Resize", inst, [&](CInst& each) {
        const Size old = each.GetRect(1).GetSize();
        const InstList right = CollectRightNeighbours(each, size.width - old.width);
        const InstList below = CollectBelowNeighbours(each, size.height - old.height);
        each.SetWidth(size);
        kRightwards.Push(right, kRightwards.End(each));
        kDownwards.Push(below, kDownwards.End(each));
    });
}

CInstCustom& CSchematicModifier::MakeModule(InstList insts)
{
    CInstCustom& module = ModuleOf({insts});
    LeaveOutside(insts, module); // once for all copies, whose wireless links may differ
    CInstCustom* made = nullptr;
    Perform("Make Module", module, [&](const Twin& in) {
        made = &MakeModuleOf(in(Selection{insts}).insts);
        Uncover(*made, {}); // a panel among the components makes its box large
    });
    return *made;
}

InstList CSchematicModifier::Paste(CInstCustom& module, ByteSpan clipping, Point at)
{
    InstList pasted;
    Perform("Paste", module, [&](const Twin& in) {
        pasted = PasteClipping(in.Module(), clipping, at);
        for (CInst* inst : pasted)
            if (CInstCustom* inner = inst->AsModule())
                inner->ClearSyncIds();
        FindPlacesOnPanel(in.Module(), pasted);
    });
    return pasted;
}

InstList CSchematicModifier::PasteSynchronised(CInstCustom& module, const InstList& originals, Point at)
{
    if (std::ranges::none_of(originals, &CInst::AsModule))
        throw Refusal("Only modules are synchronised: copy one in this schematic first.");
    Bytes clipping;
    InstList pasted;
    Perform("Paste Synchronised", module, [&](const Twin& in) {
        if (clipping.empty()) {
            for (CInst* original : originals)
                if (CInstCustom* inner = original->AsModule(); inner && inner->GetSyncCount() == 0)
                    for (const int id = m_synth.NewInstanceId(); const Twin& twin : FindTwins(*inner))
                        twin.Module().SetSyncId(id);
            clipping = MakeClipping(originals);
        }
        pasted = PasteClipping(in.Module(), clipping, at);
        for (CInst* inst : pasted)
            if (CInstCustom* inner = inst->AsModule())
                KeepOutOfItself(*inner);
        FindPlacesOnPanel(in.Module(), pasted);
    });
    return pasted;
}

std::string CSchematicModifier::GetLabelText(CInst& inst)
{
    if (inst.GetKind() != Kind::ModuleInput)
        return inst.GetLabel();
    const std::string& caption = static_cast<CInstAllIn&>(inst).GetCaption();
    return caption.empty() ? inst.GetLabel()
                           : inst.GetLabel() + std::string(kBeforeCaption) + (caption == kNoCaption ? "" : caption);
}

void CSchematicModifier::SetLabelText(CInst& inst, const std::string& text)
{
    Edit("Label", *inst.GetParent(), inst, [&](CInst& each) {
        if (each.GetKind() != Kind::ModuleInput)
            return each.SetLabel(text);
        const size_t split = text.find(kBeforeCaption);
        const std::string caption = split == text.npos ? "" : text.substr(split + kBeforeCaption.size());
        each.SetLabel(text.substr(0, split));
        static_cast<CInstAllIn&>(each).SetCaption(split != text.npos && caption.empty() ? std::string(kNoCaption)
                                                                                        : caption);
    });
}

Connector* CSchematicModifier::FindChoosable(CInst& inst)
{
    std::vector<Connector*> found;
    for (int in = 0; in < inst.InputCount(); ++in)
        if (inst.IsInputTypeChoosable(in))
            found.push_back(&inst.In(in));
    for (int out = 0; out < inst.OutputCount(); ++out)
        if (inst.IsOutputTypeChoosable(out))
            found.push_back(&inst.Out(out));
    return found.size() == 1 ? found.front() : nullptr;
}

void CSchematicModifier::ChooseType(CInst& inst, ConnectorType type)
{
    Edit("Type", *inst.GetParent(), inst, [&](CInst& each) {
        const Connector* connector = FindChoosable(each);
        if (!connector)
            throw Refusal("That component has no type to choose.");
        const int index = connector->GetIndex();
        const bool isInput = index < each.InputCount() && connector == &each.In(index);

        isInput ? each.SetInputType(index, type) : each.SetOutputType(index, type);
        const Connector* outside = OutsideOf(each);
        if (!LinksCarry(*connector) || (outside && !LinksCarry(*outside)))
            throw Refusal("Its links can't carry " + std::string(GetConnTypeName(type)) + ". Take them away first.");
    });
}

// Links

void CSchematicModifier::Link(CInstOutput& start, CInstInput& end)
{
    RefuseUnlessLinkable(start, end);
    Perform("Link", *end.GetOwner().GetParent(),
            [&](const Twin& in) { FindPlacesBehind(ConnectOrRefuse(in(start), in(end))); });
}

void CSchematicModifier::Replug(CLink& link, CInstInput& end)
{
    if (&link.End() == &end)
        return;
    RefuseUnlessLinkable(link.Start(), end);
    Perform("Link", *end.GetOwner().GetParent(), [&](const Twin& in) {
        // The new one comes first: without a link, a connector may go, and a port forgets its type.
        const WeakRef<CLink> old = &in(link);
        const std::vector<Point> bends = old->BendPoints().All();
        CLink& replugged = ConnectOrRefuse(&old->Start(), in(end));
        SetBends(replugged, bends);
        if (old)
            in.Module().Contents().DeleteLink(*old.Get());
        if (replugged.IsAttached()) // or its connector went with the old one
            FindPlacesBehind(replugged);
    });
}

void CSchematicModifier::Bend(CLink& link, const std::vector<Point>& bends)
{
    CInstCustom& module = ModuleOf({{}, {&link}});
    const auto bend = [&](const Twin& in) { SetBends(in(link), bends); };
    Perform("Bend", module, bend, ReachOfMove(module, {}));
}

void CSchematicModifier::SetOrder(CLink& link, int order)
{
    Perform("Link Order", ModuleOf({{}, {&link}}), [&](const Twin& in) {
        CLink& moving = in(link);
        moving.End().MoveLink(moving.GetOrders().end, order);
        moving.NotifyEnds();
    });
}

// Whatever else changes one component

void CSchematicModifier::Edit(std::string name, CInstCustom& module, CInst& inst, const Change& change)
{
    Perform(std::move(name), module, [&](const Twin& in) { change(in(inst)); });
}

void CSchematicModifier::EditWithCopies(std::string name, CInst& inst, const Change& change)
{
    Edit(std::move(name), inst.AsModule() ? *inst.AsModule() : *inst.GetParent(), inst, change);
}

class CSchematicModifier::HandWork {
public:
    explicit HandWork(CSchematicModifier& modifier) : m_modifier(modifier) {}

    ~HandWork()
    {
        const Journey::Cause cause;
        const ScopedValue editing(m_modifier.m_isEditing, true);
        CSynth& synth = m_modifier.m_synth;
        const auto asAction = [&] {
            return Action("Edit", synth.GetCurrentModule(), ChangesSince(m_modifier.m_before, synth.Root()));
        };
        Action action = hasTyped ? m_modifier.Complete(asAction, Reach::Everything) : asAction();
        if (hasTyped || action.IsMoreThanShown())
            m_modifier.Record(std::move(action));
    }

    bool hasTyped = false;

private:
    CSchematicModifier& m_modifier;
    BackgroundFollower m_follower{m_modifier.m_before, m_modifier.m_synth.Root()};
};

std::shared_ptr<CSchematicModifier::HandWork> CSchematicModifier::StartHandWork()
{
    std::shared_ptr<HandWork> work = m_handWork.lock();
    if (!work && !m_isEditing)
        m_handWork = work = std::make_shared<HandWork>(*this);
    return work;
}

void CSchematicModifier::OnEditFinished(CInst& inst, const StringArray& before)
{
    if (const auto work = StartHandWork()) // the one that the edit is a part of
        work->hasTyped = true;             // even if the value is the same: sent again, it can overwrite others
    const StringArray values = inst.PropGetValues();
    if (values == before)
        return;
    const Journey::Cause cause;
    // What is set on a module's front panel is that copy's own, like its knobs.
    CInstCustom& module = *inst.GetParent();
    if (&module == &m_synth.GetCurrentModule() || inst.PropIsShown())
        for (const Twin& in : FindTwins(module))
            if (&in.Module() != &module)
                in(inst).PropSetValues(values);
}

void CSchematicModifier::OnChangedWithoutUndo()
{
    m_history.SetClean(false);
    m_synth.SetModified(true);
}

// History

void CSchematicModifier::Perform(std::string name, CInstCustom& module, const std::function<void(const Twin&)>& edit,
                                 Reach reach)
{
    const Journey::Cause cause;
    const ScopedValue editing(m_isEditing, true);
    const bool isFar = reach == Reach::Everything;
    CInstCustom& shown = isFar ? m_synth.GetCurrentModule() : module;
    CInstCustom& outermost = isFar ? m_synth.Root() : module;
    const BackgroundFollower follower(m_before, outermost, reach); // the edit may open a dialog, and so last long
    const auto asAction = [&] { return Action(name, shown, ChangesSince(m_before, outermost, reach)); };
    try {
        for (const Twin& twin : FindTwins(module))
            EditWithin(twin.Module(), [&] { edit(twin); });
    } catch (const Refusal&) {
        Action halfDone = asAction();
        GoTo(Action::kBefore, halfDone);
        m_history.Abandon(halfDone);
        throw;
    }
    Record(Complete(asAction, reach));
}

Action CSchematicModifier::Complete(const std::function<Action()>& asAction, Reach reach)
{
    if (reach == Reach::Everything) {
        WireUp();
        m_synth.Root().OnModuleLoaded();
        m_synth.Service<PropertyRows>().Follow();
    }
    Action action = asAction();
    bool isRewired = action.Rewires();
    if (isRewired)
        m_devices.FollowPorts();
    else if (reach == Reach::Everything) // a port may have moved past another
        isRewired = m_devices.Relink();
    if (CompileIf(isRewired)) // a compile sends listings, and they overwrite
        action = asAction();
    return action;
}

void CSchematicModifier::Record(Action action)
{
    if (action.IsEmpty())
        return;
    m_history.Push(std::move(action));
    m_synth.SetModified(true);
}

std::optional<CSchematicModifier::Changed> CSchematicModifier::Undo()
{
    if (!m_history.NextToUndo())
        return std::nullopt;
    return GoTo(Action::kBefore, m_history.StepBack());
}

std::optional<CSchematicModifier::Changed> CSchematicModifier::Redo()
{
    if (!m_history.NextToRedo())
        return std::nullopt;
    return GoTo(Action::kAfter, m_history.StepOn());
}

CSchematicModifier::Changed CSchematicModifier::GoTo(Action::Side side, Action& action)
{
    const ScopedValue editing(m_isEditing, true);
    Aftermath aftermath{.compile = [&] { CompileIf(action.Rewires()); }};
    if (action.GetReach() == Reach::Everything) {
        aftermath.compile = [&] { CompileIf(m_devices.FollowPorts() || action.Rewires()); };
        aftermath.wireUp = [&] { WireUp(); };
        aftermath.adapt = [&] {
            m_synth.Root().OnModuleLoaded();
            m_synth.Service<PresetManagers>().RefreshAll(); // another program may have been chosen since
            m_synth.Service<PropertyRows>().Follow();
            m_synth.Service<SynthAudio>().FollowSelection();
        };
    }
    CInstCustom* const module = action.GetModule();
    const bool isThere = module && module->IsLive(); // a row of a properties panel goes with that
    if (!action.IsEmpty() && (isThere || action.GetReach() == Reach::Everything))
        action.GoTo(side, m_synth.Root(), m_before, aftermath);
    m_synth.SetModified(!m_history.IsClean());
    return isThere ? Changed{module, action.FindChanged(*module)} : Changed{&m_synth.Root()};
}

void CSchematicModifier::MarkSaved()
{
    m_history.SetClean(true);
    m_synth.SetModified(false);
}

void CSchematicModifier::WireUp()
{
    m_synth.Root().ForEachModule(&CInstCustom::RecalcSize);
    RelinkAllWireless(m_synth);
}

bool CSchematicModifier::CompileIf(bool isRewired)
{
    const bool compiles = isRewired || m_synth.OwesCompile();
    if (compiles) {
        m_synth.Service<MidiWays>().ReleaseLostKeys();
        StreamsOf(m_synth).RefreshEngine();
        m_history.DestroyAbandoned();
    }
    m_synth.Redraw();
    return compiles;
}
