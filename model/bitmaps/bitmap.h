#pragma once

#include "platform/drawing/image.h"

#include <string>

/// A picture that components share. It never changes: who wants another takes another.
class CVLBitmap {
public:
    explicit CVLBitmap(Image image, std::string path = {}) : m_image(std::move(image)), m_path(std::move(path)) {}

    /// Null, and 0 by 0, when its file didn't decode.
    const Image& GetImage() const { return m_image; }
    /// Empty unless it was read from a file.
    const std::string& GetPath() const { return m_path; }

    bool IsSameImage(const CVLBitmap& other) const { return !m_image.IsNull() && m_image == other.m_image; }

private:
    Image m_image;
    std::string m_path;
};

using SharedBitmap = std::shared_ptr<CVLBitmap>;
