#pragma once

#include "core/drawing/OwnedMetafile.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/Rect.h"
#include "print/map/CalloutTail.h"
#include "print/map/IPrintCalloutInt.h"

#include <memory>
#include <optional>

class HTMLitePrinter;
class IImageMap;
struct PrintCalloutPlace;

/// The balloon of a printed callout, which points at its anchor on the map. It keeps the texts and pictures that the
/// callout had when this was made.
///
/// The content is recorded once and then played on the screen and on paper. The balloon keeps its distance from the
/// anchor in hundredths of a millimetre of the page. Until it has a place, it stands where the callout lies on the
/// screen's map.
class PrintCalloutBase {
public:
    using ViewMode = Private::IPrintCalloutInt::ViewMode;

    /// The preview's window has the cursor, the capture and the repaints.
    PrintCalloutBase(HWND previewWindow, const jqMap::JQCallout& callout, std::shared_ptr<IImageMap> images,
                     bool printing);

    /// The content of the simple view.
    void SetSimpleHtml(std::wstring html);
    /// The page of the callout's active tab.
    const std::wstring& GetFullHtml() const { return m_fullHtml; }
    /// The callout's title with a rule below it, as HTML; empty when it has none.
    std::wstring GetTitleHtml() const;

    void SetViewMode(ViewMode mode);
    ViewMode GetViewMode() const { return m_viewMode; }
    bool IsPrinting() const { return m_printing; }
    void SetPrinting(bool printing) { m_printing = printing; }

    /// Records the content for the context's resolution, unless that has been done.
    void Render(HDC dc);
    /// In hundredths of a millimetre.
    SIZE GetContentSize() const { return m_contentSize; }

    /// Without the house.
    PrintCalloutPlace GetPlace(const IMapCoordinateConverter& view) const;
    void SetPlace(const PrintCalloutPlace& place);
    /// Unless the user has dragged it there.
    void ForgetPlace();

    /// Draws nothing when the anchor is not on the printed map.
    void Draw(HDC dc, const IMapCoordinateConverter& view);
    bool OnMouseMessage(UINT message, LPARAM lParam, const IMapCoordinateConverter& view);

    // In the preview's window, as of the last drawing there. The second one covers the pointer too.
    RECT GetFrameRect() const { return m_frameRect; }
    RECT GetRepaintRect() const { return m_repaintRect; }

    jqMap::tagGeoPoint GetAnchor() const { return m_anchor; }
    void SetAnchor(jqMap::tagGeoPoint anchor) { m_anchor = anchor; }
    /// Null once it has closed.
    const jqMap::JQCallout* GetCallout() const { return m_calloutLifetime.expired() ? nullptr : m_callout; }

private:
    struct Balloon {
        POINT anchor;
        RECT content;
        RECT frame;
        std::optional<CalloutTail> tail;
    };

    void LoadContent(HTMLitePrinter& printer) const;
    SIZE ToPagePixels(SIZE hundredths) const;
    SIZE ToHundredths(SIZE pagePixels) const;
    SIZE GetOffset(const IMapCoordinateConverter& view) const;
    std::optional<Balloon> PlaceBalloon(const IMapCoordinateConverter& view) const;
    CalloutTailSize GetTailSize(const IMapCoordinateConverter& view) const;
    void DrawFrame(HDC dc, const Balloon& balloon) const;
    void RememberPlace(const std::optional<Balloon>& balloon);

    void StartDrag(POINT point);
    void DragTo(POINT point, const IMapCoordinateConverter& view);

    HWND m_previewWindow;
    const jqMap::JQCallout* m_callout;
    std::weak_ptr<void> m_calloutLifetime;
    jqMap::tagGeoPoint m_anchor;
    jqMap::tagGeoPoint m_screenPlace; ///< of the callout's centre
    std::wstring m_title;
    std::wstring m_fullHtml;
    std::wstring m_simpleHtml;
    std::shared_ptr<IImageMap> m_images;
    ViewMode m_viewMode = ViewMode::Full;
    bool m_printing;

    OwnedMetafile m_content;
    SIZE m_contentSize{};
    SIZE m_resolution{}; ///< of the page, in dots per inch
    bool m_dirty = true;

    std::optional<SIZE> m_offset; ///< from the anchor to the balloon's centre, in hundredths of a millimetre
    bool m_isDragged = false;
    RECT m_frameRect{};
    RECT m_repaintRect{};
    std::optional<POINT> m_grip; ///< while it is dragged: from the balloon's centre to the pointer
};
