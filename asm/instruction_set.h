#pragma once

#include "platform/scope.h"

/// Whether new code may use SSE2. Where a text has a second form for the x87, it asks here when it is written.
bool HasSse2();

/// The program itself doesn't start without SSE2, so those forms are written only while one of these is held.
ScopedValue<bool> WithoutSse2();
