#pragma once

#include "platform/drawing/ImageLibrary.h"

#include <string>

namespace Testing {

/// The bytes of a file with the picture.
inline std::string EncodePicture(fipImage& picture, FREE_IMAGE_FORMAT format) {
    fipMemoryIO stream;
    picture.saveToMemory(format, stream);
    BYTE* bytes = nullptr;
    DWORD size = 0;
    stream.acquire(&bytes, &size);
    return {bytes, bytes + size};
}

} // namespace Testing
