#pragma once

#include "map/view/IJQGraphic.h"
#include "ui/html/view/ElementHTMLite.h"

#include <array>

namespace jqMap {

class IJQMapView;
class ToolCircleGraphic;

class ToolCircleInfoTitleHandler final : public IElementHTMLiteEventHandler {
public:
    explicit ToolCircleInfoTitleHandler(ToolCircleGraphic& circle) : m_circle(circle) {}

    void OnLink(const std::wstring& href) override;

private:
    ToolCircleGraphic& m_circle;
};

/// The bar at the top of the map that tells of a finished search circle, with a link that clears it.
class ToolCircleInfoTitle : public IJQGraphic {
public:
    /// Throws tstd::umsgexception when its pages cannot be made.
    ToolCircleInfoTitle(IJQMapView& view, ToolCircleGraphic& circle);

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(IJQDevice& device) override;
    void UpdatePosition() override { m_needsMeasuring = true; }
    /// Empty while it does not show.
    RECT GetBounds() override;
    std::string GetName() const override { return "tool_radius_info"; }
    int GetZOrder() const override { return 1000; }
    bool IsOwnedElsewhere() const override { return true; }

private:
    static constexpr std::size_t kVariants = 3;

    void Measure();
    void CancelPress();

    IJQMapView& m_view;
    ToolCircleGraphic& m_circle;
    ToolCircleInfoTitleHandler m_handler;
    std::array<ElementHTMLite, kVariants> m_pages{ElementHTMLite(), ElementHTMLite(), ElementHTMLite()};
    std::array<SIZE, kVariants> m_sizes{}; ///< of the pages that have been measured; they never change
    std::size_t m_variant = 0;
    ElementHTMLite* m_pressedPage = nullptr;
    RECT m_rect{};
    bool m_needsMeasuring = true;
};

} // namespace jqMap
