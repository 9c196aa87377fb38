#include "asm/backend/emitter.h"

#include "asm/backend/refusal.h"
#include "asm/backend/registers.h"
#include "asm/running/entry_stub.h"

#include <bit>
#include <ranges>
#include <utility>

namespace backend {

namespace {

using asmjit::Imm;
using asmjit::InstId;
using Inst = x86::Inst::Id;

/// The beginning of a frame. The homes of the values follow.
struct alignas(32) FrameHead {
    alignas(32) uint8_t scratch[3][32];
    alignas(32) uint8_t spare[32];
    int32_t leads[Kernel::kWidest][kLaneCount]; ///< of each counter over the first
    Kernel::Process processes[Kernel::kWidest];
    int32_t samples;
};

// The entry stub brings the first two, and has the registers from r12 on to itself. RAX, RDX, R10 and R11 are free.
constexpr x86::Gpq kFrame = x86::rdi;
constexpr x86::Gpd kCounter = x86::ecx;
constexpr x86::Gpd kSamplesLeft = x86::esi;
constexpr x86::Gpq kBlocks[] = {x86::r8, x86::r9};
constexpr x86::Gpq kOutputs[] = {x86::rbx, x86::rbp};

/// More would leave too few for the work.
constexpr size_t kMostResidents = 5;
constexpr int kAllLanes = 0b1111;

x86::Mem InFrame(size_t offset)
{
    return x86::ptr(kFrame, offset);
}

x86::Mem Scratch(int which, int offset = 0, int size = 0)
{
    return x86::ptr(kFrame, offsetof(FrameHead, scratch) + which * sizeof FrameHead::spare + offset, size);
}

/// A node that is one instruction, or none.
struct Plain {
    enum Operands { kNone, kCommutes = 1, kHasNumber = 2, kNeedsRegister = 4, kShifts = kHasNumber | kNeedsRegister };

    Inst instruction;
    int operands;
};

constexpr Plain kPlain[] = {
#define OPERATION(name, cycles, lanes, instruction, operands) {Inst::kId##instruction, Plain::operands},
#include "asm/backend/operations.def"
#undef OPERATION
};

class Emitter {
public:
    Emitter(asmjit::CodeHolder& code, const Graph& graph, const Schedule& schedule, const Section& section, int width)
        : a(&code), m_graph(graph), m_schedule(schedule), m_section(section), m_width(width),
          m_registers(a, schedule.valueCount, width, InFrame(sizeof(FrameHead)))
    {
    }

    void WriteCode()
    {
        a.mov(kSamplesLeft, InFrame(offsetof(FrameHead, samples)));
        for (int process = 0; process < m_width; ++process) {
            const size_t arguments = offsetof(FrameHead, processes) + process * sizeof(Kernel::Process);
            a.mov(kBlocks[process], InFrame(arguments + offsetof(Kernel::Process, block)));
            a.mov(kOutputs[process], InFrame(arguments + offsetof(Kernel::Process, outputs)));
        }

        const asmjit::Label start = a.newLabel();
        a.bind(start);
        LoadSlots();
        for (const Step& step : m_schedule.once)
            m_registers.Keep(step.value);
        m_registers.BeginList(m_schedule.once);
        EmitSteps(m_schedule.once);
        m_registers.SendHomeWhatIsKept();

        for (const Schedule::Result& result : m_schedule.results)
            if (result.value != result.slot.before)
                m_registers.Keep(result.value);
        m_registers.BeginList(m_schedule.loop);
        for (const Value resident : m_schedule.residents | std::views::take(kMostResidents))
            m_registers.MakeResident(resident);
        a.align(asmjit::AlignMode::kCode, 64);
        a.bind(m_nextSample);
        EmitSteps(m_schedule.loop);

        for (const auto& [slot, value] : m_schedule.results)
            StoreSlot(slot, m_registers.Anywhere(value));
        a.test(kSamplesLeft, kSamplesLeft);
        a.jnz(start);
        a.vzeroupper();
        a.ret();
    }

