#pragma once

#include "asm/backend/graph.h"

#include <optional>

namespace backend {

/// The x87 unit as the lifter runs it. Streams set it to a mantissa of 53 bits, so it computes as SSE does with
/// doubles, but for two things: its exponent stays wide, and its functions give 64 bits. Those are left to the x87
/// itself, and their result must be stored at once.
class X87Stack {
public:
    explicit X87Stack(Graph& graph) : m_graph(graph) {}

    bool IsEmpty() const { return m_stack.empty(); }

    void PushFloat(Scalar number);
    void PushInt(Scalar number);
    void PushDouble(Scalar low, Scalar high);
    void PushLog10Of2();
    void PushCopy(int depth) { Push(At(depth)); }
    void CopyTopTo(int depth) { At(depth) = At(0); }
    void Exchange() { std::swap(At(0), At(1)); }
    void Pop();

    /// Add, Subtract or Multiply: st(1) op st(0) takes the place of both.
    void Combine(Op op);
    void Round();
    void Apply(X87Function function);

    // The top, as a store would round it.
    Scalar AsFloat();
    Scalar AsInt();
    std::array<Scalar, 2> AsDouble();

private:
    /// A register. Most of the nodes that are made for it are never used, and the order drops them.
    struct Real {
        std::array<Value, 2> halves;
        int lane;
        /// It is less than 2 to this power, and a multiple of the inverse of that.
        int exponents;
        /// What a store as a float gives, where floats are enough to compute that.
        Value asFloat = kNoValue;
        bool isFloat = false;
        /// What the x87 has yet to do to it.
        std::optional<X87Function> function;
        Value argument = kNoValue;

        Value Half() const { return halves[lane / 2]; }
    };

    Real& At(int depth);
    Real& Computable(int depth);
    void Push(Real real);
    Real FromFloat(Scalar number);
    void Align(Real& a, Real& b);
    std::array<Value, 2> OnHalves(Op op, const Real& a, const Real& b);
    Scalar Narrowed(Op op, const Real& real);
    Scalar ByX87(Op op, const Real& real);

    Graph& m_graph;
    std::vector<Real> m_stack;
};

} // namespace backend
