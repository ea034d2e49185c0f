#pragma once

#include "routing/car/network/INetwork.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace VeskRouting {

class NetworkManager;

namespace CodeGeneration::Impl {

/// One road that meets a junction.
struct UniqueRay {
    int road_id = kNoRoad;
    /// The edges by which it enters and leaves the junction.
    int in_edge = kNoEdge;
    int out_edge = kNoEdge;
    std::uint32_t class_priority = 0;
};

/// A junction as a driver sees it who arrives over one edge and leaves over another. Nodes that link roads join count
/// as one junction.
class Crossing {
public:
    Crossing(const INetwork& network, int arrivingEdge, int leavingEdge);

    const UniqueRay& InRay() const { return m_rays[m_inRay]; }
    const UniqueRay& OutRay() const { return m_rays[m_outRay]; }

    /// The route stays on the road that outranks all others here.
    bool MainRoadContinues() const;
    /// A two-way road splits into two carriageways, and one may not turn back between them.
    bool DividedRoadJoin() const;

    /// Clockwise from straight ahead, 0..359.
    struct Angles {
        int out = 0;
        std::vector<int> others;
    };
    Angles MeasureAngles(const NetworkManager& manager, bool northUp) const;

private:
    void Explore();
    std::size_t RayOf(int road);
    void AddEdge(int index, bool isEntering);
    int AzimuthOf(std::size_t ray, const NetworkManager& manager) const;

    const INetwork& m_network;
    int m_arrivingEdge;
    int m_leavingEdge;
    std::vector<UniqueRay> m_rays;
    std::size_t m_inRay = 0;
    std::size_t m_outRay = 0;
};

} // namespace CodeGeneration::Impl
} // namespace VeskRouting
