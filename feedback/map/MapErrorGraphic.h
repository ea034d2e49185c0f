#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "map/view/IJQGraphic.h"
#include "ui/frame/theme/ThemeBitmap.h"

#include <optional>

class fipWinImage;

namespace jqMap {
class IJQMapView;
}

namespace Feedback {

/// A label on a pin, which the user drags to the place of an error. It has no position at first, and then neither shows
/// nor takes messages.
class MapErrorGraphic final : public jqMap::IJQGraphic {
public:
    /// The picture is stretched to the size between its margins. In the result, whose upper left corner is (0, 0), the
    /// anchor stands on the place, and the caption is the room for the text.
    struct Layout {
        SIZE size;
        RECT margins;
        POINT anchor;
        RECT caption;
    };

    /// The view must outlive the marker.
    MapErrorGraphic(jqMap::IJQMapView& view, const fipWinImage& picture, std::wstring caption, const Layout& layout);
    ~MapErrorGraphic() override;

    void SetPosition(jqMap::tagGeoPoint position);
    /// Both coordinates are kNoCoordinate before the first SetPosition.
    jqMap::tagGeoPoint GetPosition() const { return m_position; }
    bool HasPosition() const { return m_position.x != jqMap::kNoCoordinate && m_position.y != jqMap::kNoCoordinate; }
    /// In pixels.
    void MoveBy(int dx, int dy);

    /// A visible marker is one of the view's graphics.
    void SetVisible(bool visible);
    bool IsVisible() const { return m_visible; }

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void DrawOnDC(HDC dc) override;
    void Draw(jqMap::IJQDevice& device) override;
    /// Of the picture, also while the marker is not visible. Empty without a position.
    RECT GetBounds() override;
    void SetName(const std::string& name) override { m_name = name; }
    std::string GetName() const override { return m_name; }
    int GetZOrder() const override { return 500; }
    bool IsOwnedElsewhere() const override { return true; }

private:
    bool OnDragMessage(UINT message, POINT point);
    bool IsHit(POINT point);

    jqMap::IJQMapView& m_view;
    std::string m_name;
    const ThemeBitmap m_picture;
    const std::shared_ptr<const fipWinImage> m_shape; ///< what takes the mouse
    const std::wstring m_caption;
    const Layout m_layout;
    jqMap::tagGeoPoint m_position{jqMap::kNoCoordinate, jqMap::kNoCoordinate};
    bool m_visible = false;
    /// Where the pointer was last, during a drag.
    std::optional<POINT> m_dragPoint;
};

/// With one of the program's pictures, which is stretched for the caption. Its anchor lies in the lower right corner,
/// which keeps its size.
std::unique_ptr<MapErrorGraphic> CreateMapErrorMarker(jqMap::IJQMapView& view, UINT picture, const RECT& margins,
                                                      POINT anchor, const std::wstring& caption);

} // namespace Feedback
