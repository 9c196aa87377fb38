/// What a hand feels in the editor at 1280 by 800: each step of a gesture, from its event to the finished picture, must
/// fit into a frame of 16 ms.
#include "app/editor_document.h"
#include "catalogue/kinds.h"
#include "components/factory.h"
#include "editor/editing/clipping.h"
#include "editor/window/editor_wnd.h"
#include "engine/offline/offline_hardware.h"
#include "model/recipe.h"
#include "platform/files/files.h"
#include "ratios.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

using Open = std::function<LoadedModule()>;

LoadedModule Synth()
{
    return OpenModuleFile(GetPluginFolder() + "/../examples/synth.vlm", GetComponentFactory());
}

/// 255 components, all in sight, and 500 links to the next two columns.
LoadedModule Full()
{
    constexpr int kRows = 15, kLinks = 500;
    constexpr Kind kKinds[] = {Kind::StreamAdd, Kind::StreamMultiply, Kind::Glide};
    auto synth = std::make_unique<CSynth>(GetComponentFactory());
    CInstCustom& root = synth->Root();
    for (int index = 0; index < CInstCustomContents::kMostInsts; ++index)
        root.AddInst(kKinds[index % 3], {3 + index / kRows * 7, 2 + index % kRows * 6});
    std::mt19937 random;
    for (int link = 0; link < kLinks; ++link) {
        const int from = random() % (root.Insts().size() - 2 * kRows);
        root.Contents().AddLink(root.Insts()[from]->Out(0),
                                root.Insts()[from + kRows + random() % kRows]->In(link % 2));
    }
    return {{}, std::move(synth)};
}

/// A box in sight, and beside it a module that holds the synth's keyboard, of 1,938 components, so many times.
LoadedModule BesideKeyboards(int count)
{
    auto synth = std::make_unique<CSynth>(GetComponentFactory());
    const Recipe root(*synth), shelf = root.Module();
    const LoadedModule played = Synth();
    const auto keyboard = std::ranges::find(played.synth->Root().Insts(), "Keyboard", &CInst::GetLabel);
    const Bytes clipping = MakeClipping({keyboard->get()});
    while (count-- > 0)
        PasteClipping(*shelf, clipping, {});
    root.Add(Kind::Float, {20, 20});
    return {{}, std::move(synth)};
}

struct Session {
    explicit Session(const Open& open) : document(open(), {}) { editor.GetWindow().GetPicture(); }

    void Time(benchmark::State& state, const std::function<void(int step)>& step)
    {
        for (int count = 0; auto _ : state) {
            step(count++);
            editor.GetWindow().GetPicture();
        }
    }

    /// Presses at a point of the grid, and moves to and fro.
    void Drag(benchmark::State& state, PointF from)
    {
        const Point start = Rounded(editor.Schematic().GetViewport().ToPixels(from));
        editor.OnMouse({MouseAction::LeftDown, start});
        if (!editor.Schematic().IsDragging())
            state.SkipWithError("nothing was picked up");
        Time(state, [&](int step) { editor.OnMouse({MouseAction::Move, start + Point{8 + step % 64, 8}}); });
    }

    void Wheel(float notches, Modifiers modifiers = {})
    {
        editor.OnMouse({MouseAction::Wheel, editor.Schematic().GetBounds().Centre(), modifiers, {0, notches}});
    }

    OfflineHardware hardware{{}};
    HardwareScope scope{hardware};
    EditorDocument document;
    EditorWnd editor{document.Modifier()};
};

void EditorDragAll(benchmark::State& state, Open open)
{
    Session session(open);
    session.editor.Schematic().Selected().SetAll(session.editor.Module());
    session.Drag(state, ToRectF(session.editor.Module().Insts().front()->GetRect(1)).Centre());
}

void EditorDragLink(benchmark::State& state, Open open)
{
    Session session(open);
    session.Drag(state, ToPointF(session.editor.Module().Insts().front()->Out(0).GetPos()));
}

void EditorScroll(benchmark::State& state, Open open)
{
    Session session(open);
    session.Time(state, [&](int step) { session.Wheel(step % 4 < 2 ? -1 : 1); });
}

/// While the wheel turns the picture is stretched; the redraw below follows once it rests.
void EditorZoom(benchmark::State& state, Open open)
{
    Session session(open);
    session.Wheel(1, {.control = true});
    session.Time(state, [&](int step) { session.Wheel(step % 2 ? -1 : 1, {.control = true}); });
}

void EditorRedraw(benchmark::State& state, Open open)
{
    Session session(open);
    session.Time(state, [&](int) { session.editor.RedrawAll(); });
}

/// Two keys by turns, once a box has been moved.
void MoveByKeys(benchmark::State& state, KeyEvent back, KeyEvent forth)
{
    Session session([&] { return BesideKeyboards(state.range(0)); });
    session.editor.Schematic().Selected().Set({session.editor.Module().Insts().back().get()});
    session.editor.OnKey({.virtualKey = VirtualKey::kRight});
    session.Time(state, [&](int step) { session.editor.OnKey(step % 2 ? forth : back); });
}

void EditorArrowKey(benchmark::State& state)
{
    MoveByKeys(state, {.virtualKey = VirtualKey::kLeft}, {.virtualKey = VirtualKey::kRight});
}
BENCHMARK(EditorArrowKey)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);
const Ratio kArrowKey("an arrow key among 20,000 components, to one among 2,000", "EditorArrowKey/10",
                      "EditorArrowKey/1");

void EditorUndoneMove(benchmark::State& state)
{
    MoveByKeys(state, {.virtualKey = 'Z', .modifiers{.control = true}},
               {.virtualKey = 'Y', .modifiers{.control = true}});
}
BENCHMARK(EditorUndoneMove)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);
const Ratio kUndoneMove("undoing a move among 20,000 components, to doing it", "EditorUndoneMove/10",
                        "EditorArrowKey/10");

#define IN_BOTH(gesture)                                                                                               \
    BENCHMARK_CAPTURE(gesture, full, Full)->Unit(benchmark::kMillisecond);                                             \
    BENCHMARK_CAPTURE(gesture, synth, Synth)->Unit(benchmark::kMillisecond)

IN_BOTH(EditorDragAll);
IN_BOTH(EditorDragLink);
IN_BOTH(EditorScroll);
IN_BOTH(EditorZoom);
IN_BOTH(EditorRedraw);

const Ratio kScroll("a scroll in a full module, against drawing all of it", "EditorScroll/full", "EditorRedraw/full");

} // namespace
