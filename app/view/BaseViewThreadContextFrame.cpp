// The context's ways into its frame.

#include "app/view/BaseViewThreadContext.h"
#include "map/ui/MapLegend.h"
#include "ui/frame/VeskBaseViewFrame.h"

XTPExt::VeskCommandBars& BaseViewThreadContext::GetCommandBars() const {
    return RequireFrame().GetCommandBars();
}

CXTPImageManager& BaseViewThreadContext::GetImageManager() const {
    return RequireFrame().GetImageManager();
}

VeskMainRibbonBar& BaseViewThreadContext::GetMainRibbonBar() const {
    return RequireFrame().GetRibbonBar();
}

VeskPrintPreview& BaseViewThreadContext::GetPrintPreview() const {
    return RequireFrame().GetPrintPreview();
}

MapInfoLayerDataTree& BaseViewThreadContext::GetMapInfoLayerDataTree() {
    return Lazy(m_legend, *this).GetTree();
}

VeskCore::ILegend& BaseViewThreadContext::GetLegendObject() {
    return Lazy(m_legend, *this).GetApiObject();
}

MapInfoLayersWindow* BaseViewThreadContext::GetMapInfoLayersWindow(bool create) {
    return Lazy(m_legend, *this).GetWindow(create);
}

LayerStatePopup* BaseViewThreadContext::GetLayerStatePopup() const {
    return m_legend ? m_legend->GetPopup() : nullptr;
}
