#pragma once

#include "map/view/ViewWindow.h"

class BaseViewThreadContext;

/// The map window of a base view. Damaged map data are told to the user, and do not end it.
class MapView final : public jqMap::ViewWindow {
public:
    /// The context must outlive the window, and its map must not have been opened yet.
    explicit MapView(BaseViewThreadContext& context) : m_context(context) {}

    /// Makes the visible child window, with the middle of the city at its start scale. That stays in the
    /// middle, whatever size the window gets, until the map is first moved. Throws when the map cannot be opened.
    void Create(HWND parent, const RECT& rect);

    // Nothing shows of a change of the selection until it is refreshed.

    void ClearSelection();
    void AddToSelection(int layerId, std::uint32_t objectId);
    void RefreshSelection();
    /// Brings it into view. From farther out than `scaleTo` the map comes to `scaleFrom`, unless that is 0.
    void ShowSelection(int scaleFrom, int scaleTo);
    void RefreshAndShowSelection(int scaleFrom, int scaleTo);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT Dispatch(UINT message, WPARAM wParam, LPARAM lParam);
    void OnSize(WPARAM wParam, LPARAM lParam);
    void ShowStartExtent();
    POINT GetMenuPoint(LPARAM lParam) const;

    BaseViewThreadContext& m_context;
    jqMap::GeoRect m_startExtent{};
};
