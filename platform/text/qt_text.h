#pragma once

#include "platform/text/encoding.h"

#include <QString>

inline QString ToQString(std::string_view text)
{
    return QString::fromStdU16String(DecodeText(text));
}

inline std::string FromQString(const QString& text)
{
    return EncodeText(text.toStdU16String());
}
