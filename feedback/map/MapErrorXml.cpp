#include "feedback/map/MapErrorXml.h"

#include "api/idl/Map.h"
#include "api/rows/Features.h"
#include "api/util/ApiCall.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "feedback/sending/XmlFragment.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/LocationResolver.h"

#include <charconv>

using namespace VeskCore;

namespace Feedback {
namespace {

constexpr int kDecimals = 8;

/// Whatever the locale.
std::wstring FormatDegrees(double degrees) {
    char text[64];
    const char* end = std::to_chars(text, std::end(text), degrees, std::chars_format::fixed, kDecimals).ptr;
    return {static_cast<const char*>(text), end};
}

/// Of the city's own layers only.
std::wstring LayerCodeOf(City& city, const ComPtr<IFeature>& feature) {
    const auto own = feature.As<IVeskCOMFeatureInternal>();
    if (!own || !Ask(feature, &IFeature::get_Layer).As<IVeskLayer>())
        return {};
    const auto* layer = city.GetMapProject().GetLayerById(own->GetLayerId());
    return layer ? AnsiToWide(layer->GetCode()) : std::wstring();
}

} // namespace

std::wstring MakePositionXml(const MapGeography& geography, jqMap::tagGeoPoint point) {
    const jqMap::GeoCoordinates place = geography.MapPointToGeo(point);
    return L"<position long=\"" + FormatDegrees(place.longitude) + L"\" lat=\"" + FormatDegrees(place.latitude) +
           L"\"/>";
}

std::wstring MakePlaceXml(City& city, LocationResolver& resolver, std::wstring_view name, jqMap::tagGeoPoint point) {
    std::wstring xml;
    if (city.GetGeography().HasTransformation()) {
        xml += MakePositionXml(city.GetGeography(), point);
        const LocationRecord place = resolver.ResolveAtPoint(point, LocationResolver::Mode::Identify);
        if (const std::wstring code = place.feature ? LayerCodeOf(city, place.feature) : L""; !code.empty())
            xml += L"<feature layer_code=\"" + XmlEscape(code) + L"\"/>";
        xml += MakeOptionalTextXml(L"feature_name", place.title);
    }
    return MakeElementXml(name, xml);
}

} // namespace Feedback
