// What each small component does, as a script and its transcript.
//
//     2=text   input 2 has this value from now on        ?   pulls every output
//     2!text   the same, and a trigger; 2! has no value  ~   goes on with a copy made from the record
//     2^       a trigger with the same id again
//
// The transcript has "1=value" for a trigger from output 1, "1'=value" if its id is a new one, and "." for silence.

#include "support/schematic.h"
#include "support/sound/stream_rig.h"

#include "catalogue/symbol.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

using Type = ConnectorType;

template <class Array>
std::string Listed(const Array* array)
{
    if (!array)
        return "none";
    std::ostringstream text;
    text.precision(4);
    for (const auto& entry : *array)
        text << (&entry == array->data() ? "" : ",") << entry;
    return "[" + text.str() + "]";
}

std::string ValueAt(CInstInput& input, int id)
{
    switch (input.GetType()) {
    case Type::Trigger:
    case Type::View: return "";
    case Type::FloatArray: return "=" + Listed(input.GetFloatArray(id));
    case Type::IntArray: return "=" + Listed(input.GetIntArray(id));
    case Type::StringArray: return "=" + Listed(input.GetStringArray(id));
    case Type::Template: return "=" + Format("%g/%d", input.GetFloat(id), input.GetInt(id));
    default: return "=" + input.GetString(id);
    }
}

/// Answers every pull from a text.
struct Source : WithConnectors<CInst> {
    Source(const Placement& placement, Type type) : WithConnectors(placement, {}, {type}) {}

    float R2L_GetFloat(int, int) override { return LeadingReal(text); }
    int R2L_GetInt(int, int) override { return LeadingInt(text); }
    bool R2L_GetBoolean(int, int) override { return text == "1"; }
    std::string R2L_GetString(int, CInstReference*, int) override { return text; }
    const FloatArray* R2L_GetFloatArray(int, int) override { return Parsed(floats, LeadingReal); }
    const IntArray* R2L_GetIntArray(int, int) override { return Parsed(ints, LeadingInt); }
    const StringArray* R2L_GetStringArray(int, int) override { return Parsed(texts, std::identity()); }

    template <class Array>
    const Array* Parsed(Array& array, auto parse)
    {
        array.clear();
        std::ranges::transform(SplitString(text, ","), std::back_inserter(array), parse);
        return text == "none" ? nullptr : &array;
    }

    std::string text;
    FloatArray floats;
    IntArray ints;
    StringArray texts;
};

class Performance : public WithConnectors<CInst> {
public:
    Performance(const Placement& placement, Kind kind) : WithConnectors(placement, {}, {}), m_kind(kind) {}
    bool KeepsWhenUnlinked() const override { return true; } // so that a recast is no trigger

    std::string Play(std::string_view script)
    {
        Cast(*GetParent()->AddInst(m_kind, {}));
        for (const std::string& step : SplitString(script, " "))
            Take(step);
        return std::string(Trim(m_transcript));
    }

private:
    void Cast(CInst& actor)
    {
        m_actor = &actor;
        for (const auto& output : actor.Outputs()) {
            if (output->GetIndex() == InputCount())
                AddInput(std::make_unique<CInstInput>(*this, Pin{output->GetType()}));
            GetParent()->Contents().AddLink(*output, In(output->GetIndex()));
        }
        for (const auto& [in, source] : m_sources)
            GetParent()->Contents().AddLink(source->Out(0), actor.In(in));
    }

    Source& SourceOf(int in)
    {
        Source*& source = m_sources[in];
        if (!source) {
            source = &AddOwn<Source>(Recipe(*GetParent()), m_actor->In(in).GetType()).As<Source>();
            GetParent()->Contents().AddLink(source->Out(0), m_actor->In(in));
        }
        return *source;
    }

    void Take(const std::string& step)
    {
        if (step == "?") {
            for (const auto& input : Inputs())
                if (const std::string value = ValueAt(*input, NewTriggerId()); !value.empty())
                    m_transcript += " ?" + value.substr(1);
        } else if (step == "~") {
            ArchiveWriter record;
            m_actor->SaveExtra(record);
            const Kind kind = m_actor->GetKind();
            GetParent()->Contents().DeleteInst(*m_actor);

            const ScopedValue unheard(m_transcript, std::string()); // what it sends when it has been loaded
            const auto loading = GetSynth().Loading();
            CInst& copy = *GetParent()->AddInst(kind, {});
            ArchiveReader archive(record.Written());
            copy.LoadExtra(archive, GetSchematicVersion());
            Cast(copy);
            GetSynth().RunAfterLoadQueue();
        } else {
            const size_t sign = step.find_first_of("=!^");
            Source& source = SourceOf(LeadingInt(step));
            if (sign + 1 < step.size() || step[sign] == '=')
                source.text = step.substr(sign + 1);
            if (step[sign] != '=')
                Trigger(source, step[sign] == '!' ? NewTriggerId() : m_id);
        }
    }

