/*
 * Checks what passes over links between source and sink probes. Values are pulled: a test fills in
 * a source's fields and then asks an input or output for the value, under a new id each time.
 * Triggers and mouse messages are pushed from a source's output, and the sinks count them or react
 * through callbacks. As making a link may already trigger the sink, a test that counts triggers
 * has to allow for that.
 */
#include "wiring_fixture.h"

#include "model/messages/mouse_message.h"
#include "platform/files/settings.h"

#include <climits>

using Connectors = WiringFixture;

TEST_F(Connectors, CombineSeveralLinksByType)
{
    // Links one new source for each value to a single sink and returns the sink's input. `set`
    // names the probe's field that takes the value. The links are made in the order of the values,
    // which decides how strings are joined.
    const auto feed = [&](ConnectorType type, auto set, auto... values) -> CInstInput& {
        Probe& sink = Sink(type);
        const auto add = [&](auto value) {
            Probe& source = Source(type);
            source.*set = value;
            Link(source, sink);
        };
        (add(values), ...);
        return sink.In(0);
    };
    EXPECT_EQ(feed(Float, &Probe::number, 1.5f, 2.25f).GetFloat(NewId()), 3.75f);
    // The sum wraps around at the end of the range: INT_MAX + 1 gives INT_MIN.
    EXPECT_EQ(feed(Int, &Probe::integer, INT_MAX, 1).GetInt(NewId()), INT_MIN);
    EXPECT_TRUE(feed(Boolean, &Probe::integer, 0, 1, 0).GetBoolean(NewId()));
    // Arrays are added element by element, and the longest sets the length: 10+1, 20+2, 3. The
    // source without an array is passed over.
    EXPECT_EQ(*feed(FloatArray, &Probe::floats, ::FloatArray{10, 20}, std::nullopt, ::FloatArray{1, 2, 3})
                   .GetFloatArray(NewId()),
              (::FloatArray{11, 22, 3}));
    EXPECT_EQ(*feed(StringArray, &Probe::texts, ::StringArray{"a", "b"}, ::StringArray{"x"}).GetStringArray(NewId()),
              (::StringArray{"ax", "b"}));

    CInstInput& joined = feed(String, &Probe::text, "ab", "cd");
    EXPECT_EQ(joined.GetString(NewId()), "abcd");
    // Moves the second link to the front, so the texts join in the new order.
    joined.MoveLink(1, 0);
    EXPECT_EQ(joined.GetString(NewId()), "cdab");
}

TEST_F(Connectors, ConvertBetweenValueTypes)
{
    // A float just short of a whole number counts as that number: 2.999995 becomes 3, but 2.99998
    // is cut to 2. One too large for an int gives INT_MIN. An array converts to its length, here
    // 2. A text gives the number it begins with, yet as a Boolean "yes" is true and "1" is false.
    const struct {
        ConnectorType type;
        float number;
        const char* text;
        float asFloat;
        int asInt;
        bool asBoolean;
        const char* asString;
    } cases[] = {
        {Float, 2.999995f, "", 2.999995f, 3, true, "2.99999"},
        {Float, -2.999995f, "", -2.999995f, -3, true, "-2.99999"},
        {Float, 2.99998f, "", 2.99998f, 2, true, "2.99998"},
        {Float, 3e9f, "", 3e9f, INT_MIN, true, "3e+09"},
        {Int, -7, "", -7, -7, true, "-7"},
        {Boolean, 5, "", 1, 1, true, "True"},
        {Trigger, 5, "x", 0, 0, false, ""},
        {String, 0, " 42.5abc", 42.5f, 42, false, " 42.5abc"},
        {String, 0, "yes", 0, 0, true, "yes"},
        {String, 0, "1", 1, 1, false, "1"},
        {FloatArray, 0, "", 2, 2, false, "0.500000\r\n-1.000000\r\n"},
        {StringArray, 0, "", 2, 2, false, "Größe\r\n∞\r\n"},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.asString);
        Probe& source = Source(given.type);
        source.number = given.number;
        // A Float source gets 0 here, so its answers can come only from `number`. This also keeps
        // 3e9, which no int can hold, from being converted.
        source.integer = given.type == Float ? 0 : given.number;
        source.text = given.text;
        source.floats = {0.5f, -1};
        // The first text is in single-byte Latin letters and must come out as UTF-8, while the
        // second is UTF-8 already and must stay as it is. The final e is written \x65 because a
        // plain e would be read as another digit of \xDF.
        source.texts = {"Gr\xF6\xDF\x65", "∞"};
        EXPECT_EQ(source.Out(0).GetFloat(NewId()), given.asFloat);
        EXPECT_EQ(source.Out(0).GetInt(NewId()), given.asInt);
        EXPECT_EQ(source.Out(0).GetBoolean(NewId()), given.asBoolean);
        EXPECT_EQ(source.Out(0).GetString(NewId()), given.asString);
    }

    Probe& third = Source(Float);
    third.number = 1.0f / 3;
    // Comes after the table, whose texts, such as 2.99999, are in the shorter form.
    GetAppSettings().displayExactFloats = true;
    EXPECT_EQ(third.Out(0).GetString(NewId()), "0.33333334");
}

