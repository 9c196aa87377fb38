#include "asm/backend/denormals.h"

#include <bit>
#include <limits>
#include <xmmintrin.h>

namespace backend {

namespace {

constexpr float kLeast = std::numeric_limits<float>::min();

bool areKept = false;

} // namespace

ScopedValue<bool> KeepDenormals()
{
    return {areKept, true};
}

bool IsNumber(const Graph& graph, Value value, int depth)
{
    constexpr int kDeepest = 8;
    const Node& node = graph[value];
    const auto is = [&](Value operand) { return depth < kDeepest && IsNumber(graph, operand, depth + 1); };
    switch (node.op) {
    case Op::Multiply:
    case Op::Divide:
    case Op::SquareRoot: return !areKept;
    case Op::Add:
    case Op::Subtract:
    case Op::Maximum:
    case Op::Minimum:
    case Op::Select: return is(node.a) || is(node.b); // which makes the other one a number, too
    case Op::Quiet:
    case Op::Permute: return is(node.a);
    case Op::And: return graph[node.b].op == Op::Compare && is(node.a); // it or 0
    case Op::Blend: return is(node.a) && is(node.b);
    default: return false;
    }
}

Value WithoutDenormals(Graph& graph, Value value)
{
    constexpr int kNotLess = 5; // which holds for NaN, too
    if (!IsNumber(graph, value))
        return value;
    const Value size = graph.Make(Op::And, value, graph.Constant(INT32_MAX));
    const Value least = graph.Constant(std::bit_cast<int32_t>(kLeast));
    return graph.Make(Op::And, value, graph.MakeWith(kNotLess, Op::Compare, size, least));
}

void DropDenormals(uint8_t* vector) noexcept
{
    float* lanes = reinterpret_cast<float*>(vector);
    const __m128 values = _mm_load_ps(lanes), sizes = _mm_andnot_ps(_mm_set1_ps(-0.0f), values);
    _mm_store_ps(lanes, _mm_and_ps(values, _mm_cmpnlt_ps(sizes, _mm_set1_ps(kLeast))));
}

} // namespace backend