    /// With the constants in it.
    LowArray<uint8_t> MakeFrame()
    {
        LowArray<uint8_t> frame(m_registers.EndOfHomes());
        for (const Value source : m_schedule.sources)
            if (m_graph[source].op == Op::Constant)
                std::fill_n(reinterpret_cast<int32_t*>(&frame[m_registers.Home(source).offset()]), m_width * kLaneCount,
                            m_graph[source].number);
        return frame;
    }

private:
    // ---- Slots ------------------------------------------------------------------------------------------------------

    x86::Mem AddressOf(const Slot& slot, int process) const
    {
        return slot.space == Space::Block ? x86::ptr(kBlocks[process], slot.address) : x86::ptr_abs(slot.address);
    }

    void LoadSlots()
    {
        for (const Value source : m_schedule.sources) {
            const x86::Mem home = m_registers.Home(source);
            m_registers.IsAtHome(source);
            if (m_graph[source].op == Op::Constant)
                continue;
            const Slot& slot = m_graph.slots[m_graph[source].number];
            a.vmovaps(m_spare.xmm(), AddressOf(slot, 0));
            if (m_width == 2)
                a.vinsertf128(m_spare.ymm(), m_spare.ymm(), AddressOf(slot, 1), 1);
            a.vmovaps(home, m_spare);
        }
    }

    /// Only the lanes that the code writes: beside a cell may lie one of another thread.
    void StoreSlot(const Slot& slot, const asmjit::Operand& value)
    {
        a.emit(Inst::kIdVmovaps, m_spare, value);
        for (int process = 0; process < m_width; ++process) {
            const x86::Xmm half = HalfOf(m_spare, process);
            if (slot.writtenLanes == kAllLanes)
                a.vmovaps(AddressOf(slot, process), half);
            else
                ForEachLane(slot.writtenLanes, [&](int lane) {
                    a.vextractps(AddressOf(slot, process).cloneAdjusted(lane * kLaneBytes), half, lane);
                });
        }
    }

    // ---- Steps ------------------------------------------------------------------------------------------------------

    static void ForEachLane(int lanes, auto visit)
    {
        for (int lane = 0; lane < kLaneCount; ++lane)
            if (lanes >> lane & 1)
                visit(lane);
    }

    /// That of the second process takes the spare register.
    x86::Xmm HalfOf(x86::Vec vector, int process)
    {
        if (process == 1)
            a.vextractf128(m_spare.xmm(), vector.ymm(), 1);
        return process == 1 ? m_spare.xmm() : vector.xmm();
    }

    void EmitSteps(std::span<const Step> steps)
    {
        for (const Step& step : steps) {
            m_registers.BeginStep();
            EmitStep(step);
            m_registers.EndStep();
        }
    }

    void EmitStep(const Step& step)
    {
        const auto [a, b, c] = step.operands;
        switch (step.kind) {
        case Step::Kind::Compute: return Compute(m_graph[step.value]);
        case Step::Kind::Copy: return Copy(a);
        case Step::Kind::Carry:
        case Step::Kind::Preset: return Put(a, step.value);
        case Step::Kind::Skip: return Skip(a);
        case Step::Kind::Merge: return Merge(step.value, b, c, step.home);
        case Step::Kind::Rejoin: return Rejoin();
        case Step::Kind::Repeat: return Repeat(a);
        }
    }

    void Compute(const Node& node)
    {
        switch (node.op) {
        case Op::Counter: return Counter();
        case Op::Spare: return Spare();
        case Op::LaneAddresses: return LaneAddresses();
        case Op::Expect: return Expect(node);
        case Op::Widen: return Widen(node, Inst::kIdVcvtps2pd);
        case Op::WidenInt: return Widen(node, Inst::kIdVcvtdq2pd);
        case Op::Narrow: return Narrow(node, Inst::kIdVcvtpd2ps);
        case Op::NarrowToInt: return Narrow(node, Inst::kIdVcvtpd2dq);
        case Op::X87ToFloat: return ByX87(node, sizeof(float));
        case Op::X87ToDouble: return ByX87(node, sizeof(double));
        case Op::Gather:
        case Op::LookUp: return Gather(node);
        case Op::LoadVector: return LoadVector(node);
        case Op::Scatter: return Scatter(node);
        case Op::Output: return Output(node);
        default: return OneInstruction(node, kPlain[static_cast<size_t>(node.op)]);
        }
    }

