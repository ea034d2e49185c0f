#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <string>

namespace SampleCity {

/// A named part of the map: a settlement, a district, a microdistrict or a territory.
struct Region {
    std::wstring name;
    std::vector<std::wstring> aliases;
    Index settlement = 0;
    std::vector<Polygon> shape;
    /// Where the name belongs.
    Point centre;
    ObjectId oid = 0;
};

/// What covers the ground. Areas overlap: a later kind is drawn over an earlier one.
enum class Cover { Wood, Lawn, Centre, Estate, Cottages, Industry, Park, Square, Pitch, Water };

struct Area {
    Cover cover = Cover::Lawn;
    /// A block's area reaches to the middle of the roads around it.
    Polygon shape;
};

enum class TrackKind { Railway, Footpath, RiverAxis };

/// A line that no car drives on. The river's axis runs from west to east and only carries its name.
struct Track {
    TrackKind kind = TrackKind::Footpath;
    std::wstring name;
    Line line;
};

/// In order of importance.
enum class RoadClass { Highway, Avenue, MainStreet, Street, Lane, Driveway };

/// The width of a road's pavement, in centimetres. Nothing is built within three metres of it.
constexpr std::int32_t RoadWidth(RoadClass roadClass) {
    constexpr std::int32_t kWidths[] = {1600, 1800, 1300, 900, 600, 450};
    return kWidths[static_cast<int>(roadClass)];
}

/// A run of a street's middle line, from junction to junction: an object of the layer of streets, carrying the name.
struct StreetLine {
    Line line;
    ObjectId oid = 0;
};

struct Street {
    std::wstring name;
    std::wstring accusative;
    std::wstring dative;
    /// As the map writes it: "Садовая ул.".
    std::wstring label;
    std::vector<std::wstring> aliases;
    Index settlement = 0;
    RoadClass roadClass = RoadClass::Street;
    /// In the direction in which house numbers rise. None for a street that is too new for the map.
    std::vector<StreetLine> lines;
};

/// A road that has a name and is no street. It carries a street over the river.
struct Bridge {
    /// Also the accusative.
    std::wstring name;
    std::wstring dative;
    Index street = 0;
    StreetLine span;
};

enum class Purpose { Flats, Cottage, Offices, Shop, Mall, School, Kindergarten, Hospital, Culture, Works, Shed };

struct Building {
    Polygon shape;
    /// A point on the roof: the addresses' coordinates, and where the number belongs.
    Point centre;
    Purpose purpose = Purpose::Flats;
    std::uint32_t floors = 1;
    /// The floors of its lowest wing.
    std::uint32_t lowestFloors = 1;
    std::wstring name;
    Index district = 0;
    /// The main address first. A corner building has two, a shed none.
    std::vector<Index> addresses;
    ObjectId oid = 0;
};

struct Address {
    Index street = 0;
    /// "12", "12а", "12 к1".
    std::wstring number;
    /// kNone for an address that is not on the map.
    Index building = kNone;
    std::uint32_t priority = 0;
};

/// Named after the marker that shows it.
enum class SightKind { ArchMemorial, Fountain, Memorial, NatureMemorial, Sight };

struct Sight {
    SightKind kind = SightKind::Sight;
    std::wstring name;
    std::vector<std::wstring> aliases;
    std::wstring author;
    std::wstring dates;
    std::wstring description;
    Point position;
    Index building = kNone;
    ObjectId oid = 0;
};

} // namespace SampleCity
