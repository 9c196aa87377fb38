/*
 * Turns the steps of a parsed program into assembler text, with four floats worked on at once in
 * SSE registers. Steps that push operands put names on a stack, and operators and functions take
 * them off, append instructions to one listing and push the result. What SSE lacks goes through a
 * shared scratch variable and the x87, lane by lane, so that variable must be used up before the
 * next such step. Selecting an array element has to come before assigning to it, and each hop or
 * loop must end before the next begins. The finished text gets its table addresses put in front.
 */
#include "code/dsp/translator.h"

#include "asm/tables/shared_tables.h"
#include "asm/units/stage.h"

#include "platform/text/numbers.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace {

constexpr int kLanes[] = {0, 1, 2, 3};
// A longer period, or one that is no power of two, gets no mask in BeginHop.
constexpr int kLongestMaskedHop = 4096;

// The user interface waits for the engine lock, so code that can never finish a buffer in time freezes the program.
// Only what is out of reach for any processor is refused: this is four instructions a cycle at 5.5 GHz and 44.1 kHz.
constexpr int64_t kMostLoopWorkPerSample = 500'000;
// Entry 0 is the budget for code that runs once at the start, 256,000,000 instructions; entry 1 is
// the budget for each sample.
constexpr std::array<int64_t, 2> kMostLoopWork = {512 * kMostLoopWorkPerSample, kMostLoopWorkPerSample};

// A stored code unit relocates at most 255 table addresses, and only in the first 32 KB of a stage.
constexpr int kMostSineReferences = 252;
// In bytes: a cmpps with a memory operand and its predicate takes 8, so 32,000 bytes hold at least
// 4,000 instructions.
constexpr int kLongestInstruction = 8;
constexpr int kMostInstructionsBeforeSineReference = 32000 / kLongestInstruction;

// The predicate is the third operand of cmpps and stays empty for the others. Comparisons give a
// mask of all ones or all zeros in each lane, which & and | can combine. Predicates 6 and 5 mean
// "not less or equal" and "not less", so > and >= also hold where a lane is NaN.
struct SseOperator {
    std::string_view symbol;
    std::string_view mnemonic;
    std::string_view predicate = {};
};

// clang-format off
constexpr SseOperator kSseOperators[] = {
    {"+",  "addps"},      {"-",  "subps"},      {"*", "mulps"},      {"/",  "divps"},
    {"&",  "andps"},      {"|",  "orps"},
    {"==", "cmpps", "0"}, {"!=", "cmpps", "4"},
    {"<",  "cmpps", "1"}, {"<=", "cmpps", "2"}, {">", "cmpps", "6"}, {">=", "cmpps", "5"},
};
// clang-format on

std::string Lane(const std::string& variable, int lane)
{
    return variable + "[" + std::to_string(lane) + "]";
}

} // namespace

// The header declares m_code ahead of m_operands, so the listing exists when it is handed over.
// Loops later exchange its contents but leave the object in place.
DspTranslator::DspTranslator(DspVariables& variables) : m_variables(variables), m_operands(m_code, variables) {}

void DspTranslator::Emit(std::string_view mnemonic, std::initializer_list<std::string_view> operands)
{
    m_code.Emit(mnemonic, operands);
}

/// The address is fetched anew at the head of the stage, so it is there however the data block was filled.
std::string DspTranslator::CodeText()
{
    DspListing text;
    for (int stage : {kStageInit, kStage1}) {
        // Known only after the whole program has been translated, which is why this text is built
        // last and put in front.
        if (!m_needsSineAddress[stage])
            continue;
        text.Stage(stage);
        text.Emit("mov", {"eax", "sine"});
        text.Emit("mov", {Lane(m_variables.Use(Scratch::Sine), 0), "eax"});
        // The listing appended below starts without a stage mark of its own and counts on being in
        // stage 1.
        if (stage != kStage1)
            text.Stage(kStage1);
    }
    text.Append(m_code);
    return text.Text();
}

// Operands and operators ----------------------------------------------------------------------------------------------

void DspTranslator::PushNumber(std::string_view number)
{
    m_operands.Push({m_variables.Constant(LeadingReal(number))});
}

void DspTranslator::PushScalar(std::string_view name)
{
    m_operands.Push({m_variables.Scalar(name)});
}

void DspTranslator::ApplyOperator(std::string_view symbol)
{
    if (symbol == "%")
        return Remainder();
    // Only % and the symbols of the table may arrive here, since the search result is used without
    // a test.
    const SseOperator* found = std::ranges::find(kSseOperators, symbol, &SseOperator::symbol);
    Combine(found->mnemonic, found->predicate);
}

