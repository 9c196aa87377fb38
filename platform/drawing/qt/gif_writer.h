#pragma once

#include "platform/bytes.h"

class QImage;

/// The toolkit only reads GIF. Up to 256 colours stay exact, and more are brought down to a palette made for the
/// picture; a pixel is opaque or not there. Empty when it fails.
Bytes EncodeGif(const QImage& image);
