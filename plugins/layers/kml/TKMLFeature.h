#pragma once

#include "plugins/layers/kml/SharedText.h"
#include "plugins/layers/kml/TKMLGeometry.h"

namespace LumoLayer {

class TKMLTimePrimitive : public TKMLObject {};

class TKMLTimeSpan : public TKMLElement<L"TimeSpan", TKMLTimePrimitive> {
public:
    std::wstring begin;
    std::wstring end;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLTimeStamp : public TKMLElement<L"TimeStamp", TKMLTimePrimitive> {
public:
    std::wstring when;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLAbstractView : public TKMLObject {
public:
    std::wstring longitude;
    std::wstring latitude;
    std::wstring altitude;
    std::wstring heading;
    std::wstring tilt;
    std::wstring altitudeMode;
};

class TKMLCamera : public TKMLElement<L"Camera", TKMLAbstractView> {
public:
    std::wstring roll;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLLookAt : public TKMLElement<L"LookAt", TKMLAbstractView> {
public:
    std::wstring range;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLLod : public TKMLElement<L"Lod"> {
public:
    std::wstring minLodPixels;
    std::wstring maxLodPixels;
    std::wstring minFadeExtent;
    std::wstring maxFadeExtent;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLLatLonBox : public TKMLElement<L"LatLonBox"> {
public:
    std::wstring north;
    std::wstring south;
    std::wstring east;
    std::wstring west;
    std::wstring rotation;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLLatLonAltBox : public TKMLElement<L"LatLonAltBox", TKMLLatLonBox> {
public:
    std::wstring minAltitude;
    std::wstring maxAltitude;
    std::wstring altitudeMode;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLRegion : public TKMLElement<L"Region"> {
public:
    TKMLLatLonAltBox& GetLatLonAltBox() { return Obtain(LatLonAltBox); }
    TKMLLod& GetLod() { return Obtain(Lod); }

    std::unique_ptr<TKMLLatLonAltBox> LatLonAltBox;
    std::unique_ptr<TKMLLod> Lod;

protected:
    void Map(TKMLMapping& xml) override;
};

struct TKMLAtomExt {
    std::wstring authorName;
    std::wstring linkHref;

    void Map(TKMLMapping& feature);
};

/// A text of four parts with commas between them, and the number of a building.
struct TKMLAddress {
    std::wstring id;
    /// Empty for a text with fewer than three commas.
    SharedText parts[4];
    /// As it was read. It is not written: only the parts are.
    std::wstring text;

    bool operator==(const TKMLAddress&) const = default;
    void Map(TKMLMapping& feature);

private:
    void SetText(std::wstring whole);
};

struct TKMLAddressDetails {
    std::wstring postalCodeNumber;
    std::wstring countryName;
    std::wstring localityName;
    std::wstring dependentLocalityName;
    std::wstring thoroughfareName;
    std::wstring thoroughfareNumber;

    void Map(TKMLMapping& feature);

private:
    bool IsEmpty() const;
    void MapLocality(TKMLMapping& locality);
};

struct TKMLSnippet {
    std::wstring maxLines;
    std::wstring text;

    void Map(TKMLMapping& feature);
};

class TKMLFeature : public TKMLObject {
public:
    // There is one view and one time, of whichever kind was first.
    TKMLAbstractView& GetCamera() { return Obtain<TKMLCamera>(view); }
    TKMLAbstractView& GetLookAt() { return Obtain<TKMLLookAt>(view); }
    TKMLTimePrimitive& GetTimeSpan() { return Obtain<TKMLTimeSpan>(time); }
    TKMLTimePrimitive& GetTimeStamp() { return Obtain<TKMLTimeStamp>(time); }
    TKMLRegion& GetRegion() { return Obtain(Region); }

    TKMLStyle& AddStyle() { return Add<TKMLStyle>(styles); }
    TKMLStyleMap& AddStyleMap() { return Add<TKMLStyleMap>(styles); }

    /// Ours, in the user's own files: tells the object from all others, in hexadecimal digits. A point and a number
    /// behind them say how often it has gone from one of the city's two files to the other.
    std::wstring uid;
    SharedText name;
    std::wstring visibility;
    std::wstring open;
    // Most features lack these, which then are null.
    std::unique_ptr<std::wstring> labelVisible;
    std::unique_ptr<TKMLAtomExt> atom;
    std::unique_ptr<TKMLAddressDetails> addressDetails;
    std::unique_ptr<TKMLSnippet> snippet;
    std::unique_ptr<TKMLAddress> address;
    std::unique_ptr<std::wstring> phoneNumber;
    SharedText description;
    std::unique_ptr<TKMLAbstractView> view;
    std::unique_ptr<TKMLTimePrimitive> time;
    /// "#" and the Id of a style of the document.
    std::wstring styleUrl;
    std::vector<std::unique_ptr<TKMLStyleSelector>> styles;
    std::unique_ptr<TKMLRegion> Region;

protected:
    void Map(TKMLMapping& xml) override;
    virtual void MapStylesAndRegion(TKMLMapping& xml);
};

class TKMLNetworkLink : public TKMLElement<L"NetworkLink", TKMLFeature> {
public:
    TKMLLink& GetLink() { return Obtain(Link); }

    std::wstring refreshVisibility;
    std::wstring flyToView;
    std::unique_ptr<TKMLLink> Link;

protected:
    void Map(TKMLMapping& xml) override;
};

class TKMLPlaceMark : public TKMLElement<L"Placemark", TKMLFeature> {
public:
    // These replace the geometry.
    TKMLPoint& MakePoint() { return Make<TKMLPoint>(); }
    TKMLLineString& MakeLineString() { return Make<TKMLLineString>(); }
    TKMLLinearRing& MakeLinearRing() { return Make<TKMLLinearRing>(); }
    TKMLPolygon& MakePolygon() { return Make<TKMLPolygon>(); }
    TKMLMultiGeometry& MakeMultiGeometry() { return Make<TKMLMultiGeometry>(); }
    TKMLModel& MakeModel() { return Make<TKMLModel>(); }

    /// Whether its shape has coordinates, or an address stands for them.
    bool HasPlace(TKMLPoint& shape) const;

    /// Mostly null.
    std::unique_ptr<std::wstring> showLabel;
    std::unique_ptr<TKMLGeometry> geometry;

protected:
    void Map(TKMLMapping& xml) override;

private:
    template <class Kind>
    Kind& Make() {
        geometry = nullptr;
        return static_cast<Kind&>(Obtain<Kind>(geometry));
    }
};

} // namespace LumoLayer