void DspTranslator::Combine(std::string_view mnemonic, std::string_view predicate)
{
    const DspOperand left = m_operands.UnderTop();
    const DspOperand right = m_operands.Top();
    const bool inPlace = left.IsRegister() && right.IsRegister();
    // The left operand must be the destination, as subps and divps are not symmetric. For two
    // scalars a - b this gives a movaps of a into a fresh register, then subps with b.
    const DspOperand result = inPlace ? left : m_operands.FreeRegister();

    if (!inPlace)
        Move(result.text, left.text);
    if (predicate.empty())
        Emit(mnemonic, {result.text, right.text});
    else
        Emit(mnemonic, {result.text, right.text, predicate});
    m_operands.ReplaceTwo(result);
}

void DspTranslator::Remainder()
{
    const DspOperand left = m_operands.UnderTop();
    const DspOperand right = m_operands.Top();
    const bool inPlace = left.IsRegister() && right.IsRegister();
    const DspOperand result = inPlace ? left : m_operands.FreeRegister();
    const std::string& dividend = m_variables.Use(Scratch::Temp);
    const std::string& divisor = m_variables.Use(Scratch::Temp2);

    // A movaps cannot go from memory to memory, so operands that aren't both in registers pass
    // through the result register on their way to the scratch variables.
    if (inPlace) {
        Move(dividend, left.text);
        Move(divisor, right.text);
    } else {
        Move(result.text, left.text);
        Move(dividend, result.text);
        Move(result.text, right.text);
        Move(divisor, result.text);
    }
    // The divisor is loaded first because fprem divides st(0) by st(1). The result keeps the
    // dividend's sign: -7 % 3 gives -1. The second fstp drops the divisor, so each lane leaves the
    // x87 stack as it found it.
    for (int lane : kLanes) {
        Emit("fld", {Lane(divisor, lane)});
        Emit("fld", {Lane(dividend, lane)});
        Emit("fprem");
        Emit("fstp", {Lane(dividend, lane)});
        Emit("fstp", {"st(0)"});
    }
    Move(result.text, dividend);
    m_operands.ReplaceTwo(result);
}

// Functions -----------------------------------------------------------------------------------------------------------

void DspTranslator::CallFunction(std::string_view name)
{
    // Names must have been checked before: whatever matches nothing here and isn't max is
    // translated as min.
    if (name == "sin1")
        Wave(Phase::Sine);
    else if (name == "cos1")
        Wave(Phase::Cosine);
    else if (name == "tan1")
        Tangent();
    else if (name == "log10")
        LaneFunction(&DspTranslator::LogLane);
    else if (name == "rndint")
        LaneFunction(&DspTranslator::RoundLane);
    else if (name == "int")
        Integer();
    else
        Extreme(name == "max" ? "maxps" : "minps");
}

void DspTranslator::Extreme(std::string_view mnemonic)
{
    const DspOperand first = m_operands.UnderTop();
    const DspOperand second = m_operands.Top();
    // With a NaN, or with two zeros, maxps and minps answer their second operand, so here that is
    // the second argument. Below, two computed operands keep this order, while any other pair is
    // swapped and answers the first argument.
    if (first.IsRegister() && second.IsRegister()) {
        Emit(mnemonic, {first.text, second.text});
        return m_operands.ReplaceTwo(first);
    }
    // The order decides between NaNs and between the two zeros, and a spill must not change the answer.
    const bool wasSpilled = first.isComputed && second.isComputed;
    const DspOperand result = m_operands.FreeRegister();
    Move(result.text, (wasSpilled ? first : second).text);
    Emit(mnemonic, {result.text, (wasSpilled ? second : first).text});
    m_operands.ReplaceTwo(result);
}

void DspTranslator::Wave(Phase phase)
{
    const DspOperand turns = m_operands.Top();
    // LoadTableIndex writes its target before it reads the turns a second time, so the index needs
    // a register other than the argument's.
    const DspOperand index = m_operands.FreeRegister();
    const DspOperand& result = turns.IsRegister() ? turns : index;
    m_operands.Take(index);
    LoadTableIndex(index, turns, phase);
    ThroughLanes(index, &DspTranslator::SineLane, result);
    m_operands.ReplaceTop(result);
}

