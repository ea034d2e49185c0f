#include "print/map/MapPrintElement.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/MemoryBitmap.h"
#include "map/engine/device/PrintDevice.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/Identify.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ObjectsNear.h"
#include "map/engine/project/RaisedPoints.h"
#include "map/engine/symbols/buildings/Occlusion.h"
#include "map/ui/MapView.h"
#include "map/ui/callouts/MapCallouts.h"
#include "map/view/ViewGeometry.h"
#include "map/view/balloons/PlacedObject.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/printing/PrinterContexts.h"
#include "print/PrintContext.h"
#include "print/VeskPrintPreview.h"
#include "print/commands/ElementCommands.h"
#include "print/document/PrintCalloutNumberCounter.h"
#include "print/elements/PrintElements.h"
#include "print/layout/PaperLengths.h"
#include "print/map/CalloutPrintElement.h"
#include "print/map/CoordConverterManager.h"
#include "print/map/IPrintCalloutInt.h"
#include "print/map/PrintCalloutPlaces.h"
#include "print/preview/VeskPrintPreviewView.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using jqMap::GeoObject;
using jqMap::GeoRect;
using jqMap::JQCallout;

namespace {

constexpr int kMapDotsPerInch = 200;

// Hundredths of a millimetre.
constexpr int kFrameMargin = 60;
constexpr int kLargestMap = 30000;

constexpr COLORREF kFrameColour = RGB(185, 185, 185);
constexpr COLORREF kPaper = RGB(255, 255, 255);

/// A larger area is cut at both sides and at the bottom.
RECT LimitMapArea(HDC dc, RECT area) {
    const int widest = HundredthsToDots(kLargestMap, GetDeviceCaps(dc, LOGPIXELSX));
    const int highest = HundredthsToDots(kLargestMap, GetDeviceCaps(dc, LOGPIXELSY));
    if (Width(area) > widest) {
        area.left += (Width(area) - widest) / 2;
        area.right = area.left + widest;
    }
    area.bottom = std::min(area.bottom, area.top + highest);
    return area;
}

/// Whether half the map's dots are enough for the largest preview that the screen has room for.
bool IsCoarselyShown(HDC printer, SIZE screen) {
    const double across = double(screen.cx) / GetDeviceCaps(printer, PHYSICALWIDTH);
    const double down = double(screen.cy) / GetDeviceCaps(printer, PHYSICALHEIGHT);
    return std::min(across, down) * GetDeviceCaps(printer, LOGPIXELSX) <= kMapDotsPerInch / 2;
}

/// The largest size within the given one that has the proportions of the extent.
SIZE FitToExtent(SIZE size, const GeoRect& extent) {
    const int across = static_cast<int>(extent.SpanX()), down = static_cast<int>(extent.SpanY());
    const int height = MulDiv(down, size.cx, across);
    return height < size.cy ? SIZE{size.cx, height} : SIZE{MulDiv(across, size.cy, down), size.cy};
}

SIZE SizeOf(const RECT& rect) {
    return {Width(rect), Height(rect)};
}

SIZE SizeOf(const jqMap::MemoryBitmap& bitmap) {
    return {bitmap.GetWidth(), bitmap.GetHeight()};
}

RECT RectAt(LONG left, LONG top, SIZE size) {
    return {left, top, left + size.cx, top + size.cy};
}

void Stretch(HDC picture, SIZE size, HDC dc, const RECT& place) {
    StretchBlt(dc, place.left, place.top, Width(place), Height(place), picture, 0, 0, size.cx, size.cy, SRCCOPY);
}

/// With the roof, where that is drawn apart from the ground.
GeoRect GetShownBounds(const GeoObject& house, const jqMap::IJQMapProject& project, jqMap::IJQDevice& device) {
    return AreBuildingsRaised(project, device) ? jqMap::Block(house.GetParts(), &project).box : GeoRect(house);
}

/// What shows of it there.
RECT ToPage(const IMapCoordinateConverter& view, const GeoRect& bounds) {
    const GeoRect shown = jqMap::Intersection(bounds, view.GetGeoRect());
    const POINT a = view.GeoToPage(shown.GetMin()), b = view.GeoToPage(shown.GetMax());
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

} // namespace

/// Another printer rounds them in another way, which must not move the callouts.
bool MapPrintElement::MapSize::IsLike(const MapSize& other) const {
    const auto isNear = [](double a, double b) { return std::abs(a - b) <= std::abs(a) / 100; };
    return isNear(double(width) * other.dotsPerInch, double(other.width) * dotsPerInch) &&
           isNear(double(height) * other.dotsPerInch, double(other.height) * dotsPerInch) &&
           isNear(double(spanX), double(other.spanX)) && isNear(double(spanY), double(other.spanY));
}

struct MapPrintElement::DrawingKey {
    bool operator==(const DrawingKey& other) const {
        return room == other.room && dotsPerInch == other.dotsPerInch && extent.IsEqual(other.extent) &&
               fullPage == other.fullPage && antialiased == other.antialiased;
    }

