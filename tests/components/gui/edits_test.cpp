/// What the user does to components in the schematic itself.

#include "hand_fixture.h"

#include "engine/devices/midi/device_lists.h"
#include "model/references/reference.h"
#include "platform/application.h"
#include "platform/files/settings.h"
#include "platform/threads/ui_thread.h"
#include "platform/widgets/in_place_editor.h"
#include "support/sound/voice_patch.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using Typing = HandTest;
using Dragging = HandTest;

TEST_F(Typing, EveryKeyActsAndAllOfThemAreOneEdit)
{
    const Ingredient box = root.Add(Kind::Float, {4, 4}).Holding(440);
    const Probe& heard = Listen(box);
    Click(box);
    Click(box);
    EXPECT_EQ(heard.triggers, 0);

    Type("1.5");
    EXPECT_EQ(FloatOf(box), 1.5f);
    EXPECT_THAT(view.edits, IsEmpty());
    Type(std::string("0") + kDownKey + "\n");
    EXPECT_EQ(heard.triggers, 4);
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*box, {"440"}, {"1.5"}}));
    EXPECT_EQ(view.keys, 0);

    Type("a");
    EXPECT_EQ(view.keys, 1);
}

TEST_F(Typing, TabStepsThroughTheBoxesAndEscapeCancels)
{
    const Ingredient first = root.Add(Kind::String, {4, 4}), last = root.Add(Kind::Int, {4, 20});
    root.Add(Kind::Boolean, {4, 12});
    root.Add(Kind::Float, {4, 200}); // out of sight
    Click(first);
    Type(std::string("a\t12abc") + kBackTabKey + "b" + kEscapeKey);

    EXPECT_THAT(view.edits, ElementsAre(Edit{&*first, {""}, {"a"}}, Edit{&*last, {"0"}, {"12abc"}}));
    EXPECT_EQ(TextOf(first), "a");
    EXPECT_EQ(FloatOf(last), 12);
}

TEST_F(Typing, IntoALinkedBoxOutlivesALoad)
{
    (root.Add(Kind::Code) >> root.Add(Kind::Float)).Holding(5);
    const Recipe module = root.Module({4, 4});
    (module.Add(Kind::ModuleGui)[1] >> module.Add(Kind::Int)).Holding(77);
    const auto loaded = Reloaded();
    EXPECT_EQ(loaded->Root().FindChildByKind(Kind::Float)->R2L_GetFloat(0, 0), 5);
    EXPECT_EQ(loaded->Root().FindChildByKind(Kind::Module)->AsModule()->FindChildByKind(Kind::Int)->R2L_GetInt(0, 0),
              77);
}

TEST_F(Typing, IsOverruledByWhatAFileCannotKnow)
{
    (root.Add(Kind::MidiInDevices) >> root.Add(Kind::Int)).Holding(77);
    const auto loaded = Reloaded();
    EXPECT_EQ(loaded->Root().FindChildByKind(Kind::Int)->R2L_GetInt(0, 0), std::ssize(MidiInDeviceList().Names()));
}

TEST_F(Typing, AnEditorClosesBeforeItsComponentGoes)
{
    for (const Kind kind : {Kind::String, Kind::TextBox, Kind::MultiLineEdit, Kind::Code}) {
        const Recipe module = root.Module({4, 4});
        Click(module.Add(kind, {4, 4}), {3, 2});
        view.edits.clear();
        view.keys = 0;
        Type("x");
        root->Contents().DeleteInst(*module);
        Type("y");
        EXPECT_EQ(std::pair(view.edits.size(), view.keys), std::pair(size_t{1}, 1)) << static_cast<int>(kind);
    }
    Click(root.Add(Kind::Code, {4, 4})); // and this one with the whole schematic
    Type("z");
}

