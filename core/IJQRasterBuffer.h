#pragma once

#include "platform/Types.h"

/// The bytes of a picture file. Rasters of the map and pictures of pages meet here.
class IJQRasterBuffer {
public:
    virtual ~IJQRasterBuffer() = default;

    virtual const BYTE* GetData() const = 0;
    virtual int GetDataSize() const = 0;
};

namespace jqMap {
using ::IJQRasterBuffer;
}
