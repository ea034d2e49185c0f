#pragma once

#include "directory/mapobj/MapObjRecord.h"

#include <memory>

class City;

/// Tells whether a found object lies where the search wants it.
class FilterBase {
public:
    virtual ~FilterBase() = default;

    virtual bool Accepts(const jqMap::GeoObject& geometry) const = 0;
};

/// Accepts what meets an area, lies within 50 m of a street or road, or within 500 m of any other object's middle.
/// Null when the object is not on the map.
std::unique_ptr<FilterBase> MakeMapObjFilter(City& city, PlaceOfKind bound);

/// Accepts everything.
class MapFilter final : public FilterBase {
public:
    bool Accepts(const jqMap::GeoObject&) const override { return true; }
};
