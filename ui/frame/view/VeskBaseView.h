#pragma once

#include "platform/windows/WindowObject.h"

#include <memory>

class BaseViewThreadContext;
class MainBanner;
class MapView;

/// The frame's working area: a side column, with the first pane above the main banner, and the map in the rest.
/// It hands the focus on to the map.
class VeskBaseView final : public WindowObject {
public:
    static constexpr int kSideColumnWidth = 320;

    /// Makes its window in the parent, still without panes.
    VeskBaseView(BaseViewThreadContext& context, HWND parent);
    ~VeskBaseView() override;

    /// Makes banner and map. Throws when the map cannot be opened.
    void CreatePanes();

    /// Throws "view is absent" before CreatePanes.
    MapView& GetMapView() const;
    /// The map keeps its place for the city's next start. Also for a view that was not fully made.
    void OnFrameClosing() const;

    /// The child window that fills the column above the banner, and the least width that it needs. It stays its
    /// maker's.
    void SetFirstPane(HWND pane, int leastWidth);
    void SetSideColumnLeft(bool left);

private:
    struct Places {
        RECT column;
        RECT divider;
        RECT firstPane;
        RECT banner;
        RECT map;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    Places Arrange() const;
    void Layout();
    void OnPaint();

    BaseViewThreadContext& m_context;
    std::unique_ptr<MainBanner> m_banner;
    std::unique_ptr<MapView> m_mapView;
    HWND m_firstPane = nullptr;
    int m_firstPaneWidth = 0;
    bool m_columnLeft = true;
};
