#pragma once

#include "api/util/LoopRegistration.h"
#include "map/ui/panels/SliderScale.h"
#include "map/ui/panels/SliderTimer.h"
#include "platform/ribbon/CXTPImage.h"
#include "ui/frame/view/IEmbeddedControl.h"

class CXTPImageManager;

namespace jqMap {
class IJQMapView;
}

/// The zoom slider: a plus button, a track with a thumb, and a minus button. The thumb follows the view's scale. What
/// the user asks for is carried out at the next idle turn, so that a slow map drops steps and does not fall behind.
class SliderEmbedded final : public IEmbeddedControl, public IExpandableEmbeddedControl, public CIdleHandler {
public:
    SliderEmbedded(VeskMessageLoopImitation& loop, CXTPImageManager& icons, jqMap::IJQMapView& view,
                   IEmbeddedCallback& panel);

    void Draw(HDC dc) override;
    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    SIZE GetSize() const override;
    void UpdateState() override;
    void SetPosition(int x, int y) override { m_corner = POINT{x, y}; }
    std::unique_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override;

    void SetExpanded(bool expanded) override;
    bool CanChangeExpansion(int x, int y, bool expand) override;

    BOOL OnIdle() override;

private:
    enum class Part { None, Thumb, Plus, Minus };

    struct Change {
        int position = 0;
        bool animated = false;
        /// A step of a held button, for which the map is drawn the fast way.
        bool repeat = false;
    };

    struct Places {
        RECT whole, plus, body, minus;
    };

    Places Arrange() const;
    SliderScale GetScale() const;
    int GetThumbCentre() const;
    /// Of the track, nearest to the point.
    int PositionAt(POINT point) const;
    Part PartAt(POINT point) const;
    bool IsOnTrack(POINT point) const;
    bool IsInDragZone(POINT point) const;
    bool IsButtonHeld() const { return m_pressed == Part::Plus || m_pressed == Part::Minus; }
    void DrawButton(HDC dc, Part button, const RECT& rect, const CXTPImage& icon) const;
    void TellParts(LPARAM parts) const;

    bool OnMouseMove(POINT point);
    void DragThumb(POINT point);
    bool OnLButtonDown(POINT point);
    bool OnLButtonUp(POINT point);
    bool OnCaptureChanged();
    void EndButtonPress(bool releasedInside);
    void Repeat();
    /// From the thumb's position, in the direction of the held button.
    int PositionAfter(int pixels) const;

    void Queue(Change change);
    void ApplyPendingChange();

    jqMap::IJQMapView& m_view;
    IEmbeddedCallback& m_panel;
    CXTPImagePtr m_plusIcon;
    CXTPImagePtr m_minusIcon;
    std::optional<POINT> m_corner;
    bool m_expanded = false;

    int m_position = 0;
    /// What the map shows.
    Change m_committed;
    std::optional<Change> m_pending;
    bool m_redrawRequested = false;

    Part m_hot = Part::None;
    Part m_pressed = Part::None;
    /// Between the button's release and the end of the capture.
    std::optional<POINT> m_releasePoint;
    /// The held button has made a step.
    bool m_repeating = false;

    SliderTimer m_timer{[this] { Repeat(); }};
    IdleRegistration m_idle;
};