    void Trigger(Source& source, int id)
    {
        const size_t before = m_transcript.size();
        source.Out(0).SendTrigger(m_id = id);
        if (m_transcript.size() == before)
            m_transcript += " .";
    }

    void L2R_Trigger(int id, int in) override
    {
        m_transcript += Format(" %d%s", in, id == m_id ? "" : "'") + ValueAt(In(in), id);
    }

    Kind m_kind;
    CInst* m_actor = nullptr;
    std::map<int, Source*> m_sources;
    int m_id = 0;
    std::string m_transcript;
};

struct Scene {
    Kind kind;
    const char *script, *transcript;
};

void Play(std::initializer_list<Scene> scenes)
{
    for (const auto& [kind, script, transcript] : scenes) {
        CSynth synth(GetComponentFactory());
        EXPECT_EQ(AddOwn<Performance>(Recipe(synth), kind).As<Performance>().Play(script), transcript)
            << GetSymbol(kind)->GetIdentifier() << ": " << script;
    }
}

using K = Kind;

} // namespace

// clang-format off

TEST(Scripts, Numbers)
{
    Play({
        {K::FloatAdd,         "0=1 1!2 0^ 0!5",              "0=3 . 0=7"},
        {K::Sin,              "0!0 0=1 0^ ?",                "0=0 . ?0.841471"},
        {K::Log10,            "0!100 0=1000 ?",              "0=2 ?2"},
        {K::FloatPower,       "0=2 1!3 1=4 ? 1!",            "0=9 ?9 0=16"},
        {K::PitchToFrequency, "0!57 0^69",                   "0=0.00997732 0=0.0199546"},
        {K::RandomNumber,     "1!1 0! 0^ 0! ~ ?",            ". 0=41 . 0=18467 ?18467"},
        {K::FloatStack,       "2! 0!4 1! 0=5 1^ 2! ~ ?",     "0=0 1=0 . 0=4 1=1 0=5 1=2 0=4 1=1 ?0 ?0"},
        {K::AnyAdd,           "0=1.5 1!2",                   "0=3.5/0"},
        {K::AnyMultiply,      "0=1.5 1!3 0^",                "0=4.5/3 ."},
        {K::AnyDivide,        "1!0 0!7 1=-1 0!-2147483648",  ". 0=inf/-1 0=2.14748e+09/-2147483648"},
        {K::AnyModulus,       "1=2.9 0!7.5 1=0.5 0!",        "0=1/1 0=-1/-1"},
    });
}

