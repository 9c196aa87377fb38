#pragma once

#include "platform/drawing/image.h"

#include <mutex>

/// A picture that components share. It never changes: a component that wants another one takes another one.
class CVLBitmap {
public:
    explicit CVLBitmap(Image image) : m_image(std::move(image)) {}

    /// Null, and 0 by 0, when its file didn't decode.
    const Image& GetImage() const { return m_image; }

    bool IsSameImage(const CVLBitmap& other) const { return !m_image.IsNull() && m_image == other.m_image; }

    /// As files hold it. Any thread may ask; encoding takes long, and is done once.
    const Bytes& GetPng() const
    {
        std::call_once(m_isEncoded, [this] { m_png = m_image.EncodePng(); });
        return m_png;
    }

private:
    Image m_image;
    mutable std::once_flag m_isEncoded;
    mutable Bytes m_png;
};

using SharedBitmap = std::shared_ptr<CVLBitmap>;
