#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "platform/objects/ComPtr.h"
#include "print/elements/PrintElementImpl.h"

#include <array>

namespace jqMap {
class GeoObject;
class IJQMapLayer;
class JQCallout;
} // namespace jqMap

class BaseViewThreadContext;
class IMapCoordinateConverter;
class PrintDevice;

namespace Private {
class IPrintCalloutInt;
}

/// Prints what the map window shows, or more around it where the map fills its area, as a picture of 200 dots per inch.
/// Its elements are the callouts that are open there, each made once: one whose anchor is not printed is put aside
/// until that is on the map again. Whether a callout is visible among the elements is whether it is printed.
class MapPrintElement final : public VeskHidden::IPrintElement,
                              public VeskHidden::IElementPrintJob,
                              public Private::IPrintElementMapInt,
                              public Private::IPreviewActiveElementInt,
                              public print_impl::PrintElementContainerImpl,
                              public Private::IPopupMenuFiller,
                              public Private::IPrintPreviewCustomCommandOwner,
                              public std::enable_shared_from_this<MapPrintElement> {
public:
    class CoordConverterManager;

    /// The context must outlive the element.
    explicit MapPrintElement(BaseViewThreadContext& context);
    ~MapPrintElement() override;

    int GetWidth(HDC, int availableWidth) override { return availableWidth; }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override { return shared_from_this(); }

    RECT PrintPart(HDC dc, const RECT& area) override { return RenderMap(dc, area, true); }
    RECT MeasurePart(HDC dc, const RECT& area) override { return RenderMap(dc, area, false); }
    bool HasMore() const override { return false; }

    void SetFullPage(bool fullPage) override { m_fullPage = fullPage; }
    bool IsFullPage() const override { return m_fullPage; }
    void ForgetPicture() override;
    RECT GetVisibleFrame() const override { return m_visibleFrame; }
    RECT GetMapFrame() const override { return m_mapFrame; }

    /// Takes no elements from outside.
    int AddElement(PrintElementPtr, bool) override { return -1; }
    void SetElementVisible(int index, bool visible) override;
    bool IsElementVisible(int index) const override;

    void DrawPreviewOverlay(HDC dc, const RECT& windowRect, const RECT& pageRect, int page, int placement) override;
    bool HandlePreviewMouse(UINT message, WPARAM wParam, LPARAM lParam, const RECT& windowRect, const RECT& pageRect,
                            int page, int placement) override;
    void SetPrinting(bool printing) override { m_printing = printing; }

    /// Every callout under the point adds its commands.
    void FillMenu(VeskCore::IControlSet& menu, POINT point, const RECT& windowRect, const RECT& pageRect,
                  int relativePage) override;

    int GetCustomCommandCount() const override { return static_cast<int>(m_commands.size()); }
    ComPtr<IUnknown> GetCustomCommand(int index) override;

private:
    struct Drawing;
    struct DrawingKey;

    /// Of the printed map, on the page and in map units.
    struct MapSize {
        int width = 0;
        int height = 0;
        int dotsPerInch = 0;
        std::int64_t spanX = 0;
        std::int64_t spanY = 0;

        bool IsLike(const MapSize& other) const;
    };

    RECT RenderMap(HDC dc, const RECT& area, bool draw);
    /// Cuts the device to what is printed of it, and gives that its place on the page.
    RECT PlaceMap(PrintDevice& device, const jqMap::GeoRect& extent, const RECT& room, int dotsPerInch);
    std::unique_ptr<Drawing> MakeDrawing(HDC dc, const DrawingKey& key);
    void DrawMap(Drawing& drawing, HDC dc) const;

    static Private::IPrintCalloutInt& CalloutOf(const Entry& entry);
    void SyncCallouts(HDC dc, const RECT& mapRect);
    std::vector<const jqMap::JQCallout*> FindNewCallouts() const;
    void NumberCallouts() const;
    void PrepareCallouts(HDC dc) const;
    /// For those that have none yet, and for all when the map has another size.
    void FindCalloutPlaces(Drawing& drawing);
    /// The one that the callout tells about, and then points at, or else the one at its anchor. Null for none.
    const jqMap::GeoObject* FindHouse(Private::IPrintCalloutInt& callout, PrintDevice& device) const;
    /// The user has clicked on a roof that may not be there on paper, where houses are smaller and often flat. Then it
    /// is the house's middle.
    jqMap::tagGeoPoint FindSeenPoint(const jqMap::GeoObject& house, jqMap::tagGeoPoint clicked,
                                     jqMap::IJQMapLayer& houses, PrintDevice& device) const;
    const CoordConverterManager& GetConverter(const RECT& windowRect, const RECT& pageRect) const;

    BaseViewThreadContext& m_context;
    std::unique_ptr<CoordConverterManager> m_converter;
    bool m_fullPage = false;
    bool m_printing = false;
    std::unique_ptr<Drawing> m_drawing;
    jqMap::GeoRect m_printedExtent;
    MapSize m_printedSize;
    RECT m_visibleFrame{};
    RECT m_mapFrame{};
    std::vector<Entry> m_parkedCallouts;
    std::array<ComPtr<IUnknown>, 2> m_commands;
};