TEST_F(Connectors, ANewLinkTriggersAValueInputButNoStreamInput)
{
    Probe &value = Sink(Float), &stream = Sink(Mono);
    Link(Source(Float), value);
    Link(Source(Float), stream);
    EXPECT_EQ(value.triggers, 1);
    EXPECT_EQ(stream.triggers, 0);
}

TEST_F(Connectors, AReceiverMayDeleteLinksWhileATriggerGoesOut)
{
    Probe& source = Source(Trigger);
    Probe* sinks[] = {&Sink(Trigger), &Sink(Trigger), &Sink(Trigger), &Sink(Trigger)};
    for (Probe* sink : sinks) {
        Link(source, *sink);
        // Forgets the trigger that making the link may have caused.
        sink->triggers = 0;
    }
    sinks[1]->onTrigger = [&](int) {
        // While the trigger is under way, this deletes the link of a sink already reached, the
        // link it arrived by, and one still to come. Sink 2 must not be skipped when the list
        // shrinks, and sink 3 must not be reached any more.
        for (const int gone : {0, 1, 3})
            root.Contents().DeleteLink(*sinks[gone]->In(0).Links()[0]);
    };
    source.Out(0).SendTrigger(NewId());

    for (const int reached : {0, 1, 2})
        EXPECT_EQ(sinks[reached]->triggers, 1) << reached;
    EXPECT_EQ(sinks[3]->triggers, 0);
}

TEST_F(Connectors, TheMouseGoesToTheTopmostAndADragToWhoCapturedIt)
{
    Probe &view = Source(View), &below = Sink(View), &above = Sink(View);
    Link(view, below);
    Link(view, above);
    std::string heard;
    below.onMouse = [&](CMouseMsg&) { heard += 'b'; };
    above.onMouse = [&](CMouseMsg& message) {
        heard += 'a';
        // Only a right click is stopped here; a left click goes on to the sink below.
        message.stop = message.code == MouseCode::RightDown;
    };
    const auto send = [&](MouseCode code) {
        CMouseMsg message{code};
        view.Out(0).MouseEvent(NewId(), message);
        return std::exchange(heard, "");
    };

    // `above` was linked last, so it lies on top and hears the click first.
    EXPECT_EQ(send(MouseCode::RightDown), "a");
    // Nobody has captured the mouse yet, so a captured move reaches no one.
    EXPECT_EQ(send(MouseCode::CapturedMove), "");
    below.In(0).SetMouseCapture(NewId());
    EXPECT_EQ(send(MouseCode::CapturedMove), "b");
    EXPECT_EQ(send(MouseCode::LeftDown), "ab");
    // After the new click the capture is gone, and the move is lost again.
    EXPECT_EQ(send(MouseCode::CapturedMove), "");
}
