#pragma once

#include "map/ui/legend/MapInfoLayerDataTree.h"
#include "platform/windows/WindowObject.h"

class MapView;

/// A child window that scrolls over the legend: a caption with the tree of the root's items under it, once there are
/// any. The object lives as long as its window.
class TreeContainer final : public WindowObject, public IMapInfoLayerDataTreeNotifyHandler {
public:
    /// The original follows the legend, and has a size grip where its scroll bars meet. A copy has neither.
    enum class Kind { Original, Copy };

    /// Answers the window of a new copy under the same parent.
    static constexpr UINT kMakeCopy = WM_USER + 74;

    /// A hidden window with the map's legend that fits its content, up to a share of the map's frame. Throws when it
    /// cannot be made.
    static HWND Make(MapView& map, HWND parent, Kind kind);

    ~TreeContainer() override;

    void OnStateChanged(const LegendItemPtr& item, LegendState state) override;
    void OnItemAdded(const LegendItemPtr& item, LegendState state, const LegendItemPtr& topAncestor) override;
    void OnItemRemoved(const LegendItemPtr& item) override;

private:
    struct Section;

    TreeContainer(MapView& map, Kind kind);

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnTreeNotification(UINT code);
    bool IsOnGrip(POINT screenPoint) const;

    SIZE GetContentSize() const;
    void FitToContent();
    /// Sets the scroll bars for the content, and places that by them.
    void Layout();
    void Scroll(int bar, int position);
    void ScrollToSelection();

    MapView& m_map;
    MapInfoLayerDataTree& m_legend;
    Kind m_kind;
    std::unique_ptr<Section> m_section;
    std::shared_ptr<TreeContainer> m_self;
};
