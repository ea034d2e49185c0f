#pragma once

#include "platform/objects/ComPtr.h"

#include <memory>

class BaseViewThreadContext;
class LayerStatePopup;
class LegendCOMObject;
class MapInfoLayerDataTree;
class MapInfoLayersWindow;

namespace VeskCore {
struct ILegend;
}

/// The switchable layers of one view: their tree, and the popup and the window that show it.
class MapLegend {
public:
    /// The context must have its frame, and outlive the object.
    explicit MapLegend(BaseViewThreadContext& context);
    ~MapLegend();

    MapInfoLayerDataTree& GetTree() const { return *m_tree; }
    /// Null until the frame is shown, and after Close.
    LayerStatePopup* GetPopup() const { return m_popup.get(); }
    /// Null when there is none yet and none is to be made.
    MapInfoLayersWindow* GetWindow(bool create);
    /// Through which plug-ins add entries, until Close.
    VeskCore::ILegend& GetApiObject() const;

    /// Makes the popup, and brings the window back if it was open when the program last ended.
    void OnFrameShown();
    /// Ends popup and window and empties the tree. The view's options must still be there, to keep the window's place.
    void Close();

private:
    BaseViewThreadContext& m_context;
    std::unique_ptr<MapInfoLayerDataTree> m_tree;
    ComPtr<LegendCOMObject> m_apiObject;
    std::shared_ptr<LayerStatePopup> m_popup;
    std::unique_ptr<MapInfoLayersWindow> m_window;
};