    RECT room;
    int dotsPerInch;
    GeoRect extent;
    bool fullPage;
    bool antialiased;
};

/// The map for one place on the page.
struct MapPrintElement::Drawing {
    /// False when there is no memory for it.
    bool ProvideHalf() {
        const SIZE size = SizeOf(jqMap::DeviceRectOf(*device.GetTransform()));
        if (half.GetDC())
            return true;
        if (!half.Create(nullptr, (size.cx + 1) / 2, (size.cy + 1) / 2))
            return false;
        SetStretchBltMode(half.GetDC(), HALFTONE);
        Stretch(device.GetDC(), size, half.GetDC(), RectAt(0, 0, SizeOf(half)));
        return true;
    }

    DrawingKey key;
    PrintDevice device;
    RECT place{};
    bool isDrawn = false;
    jqMap::MemoryBitmap half; ///< All that a usual screen needs: large pictures take long to bring onto a page.
};

MapPrintElement::MapPrintElement(BaseViewThreadContext& context) : m_context(context) {
    const jqMap::IJQMapProject& project = context.GetMapView().GetProject();
    m_converter = std::make_unique<CoordConverterManager>(project.GetXAxisCode(), project.GetYAxisCode());
}

MapPrintElement::~MapPrintElement() = default;

// The map

void MapPrintElement::ForgetPicture() {
    m_drawing = nullptr;
    for (const auto* callouts : {&m_entries, &m_parkedCallouts})
        for (const Entry& entry : *callouts)
            CalloutOf(entry).ForgetCard();
}

RECT MapPrintElement::RenderMap(HDC dc, const RECT& area, bool draw) {
    if (area.right < area.left || area.bottom < area.top)
        return area;
    const int dotsPerInch = GetDeviceCaps(dc, LOGPIXELSX);
    const int margin = HundredthsToDots(kFrameMargin, dotsPerInch);
    const GeoRect extent = m_context.GetMapView().GetVisibleExtent();
    RECT room = LimitMapArea(dc, area);
    InflateRect(&room, -margin, -margin);
    if (IsRectEmpty(&room) || extent.SpanX() == 0 || extent.SpanY() == 0)
        return RectAt(area.left, area.top, {});

    // The map itself only changes between layouts, which measure it.
    const DrawingKey key{room, dotsPerInch, extent, m_fullPage,
                         m_context.GetRuntimeOptions()->GetMapAntiAliasing()->Get()};
    if (!draw || !m_drawing || !(m_drawing->key == key))
        m_drawing = MakeDrawing(dc, key);
    const RECT used = m_drawing->place;
    if (draw)
        DrawMap(*m_drawing, dc);

    GeoRect printed;
    m_drawing->device.GetTransform()->GetVisibleRect(printed);
    if (!printed.IsEqual(std::exchange(m_printedExtent, printed)))
        SyncCallouts(dc, used);
    NumberCallouts();
    PrepareCallouts(dc);
    FindCalloutPlaces(*m_drawing);

    m_mapFrame = jqMap::Grown(used, margin);
    if (draw && m_printing)
        DrawPreviewOverlay(dc, used, used, 0, 0);
    return used;
}

std::unique_ptr<MapPrintElement::Drawing> MapPrintElement::MakeDrawing(HDC dc, const DrawingKey& key) {
    const SIZE raster = ConvertDeviceSize(SizeOf(key.room), key.dotsPerInch, kMapDotsPerInch);
    const RECT rect = RectAt(0, 0, key.fullPage ? raster : FitToExtent(raster, key.extent));
    std::unique_ptr<Drawing> drawing(
        new Drawing{key, {kMapDotsPerInch, rect, key.extent, dc, &m_context.GetMapView().GetProject()}});
    drawing->place = PlaceMap(drawing->device, key.extent, key.room, key.dotsPerInch);
    return drawing;
}

RECT MapPrintElement::PlaceMap(PrintDevice& device, const GeoRect& extent, const RECT& room, int dotsPerInch) {
    const auto toPage = [&](SIZE size) { return ConvertDeviceSize(size, kMapDotsPerInch, dotsPerInch); };
    const SIZE shown = SizeOf(jqMap::MapRectToDevice(*device.GetTransform(), extent));
    m_visibleFrame = jqMap::RectAround(jqMap::CentreOf(room), toPage(shown));
    if (m_fullPage)
        return RectAt(room.left, room.top, toPage(SizeOf(jqMap::DeviceRectOf(*device.GetTransform()))));

    // Paper may have room for more than the window shows, since there is a nearest scale.
    device.SetDeviceRect(RectAt(0, 0, shown));
    device.SetMapBounds(extent);
    OffsetRect(&m_visibleFrame, 0, room.top - m_visibleFrame.top);
    return m_visibleFrame;
}

void MapPrintElement::DrawMap(Drawing& drawing, HDC dc) const {
    PrintDevice& device = drawing.device;
    if (!std::exchange(drawing.isDrawn, true)) {
        device.SetAntialiasing(drawing.key.antialiased);
        device.Clear(nullptr, kPaper);
        m_context.GetMapView().GetView().DrawOnDevice(device);
        device.EndDraw();
        device.ReleaseSpareMemory();
    }
    const bool isCoarse = !m_printing && IsCoarselyShown(dc, m_context.GetPrintPreview().GetView().GetScreen());
    if (isCoarse && drawing.ProvideHalf())
        Stretch(drawing.half.GetDC(), SizeOf(drawing.half), dc, drawing.place);
    else
        Stretch(device.GetDC(), SizeOf(jqMap::DeviceRectOf(*device.GetTransform())), dc, drawing.place);
}

// The callouts

Private::IPrintCalloutInt& MapPrintElement::CalloutOf(const Entry& entry) {
    return dynamic_cast<Private::IPrintCalloutInt&>(*entry.element);
}

void MapPrintElement::SetElementVisible(int index, bool visible) {
    CheckIndex(index);
    CalloutOf(m_entries[index]).SetPrintingEnabled(visible);
}

bool MapPrintElement::IsElementVisible(int index) const {
    CheckIndex(index);
    return CalloutOf(m_entries[index]).IsPrintingEnabled();
}

void MapPrintElement::SyncCallouts(HDC dc, const RECT& mapRect) {
    const auto move = [this](std::vector<Entry>& from, std::vector<Entry>& to, bool printed) {
        for (std::size_t index = from.size(); index-- > 0;)
            if (m_printedExtent.ContainsPoint(CalloutOf(from[index]).GetAnchor()) == printed) {
                to.push_back(std::move(from[index]));
                from.erase(from.begin() + static_cast<std::ptrdiff_t>(index));
            }
    };
    move(m_entries, m_parkedCallouts, false);
    move(m_parkedCallouts, m_entries, true);

    const HWND previewWindow = m_context.GetPrintPreview().GetView().Handle();
    for (const JQCallout* callout : FindNewCallouts()) {
        const Entry entry{
            CreateCalloutPrintElement(m_context.GetPrintContext().GetElementSet(), previewWindow, *callout, true),
            true};
        CalloutOf(entry).PrepareContent(dc);
        CalloutOf(entry).FitToPage(dc, mapRect);
        m_entries.push_back(entry);
    }
}

std::vector<const JQCallout*> MapPrintElement::FindNewCallouts() const {
    const jqMap::IJQMapView& view = m_context.GetMapView().GetView();
    std::vector<const JQCallout*> callouts;
    for (int index = 0; index < view.GetGraphicCount(); ++index) {
        const auto* callout = dynamic_cast<const JQCallout*>(view.GetGraphic(index));
        const auto isCallout = [&](const Entry& entry) { return CalloutOf(entry).GetCallout() == callout; };
        if (callout && callout->IsPlaced() && m_printedExtent.ContainsPoint(callout->GetAnchor()) &&
            std::ranges::none_of(m_entries, isCallout))
            callouts.push_back(callout);
    }
    return callouts;
}

void MapPrintElement::NumberCallouts() const {
    PrintCalloutNumberCounter& counter = m_context.GetPrintContext().GetCalloutCounter();
    counter.Reset();
    for (const Entry& entry : m_entries)
        if (Private::IPrintCalloutInt& callout = CalloutOf(entry);
            callout.GetViewMode() == Private::IPrintCalloutInt::Simple)
            callout.SetLabel(callout.IsPrintingEnabled() ? counter.Next() : L"&nbsp;");
}

void MapPrintElement::PrepareCallouts(HDC dc) const {
    for (const Entry& entry : m_entries)
        CalloutOf(entry).PrepareContent(dc);
}

void MapPrintElement::FindCalloutPlaces(Drawing& drawing) {
    const auto& [left, top, right, bottom] = drawing.place;
    const int dotsPerInch = drawing.key.dotsPerInch;
    const MapSize size{right - left, bottom - top, dotsPerInch, m_printedExtent.SpanX(), m_printedExtent.SpanY()};
    const bool isNewSize = !size.IsLike(std::exchange(m_printedSize, size));

    const jqMap::IJQMapProject& project = m_context.GetMapView().GetProject();
    const IMapCoordinateConverter& view = GetConverter(drawing.place, drawing.place);
    std::vector<PrintCalloutPlace> places;
    for (const Entry& entry : m_entries) {
        Private::IPrintCalloutInt& callout = CalloutOf(entry);
        if (isNewSize)
            callout.ForgetPlace();
        const GeoObject* house = FindHouse(callout, drawing.device);
        places.push_back(callout.GetPlace(view));
        if (house)
            places.back().house = ToPage(view, GetShownBounds(*house, project, drawing.device));
    }
    if (std::ranges::all_of(places, &PrintCalloutPlace::isFixed))
        return;
    PlacePrintCallouts(places, drawing.place, dotsPerInch);
    for (std::size_t index = 0; index < places.size(); ++index) {
        if (!places[index].isFixed)
            CalloutOf(m_entries[index]).SetPlace(places[index]);
    }
}

const GeoObject* MapPrintElement::FindHouse(Private::IPrintCalloutInt& callout, PrintDevice& device) const {
    jqMap::IJQMapLayer* const houses = m_context.GetMapView().GetProject().GetLayerByName(MapView::m_cstrLayNameHouse);
    if (!houses)
        return nullptr;
    const JQCallout* const open = callout.GetCallout();
    if (const GeoObject* own = open ? FindCalloutObject(*open, *houses) : nullptr) {
        callout.SetAnchor(FindSeenPoint(*own, open->GetAnchor(), *houses, device));
        return own;
    }
    const auto near = FindObjectsNear(*houses, callout.GetAnchor(), 1);
    return near.empty() ? nullptr : houses->GetObject(near.front().objectId);
}

jqMap::tagGeoPoint MapPrintElement::FindSeenPoint(const GeoObject& house, jqMap::tagGeoPoint clicked,
                                                  jqMap::IJQMapLayer& houses, PrintDevice& device) const {
    if (AreBuildingsRaised(houses.GetProject(), device)) {
        jqMap::TopmostIdentifyCallback seen;
        houses.Identify(device, clicked, 0, seen);
        if (seen.GetObject() && seen.GetObject()->GetObjectId() == house.GetObjectId())
            return clicked;
    }
    const jqMap::tagGeoPoint middle = ObjectRepresentativePoint(house);
    return m_printedExtent.ContainsPoint(middle) ? middle : clicked;
}

// The preview

const MapPrintElement::CoordConverterManager& MapPrintElement::GetConverter(const RECT& windowRect,
                                                                            const RECT& pageRect) const {
    m_converter->SetWindowRect(windowRect);
    m_converter->SetPageRect(pageRect);
    m_converter->SetGeoRect(m_printedExtent);
    return *m_converter;
}

void MapPrintElement::DrawPreviewOverlay(HDC dc, const RECT& windowRect, const RECT& pageRect, int, int) {
    const CoordConverterManager& converter = GetConverter(windowRect, pageRect);
    for (std::size_t index = m_entries.size(); index-- > 0;)
        if (Private::IPrintCalloutInt& callout = CalloutOf(m_entries[index]);
            !m_printing || callout.IsPrintingEnabled())
            callout.Paint(dc, converter);

    const POINT from = converter.PagePointToWindow({m_mapFrame.left, m_mapFrame.top});
    const POINT to = converter.PagePointToWindow({m_mapFrame.right, m_mapFrame.bottom});
    const int width = HundredthsToDots(kFrameWidth, GetDeviceCaps(dc, LOGPIXELSX));
    const jqMap::GdiObject pen(CreatePen(PS_SOLID, width, kFrameColour));
    const jqMap::ScopedSelection selectedPen(dc, pen.get());
    const jqMap::ScopedSelection selectedBrush(dc, GetStockObject(NULL_BRUSH));
    Rectangle(dc, from.x, from.y, to.x, to.y);
}

bool MapPrintElement::HandlePreviewMouse(UINT message, WPARAM wParam, LPARAM lParam, const RECT& windowRect,
                                         const RECT& pageRect, int, int) {
    const CoordConverterManager& converter = GetConverter(windowRect, pageRect);
    return std::ranges::any_of(m_entries, [&](const Entry& entry) {
        return CalloutOf(entry).HandleMouse(message, wParam, lParam, converter);
    });
}

void MapPrintElement::FillMenu(VeskCore::IControlSet& menu, POINT point, const RECT&, const RECT&, int) {
    for (const Entry& entry : m_entries)
        if (const RECT rect = CalloutOf(entry).GetRect(); PtInRect(&rect, point))
            CalloutOf(entry).AddPreviewCommands(menu);
}

ComPtr<IUnknown> MapPrintElement::GetCustomCommand(int index) {
    constexpr std::array kMakers{&MakePrintMapCommand, &MakeFullPageMapCommand};
    static_assert(kMakers.size() == std::tuple_size_v<decltype(m_commands)>);
    if (index < 0 || index >= GetCustomCommandCount())
        throw std::runtime_error("Invalid custom command index in MapPrintElement");
    if (!m_commands[index])
        m_commands[index] = kMakers[index](m_context.GetPrintContext().GetElementSet());
    return m_commands[index];
}

PrintElementPtr CreateMapPrintElement(BaseViewThreadContext& context) {
    return std::make_shared<MapPrintElement>(context);
}