void DspTranslator::Tangent()
{
    const DspOperand turns = m_operands.Top();
    const DspOperand cosine = m_operands.FreeRegister();
    LoadTableIndex(cosine, turns, Phase::Cosine);
    ThroughLanes(cosine, &DspTranslator::SineLane, cosine);
    // Pushed so that the stack knows this register is in use while the sine is worked out;
    // PopAndRelease gives it up after the division.
    m_operands.Push(cosine);

    const DspOperand sine = m_operands.FreeRegister();
    LoadTableIndex(sine, turns, Phase::Sine);
    ThroughLanes(sine, &DspTranslator::SineLane, sine);
    Emit("divps", {sine.text, cosine.text});
    m_operands.PopAndRelease();
    m_operands.ReplaceTop(sine);
}

void DspTranslator::LaneFunction(LaneCode code)
{
    // An argument in a register is overwritten in place. One in memory is loaded first, because
    // ThroughLanes stores its source with movaps.
    const DspOperand argument = m_operands.Top();
    const DspOperand result = argument.IsRegister() ? argument : m_operands.FreeRegister();
    if (!argument.IsRegister())
        Move(result.text, argument.text);
    ThroughLanes(result, code, result);
    m_operands.ReplaceTop(result);
}

void DspTranslator::Integer()
{
    const DspOperand result = m_operands.FreeRegister();
    Move(result.text, m_operands.Top().text);
    ThroughLanes(result, &DspTranslator::IntegerLane, result);
    m_operands.ReplaceTop(result);
}

/// Less the whole turns: from 32,768 of them on, the index wouldn't fit into an integer.
void DspTranslator::LoadTableIndex(const DspOperand& target, const DspOperand& turns, Phase phase)
{
    const std::string& tableSize = m_variables.Constant(kSineTableSize);
    const std::string& wholeTurns = m_variables.Use(Scratch::Temp);
    // Rounds to the nearest whole turn by default, which leaves between minus half a turn and half
    // a turn. With 65,536 entries, 0.75 turns round to 1, and 49,152 - 65,536 gives index -16,384,
    // which SineLane wraps.
    Emit("cvtps2dq", {target.text, turns.text});
    Emit("cvtdq2ps", {target.text, target.text});
    Emit("mulps", {target.text, tableSize});
    Move(wholeTurns, target.text);

    Move(target.text, turns.text);
    Emit("mulps", {target.text, tableSize});
    // The cosine is the sine a quarter turn later, so a quarter of the table is added.
    if (phase == Phase::Cosine)
        Emit("addps", {target.text, m_variables.Constant(kSineTableSize / 4)});
    Emit("subps", {target.text, wholeTurns});
}

/// What SSE cannot do is done by the x87, a lane at a time.
void DspTranslator::ThroughLanes(const DspOperand& source, LaneCode code, const DspOperand& target)
{
    // Source and target must be registers, and may be the same one. Each lane function has to
    // leave its answer in the lane it was given and the x87 stack balanced.
    const std::string& temp = m_variables.Use(Scratch::Temp);
    Move(temp, source.text);
    for (int lane : kLanes)
        (this->*code)(Lane(temp, lane));
    Move(target.text, temp);
}

// Rounds to the nearest entry, and the mask wraps negative indices: -16,384 becomes 49,152, or
// byte 196,608 after the shift for 4-byte floats. This overwrites eax, which is why EndLoop saves
// its counter around the body.
void DspTranslator::SineLane(const std::string& lane)
{
    Emit("fld", {lane});
    Emit("fistp", {lane});
    Emit("mov", {"eax", lane});
    Emit("and", {"eax", "65535"});
    Emit("shl", {"eax", "2"});
    Emit("add", {"eax", SineTableOperand()});
    Emit("fld", {"[eax]"});
    Emit("fstp", {lane});
}

void DspTranslator::LogLane(const std::string& lane)
{
    // The constant log10(2) goes first, as fyl2x multiplies st(1) by the base 2 logarithm of
    // st(0). For 1000 that is about 0.30103 * 9.96578 = 3.
    Emit("fldlg2");
    Emit("fld", {lane});
    Emit("fyl2x");
    Emit("fstp", {lane});
}

void DspTranslator::RoundLane(const std::string& lane)
{
    // Stays in floating point, so large values needn't fit into an integer. By default ties go to
    // the even neighbour: 2.5 gives 2 and 3.5 gives 4.
    Emit("fld", {lane});
    Emit("frndint");
    Emit("fstp", {lane});
}

void DspTranslator::IntegerLane(const std::string& lane)
{
    // Goes through an integer, so the value must fit into one. It rounds by the current mode
    // rather than cutting off: by default 2.7 gives 3.
    Emit("fld", {lane});
    Emit("fistp", {lane});
    Emit("fild", {lane});
    Emit("fstp", {lane});
}

