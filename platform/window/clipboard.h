/// The desktop's clipboard, for bytes of a MIME type. Any program may have put them there.
#pragma once

#include "platform/bytes.h"

void SetClipboard(const char* type, ByteSpan bytes);
bool ClipboardHas(const char* type);
/// Empty when it holds something else.
Bytes GetClipboard(const char* type);
