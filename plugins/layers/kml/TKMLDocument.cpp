#include "plugins/layers/kml/TKMLDocument.h"

#include "plugins/layers/kml/TKMLMapping.h"
#include "plugins/layers/kml/TKMLOverlay.h"

namespace LumoLayer {

void TKMLContainer::Map(TKMLMapping& xml) {
    TKMLFeature::Map(xml);
    xml.Attributes({{L"layerTag", layerTag}});
    xml.Texts({{L"showType", showType}, {L"hideIncl", hideIncl}});
    xml.List<TKMLPlaceMark, TKMLFolder, TKMLDocument, TKMLNetworkLink, TKMLPhotoOverlay, TKMLScreenOverlay,
             TKMLGroundOverlay>(features);
    xml.Object(refresh, L"refresh");
}

void TKMLSchemaField::Map(TKMLMapping& xml) {
    xml.Attributes({{L"type", type}, {L"name", name}});
    xml.CData(L"displayName", displayName);
}

void TKMLSchema::Map(TKMLMapping& xml) {
    xml.Attributes({{L"name", name}});
    xml.List<TKMLSchemaField>(fields);
}

void TKMLDocument::Map(TKMLMapping& xml) {
    xml.LastText(L"mapName", mapName);
    xml.LastText(L"issueDate", issueDate);
    TKMLContainer::Map(xml);
    xml.Attributes({{L"newVer", newVer}});
    std::wstring space = L"urn:vesk:layers";
    if (!form.empty() || xml.IsLoading())
        xml.Attributes({{L"xmlns:vesk", space}, {L"vesk:form", form}});
}

void TKMLDocument::MapStylesAndRegion(TKMLMapping& xml) {
    xml.Object(Region);
    xml.List<TKMLStyle, TKMLStyleMap, TKMLCascadingStyle>(styles);
    xml.List<TKMLSchema>(schemas);
}

TKMLDocument* TKMLRoot::FirstDocument() const {
    for (const auto& object : objects)
        if (auto* document = dynamic_cast<TKMLDocument*>(object.get()))
            return document;
    return nullptr;
}

void TKMLRoot::Map(TKMLMapping& xml) {
    xml.List<TKMLDocument, TKMLPlaceMark, TKMLFolder, TKMLNetworkLink, TKMLPhotoOverlay, TKMLScreenOverlay,
             TKMLGroundOverlay, TKMLPoint, TKMLLineString, TKMLLinearRing, TKMLPolygon, TKMLMultiGeometry, TKMLModel,
             TKMLLink, TKMLIcon, TKMLStyle, TKMLStyleMap, TKMLSchema, TKMLCamera, TKMLLookAt, TKMLRegion>(objects);
}

} // namespace LumoLayer