    void OneInstruction(Node node, const Plain& plain)
    {
        if (plain.operands & Plain::kCommutes && !m_registers.IsInRegister(node.a))
            std::swap(node.a, node.b);
        if (node.op == Op::Blend)
            node.number |= node.number << kLaneCount;

        // One operand may stay in memory: the second, or the only one.
        std::array<asmjit::Operand, 4> operands;
        size_t count = 1;
        const bool isFirstInRegister = node.b != kNoValue || plain.operands & Plain::kNeedsRegister;
        operands[count++] = isFirstInRegister ? m_registers.InRegister(node.a) : m_registers.Anywhere(node.a);
        if (node.b != kNoValue)
            operands[count++] = m_registers.Anywhere(node.b);
        if (node.c != kNoValue)
            operands[count++] = m_registers.InRegister(node.c);
        if (plain.operands & Plain::kHasNumber)
            operands[count++] = Imm(node.number);
        operands[0] = m_registers.Result();
        a.emitOpArray(plain.instruction, operands.data(), count);
    }

    /// By a jump, which the processor predicts.
    void Expect(const Node& node)
    {
        const asmjit::Label asExpected = a.newLabel();
        const x86::Vec actual = m_registers.InRegister(node.a);
        const asmjit::Operand expected = m_registers.Anywhere(node.b);
        a.emit(Inst::kIdVxorps, m_spare, actual, expected);
        const x86::Vec result = m_registers.Result();
        a.emit(Inst::kIdVmovaps, result, expected);
        a.vptest(m_spare, m_spare);
        a.jz(asExpected);
        a.vxorps(result, result, m_spare);
        a.bind(asExpected);
    }

    x86::Vec Broadcast(x86::Gpd number)
    {
        const x86::Vec result = m_registers.Result();
        a.vmovd(result.xmm(), number);
        a.vpbroadcastd(result, result.xmm());
        return result;
    }

    void Counter()
    {
        const x86::Vec counters = Broadcast(kCounter);
        if (m_width == 2)
            a.vpaddd(counters, counters, InFrame(offsetof(FrameHead, leads)));
    }

    void Spare()
    {
        a.lea(x86::eax, InFrame(offsetof(FrameHead, spare)));
        Broadcast(x86::eax);
    }

    void LaneAddresses()
    {
        for (int lane = 0; lane < m_width * kLaneCount; ++lane) {
            a.lea(x86::eax, x86::ptr(kBlocks[lane / kLaneCount], lane % kLaneCount * kLaneBytes));
            a.mov(Scratch(0, lane * kLaneBytes), x86::eax);
        }
        a.vmovaps(m_registers.Result(), Scratch(0));
    }

    // ---- Doubles. The conversions cross the middle of a register, so the processes must be sorted around them.
    // -------

    void Widen(const Node& node, Inst conversion)
    {
        x86::Vec floats = m_registers.InRegister(node.a);
        if (m_width == 2)
            a.vpermpd(m_spare.ymm(), std::exchange(floats, m_spare).ymm(), node.number == 0 ? 0b10'00 : 0b11'01);
        else if (node.number == 1)
            a.vpermilpd(m_spare, std::exchange(floats, m_spare), 0b11);
        a.emit(conversion, m_registers.Result(), floats.xmm());
    }

