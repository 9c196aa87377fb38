#pragma once

#include "platform/drawing/image.h"

/// A picture that components share. It never changes: who wants another takes another.
class CVLBitmap {
public:
    explicit CVLBitmap(Image image) : m_image(std::move(image)) {}

    /// Null, and 0 by 0, when its file didn't decode.
    const Image& GetImage() const { return m_image; }

    bool IsSameImage(const CVLBitmap& other) const { return !m_image.IsNull() && m_image == other.m_image; }

private:
    Image m_image;
};

using SharedBitmap = std::shared_ptr<CVLBitmap>;
