#pragma once

/// An echo that has died away would go round as a denormal number for ever, at a hundred cycles for each product. The
/// processor can't be told to flush those, because integers and masks travel in the same lanes. But the graph shows
/// which values are results of arithmetic, and where such a value is kept, one below 1e-38 becomes zero. That is the
/// only place where translated code sounds otherwise than plain code.

#include "asm/backend/graph.h"
#include "platform/scope.h"

namespace backend {

/// Whether it must come from arithmetic. An integer that is added to zero doesn't.
bool IsNumber(const Graph& graph, Value value, int depth = 0);

/// For a store to a delay line.
Value WithoutDenormals(Graph& graph, Value value);
/// For a filter's state, after each buffer.
void DropDenormals(uint8_t* vector) noexcept;

/// What is translated while one of these is held computes the same bits as plain code: for tests that mix numbers with
/// integers at random.
ScopedValue<bool> KeepDenormals();

} // namespace backend
