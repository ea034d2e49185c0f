#pragma once

#include "api/idl/Database.h"
#include "api/idl/Map.h"
#include "api/util/Wrappers.h"
#include "api/util/commands/Commands.h"

class BaseViewThreadContext;

namespace jqMap {
class IJQMapLayer;
}

/// A layer of the city's own map, which it cannot change. Once detached it still tells its names, and nothing else.
class LayerCOMObject final : public WrapperCOMBase<jqMap::IJQMapLayer, VeskCore::ILayer, VeskCore::IVeskLayer,
                                                   VeskCore::IControlPlacement, VeskUtil::ControlAppearanceImpl> {
public:
    /// The context must live while the object is attached.
    explicit LayerCOMObject(BaseViewThreadContext& context) : m_context(context) {}

    HRESULT get_VisibleState(VARIANT_BOOL* visible) override;
    HRESULT put_VisibleState(VARIANT_BOOL visible) override;
    HRESULT CheckVisible(LONG scale, VeskCore::DeviceType type, VARIANT_BOOL* visible) override;
    HRESULT get_Table(VeskCore::ITable** table) override;
    HRESULT get_PlacementCode(BSTR* code) override;

private:
    bool IsVisible() const;

    BaseViewThreadContext& m_context;
};

/// A top-level layer of markers has its legend's picture as its icon, if that can be read.
ComPtr<LayerCOMObject> CreateLayerObject(BaseViewThreadContext& context, jqMap::IJQMapLayer& layer);
