#pragma once

#include "plugins/layers/kml/CoordinatesText.h"
#include "plugins/layers/kml/TKMLStyle.h"

namespace LumoLayer {

class TKMLOrientation : public TKMLElement<L"Orientation"> {
public:
    std::wstring heading;
    std::wstring tilt;
    std::wstring roll;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLLocation : public TKMLElement<L"Location"> {
public:
    std::wstring longitude;
    std::wstring latitude;
    std::wstring altitude;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLScale : public TKMLElement<L"Scale"> {
public:
    std::wstring x;
    std::wstring y;
    std::wstring z;

protected:
    void Map(TKMLMapping& xml) override;
};

struct TKMLCoordinates {
    std::vector<TKMLCoordinate> tuples;
};

class TKMLGeometry : public TKMLObject {};

/// A point, and the base of all that has coordinates.
class TKMLPoint : public TKMLElement<L"Point", TKMLGeometry> {
public:
    /// Null when there are none.
    virtual TKMLCoordinates* CurrentCoordinates() { return coordinates ? &*coordinates : nullptr; }
    virtual TKMLCoordinates& GetCoordinates() { return coordinates ? *coordinates : coordinates.emplace(); }

    // Mostly null
    std::unique_ptr<std::wstring> extrude;
    std::unique_ptr<std::wstring> altitudeMode;

protected:
    void Map(TKMLMapping& xml) override;
    /// What a line has between altitudeMode and coordinates.
    virtual void MapExtra(TKMLMapping&) {}

private:
    std::optional<TKMLCoordinates> coordinates;
};

class TKMLLineString : public TKMLElement<L"LineString", TKMLPoint> {
public:
    std::wstring tessellate;

protected:
    void MapExtra(TKMLMapping& xml) override;
};

class TKMLLinearRing : public TKMLElement<L"LinearRing", TKMLPoint> {
public:
    std::wstring tessellate;

protected:
    void MapExtra(TKMLMapping& xml) override;
};

/// Its coordinates are those of the outer ring. Of several holes it keeps the first.
class TKMLPolygon : public TKMLElement<L"Polygon", TKMLPoint> {
public:
    TKMLCoordinates* CurrentCoordinates() override { return outerRing ? outerRing->CurrentCoordinates() : nullptr; }
    TKMLCoordinates& GetCoordinates() override { return Obtain(outerRing).GetCoordinates(); }

    std::wstring tessellate;
    std::unique_ptr<TKMLLinearRing> outerRing;
    std::unique_ptr<TKMLLinearRing> innerRing;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLModel : public TKMLElement<L"Model", TKMLGeometry> {
public:
    TKMLLocation& GetLocation() { return Obtain(Location); }
    TKMLOrientation& GetOrientation() { return Obtain(Orientation); }
    TKMLScale& GetScale() { return Obtain(Scale); }
    TKMLLink& GetLink() { return Obtain(Link); }

    std::wstring altitudeMode;
    std::unique_ptr<TKMLLocation> Location;
    std::unique_ptr<TKMLOrientation> Orientation;
    std::unique_ptr<TKMLScale> Scale;
    std::unique_ptr<TKMLLink> Link;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLMultiGeometry : public TKMLElement<L"MultiGeometry", TKMLGeometry> {
public:
    std::vector<std::unique_ptr<TKMLGeometry>> geometries;

protected:
    void Map(TKMLMapping& xml) override;
};

} // namespace LumoLayer
