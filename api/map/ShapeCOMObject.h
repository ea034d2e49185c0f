#pragma once

#include "api/idl/Map.h"
#include "platform/objects/ComPtr.h"

namespace jqMap {
class GeoObject;
}

namespace Private {

/// A shape of the program's own making.
struct IShapeFillInternal : VeskCore::IShapeFill {
    static constexpr IID kIid{0x5F7CCE2F, 0xEF4E, 0x4BA8, {0xB4, 0xEC, 0x4F, 0xCD, 0xA8, 0x96, 0xFC, 0x4E}};
    using Base = VeskCore::IShapeFill;

    /// Drops all components; the ids of the object and its layer stay.
    virtual void Reset() = 0;
    /// Finishes the last component. The geometry stays the shape's.
    virtual jqMap::GeoObject& GetGeometry() = 0;
};

} // namespace Private

/// An empty shape, which is an IShapeFillInternal too.
ComPtr<VeskCore::IShapeFill> CreateShapeObject();
