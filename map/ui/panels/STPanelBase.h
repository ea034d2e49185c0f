#pragma once

#include "map/view/IJQGraphic.h"
#include "platform/Rect.h"
#include "ui/frame/view/IEmbeddedControl.h"

#include <vector>

namespace jqMap {
class IJQMapView;
}

/// A framed group of embedded controls that lies over the map and sizes itself to them. No mouse message gets through
/// it to the map. The view must have its window, and outlive every call.
class STPanelBase : public jqMap::IGUIElement, public IEmbeddedCallback {
public:
    explicit STPanelBase(jqMap::IJQMapView& view) : m_view(view) {}

    void AddControl(std::shared_ptr<IEmbeddedControl> control);

    /// Of the top left corner, in the window's client coordinates.
    void SetPosition(POINT corner);
    const RECT& GetRect() const { return m_rect; }
    SIZE GetSize() const { return {Width(m_rect), Height(m_rect)}; }

    /// A hidden panel keeps its rectangle.
    void SetVisible(bool visible);
    bool IsVisible() const { return m_visible; }
    bool Covers(POINT point) const { return m_visible && PtInRect(&m_rect, point); }

    /// That of the first control that has one for the point; or null.
    std::unique_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point);
    using IGUIElement::GetToolTip;

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void DrawOnDC(HDC dc) override;

    void Invalidate() override;
    void SetCapture(IEmbeddedControl& control, bool capture) override;
    bool HasCapture(const IEmbeddedControl& control) const override { return m_visible && m_captured == &control; }

protected:
    enum class Direction { Across, Down };

    /// Places the controls one after the other, and fits the rectangle to them.
    void Stack(Direction direction);

    jqMap::IJQMapView& GetView() const { return m_view; }
    const std::vector<std::shared_ptr<IEmbeddedControl>>& GetControls() const { return m_controls; }

private:
    bool OfferToCapturedControl(UINT message, WPARAM wParam, LPARAM lParam);
    bool KeepFromMap(UINT message, LPARAM lParam) const;

    jqMap::IJQMapView& m_view;
    std::vector<std::shared_ptr<IEmbeddedControl>> m_controls;
    IEmbeddedControl* m_captured = nullptr;
    RECT m_rect{};
    bool m_visible = true;
};

class HorSTPanel : public STPanelBase {
public:
    using STPanelBase::STPanelBase;

    void Relayout() override { Stack(Direction::Across); }
};

class VerSTPanel : public STPanelBase {
public:
    using STPanelBase::STPanelBase;

    void Relayout() override { Stack(Direction::Down); }
};
