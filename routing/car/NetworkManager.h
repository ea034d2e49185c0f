#pragma once

#include "data/format/data_file_options.h"
#include "routing/car/graph/Corridor.h"
#include "routing/car/network/INetworkDataset.h"
#include "routing/car/network/INetworkLinkedPoint.h"
#include "routing/car/network/NetworkSchema.h"
#include "routing/car/network/WorkingNetworkCache.h"

#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <optional>

namespace VeskRouting {

class CorridorSearch;
class WorkingNetwork;

/// The code of a map whose y axis points north.
constexpr int kYAxisUp = 1;

/// Seen along a line. The first two are the values of VeskData::traffic_side.
enum class RoadSide { Left = 0, Right = 1, OnTheLine = 2 };

struct Projection {
    double distance;
    /// The fraction of the line that lies before the point.
    double position;
    tagGeoPoint point;
    RoadSide side;
};

/// Nothing for a line without length.
std::optional<Projection> ProjectPointOnPart(tagGeoPoint point, const jqMap::GeoComplex& part, int yAxis);

struct FeatureEdges {
    int forward = kNoEdge;
    int backward = kNoEdge;
};

/// The road data of one city: its network, the geometry of its roads and what searches on it need.
class NetworkManager {
public:
    /// The tables must outlive the manager. Throws Tesvil::exception for null.
    NetworkManager(std::shared_ptr<INetworkDataset> dataset, const VeskData::table_set* tables);
    ~NetworkManager();

    /// Only who has a working network may read more than the transport types: another thread may be loading the rest.
    const std::shared_ptr<NetworkSchema>& GetSchema() const { return m_schema; }
    const VeskData::table_set& GetTables() const { return *m_tables; }

    /// The whole line of an existing edge, which belongs to the map; null when the map lacks it.
    const jqMap::GeoComplex* GetEdgeGeometry(int edge) const;

    NetworkPtr GetNetworkForSettings(const SolveDataPtr& settings);

    /// Has another thread load the network and make what all searches with that metric and transport type need. Who
    /// wants either meanwhile waits for it. Does nothing when called again.
    void Prepare(const SolveDataPtr& settings);

    /// Finds the nearest open road in a square that grows to a tenth of the layer's width, or to six kilometres if that
    /// is more; null when there is none. The point gets the edge on its side of the road, and beyond a dead end the one
    /// that leads there; in priority mode it moves onto the road and gets both.
    LinkedPointPtr LinkPointToNetwork(const INetwork& network, tagGeoPoint point, bool allowLinks, bool priorityMode,
                                      VeskData::traffic_side trafficSide, int yAxis, int tag);

    /// The first edge of a road in each direction.
    FeatureEdges FindFeatureEdges(bool allowLinks, int objectId) const;

    /// The network must be one of this manager's. Searches take turns.
    Corridor FindCorridor(const WorkingNetwork& network, const CorridorTask& task);

private:
    struct LinkRequest;
    LinkedPointPtr LinkWithin(const jqMap::GeoRect& square, const LinkRequest& request);
    LinkedPointPtr LinkToRoad(int objectId, const Projection& projection, const LinkRequest& request) const;

    std::mutex m_linkingMutex;
    std::mutex m_networkMutex;
    std::mutex m_searchMutex;
    const VeskData::table_set* m_tables;
    std::shared_ptr<INetworkDataset> m_dataset;
    std::shared_ptr<NetworkSchema> m_schema;
    WorkingNetworkCache m_networks;
    std::unique_ptr<CorridorSearch> m_search;
    /// By metric and transport type. Their end waits for the threads, which use all of the above.
    std::map<std::pair<Metric, int>, std::future<void>> m_preparations;
};

/// The stretch of its line that an edge covers, in the direction of travel; empty when the map lacks the line.
jqMap::GeoComplex EdgeGeometryPart(const NetworkManager& manager, int index, const NetworkEdge& edge);

} // namespace VeskRouting
