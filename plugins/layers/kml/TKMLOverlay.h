#pragma once

#include "plugins/layers/kml/TKMLFeature.h"

namespace LumoLayer {

class TKMLOverlay : public TKMLFeature {
public:
    TKMLIcon& GetIcon() { return Obtain(Icon); }

    std::wstring color;
    std::wstring drawOrder;
    std::unique_ptr<TKMLIcon> Icon;

protected:
    void Map(TKMLMapping& xml) override;
};

struct TKMLViewVolume {
    std::wstring leftFov;
    std::wstring rightFov;
    std::wstring bottomFov;
    std::wstring topFov;
    std::wstring near;
};

struct TKMLImagePyramid {
    std::wstring tileSize;
    std::wstring maxWidth;
    std::wstring maxHeight;
    std::wstring gridOrigin;
};

class TKMLPhotoOverlay : public TKMLElement<L"PhotoOverlay", TKMLOverlay> {
public:
    TKMLPoint& GetPoint() { return Obtain(Point); }

    std::wstring rotation;
    TKMLViewVolume viewVolume;
    TKMLImagePyramid imagePyramid;
    std::unique_ptr<TKMLPoint> Point;
    std::wstring shape;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLScreenOverlay : public TKMLElement<L"ScreenOverlay", TKMLOverlay> {
public:
    TKMLVec2 overlayXY;
    TKMLVec2 screenXY;
    TKMLVec2 rotationXY;
    TKMLVec2 size;
    std::wstring rotation;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLGroundOverlay : public TKMLElement<L"GroundOverlay", TKMLOverlay> {
public:
    TKMLLatLonBox& GetLatLonBox() { return Obtain(LatLonBox); }

    std::wstring altitude;
    std::wstring altitudeMode;
    std::unique_ptr<TKMLLatLonBox> LatLonBox;

protected:
    void Map(TKMLMapping& xml) override;
};

} // namespace LumoLayer