/// The table's address itself where a stored unit could relocate it, else a variable that holds the address.
std::string DspTranslator::SineTableOperand()
{
    // Inside a loop the program is split between two listings, so both are counted.
    const int64_t instructionsBefore = m_codeBeforeLoop.InstructionCount() + m_code.InstructionCount();
    // CodeText may add two references of its own, which brings the total to 254 at most.
    if (m_sineReferenceCount < kMostSineReferences && instructionsBefore < kMostInstructionsBeforeSineReference) {
        ++m_sineReferenceCount;
        return "sine";
    }
    // Later stages share the entry of stage 1, whose head runs before them on each sample.
    m_needsSineAddress[std::min(m_stage, kStage1)] = true;
    return Lane(m_variables.Use(Scratch::Sine), 0);
}

// Arrays and assignments ----------------------------------------------------------------------------------------------

void DspTranslator::ReadElement(std::string_view arrayName)
{
    const DspVariables::Array& array = m_variables.ArrayNamed(arrayName);
    // Must come before StoreIndex, which writes the same index variable.
    KeepSelectedIndex();
    m_code.Comment("ArrayIndexFrom> sLeft=" + m_operands.Top().text);
    StoreIndex(m_operands.FreeRegister(), array);

    const std::string& temp = m_variables.Use(Scratch::Temp);
    // The offsets are worked out in eax, so its value is kept. Each lane has an index of its own,
    // and the four floats may come from four different elements.
    Emit("push", {"eax"});
    for (int lane : kLanes) {
        LoadElementOffset(m_variables.Use(Scratch::ArrayIndex), lane);
        Emit("fld", {array.name + "[eax]"});
        Emit("fstp", {Lane(temp, lane)});
    }
    const DspOperand element = m_operands.FreeRegister();
    Move(element.text, temp);
    Emit("pop", {"eax"});
    m_operands.Push(element);
}

void DspTranslator::Assign(std::string_view scalarName)
{
    DspOperand value = m_operands.Top();
    m_code.Comment("Assignment> sLeft=" + value.text);
    // A value in memory needs a register in between, since movaps cannot copy memory to memory.
    if (!value.IsRegister()) {
        value = m_operands.FreeRegister();
        Move(value.text, m_operands.Top().text);
    }
    Move(m_variables.Scalar(scalarName), value.text);
    m_operands.Clear();
}

void DspTranslator::SelectElement(std::string_view arrayName)
{
    // The pointer must stay valid until AssignElement, which uses it instead of its own argument
    // and then clears it.
    m_selectedArray = &m_variables.ArrayNamed(arrayName);
    m_selectedIndex = Scratch::ArrayIndex;
    m_code.Comment("ArrayIndex> sLeft=" + m_operands.Top().text);
    m_code.Comment("ArrayIndex> m_sAssignVar=" + m_selectedArray->name);
    StoreIndex(DspOperand::Register(0), *m_selectedArray);
}

void DspTranslator::AssignElement(std::string_view)
{
    const DspOperand& value = m_operands.Top();
    const std::string& temp = m_variables.Use(Scratch::Temp);
    m_code.Comment("AssignmentArray> sLeft=" + value.text);
    // Single lanes can be read only from memory, so a register is stored first; a value already in
    // memory is read where it lies.
    if (value.IsRegister())
        Move(temp, value.text);

    Emit("push", {"eax"});
    for (int lane : kLanes) {
        LoadElementOffset(m_variables.Use(m_selectedIndex), lane);
        Emit("fld", {Lane(value.IsRegister() ? temp : value.text, lane)});
        Emit("fstp", {m_selectedArray->name + "[eax]"});
    }
    Emit("pop", {"eax"});
    m_selectedArray = nullptr;
    m_operands.Clear();
}

/// Pops the top operand, clamps it to the array and rounds it into the index variable.
void DspTranslator::StoreIndex(const DspOperand& scratch, const DspVariables::Array& array)
{
    const std::string& index = m_variables.Use(Scratch::ArrayIndex);
    Move(scratch.text, m_operands.Top().text);
    m_operands.Pop();
    // The clamp comes before the conversion, so huge values cannot overflow it. The order of
    // operands also turns a NaN into the lower bound, as maxps then answers its second operand.
    // With a limit of 99, -4 becomes 0 and 250 becomes 99.
    Emit("maxps", {scratch.text, m_variables.Use(Scratch::Zero)});
    Emit("minps", {scratch.text, array.limit});
    Emit("cvtps2dq", {scratch.text, scratch.text});
    Move(index, scratch.text);
}