TEST_F(Typing, EndsWhenAKeyOpensADialogWhichOutlivesTheEditor)
{
    for (const Kind kind : {Kind::String, Kind::TextBox}) {
        const Ingredient box = root.Add(kind, {4, 4});
        Listen(box).onTrigger = [](int) {
            PostToUiThread(EndInPlaceEdit); // as the dialog takes the keyboard
            PostToUiThread([] { Application::Quit(); });
            Application::Run();
        };
        Click(box);
        Type("5");
        EXPECT_THAT(view.edits, ElementsAre(Edit{&*box, {""}, {"5"}}));
        view.edits.clear();
        root->Contents().DeleteInst(*box);
    }
}

TEST_F(Typing, MayEndWhileTheDialogOfASaveIsOpen)
{
    for (const Kind kind : {Kind::String, Kind::TextBox}) {
        const Ingredient box = root.Add(kind, {4, 4});
        view.onKey = [&] {
            PostToUiThread([&] { Type("5"); });
            PostToUiThread([&] { root->Contents().RemoveInst(*box); }); // as by a timer
            PostToUiThread([] { Application::Quit(); });
            Application::Run();
        };
        Click(box);
        Type(kSaveKey);
    }
}

TEST_F(Typing, ThroughAReferenceChangesOnlyItsOwnText)
{
    const Recipe module = root.Module({}, "M");
    const Ingredient box = module.Add(Kind::StringVariable, {4, 4}).Holding("own");
    const Ingredient child = root.Add(Kind::Pointer) >> root.Add(Kind::Child);
    auto& reference = (Text("M") >> child[1] >> root.Add(Kind::Reference)).As<CInstReference>();
    Drawn({10, 10}, [&](Graphics& graphics) { reference.Draw(graphics, 8); });
    synth.OpenModule(reference);

    Click(box);
    Type("copy\n");
    EXPECT_EQ(box->Out(0).GetString(synth.NewTriggerId(), &reference), "copy");
    EXPECT_EQ(TextOf(box), "own");
}

TEST_F(Typing, APastedTextLosesOnlyItsLastLineBreakInAFieldOfOneLine)
{
    const Ingredient box = Text("an older paste\n");
    Click(box);
    Type(std::string(kPasteKey) + "!", "two\r\nlines\r\n");
    EXPECT_EQ(TextOf(box), "two\r\nlines!");

    box->SetPos({2, 2});
    const auto draw = [&](Graphics& graphics) { box->Draw(graphics, 10); };
    const Image shown = Drawn({200, 60}, draw);
    box.Holding("two");
    EXPECT_EQ(LargestDifference(shown, Drawn({200, 60}, draw)), 0) << "the first line";
}

TEST_F(Typing, ATextHasLinesThatKeepTheirIndentation)
{
    const Ingredient box = root.Add(Kind::TextBox, {4, 4});
    const Probe& heard = Listen(box);
    Click(box);
    Type(std::string(" 1,2\n") + kPasteKey + "3" + kEscapeKey);

    EXPECT_EQ(TextOf(box), " 1,2\r\n 3");
    EXPECT_THAT(*heard.In(0).GetFloatArray(0), ElementsAre(1, 2, 3));
    EXPECT_EQ(heard.triggers, 6);
    for (const auto& [text, truth] : {std::pair("yes", true), {" yes", false}, {"1", false}})
        EXPECT_EQ(box.Holding(text)->R2L_GetBoolean(0, 0), truth) << text;
}

TEST_F(Typing, ALineIsDrawnWithTheCharactersOfItsText)
{
    const Ingredient box = root.Add(Kind::TextBox, {2, 2});
    const auto shown = [&](const std::string& text) {
        box.Holding(text);
        return Drawn({200, 100}, [&](Graphics& graphics) { box->Draw(graphics, 10); });
    };
    EXPECT_EQ(LargestDifference(shown("Spa\xDF\x85\n\xD6l"), shown("Spaß…\nÖl")), 0);
    const std::string twelve = "вычислитель ";
    for (const std::string before : {"", "-"})
        EXPECT_EQ(LargestDifference(shown(before + twelve), shown(before + twelve + twelve + twelve)), 0);
}

