#include "map/ui/MapLegend.h"

#include "api/map/LegendCOMObject.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "core/drawing/WindowPainting.h"
#include "map/ui/legend/LayerStatePopup.h"
#include "map/ui/legend/MapInfoLayersWindow.h"
#include "map/ui/legend/ResizableCustomControl.h"
#include "platform/ribbon/ControlClasses.h"

MapLegend::MapLegend(BaseViewThreadContext& context)
    : m_context(context), m_tree(std::make_unique<MapInfoLayerDataTree>(context.GetMessageLoopImitation())),
      m_apiObject(CreateLegendObject(*m_tree)) {
    RegisterControlClass<LayerStateEnableCmd>(L"LayerStateEnableCmd");
    RegisterControlClass<ResizableCustomControl>(L"ResizableCustomControl");
}

MapLegend::~MapLegend() {
    m_apiObject->Detach();
}

VeskCore::ILegend& MapLegend::GetApiObject() const {
    return *m_apiObject.Get();
}

MapInfoLayersWindow* MapLegend::GetWindow(bool create) {
    if (create && !m_window)
        m_window = std::make_unique<MapInfoLayersWindow>(m_context);
    return m_window.get();
}

void MapLegend::OnFrameShown() {
    RuntimeOptions* options = m_context.GetRuntimeOptions();
    if (const RECT place = options ? options->GetLasWtindowRectangle()->Get() : RECT{}; !IsRectEmpty(&place)) {
        const HWND window = GetWindow(true)->Handle();
        MoveWindowTo(window, place);
        ShowWindow(window, SW_SHOWNA);
    }

    m_popup = std::make_shared<LayerStatePopup>(m_context);
    m_popup->Fill(m_popup);
}

void MapLegend::Close() {
    if (m_window)
        m_window->Destroy();
    m_popup.reset();
    m_tree->Clear();
    m_apiObject->Detach();
}
