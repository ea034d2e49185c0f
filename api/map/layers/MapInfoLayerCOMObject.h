#pragma once

#include "api/idl/Map.h"
#include "api/idl/MapInfoLayer.h"
#include "api/util/Wrappers.h"
#include "api/util/commands/Commands.h"

class VeskMapInfoLayer;

namespace Private {

struct IMapInfoLayerInternal : IUnknown {
    static constexpr IID kIid{0x855A3E71, 0xEDBA, 0x4337, {0x9C, 0xA3, 0xDC, 0x80, 0x6C, 0x0F, 0xDE, 0x4D}};

    /// Null once the layer has gone.
    virtual VeskMapInfoLayer* GetMapInfoLayer() const = 0;
};

} // namespace Private

/// A map info layer as all clients of the plug-in API see it. Once detached it still tells its names, and nothing else.
class MapInfoLayerCOMObject final
    : public WrapperCOMBase<VeskMapInfoLayer, VeskCore::ILayer, VeskCore::IMapInfoLayer, Private::IMapInfoLayerInternal,
                            VeskUtil::ControlAppearanceImpl> {
public:
    void Attach(VeskMapInfoLayer* layer) override;

    HRESULT get_VisibleState(VARIANT_BOOL* visible) override;
    HRESULT put_VisibleState(VARIANT_BOOL visible) override;
    HRESULT CheckVisible(LONG scale, VeskCore::DeviceType type, VARIANT_BOOL* visible) override;

    HRESULT Register(VeskCore::IMapInfoLayerBlock* block) override;
    HRESULT Unregister(VeskCore::IMapInfoLayerBlock* block) override;

    VeskMapInfoLayer* GetMapInfoLayer() const override { return IsAttached() ? &GetContent() : nullptr; }
};
