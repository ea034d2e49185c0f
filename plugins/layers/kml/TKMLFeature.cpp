#include "plugins/layers/kml/TKMLFeature.h"

#include "plugins/layers/kml/TKMLMapping.h"

#include <boost/algorithm/string/trim.hpp>

namespace LumoLayer {

void TKMLTimeSpan::Map(TKMLMapping& xml) {
    xml.Texts({{L"begin", begin}, {L"end", end}});
}

void TKMLTimeStamp::Map(TKMLMapping& xml) {
    xml.Text(L"when", when);
}

void TKMLCamera::Map(TKMLMapping& xml) {
    xml.Texts({{L"longitude", longitude},
               {L"latitude", latitude},
               {L"altitude", altitude},
               {L"heading", heading},
               {L"tilt", tilt},
               {L"roll", roll},
               {L"altitudeMode", altitudeMode}});
}

void TKMLLookAt::Map(TKMLMapping& xml) {
    xml.Texts({{L"longitude", longitude},
               {L"latitude", latitude},
               {L"altitude", altitude},
               {L"heading", heading},
               {L"tilt", tilt},
               {L"range", range},
               {L"altitudeMode", altitudeMode}});
}

void TKMLLod::Map(TKMLMapping& xml) {
    xml.Texts({{L"minLodPixels", minLodPixels},
               {L"maxLodPixels", maxLodPixels},
               {L"minFadeExtent", minFadeExtent},
               {L"maxFadeExtent", maxFadeExtent}});
}

void TKMLLatLonBox::Map(TKMLMapping& xml) {
    xml.Texts({{L"north", north}, {L"south", south}, {L"east", east}, {L"west", west}, {L"rotation", rotation}});
}

void TKMLLatLonAltBox::Map(TKMLMapping& xml) {
    TKMLLatLonBox::Map(xml);
    xml.Texts({{L"minAltitude", minAltitude}, {L"maxAltitude", maxAltitude}, {L"altitudeMode", altitudeMode}});
}

void TKMLRegion::Map(TKMLMapping& xml) {
    xml.Object(LatLonAltBox);
    xml.Object(Lod);
}

// The prefixes are declared where they are used: the root element declares only KML itself.

void TKMLAtomExt::Map(TKMLMapping& feature) {
    const auto declare = [](TKMLMapping& element, const std::wstring& value) {
        std::wstring space = L"http://www.w3.org/2005/Atom";
        if (!value.empty())
            element.Attributes({{L"xmlns:atom", space}});
    };
    feature.Group(L"atom:author", [&](TKMLMapping& author) {
        declare(author, authorName);
        author.Text(L"atom:name", authorName);
    });
    feature.Group(L"atom:link", [&](TKMLMapping& link) {
        declare(link, linkHref);
        link.Attributes({{L"href", linkHref}});
    });
}

void TKMLAddress::Map(TKMLMapping& feature) {
    if (!feature.IsLoading() && std::ranges::all_of(parts, &SharedText::empty))
        return;

    feature.Group(L"Address", [this](TKMLMapping& element) {
        element.Attributes({{L"id", id}});
        std::wstring joined = parts[0].Get() + L',' + parts[1].Get() + L',' + parts[2].Get() + L',' + parts[3].Get();
        element.Content(joined);
        if (element.IsLoading())
            SetText(boost::trim_copy(joined));
    });
}

void TKMLAddress::SetText(std::wstring whole) {
    text = std::move(whole);
    std::ranges::fill(parts, SharedText());
    if (std::ranges::count(text, L',') < 3)
        return;
    std::size_t start = 0;
    for (SharedText& part : parts) {
        const std::size_t end = &part == &parts[3] ? text.npos : text.find(L',', start);
        part = text.substr(start, end - start);
        start = end + 1;
    }
}

bool TKMLAddressDetails::IsEmpty() const {
    return postalCodeNumber.empty() && countryName.empty() && localityName.empty() && dependentLocalityName.empty() &&
           thoroughfareName.empty() && thoroughfareNumber.empty();
}

void TKMLAddressDetails::Map(TKMLMapping& feature) {
    if (!feature.IsLoading() && IsEmpty())
        return;
    feature.Group(L"xal:AddressDetails", [this](TKMLMapping& details) {
        std::wstring space = L"urn:oasis:names:tc:ciq:xsdschema:xAL:2.0", type = L"Residental";
        details.Attributes({{L"xmlns:xal", space}, {L"AddressType", type}});
        details.Group(L"Country", [this](TKMLMapping& country) {
            country.Text(L"CountryName", countryName);
            country.Group(
                L"Locality", [this](TKMLMapping& locality) { MapLocality(locality); }, true);
        });
    });
}

void TKMLAddressDetails::MapLocality(TKMLMapping& locality) {
    locality.Text(L"LocalityName", localityName);
    const auto mapThoroughfare = [this](TKMLMapping& thoroughfare) {
        thoroughfare.Texts({{L"ThoroughfareName", thoroughfareName}, {L"ThoroughfareNumber", thoroughfareNumber}});
    };
    const auto mapDependent = [&](TKMLMapping& dependent) {
        dependent.Text(L"DependentLocalityName", dependentLocalityName);
        dependent.Group(L"Thoroughfare", mapThoroughfare, true);
    };
    locality.Group(L"DependentLocality", mapDependent, true);
    locality.Group(L"PostalCode", [this](TKMLMapping& code) { code.Text(L"PostalCodeNumber", postalCodeNumber); });
}

void TKMLSnippet::Map(TKMLMapping& feature) {
    feature.Group(L"Snippet", [this](TKMLMapping& snippet) {
        snippet.Attributes({{L"maxLines", maxLines}});
        snippet.Content(text);
    });
}

/// `tags` are the elements that the part has in the feature.
template <class Part>
static void MapRare(TKMLMapping& xml, std::unique_ptr<Part>& part, std::initializer_list<std::wstring_view> tags) {
    if (xml.IsLoading()) {
        const auto isTag = [&](std::wstring_view tag) { return xml.FindChild(tag) != nullptr; };
        const bool isThere = std::ranges::any_of(tags, isTag);
        part = isThere ? std::make_unique<Part>() : nullptr;
    }
    if (part)
        part->Map(xml);
}

void TKMLFeature::Map(TKMLMapping& xml) {
    xml.Attributes({{L"uid", uid}});
    xml.Text(L"name", name);
    xml.Text(L"visibility", visibility);
    xml.RareText(L"labelVisible", labelVisible);
    xml.Text(L"open", open);
    MapRare(xml, atom, {L"atom:author", L"atom:link"});
    MapRare(xml, address, {L"Address"});
    MapRare(xml, addressDetails, {L"xal:AddressDetails"});
    xml.RareText(L"phoneNumber", phoneNumber);
    MapRare(xml, snippet, {L"Snippet"});
    if (description.Get().find(L'<') == std::wstring::npos || xml.IsLoading()) {
        xml.Text(L"description", description);
    } else {
        std::wstring html = description;
        xml.CData(L"description", html);
    }
    xml.AnyObject<TKMLCamera, TKMLLookAt>(view);
    xml.AnyObject<TKMLTimeSpan, TKMLTimeStamp>(time);
    xml.Text(L"styleUrl", styleUrl);
    MapStylesAndRegion(xml);
}

void TKMLFeature::MapStylesAndRegion(TKMLMapping& xml) {
    xml.List<TKMLStyle, TKMLStyleMap>(styles);
    xml.Object(Region);
}

void TKMLNetworkLink::Map(TKMLMapping& xml) {
    TKMLFeature::Map(xml);
    xml.Texts({{L"refreshVisibility", refreshVisibility}, {L"flyToView", flyToView}});
    xml.Object(Link);
}

bool TKMLPlaceMark::HasPlace(TKMLPoint& shape) const {
    const TKMLCoordinates* const coordinates = shape.CurrentCoordinates();
    return (coordinates && !coordinates->tuples.empty()) || (address && !address->parts[3].empty());
}

void TKMLPlaceMark::Map(TKMLMapping& xml) {
    TKMLFeature::Map(xml);
    xml.RareText(L"showLabel", showLabel);
    xml.AnyObject<TKMLPoint, TKMLLineString, TKMLLinearRing, TKMLPolygon, TKMLMultiGeometry, TKMLModel>(geometry);
}

} // namespace LumoLayer
