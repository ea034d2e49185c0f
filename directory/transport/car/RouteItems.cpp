#include "directory/transport/car/RouteItems.h"

#include "city/City.h"
#include "core/text/StringResource.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "platform/MulDiv.h"
#include "strings/CarRouteText.h"
#include "strings/MapPanelText.h"

#include <cmath>
#include <iomanip>
#include <limits>
#include <sstream>

using namespace jqMap;
using VeskRouting::IDirectionItem;

namespace {

constexpr unsigned kMinutesInHour = 60;
constexpr unsigned kMinutesInDay = 24 * kMinutesInHour;

constexpr int kPlaceScale = 15000;
constexpr int kFlatItemScale = 10000;
constexpr int kMarginPercent = 10;

void AppendAmount(std::wstring& text, unsigned amount, UINT unit) {
    if (!text.empty())
        text += L' ';
    text += std::to_wstring(amount) + L' ' + LoadStringResource(unit);
}

GeoRect Widened(const GeoRect& rect, int dx, int dy) {
    return {rect.x1 - dx, rect.y1 - dy, rect.x2 + dx, rect.y2 + dy};
}

} // namespace

bool IsRoutePoint(const IDirectionItem& item) {
    return item.GetFirstItemKind() == VeskRouting::kStopItem;
}

std::wstring FormatRouteDistance(City& city, double length) {
    if (std::abs(length) < std::numeric_limits<float>::epsilon())
        return {};

    const double metres = length * city.GetMapProject().GetUnitFactor();
    std::wostringstream text;
    text << std::fixed << std::setprecision(2) << metres / 1000 << L' '
         << LoadStringResource(MapPanelText::kKilometres);
    return text.str();
}

std::wstring FormatRouteDuration(unsigned seconds) {
    unsigned minutes = seconds / 60;
    std::wstring text;
    if (minutes > kMinutesInDay) {
        AppendAmount(text, minutes / kMinutesInDay, CarRouteText::kDays);
        minutes %= kMinutesInDay;
    }
    if (minutes > kMinutesInHour) {
        AppendAmount(text, minutes / kMinutesInHour, CarRouteText::kHours);
        minutes %= kMinutesInHour;
    }
    if (minutes != 0)
        AppendAmount(text, minutes, CarRouteText::kMinutes);
    return text;
}

tagGeoPoint GetFeatureFirstPoint(const IDirectionItem& item) {
    const GeoObject& geometry = item.GetGeometry();
    if (geometry.IsEmpty() || geometry.GetPart(0).IsEmpty())
        return {0, 0};
    return geometry.GetPart(0).GetPoints().front();
}

GeoRect GetRouteItemExtent(const IDirectionItem& item) {
    return item.GetGeometry().GetBounds();
}

RouteItemMapCentre GetRouteItemMapCentre(const IDirectionItem& item) {
    const GeoComplex* first = item.GetRouteItemCount() > 0 ? item.GetRouteItem(0)->GetGeometry() : nullptr;
    if (!first || first->IsEmpty())
        return {};
    return {first->GetPoints().front(), kPlaceScale};
}

GeoRect GetRouteItemMapExtent(MapView& map, const IDirectionItem& item) {
    const GeoRect extent = GetRouteItemExtent(item);
    if (extent.IsEmpty())
        return extent;

    const int width = static_cast<int>(extent.SpanX());
    const int height = static_cast<int>(extent.SpanY());
    if (width == 0 || height == 0)
        return map.GetView().GetRectForScale(extent.GetMin(), kFlatItemScale);

    const GeoRect square = Widened(extent, std::max(height - width, 0) / 2, std::max(width - height, 0) / 2);
    return Widened(square, MulDiv(static_cast<int>(square.SpanX()), kMarginPercent, 100),
                   MulDiv(static_cast<int>(square.SpanY()), kMarginPercent, 100));
}