TEST(Scripts, Triggers)
{
    Play({
        {K::Counter,            "0! 0^ ~ 0! 1!",                             "0=1 0=2 0=3 0=0"},
        {K::CounterAdvanced,    "0! 0!",                                     "0=1 0=2"},
        {K::CounterAdvanced,    "2!2 4!2 0! 0! ~ 0! 0! 0!",                  ". . 0=1 1' 0=2 0=1 2' 0=0 0=1"},
        {K::CounterAdvanced,    "2!1 0! 0! 1! 5!1 1! 1!",                    ". 1' 0=1 . 2' 0=0 . 1' 0=1 ."},
        {K::CounterAdvanced,    "3!5 4!1 0! 5!9 1! 0! 2!6 4!7 0!",           "0=5 . . . 0=9 0=8 0=6 . ."},
        {K::IntLoop,            "0!2 1=10 2! 0=0 2!",                        ". 0'=10 1' 0'=11 1' 2' 2'"},
        {K::IntTransition,      "1!1 2=2 0!0 0!2 0!1 0!2 0!2",               ". . . . 0 ."},
        {K::TriggerSwitch,      "0! 1!1 0! 0^",                              ". . 0 ."},
        {K::TriggerDiv,         "0! 1!3 0! 0^ 0! 0! 1! 0! 0!",               "0 . . . 0 . . . ."},
        {K::BoolToTrueTrigger,  "0!1 ~ 0!1 0!0 0!1",                         "0 . . 0"},
        {K::BoolToFalseTrigger, "0!0 0!1 ~ 0!0",                             ". . 0"},
        {K::TriggerBlocker,     "0!4 ?",                                     ". ?4"},
        {K::FloatToTrigger,     "0! 0^",                                     "0 0"},
        {K::Sleep,              "1!-5 0!",                                   ". 0"},
        {K::Slide,              "0!1 0!2 3!5 ?",                             "0=1 . . ?5"},
        {K::StateMachine,       "0!1 0!1 0!2 ?",                             "0=2 0=0 . ?0 ?False"},
        {K::StateMachine,       "1!s1;1->2;s2;2->1; ? 2! 0!1 0!1 0!2",       "1'=True ?0 ?True 0=1 0=2 . 0=1"},
        {K::StateMachine,       "1!1->2;s-1;0->9;0->4;oops;s2; 2! 0!1 0!0 0!0", "1'=False 0=-1 . 0=9 0=9"},
        {K::StateMachine,       "1!s1;1->1;\ts\t+1\t;1->5;\t\ts5; 2! 0!1 0!1", "1'=True 0=1 0=1 0=5"},
        {K::StateMachine,       "1!s1;5-\t>2; 1!S1; 1!s2147483648; 1= 1! 0!1 2!", "1'=False 1'=False 1'=False 1'=True . 0=0"},
    });
}

TEST(Scripts, Flow)
{
    Play({
        {K::FloatSampleAndHold,       "0!1 1! 0=2 1^ 0=3 ~ ?",       ". 0=1 0=2 ?2"},
        {K::IntSampleAndHold,         "0!1 1! 0=2 1^ ~ ?",           ". 0=1 . ?1"},
        {K::StringSampleAndHold,      "0=a 1! 0=b ~ ?",              "0=a ?a"},
        {K::FloatArraySampleAndHold,  "0=1,2 1! 0=none ~ ? 1!",      "0=[1,2] ?[1,2] 0=[]"},
        {K::IntArraySampleAndHold,    "0=1,2 1! 0=3 ~ ?",            "0=[1,2] ?[1,2]"},
        {K::StringArraySampleAndHold, "0=a,b 1! 0=c ~ ?",            "0=[a,b] ?[a,b]"},
        {K::FloatSwitch,              "0=1 ? 1!2 1^ 0^ 0=5 ? 1! ~ ?", "?1 0=2 . 0=1 ?1 0=2 ?2"},
        {K::IntSwitch,                "1!2 1^ 0^1",                  "0'=2 . 0'=1"},
        {K::StringSwitch,             "0=a 1!b 1=c ?",               "0=b ?c"},
        {K::FloatArraySwitch,         "0!1,2 1!none 1!3",            "0=[1,2] 0=[1,2] 0=[3]"},
        {K::FloatSelect,              "0!1 1!2 2!1 2! 0! 1!3 2=0 ?", "0=1 . 0=2 . . 0=3 ?1"},
        {K::IntSelect,                "0=1 1=2 2!1 2=0 ~ ? 2!",      "0=2 ?2 0=1"},
        {K::StringSelect,             "0!a 1=b 2=1 ?",               "0=a ?b"},
    });
}

