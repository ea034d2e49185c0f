#pragma once

#include "api/idl/Database.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/ComPtr.h"

#include <functional>
#include <string>
#include <vector>

class BaseViewThreadContext;

namespace jqMap {
struct PointedThing;
}

/// A place, with as much as is known of it.
struct LocationRecord {
    jqMap::tagGeoPoint GetPoint() const { return {x, y}; }
    bool HasPoint() const { return x != jqMap::kNoCoordinate && y != jqMap::kNoCoordinate; }
    bool HasTexts() const { return !name.empty() && !title.empty(); }

    std::int32_t x = jqMap::kNoCoordinate;
    std::int32_t y = jqMap::kNoCoordinate;
    ComPtr<VeskCore::IFeature> feature;
    std::uint32_t stationId = 0;
    /// Both are plain text. The title is the name with the kind of the place after it.
    std::wstring name;
    std::wstring title;
};

/// A map object near a point; its number is 0 when none was found.
struct LocationHit {
    explicit operator bool() const { return objectId != 0; }

    std::uint32_t objectId = 0;
    int layerId = 0;
    /// In map units.
    double distance = std::numeric_limits<double>::max();
};

/// Says in words what lies at a point of the map, and where an object or a station lies. For the UI thread only.
/// A layer or a table that the city lacks finds nothing; errors of damaged data pass.
class LocationResolver {
public:
    /// Each of the last three goes on as the next one when it finds no name, and ends with the point's coordinates.
    enum class Mode {
        Identify = 0, ///< whatever is drawn under the point; an empty record where nothing is
        NearestNamed = 1,
        StreetOrArea = 2,
        Area = 3,
    };

    explicit LocationResolver(BaseViewThreadContext& context) : m_context(context) {}

    LocationRecord ResolveAtPoint(jqMap::tagGeoPoint point, Mode mode);
    /// Where the user points at the map: the house, stop, sight or mark that is drawn there, at its own place;
    /// elsewhere just the point, without texts.
    LocationRecord ResolvePointed(jqMap::tagGeoPoint point);
    /// The street that the point lies on, or else the nearest named object.
    LocationRecord ResolveOnRoad(jqMap::tagGeoPoint point);
    /// For a point of kNoCoordinate the record gets the object's own.
    LocationRecord DescribeObject(VeskCore::IFeature& object, jqMap::tagGeoPoint point);
    LocationRecord MakeLocation(std::uint32_t stationId);
    /// For places that read alike: what is near each of them, and not the same for all. The others get nothing, and
    /// are not asked for their points.
    std::vector<std::wstring> TellApart(const std::vector<std::wstring>& readings,
                                        const std::function<jqMap::tagGeoPoint(std::size_t)>& pointOf);
    /// Fills in what the record lacks from what it has. True when anything was added.
    bool Complete(LocationRecord& record);

    /// The nearest object with a name that meets the square around the point. The radius is in map units.
    LocationHit FindNearest(jqMap::tagGeoPoint point, std::string_view layerName, int radius);

    /// The name of a map object's row; empty when it has none.
    std::wstring DescribeRow(VeskCore::IDataRow& row);

private:
    LocationHit FindMeant(const jqMap::PointedThing& thing);
    LocationRecord RecordOf(jqMap::tagGeoPoint point, const LocationHit& hit);
    /// Empty also for a street that is called only by its settlement.
    std::wstring OwnNameOf(jqMap::tagGeoPoint point, const LocationHit& hit, std::string_view layerName);
    std::wstring NameOfPluginShape(VeskCore::IFeature& shape);
    LocationHit FindNearestNamed(jqMap::tagGeoPoint point);
    LocationHit FindArea(jqMap::tagGeoPoint point);
    std::wstring FindAnotherName(jqMap::tagGeoPoint point, const std::wstring& reading, std::string_view layerName);
    bool IsHouseOnStreet(const LocationHit& house, const LocationHit& street);

    BaseViewThreadContext& m_context;
};