/// In `x[i] = y[j];` reading y is about to overwrite the index into x.
void DspTranslator::KeepSelectedIndex()
{
    // One copy is enough: in `x[i] = y[j] + z[k];` the read of y saves the index, and the read of
    // z overwrites only the other variable.
    if (!m_selectedArray || m_selectedIndex == Scratch::StoreIndex)
        return;
    const DspOperand scratch = m_operands.FreeRegister();
    Move(scratch.text, m_variables.Use(Scratch::ArrayIndex));
    Move(m_variables.Use(Scratch::StoreIndex), scratch.text);
    m_selectedIndex = Scratch::StoreIndex;
}

/// Lane k of element i lies at byte 16 i + 4 k.
void DspTranslator::LoadElementOffset(const std::string& index, int lane)
{
    // Overwrites eax, so callers save it around their lanes. Element 5, lane 2 gives 5 * 16 + 8 =
    // 88.
    Emit("mov", {"eax", Lane(index, lane)});
    Emit("shl", {"eax", "4"});
    if (lane > 0)
        Emit("add", {"eax", std::to_string(lane * sizeof(float))});
}

// Blocks --------------------------------------------------------------------------------------------------------------

void DspTranslator::BeginStage(std::string_view number)
{
    SwitchTo(LeadingInt(number));
}

void DspTranslator::EndStage(std::string_view)
{
    // Goes back to stage 1 whatever came before, so stages don't nest.
    SwitchTo(kStage1);
}

void DspTranslator::SwitchTo(int stage)
{
    // Remembered because loop work and sine addresses are booked by stage.
    m_stage = stage;
    m_code.Stage(stage);
}

bool DspTranslator::CanHop(int period)
{
    // Periods below 2 need no test at all. Of the others, 64 passes, while 48 and 8192 do not.
    return period < 2 || (period <= kLongestMaskedHop && std::has_single_bit(unsigned(period)));
}

void DspTranslator::BeginHop(std::string_view number)
{
    const int period = m_hopPeriod = LeadingInt(number);
    if (period < 2)
        return;
    Emit("mov", {"eax", "ecx"});
    // For a power of two the mask is the remainder: with 64, ecx & 63 is zero once in 64 counts.
    // Without the mask the block runs only while ecx itself is zero.
    if (CanHop(period))
        Emit("and", {"eax", std::to_string(period - 1)});
    Emit("cmp", {"eax", "0"});
    Emit("jnz", {"end" + std::to_string(m_hopLabelCount)});
}

void DspTranslator::EndHop(std::string_view)
{
    // A label is written only if BeginHop wrote a jump. The count goes up here, so both use the
    // same name, and hops cannot nest.
    if (m_hopPeriod >= 2)
        m_code.Label("end" + std::to_string(m_hopLabelCount++));
}

/// The head of the loop is written together with its tail, so a loop that is never closed leaves the stack alone.
void DspTranslator::BeginLoop(std::string_view count)
{
    m_loopCount = LeadingInt(count);
    // The body gathers in an empty listing. A count below 2 writes no loop, so the body runs once,
    // even for 0. There is one place to set code aside, so loops cannot nest.
    if (m_loopCount >= 2)
        m_codeBeforeLoop = std::exchange(m_code, {});
}

void DspTranslator::EndLoop(std::string_view keyword)
{
    if (m_loopCount < 2)
        return;
    const std::string start = "start" + std::to_string(m_loopLabelCount++);
    // The inner exchange takes out the code before the loop and leaves that listing empty; the
    // outer one puts it back into m_code and yields the body.
    const DspListing body = std::exchange(m_code, std::exchange(m_codeBeforeLoop, {}));

    Emit("push", {"eax"});
    Emit("mov", {"eax", std::to_string(m_loopCount)});
    m_code.Label(start);
    const int64_t instructionsBefore = m_code.InstructionCount();
    // The counter is saved because the body may overwrite eax. It is tested at the tail: a count
    // of 3 goes to 2, 1 and 0, which makes three passes.
    Emit("push", {"eax"});
    m_code.Append(body);
    Emit("pop", {"eax"});
    Emit("add", {"eax", "-1"});
    Emit("cmp", {"eax", "0"});
    Emit("jnz", {start});
    Emit("pop", {"eax"});

    const int when = std::min(m_stage, kStage1);
    // The last pop runs once and is left out. A body of 10 instructions has 5 more around it, so
    // 100 passes count as 1,500. A hop around the loop makes no difference.
    m_loopWork[when] += m_loopCount * (m_code.InstructionCount() - 1 - instructionsBefore);
    // Work adds up over all loops of the same entry, so the one noted is where the total first
    // passes the limit, even if it is short itself.
    if (m_loopWork[when] > kMostLoopWork[when] && m_endlessLoop.empty())
        m_endlessLoop = keyword;
}