TEST(Scripts, Strings)
{
    Play({
        {K::StringAdd,           "0=ab 1!cd 0^",                                  "0=abcd ."},
        {K::StringEquals,        "0=a 1!a 1!A 0=góra 1!g\xF3ra",                    "0=True 0=False 0=True"},
        {K::StringLength,        "0!é 0^",                                        "0=2 ."},
        {K::StringExtract,       "0=hello 1=1 2!3 2!-1 2!2147483647 1!5 1!-1",    "0=ell 0= 0=ello 0= 0="},
        {K::StringReplace,       "0=abcdef 2=XY 1!2 2=XYZ 1!5 1!6 1!-1",          "0=abXYef 0=abcdeX 0=abcdef 0=abcdef"},
        {K::StringSplit,         "0=hello 1!2 1^ 1!-3 1!9",                       "0=he 1=llo . 0= 1=hello 0=hello 1="},
        {K::StringFind,          "0=abcb 1!B 3!1 2!1 1= 1! 0=http://x 1!// 0=dół 1!\xF3 0=g\xF3ra 1!ór 0=mąka 1!Ä 0=«л» 1!\xBB", "0=1 0=3 0=-1 0=-1 0=5 0=1 0=1 0=-1 0=4"},
        {K::StringToAscii,       "0! 0!\xe9t",                                    "0=0 0=233"},
        {K::AsciiToString,       "0!0 0!321",                                     "0= 0=A"},
        {K::IntToHex,            "0!0 0!255 0!4095 0!-1",                         "0=00 0=FF 0=0FFF 0=FFFFFFFF"},
        {K::HexToInt,            "0!0x1f 0!1Fz 0!zz 0!-A 0!FFFFFFFF",             "0=31 0=31 0=0 0=-10 0=-1"},
        {K::StringToStringArray, "0!abc 0^ 0= 0!",                                "0=[a,b,c] . 0=[]"},
        {K::StringArrayToString, "0!a,bc 0!none 0!gr\xFCn,∞",                      "0=abc 0= 0=grün∞"},
        {K::StringArrayFind,     "0=a,b,c,b 1!B 3!1 2!1 1!b 1!bc 0=góra 1!g\xF3ra", "0=1 0=3 0=-1 0=3 0=-1 0=0"},
        {K::StringArraySplit,    "0=a,b,c 1!1 1!5 0!none",                        "0=[a] 1=[b,c] 0=[a,b,c] 1=[] 0=none 1=none"},
        {K::SortStringArray,     "0!b,B,a 0!none",                                "0'=[B,a,b] 0'=[]"},
        {K::Crash,               "0!5 0!9 1!",                                    "0'=Divide by zero 0'=Divide by zero ."},
        {K::Debug,               "1!1 1!7 0!",                                    "1'=Compile 1'=Compile 0'= 1'=Compile"},
        {K::MessageBox,          "1!hello 0!",                                    ". 0=True"},
    });
}

TEST(Scripts, Containers)
{
    Play({
        {K::FloatArray,       "0!7 1=2 2! 1=0 2^ ~ ? 3!",             ". 0=[0,0,7] 1 2=3 0=[7,0,7] 1 ?[7,0,7] ?3 0=[] 2=0"},
        {K::IntArray,         "4!1,2 1=-1 2! 1=2147483647 2! 4!none", "0=[1,2] 1 2=2 . . 0=[] 1 2=0"},
        {K::StringArray,      "0=x 1=1 2! 1=99999999 2! ~ ?",         "0=[,x] 1 2=2 . ?[,x] ?2"},
        {K::FloatArrayGetAt,  "0!4,5 1!1 2! ~ 1=-1 ? 2!",             ". . 0=5 1 ?5 0=0 1"},
        {K::IntArrayGetAt,    "0=4,5 2! 1=2 2!",                      "0=4 1 0=0 1"},
        {K::StringArrayGetAt, "0=a 2! 0=none 2!",                     "0=a 1 0= 1"},
        {K::OldFloatArray,    "0!2 1!5 2!7 1!1 2!8 2^9 0!3 ~ 1!1",    ". . . 0=0 0=8 . . 0=8"},
        {K::GraphCreate,      "0!2 0!2 0!0 1=1 2=3 3! 3! 1=2 3! ~ ?", "0'=[0,0] . . 0'=[0,3] . . ?[0,3]"},
        {K::GraphToFloat,     "0!4,5 0! 1!1 1!2",                     "0'=4 . 0'=5 ."},
        {K::FloatHistory,     "2! 0!2 1=1 2! 1=2 2! 1=3 2^ 3!1 ~ ? 0!3 0!2000000000", "0=[] 0=[0,0] 0=[1,0] 0=[2,1] 0=[3,2] . ?[2,3] 0=[0,2,3] ."},
        {K::FloatArrayDraw,   "0!5 3=1 4! 1=9 2=1 4! 1=2 2=2 4! 3=0 4!", "0=[0,0,0,0,0] . 0=[0,0.25,0.5,0.75,0] 0=[0,0.25,0.5,1.5,1] ."},
        {K::FloatArrayDraw,   "0!3 5!1,2 ? 5!none 0!-1 3=1 4!",       "0=[0,0,0] . ?[1,2,0] . 0=[] ."},
    });
}

