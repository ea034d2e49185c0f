#pragma once

#include "api/idl/MapPlugins.h"
#include "api/util/Wrappers.h"

namespace jqMap {
class IJQMapView;
class IJQTool;
class ToolCircleGraphic;
} // namespace jqMap

/// One of the program's own tools. It answers E_FAIL once it is detached, or the view has the tool no more.
class BaseToolComObject final : public WrapperCOMBase<jqMap::IJQMapView, VeskCore::IVeskToolRadius> {
public:
    BaseToolComObject(jqMap::IJQMapView& view, const jqMap::IJQTool& tool);

    HRESULT get_Tag(BSTR* tag) override;
    HRESULT get_Radius(double* radius) override;
    HRESULT get_CenterPoint(VeskCore::IMapPoint** point) override;

private:
    bool Offers(const IID& iid) const override { return iid != IVeskToolRadius::kIid || QueryToolRadius(); }
    /// Whether it is the search circle's tool.
    bool QueryToolRadius() const { return m_drawsCircle; }

    jqMap::IJQTool& RequireTool() const;
    const jqMap::ToolCircleGraphic& RequireCircle() const;

    const int m_number;
    const bool m_drawsCircle;
};

ComPtr<BaseToolComObject> CreateToolObject(jqMap::IJQMapView& view, const jqMap::IJQTool& tool);