TEST_F(Typing, CodeIsHeardWhenTheEditEndsOrAtOnce)
{
    const Ingredient code = root.Add(Kind::Code, {4, 4}).Holding("streamout out; out = 0.25;");
    const Ingredient output = code[1] >> AddOwn<TestOutput>(root);
    root.Finish();
    const auto level = [&] { return output.As<TestOutput>().Play(1).front(); };
    constexpr PointF kBehindTheText{20.5f, 10};
    code.Sized({80, 20});

    Click(code, kBehindTheText + PointF{50, 0});
    Type("\b\b\b5;");
    EXPECT_EQ(level(), 0.25f);
    EXPECT_THAT(TextOf(code), testing::Not(testing::HasSubstr("0.25")));
    Type(kEscapeKey);
    EXPECT_EQ(level(), 0.5f);

    const ScopedValue eager(GetAppSettings().compileAsYouType, true);
    Click(code, kBehindTheText + PointF{50, 0});
    Type("\b\b75;");
    EXPECT_EQ(level(), 0.75f);
    Type("\t");

    ASSERT_EQ(view.edits.size(), 2u);
    code->PropSetValues(view.edits.front().before);
    EXPECT_EQ(level(), 0.25f);
}

TEST_F(Typing, AFloatsValuesBringItBackExactly)
{
    const Ingredient box = root.Add(Kind::Float), copy = root.Add(Kind::Float);
    for (const double number : {1 / 3.0, 16'777'215.0, -1e-42, 1e39}) {
        copy->PropSetValues(box.Holding(number)->PropGetValues());
        EXPECT_EQ(FloatOf(copy), FloatOf(box));
    }
}

TEST_F(Typing, AListThatWasPulledOutlivesItsText)
{
    const Ingredient box = root.Add(Kind::String).Holding("1,2,3");
    const Probe& reader = Listen(box);
    const auto pull = [&] { return reader.In(0).GetFloatArray(synth.NewTriggerId()); };
    const auto* list = pull();
    box.Holding("4"); // as the next pull of the same component may
    EXPECT_THAT(*list, ElementsAre(1, 2, 3));
    EXPECT_THAT(*pull(), ElementsAre(4));
}

TEST_F(Dragging, ASpinnerFollowsThePointerFromWhereItStarted)
{
    struct Case {
        Kind kind;
        PointF pixels;
        float change;
    };
    constexpr PointF kSpinner{10.5f, 1};
    for (const auto& [kind, pixels, change] : {Case{Kind::Int, {0, 25}, -2},
                                               {Kind::Int, {0, -25}, 3},
                                               {Kind::Int, {64, 17}, -199},
                                               {Kind::Int, {400, 7}, 0},
                                               {Kind::Float, {-16, -25}, 1.893f},
                                               {Kind::Float, {20, 17}, -5}}) {
        const Ingredient box = root.Add(kind, {20, 20}).Holding(10);
        view.edits.clear();
        Drag(box, kSpinner, kSpinner + pixels / kZoom);
        EXPECT_NEAR(FloatOf(box), 10 + change, 1e-3) << pixels.x << ", " << pixels.y;
        EXPECT_EQ(view.edits.size(), change != 0);
    }
}

TEST_F(Dragging, ClicksFlipABooleanAndPickAnIndex)
{
    const Ingredient flag = root.Add(Kind::Boolean), list = Text("b, a ,c");
    const Ingredient selector = flag >> root.Add(Kind::IndexSelector)["Sort"];
    Click(flag);
    list >> selector;
    Probe& heard = Listen(selector, 1);
    Click(selector, {3, 5});
    Click(selector, {3, 5});

    EXPECT_EQ(TextOf(selector, 1), "b");
    EXPECT_EQ(heard.triggers, 1);
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*flag, {"False"}, {"True"}}, Edit{&*selector, {"0"}, {"1"}}));
    root->Contents().DeleteInst(heard);
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::IndexSelector)->R2L_GetString(0, nullptr, 1), "b");

    Text("c") >> selector["Set"];
    EXPECT_EQ(FloatOf(selector), 2);
    list.Holding("x,y");
    EXPECT_EQ(TextOf(selector, 1), "x");
}