TEST(Scripts, WholeArrays)
{
    Play({
        {K::AddToFloatArray,        "0=1,2 1=1 ? 1=2 ? 1! 0^ 0!none",       "?[2,3] ?[2,3] 0=[3,4] . 0=[]"},
        {K::MultiplyFloatArray,     "0=1,2 1!-2",                           "0=[-2,-4]"},
        {K::FloatArrayAdd,          "1!1,2,3 0!5 0!1,1,1,1",                "0=[1,2,3] 0=[6,2,3] 0=[2,3,4,1]"},
        {K::MultiplyFloatArrayPair, "0!1,2,3 1!2,3",                        "0=[] 0=[2,6]"},
        {K::SumFloatArray,          "0!1,2.5 0^none",                       "0=3.5 0=0"},
        {K::MaxFloatArray,          "0!1,3,3 0!-2,-1 0!none",               "0=1 1=3 0=1 1=-1 0=0 1=0"},
        {K::SortFloatArray,         "0=2,1 ? 0!3,-1,2",                     "?[1,2] 0=[-1,2,3]"},
        {K::Norm,                   "0!0,0 0!2,-4 0^ 0=1 ~ ?",              "0=[0,0] 0=[0.5,-1] . ?[0.5,-1]"},
        {K::Decibel,                "0!1,10,0.5,0",                         "0'=[0,20,-6.021,-inf]"},
        {K::ShiftFloatArray,        "0!1,2,3,4 1=1 ? 1!-1 ? 2! 1=-2147483648 2!", ". ?[4,1,2,3] . ?[4,1,2,3] 0=[2,3,4,1] 0=[1,2,3,4]"},
        {K::FloatArraySection,      "0!1,2,3 1!2147483647 2!1 2!1 2!-1 2!3 ?", "0=[1] 0=[1,2,3] 0=[2,3] . . 0=[] ?[]"},
        {K::FloatArrayResample,     "0=0,1 2=1 1!3 1!3 3!1 1!2000000000 1!0 ?", "0=[0,0.5,1] . 0=[0,0.6667,0.6667] . 0=[] ?[]"},
        {K::FloatArrayResample,     "0=1,2,3,4 1!2 0!5 0= 0!",              "0=[1,4] 0=[5,5] 0=[0,0]"},
        {K::FloatArrayResample,     "0=0,1,4,9 2=5 1!7",                    "0=[0,0.3125,1,2.25,4,6.688,9]"},
        {K::Fft,                    "0!none 0!1,0,0,0,7,7 ~ ?",             ". 0'=[0.25,0.25,0.25,0.25] 1'=[0,0,0,0] ?[0.25,0.25,0.25,0.25] ?[0,0,0,0]"},
        {K::GraphFft,               "0!1,1,5 0!none ? 0= 0!",               "0'=[2,0] 1'=[0,0] 0'=[] 1'=[] ?[] ?[] 0'=[] 1'=[]"},
        {K::RealImgToMagPhase,      "0=-1,0,0,-0 1!0,-1,0,2",               "0=[1,1,0,2] 1=[3.142,4.712,0,1.571]"},
        {K::MagPhaseToRealImg,      "0=2,3 1!0.5",                          "0=[1.755,3] 1=[0.9589,0]"},
    });
}

// clang-format on

TEST(Scripts, RecordsHaveTheirFieldsFromTheirVersionsOn)
{
    // clang-format off
    const struct { Kind kind; int version, bytesBefore, bytes; } gates[] = {
        {K::Counter, 75, 0, 4},          {K::CounterAdvanced, 102, 5, 21}, {K::BoolToTrueTrigger, 40, 0, 1},
        {K::IntSampleAndHold, 40, 0, 4}, {K::StringSwitch, 40, 0, 1},      {K::FloatSelect, 75, 0, 1},
        {K::StringArray, 70, 0, 4},      {K::FloatArray, 77, 0, 4},        {K::IntArray, 89, 0, 4},
        {K::IntArrayGetAt, 94, 0, 4},    {K::Norm, 102, 0, 4},             {K::BusExtract, 91, 1, 5},
        {K::IntArraySampleAndHold, 2, 4, 4},
    };
    // clang-format on
    CSynth synth(GetComponentFactory());
    const Bytes zeros(32);
    for (const auto& [kind, version, bytesBefore, bytes] : gates) {
        for (const bool old : {true, false}) {
            ArchiveReader record(zeros);
            synth.Root().AddInst(kind, {})->LoadExtra(record, version - old);
            EXPECT_EQ(zeros.size() - record.BytesLeft(), old ? bytesBefore : bytes) << GetSymbol(kind)->GetIdentifier();
        }
    }
}
