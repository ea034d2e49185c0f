#pragma once

#include "map/view/IJQGraphic.h"
#include "map/view/balloons/PlacedObject.h"

namespace jqMap {

class AggCanvas;
class BalloonPainter;
class IJQMapView;

/// One balloon: a logo in a frame, with a tail to its point on the map. The user may drag it elsewhere; a click
/// identifies its map object.
class BalloonPlacedObject final : public PlacedObject, public IActiveElement {
public:
    static constexpr BYTE kOpaque = 255;

    /// Without a logo, or with an empty one, it is neither drawn nor hit.
    BalloonPlacedObject(IJQMapView& view, BalloonKey key, std::shared_ptr<JQRaster> logo);

    tagGeoPoint GetMapAnchor() const { return m_mapAnchor; }
    void SetAnchor(tagGeoPoint point, IJQDevice& device);

    /// The logo alone.
    RECT GetPictureRect() const;
    /// All that is drawn.
    RECT GetBounds() const;
    bool IsHighlighted() const { return m_highlighted; }
    void SetHighlighted(bool highlighted) { m_highlighted = highlighted; }
    void SetAlpha(BYTE alpha) { m_alpha = alpha; }
    void Draw(AggCanvas& canvas, BalloonPainter& painter) const;

    /// Becomes the view's capture element until Release, which must come before its end. False when it is already.
    bool Press(POINT point);
    void Release();
    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Drag {
        POINT pressed;
        POINT toCentre; ///< from the pointer
        bool moved = false;
    };

    void DragTo(POINT point);
    void Drop();

    IJQMapView& m_view;
    std::shared_ptr<JQRaster> m_logo;
    tagGeoPoint m_mapAnchor{};
    std::optional<Drag> m_drag;
    bool m_highlighted = false;
    BYTE m_alpha = kOpaque;
};

} // namespace jqMap
