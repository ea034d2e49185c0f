#pragma once

#include "platform/drawing/ImageList.h"
#include "platform/ribbon/CXTPPaintManager.h"

#include <memory>
#include <string_view>

namespace jqMap {
class IJQGraphic;
}

/// Gives a ribbon field the border of a search field that holds a criterion.
class ISearchFieldLook {
public:
    virtual bool IsTextEmpty() const = 0;

protected:
    ~ISearchFieldLook() = default;
};

/// The program's look: the theme's colours, fonts and pictures, and the drawing of all that is not a standard control.
/// GetColours is the palette. Fonts are the paint manager's own. Any thread may ask for colours and
/// fonts; drawing is for the UI thread.
class VeskPaintManager final : public CXTPPaintManager {
public:
    VeskPaintManager();
    ~VeskPaintManager() override;

    // Colours and fonts

    COLORREF GetThemeColor(std::wstring_view section, std::wstring_view key, COLORREF fallback = CLR_INVALID) const;
    /// Behind a search field; `active` while it is focused, or in the ribbon hovered.
    COLORREF GetWindowBackColor(bool active) const;

    HFONT GetRegularFont() const { return GetFont(BarFont::Regular); }
    HFONT GetBoldFont() const { return GetFont(BarFont::Bold); }
    HFONT GetLargeFont() const;
    HFONT GetLargeBoldFont() const;
    /// Of read-outs, such as a measured distance.
    HFONT GetValueFont() const;
    /// Of the letters on the markers of a route's points.
    HFONT GetSmallBubbleFont() const;
    HFONT GetBubbleFont(std::size_t letters) const;

    // Pictures

    /// Check boxes of 16 by 16: 0 and 1 are clear, 2 is checked, 3 partly checked. The list is the caller's.
    HIMAGELIST GetTreeStateImages() const;

    // The pins of a map error report

    static constexpr UINT kProposalMarker = 947;
    static constexpr UINT kErrorMarker = 948;
    HFONT GetMarkerFont() const;
    RECT GetProposalMarkerMargins() const { return {18, 1, 30, 49}; }
    RECT GetErrorMarkerMargins() const { return GetProposalMarkerMargins(); }
    POINT GetProposalMarkerAnchor() const { return {30, 72}; }
    POINT GetErrorMarkerAnchor() const { return GetProposalMarkerAnchor(); }

    // Fields and popups

    /// A field that is an ISearchFieldLook and holds text gets the border of an active search field.
    void DrawFieldFrame(HDC dc, const CXTPControl& field) const override;
    /// The same frame for a search field outside the ribbon.
    void DrawSearchFieldFrame(HDC dc, const RECT& rect, bool enabled, bool active, bool hasText) const;
    using CXTPPaintManager::DrawPopupFrame;
    /// Over the whole of a popup window, border included, before its content.
    void DrawPopupFrame(HDC dc, HWND window) const;

    // The map's panels

    void DrawOnMapFrame(HDC dc, const RECT& rect) const;
    RECT GetOnMapPanelMargins() const { return {4, 4, 4, 4}; }
    int GetOnMapPanelSpacing() const { return 2; }
    /// The state is made of the kFace bits; the icon may be null.
    void DrawEmbeddedButton(HDC dc, const RECT& rect, UINT state, const CXTPImage* icon) const;
    void DrawLayerSectionCaption(HDC dc, std::wstring_view caption, const RECT& rect) const;

    // The zoom slider. `expanded` is 0 or 1: with the labels of the scales, or without.

    /// Throws std::runtime_error for another value.
    SIZE GetSliderBodySize(int expanded) const;
    int GetSliderStep() const { return 7; }
    /// From the top of the body.
    int GetSliderTrackStart() const;
    int GetSliderZoneMark() const;
    int GetSliderTrackEnd() const;
    RECT GetSliderTrackRect(int expanded, RECT rect) const;
    bool HitSliderThumb(int x, int centre, POINT point) const;
    /// The thumb's state is 0 at rest, 1 hot or 2 pressed; another throws std::runtime_error.
    void DrawSlider(HDC dc, const RECT& body, int x, int thumbCentre, int expanded, int thumbState) const;

    // Callouts; see jqMap::ICalloutDrawHelper.

    void DrawCallout(HDC dc, jqMap::IJQGraphic& callout) const;
    void LayoutCallout(jqMap::IJQGraphic& callout) const;

private:
    struct Theme;

    int GetSliderThumbHeight() const;

    std::unique_ptr<const Theme> m_theme;
};

/// The one of the process, made on first use.
VeskPaintManager& GetVeskPaintManager();

/// Gives the theme's palette to the standard controls, dialogs and menus.
void ApplyThemeToControls();
