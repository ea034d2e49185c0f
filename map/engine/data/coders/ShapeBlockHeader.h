#pragma once

#include "map/engine/data/stream/BitReader.h"
#include "map/engine/data/stream/BitWriter.h"
#include "map/engine/geometry/GeoPoint.h"

namespace jqMap::jqcmp {

/// The runs of numbers in a block of shapes that have an integer coder each, in the order of their tables.
enum ShapeStream {
    kPartCounts,
    kLayerCodes,
    kPartTypes,
    kPointCounts,
    kStepsX,
    kStepsY,
    kHeights,
    kAnnotationStyles,
    kPointStyles,
    kLogoCodes,
    kObjectAttributeLengths,
    kPartAttributeLengths,
    kShapeStreamCount
};

/// The start of a block of shapes. A flag that the version does not store is clear.
struct ShapeBlockHeader {
    void Read(BitReader& reader);
    void Write(BitWriter& writer) const;
    bool Has(ShapeStream stream) const;

    int version = 0;
    bool singlePart = false;
    bool singleType = false;
    std::int32_t commonType = 0;
    tagGeoPoint origin{};
    std::uint32_t mostPoints = 0;
    std::uint32_t mostParts = 0;
    // Versions 2 and 3
    bool heights = false;
    // Version 3
    bool visibility = false;
    bool pointStyles = false;
    bool annotationStyles = false;
    bool logos = false;
    // Version 4
    bool objectAttributes = false;
    bool partAttributes = false;
};

} // namespace jqMap::jqcmp