    void Narrow(const Node& node, Inst conversion)
    {
        const x86::Vec low = m_registers.InRegister(node.a), high = m_registers.InRegister(node.b);
        const x86::Vec result = m_registers.Result();
        if (node.b != node.a)
            a.emit(conversion, m_spare.xmm(), high);
        a.emit(conversion, result.xmm(), low);

        const x86::Xmm second = node.b != node.a ? m_spare.xmm() : result.xmm();
        if (m_width == 2) {
            a.vinsertf128(result.ymm(), result.ymm(), second, 1);
            a.vpermpd(result.ymm(), result.ymm(), 0b11'01'10'00);
        } else {
            a.vmovlhps(result.xmm(), result.xmm(), second);
        }
    }

    void ByX87(const Node& node, int resultBytes)
    {
        const auto function = static_cast<X87Function>(node.number);
        a.vmovaps(Scratch(0), m_registers.InRegister(node.a));
        if (node.b != kNoValue)
            a.vmovaps(Scratch(1), m_registers.InRegister(node.b));
        for (int half = 0; half < m_width * kVectorBytes; half += kVectorBytes) {
            ForEachLane(node.lanes, [&](int lane) {
                if (function == X87Function::Log10)
                    a.fldlg2();
                else if (node.b != kNoValue)
                    a.fld(Scratch(1, half + lane * sizeof(double), sizeof(double)));
                a.fld(Scratch(0, half + lane * sizeof(double), sizeof(double)));
                a.emit(InstructionOf(function));
                a.fstp(Scratch(2, half + lane * resultBytes, resultBytes));
                if (function == X87Function::Remainder || function == X87Function::Scale)
                    a.fstp(x86::st0);
            });
        }
        a.vmovaps(m_registers.Result(), Scratch(2));
    }

    static Inst InstructionOf(X87Function function)
    {
        switch (function) {
        case X87Function::Product: return Inst::kIdFmulp;
        case X87Function::Remainder: return Inst::kIdFprem;
        case X87Function::Scale: return Inst::kIdFscale;
        case X87Function::Exp2MinusOne: return Inst::kIdF2xm1;
        case X87Function::Sine: return Inst::kIdFsin;
        case X87Function::Cosine: return Inst::kIdFcos;
        default: return Inst::kIdFyl2x;
        }
    }

    // ---- Memory. An address in a 32-bit register wraps as the plain code's does. ------------------------------------

    /// Lane by lane, which is quicker than the processor's own gather.
    void Gather(const Node& node)
    {
        constexpr x86::Gpq kPairs[][2] = {{x86::rax, x86::rdx}, {x86::r10, x86::r11}};
        const x86::Vec addresses = m_registers.InRegister(node.a);
        for (int process = 0; process < m_width; ++process) {
            const x86::Xmm half = HalfOf(addresses, process);
            if (node.lanes & 0b0011)
                a.vmovq(kPairs[process][0], half);
            if (node.lanes & 0b1100)
                a.vpextrq(kPairs[process][1], half, 1);
        }

        const x86::Vec result = m_registers.Result();
        for (int process = 0; process < m_width; ++process) {
            const x86::Xmm half = process == 0 ? result.xmm() : m_spare.xmm();
            ForEachLane(node.lanes, [&](int lane) {
                const x86::Gpq pair = kPairs[process][lane / 2];
                if (lane % 2 == 1)
                    a.shr(pair, 32);
                const x86::Mem element = node.op == Op::LookUp ? x86::ptr_abs(node.number, pair.r32(), 2)
                                                               : x86::ptr(pair.r32(), node.number);
                if (lane == std::countr_zero(node.lanes))
                    a.vbroadcastss(half, element);
                else
                    a.vinsertps(half, half, element, lane << 4);
            });
        }
        if (m_width == 2)
            a.vinsertf128(result.ymm(), result.ymm(), m_spare.xmm(), 1);
    }

    void LoadVector(const Node& node)
    {
        const x86::Vec addresses = m_registers.InRegister(node.a);
        a.vmovd(x86::eax, addresses.xmm());
        if (m_width == 2)
            a.vmovd(x86::edx, HalfOf(addresses, 1));
        const x86::Vec result = m_registers.Result();
        a.vmovups(result.xmm(), x86::ptr(x86::eax, node.number));
        if (m_width == 2)
            a.vinsertf128(result.ymm(), result.ymm(), x86::ptr(x86::edx, node.number), 1);
    }

    void Scatter(const Node& node)
    {
        constexpr x86::Gpd kAddresses[] = {x86::eax, x86::edx, x86::r10d, x86::r11d};
        const x86::Vec addresses = m_registers.InRegister(node.a), values = m_registers.InRegister(node.b);
        for (int process = 0; process < m_width; ++process) {
            x86::Xmm half = HalfOf(addresses, process);
            ForEachLane(node.lanes, [&](int lane) { a.vpextrd(kAddresses[lane], half, lane); });
            half = HalfOf(values, process);
            ForEachLane(node.lanes,
                        [&](int lane) { a.vextractps(x86::ptr(kAddresses[lane], node.number), half, lane); });
        }
    }

    void Output(const Node& node)
    {
        const x86::Vec value = m_registers.InRegister(node.a);
        const auto to = [&](int process) { return x86::ptr(kOutputs[process], node.number * m_section.outputStride); };
        a.emit(m_section.IsVoices() ? Inst::kIdVmovups : Inst::kIdVmovss, to(0), value.xmm());
        if (m_width == 2)
            a.vextractf128(to(1), value.ymm(), 1);
    }

    // ---- The course of the loop -------------------------------------------------------------------------------------

    void Copy(Value value)
    {
        const asmjit::Operand source = m_registers.Anywhere(value);
        a.emit(Inst::kIdVmovaps, m_registers.Result(), source);
    }

    void Put(Value value, Value target)
    {
        if (m_registers.IsResident(target))
            a.emit(Inst::kIdVmovaps, m_registers.InRegister(target), m_registers.Anywhere(value));
        else
            a.vmovaps(m_registers.Home(target), m_registers.InRegister(value));
    }

    void Skip(Value mask)
    {
        m_registers.SendHomeWhatIsKept();
        const x86::Vec lanes = m_registers.InRegister(mask);
        a.vtestps(lanes, lanes);
        a.jz(m_rejoin = a.newLabel());
        m_registers.BeginSkip();
    }

    /// Its home holds the old value, which a process keeps if it is here only for the other's sake.
    void Merge(Value value, Value fresh, Value mask, Value home)
    {
        m_registers.ShareHome(value, home);
        x86::Vec merged = m_registers.InRegister(fresh);
        if (m_width == 2) {
            const x86::Vec lanes = m_registers.InRegister(mask);
            a.vmovaps(m_spare, m_registers.Home(value));
            a.vblendvps(m_spare, m_spare, std::exchange(merged, m_spare), lanes);
        }
        a.vmovaps(m_registers.Home(value), merged);
    }

    void Rejoin()
    {
        m_registers.EndSkip();
        a.bind(m_rejoin);
    }

    void Repeat(Value anyChange)
    {
        for (int process = 0; process < m_width; ++process)
            a.add(kOutputs[process], m_section.IsVoices() ? kVectorBytes : kLaneBytes);
        a.inc(kCounter);
        a.dec(kSamplesLeft);
        if (anyChange == kNoValue) {
            a.jnz(m_nextSample);
            return;
        }
        const asmjit::Label done = a.newLabel();
        const x86::Vec change = m_registers.InRegister(anyChange);
        a.jz(done);
        a.vptest(change, change);
        a.jz(m_nextSample);
        a.bind(done);
    }

    x86::Assembler a;
    const Graph& m_graph;
    const Schedule& m_schedule;
    const Section& m_section;
    const int m_width;
    VectorRegisters m_registers;
    const x86::Vec m_spare = m_registers.Numbered(VectorRegisters::kCount);
    const asmjit::Label m_nextSample = a.newLabel();
    asmjit::Label m_rejoin;
};

struct RefuseOnError : asmjit::ErrorHandler {
    void handleError(asmjit::Error, const char* message, asmjit::BaseEmitter*) override { throw Refusal(message); }
};

} // namespace

Kernel::Kernel(const Graph& graph, const Schedule& schedule, const Section& section, int width)
{
    RefuseOnError errors;
    asmjit::CodeHolder code;
    code.init(asmjit::Environment::host());
    code.setErrorHandler(&errors);

    Emitter emitter(code, graph, schedule, section, width);
    emitter.WriteCode();
    m_frame = emitter.MakeFrame();
    const asmjit::CodeBuffer& bytes = code.textSection()->buffer();
    m_code.emplace(bytes.size()).Fill({bytes.data(), bytes.size()});
}

void Kernel::Run(std::span<const Process> processes, int32_t samples) noexcept
{
    FrameHead& head = *m_frame.Ptr().As<FrameHead>();
    std::ranges::copy(processes, head.processes);
    std::ranges::fill(head.leads[1], processes.back().counter - processes.front().counter);
    head.samples = samples;
    if (samples > 0)
        RunCode(m_code->Entry(), m_frame.Ptr(), processes.front().counter);
}

} // namespace backend
