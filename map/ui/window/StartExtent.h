#pragma once

#include "map/view/IJQMapView.h"

/// What a city's map shows at the start: the part that the user left, which is kept in the settings, or else all of it.
/// A window gets its real size late and in several steps, so the owner shows it again at each, until the map is moved.
class StartExtent {
public:
    StartExtent(jqMap::IJQMapView& view, const std::wstring& cityName);

    /// Reads and shows it; the view must have its project. Settings that are of no use mean the whole map.
    void RestoreExtent();
    /// Fits it to the view's present size.
    void Show();
    /// False once the map has been moved or zoomed.
    bool IsShown() const;

    /// Keeps what the view shows for the next start. Never throws.
    void SaveExtent() const;

private:
    std::optional<jqMap::GeoRect> ReadExtent() const;

    jqMap::IJQMapView& m_view;
    const std::wstring m_section;
    std::optional<jqMap::GeoRect> m_stored;
    /// What it came to in the view.
    jqMap::GeoRect m_shown;
};
