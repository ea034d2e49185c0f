#pragma once

#include "api/idl/Database.h"
#include "api/idl/Geometry.h"
#include "platform/objects/ComPtr.h"

#include <cstdint>

class VeskCOMDatabase;

namespace VeskHidden {

/// A feature of the program's own making.
struct IFeaturePriv : VeskCore::IFeature {
    static constexpr IID kIid{0x65E6521F, 0x5A14, 0x4124, {0xAD, 0x36, 0x8C, 0x86, 0x05, 0x7C, 0xC6, 0xAF}};
    using Base = VeskCore::IFeature;

    virtual HRESULT get_LayerId(LONG* id) = 0;
};

} // namespace VeskHidden

/// The same facts for the program's own code. All but the first throw when the map has no such object or the view has
/// closed.
struct IVeskCOMFeatureInternal : IUnknown {
    static constexpr IID kIid{0xEE48C6EC, 0xA79C, 0x45D9, {0x9D, 0x1E, 0xDA, 0x70, 0x80, 0xCB, 0xB9, 0xD3}};

    virtual std::uint32_t GetObjectId() const = 0;
    virtual int GetLayerId() = 0;
    /// Both are read-only, and the same object at each call. The point is null when the object has none.
    virtual ComPtr<VeskCore::IMapPoint> GetCenterPoint() = 0;
    virtual ComPtr<VeskCore::IMapRect> GetBoundRect() = 0;
    /// Null when the map does not know the layer. It needs the view's map window.
    virtual ComPtr<VeskCore::ILayer> GetLayer() = 0;
};

/// The feature of a map object; null when there is no such object or its layer has no table. A plug-in's
/// layer is not asked whether it has the shape. Never throws.
ComPtr<VeskCore::IFeature> CreateMapFeature(VeskCOMDatabase& database, int layerId, std::uint32_t objectId);
