#include "plugins/layers/kml/TKMLOverlay.h"

#include "plugins/layers/kml/TKMLMapping.h"

namespace LumoLayer {

void TKMLOverlay::Map(TKMLMapping& xml) {
    TKMLFeature::Map(xml);
    xml.Texts({{L"color", color}, {L"drawOrder", drawOrder}});
    xml.Object(Icon);
}

void TKMLPhotoOverlay::Map(TKMLMapping& xml) {
    TKMLOverlay::Map(xml);
    xml.Text(L"rotation", rotation);
    xml.Group(L"ViewVolume", [this](TKMLMapping& volume) {
        auto& [leftFov, rightFov, bottomFov, topFov, near] = viewVolume;
        volume.Texts({{L"leftFov", leftFov},
                      {L"rightFov", rightFov},
                      {L"bottomFov", bottomFov},
                      {L"topFov", topFov},
                      {L"near", near}});
    });
    xml.Group(L"ImagePyramid", [this](TKMLMapping& pyramid) {
        auto& [tileSize, maxWidth, maxHeight, gridOrigin] = imagePyramid;
        pyramid.Texts(
            {{L"tileSize", tileSize}, {L"maxWidth", maxWidth}, {L"maxHeight", maxHeight}, {L"gridOrigin", gridOrigin}});
    });
    xml.Object(Point);
    xml.Text(L"shape", shape);
}

void TKMLScreenOverlay::Map(TKMLMapping& xml) {
    TKMLOverlay::Map(xml);
    overlayXY.Map(xml, L"overlayXY");
    screenXY.Map(xml, L"screenXY");
    rotationXY.Map(xml, L"rotationXY");
    size.Map(xml, L"size");
    xml.Text(L"rotation", rotation);
}

void TKMLGroundOverlay::Map(TKMLMapping& xml) {
    TKMLOverlay::Map(xml);
    xml.Texts({{L"altitude", altitude}, {L"altitudeMode", altitudeMode}});
    xml.Object(LatLonBox);
}

} // namespace LumoLayer
