#pragma once

#include "api/idl/Map.h"
#include "api/util/Wrappers.h"

class BaseViewThreadContext;

namespace jqMap {
class SelectionImpl;
}

/// A selection of the map's project. It must be detached before the selection or the context goes.
class SelectionCOMObject final : public WrapperCOMBase<jqMap::SelectionImpl, VeskCore::ISelection> {
public:
    explicit SelectionCOMObject(BaseViewThreadContext& context) : m_context(context) {}

    HRESULT get_Color(OLE_COLOR* colour) override;
    HRESULT put_Color(OLE_COLOR colour) override;
    HRESULT get_Count(LONG* count) override;
    HRESULT get_Feature(LONG index, VeskCore::IFeature** feature) override;
    HRESULT AddFeature(VeskCore::IFeature* feature) override;
    HRESULT RemoveFeature(VeskCore::IFeature* feature) override;
    HRESULT RemoveAllFeatures() override;

private:
    BaseViewThreadContext& m_context;
};

ComPtr<SelectionCOMObject> CreateSelectionCOMObject(BaseViewThreadContext& context, jqMap::SelectionImpl& selection);