TEST_F(Dragging, AnIndexSelectorIsReadOnLoadingBeforeItsTurn)
{
    const Ingredient reader = root.Add(Kind::IndexSelector), source = root.Add(Kind::IndexSelector);
    Text("a,b") >> source["List"];
    source[1] >> reader["List"];
    EXPECT_EQ(TextOf(reader, 1), "a");
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::IndexSelector)->R2L_GetString(0, nullptr, 1), "a");
}

TEST_F(Dragging, AnIndexSelectorKeepsItsChoiceForAListThatComesAfterLoading)
{
    const Ingredient list = root.Add(Kind::FileDialog).Holding("a,b"); // which isn't saved
    Click(list >> root.Add(Kind::IndexSelector), {3, 5});
    const auto loaded = Reloaded();
    loaded->Root().FindChildByKind(Kind::FileDialog)->PropSetValues({"a,b"});
    EXPECT_EQ(loaded->Root().FindChildByKind(Kind::IndexSelector)->R2L_GetString(0, nullptr, 1), "b");
}

TEST_F(Dragging, ASliderGivesItsValueToLaterVoices)
{
    const VoicePatch patch(root);
    const Ingredient slider = root.Add(Kind::Slider, {4, 4});
    patch.Product(patch.voices["Vel"], slider) >> patch.mix;
    root.Finish();
    patch.NoteOn(60);
    const float half = patch.Play(1).front();

    Drag(slider, {10, 2}, {99, 2});
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*slider, {"0.5"}, {"1"}}));
    EXPECT_EQ(patch.Play(1).front(), half);
    patch.NoteOn(62);
    EXPECT_FLOAT_EQ(patch.Play(1).front(), 3 * half);
    EXPECT_GT(half, 0);
}

TEST_F(Dragging, AnEnvelopesCornersStayWithinTheirStages)
{
    const Ingredient envelope = root.Add(Kind::AdsrControl, {4, 4});
    Drag(envelope, {2.5f, 7}, {-9, 7});    // the attack, which takes the others along
    Drag(envelope, {2.5f, 4.5f}, {99, 1}); // the decay and the sustain
    Drag(envelope, {8.5f, 2}, {7.75f, 2});
    EXPECT_THAT(envelope->PropGetValues(), ElementsAre("0", "1", "1", "0.25"));
    EXPECT_EQ(view.edits.size(), 3u);
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::AdsrControl)->PropGetValues(), envelope->PropGetValues());
}

TEST_F(Dragging, AnEnvelopeKeepsItsTimesAndNeverOvershoots)
{
    const VoicePatch patch(root);
    const Ingredient envelope = root.Add(Kind::AdsrControl);
    patch.Product(patch.Product(patch.voices["Vel"], patch.Float(0)), envelope) >> patch.mix;
    envelope >> patch.mix;
    root.Finish();

    for (const float time : {0.0f, 0.04f, 0.15f, 0.5f}) {
        const std::string text = std::to_string(time);
        const int length = (std::pow(1e5, time) - 1) / 99'999 * 400'000 + 1;
        envelope->PropSetValues({text, text, "0.5", text});
        patch.NoteOn(60);
        const auto held = patch.Play(2 * length + 32);
        patch.NoteOff(60);
        const auto released = patch.Play(length + 32);
        patch.Play(4);

        EXPECT_NEAR(std::ranges::max(held), 1, 1e-3) << time;
        EXPECT_NEAR(std::ranges::max_element(held) - held.begin(), length, 8) << time;
        EXPECT_EQ(held.back(), 0.5f) << time;
        EXPECT_GE(std::min(std::ranges::min(held), std::ranges::min(released)), 0) << time;
        EXPECT_NEAR(std::ranges::find(released, 0) - released.begin(), length, 8) << time;
        EXPECT_FALSE(patch.HasProcesses()) << time;
    }
}

} // namespace
