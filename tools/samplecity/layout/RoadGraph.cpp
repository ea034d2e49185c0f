#include "tools/samplecity/layout/RoadGraph.h"

#include <algorithm>

namespace SampleCity {
namespace {

constexpr double kShortestDeadEnd = 30;

bool IsMajor(const Link& link) {
    return link.roadClass <= RoadClass::MainStreet;
}

/// Makes the link end short of its last node; returns false when too little of it would be left.
bool PullBack(RoadGraph& graph, Link& link, double distance) {
    const Ruler ruler(link.path);
    if (ruler.Length() < distance + kShortestDeadEnd)
        return false;
    link.path = ruler.Between(0, ruler.Length() - distance);
    link.to = graph.NewNode();
    return true;
}

/// Only major roads that go on at the other side cross the railway.
void StopAtRailway(RoadGraph& graph, const StreetPlan& plan) {
    constexpr double kGap = 2 * kRailwayMargin;
    std::vector<int> majorRoads(graph.nodeCount);
    for (const Link& link : graph.links) {
        majorRoads[link.from] += IsMajor(link);
        majorRoads[link.to] += IsMajor(link);
    }
    std::vector<Link> kept;
    for (Link& link : graph.links) {
        bool keep = true;
        for (int end = 0; end < 2; ++end, link.Reverse()) {
            if (link.to < plan.onRailway.size() && plan.onRailway[link.to] &&
                !(IsMajor(link) && majorRoads[link.to] > 1))
                keep = keep && PullBack(graph, link, kGap);
        }
        if (keep)
            kept.push_back(std::move(link));
    }
    graph.links = std::move(kept);
}

void MakeDeadEnds(RoadGraph& graph, Random& random) {
    auto linksAt = graph.LinksAtNodes();
    for (Link& link : graph.links) {
        const double share = link.roadClass == RoadClass::Driveway ? 0.25 : 0.05;
        auto& atEnd = linksAt[link.to];
        if (link.roadClass < RoadClass::Lane || atEnd.size() < 3 || linksAt[link.from].size() < 3 ||
            !random.Chance(share))
            continue;
        if (PullBack(graph, link, std::max(kShortestDeadEnd, 0.35 * Length(link.path))))
            atEnd.pop_back();
    }
}

void DropUnreachable(RoadGraph& graph) {
    const auto reached = graph.Reach(std::ranges::find(graph.links, true, &Link::divided)->from, false);
    std::erase_if(graph.links, [&](const Link& link) { return !reached[link.from]; });
}

bool GoesOn(const Link& first, const Link& second, Index node) {
    constexpr double kSharpestBend = -0.7;
    const auto character = [](const Link& link) {
        return std::tuple(link.roadClass, link.settlement, link.embankment, link.bridge, link.divided);
    };
    return character(first) == character(second) && first.OtherEnd(node) != second.OtherEnd(node) &&
           Dot(first.Leaving(node), second.Leaving(node)) < kSharpestBend;
}

/// Joins the links at nodes that are no junctions.
void JoinChains(RoadGraph& graph) {
    auto linksAt = graph.LinksAtNodes();
    for (Index node = 0; node < graph.nodeCount; ++node) {
        if (linksAt[node].size() != 2)
            continue;
        Link& first = graph.links[linksAt[node][0]];
        Link& second = graph.links[linksAt[node][1]];
        if (!GoesOn(first, second, node))
            continue;
        if (first.to != node)
            first.Reverse();
        if (second.from != node)
            second.Reverse();
        Continue(first.path, std::exchange(second.path, {}));
        first.to = second.to;
        std::ranges::replace(linksAt[first.to], linksAt[node][1], linksAt[node][0]);
    }
    std::erase_if(graph.links, [](const Link& link) { return link.path.empty(); });
}

Link MakeLink(Index from, Index to, Path path, RoadClass roadClass) {
    Link link;
    link.from = from;
    link.to = to;
    link.path = std::move(path);
    link.roadClass = roadClass;
    return link;
}

/// Turns the divided road's links into pairs of one-way carriageways.
class RoadDivider {
public:
    explicit RoadDivider(RoadGraph& graph) : m_graph(graph), m_linksAt(graph.LinksAtNodes()) {}

    void Divide() {
        for (Index link = 0, count = m_graph.links.size(); link < count; ++link) {
            if (m_graph.links[link].divided)
                AddOppositeCarriageway(link);
        }
        for (Index node = 0; node < m_linksAt.size(); ++node)
            SplitJunction(node);
    }

private:
    /// Both carriageways still end in the middle of the road.
    void AddOppositeCarriageway(Index index) {
        Link& link = m_graph.links[index];
        link.oneWay = true;
        Link back = link;
        back.Reverse();
        for (Path* path : {&link.path, &back.path}) {
            const Path shifted = Offset(*path, kCarriagewayOffset);
            std::copy(shifted.begin() + 1, shifted.end() - 1, path->begin() + 1);
        }
        back.opposite = index;
        link.opposite = m_graph.links.size();
        m_graph.links.push_back(std::move(back));
    }

    void MoveEnd(Index index, Index node, Index newNode, Vec place) {
        constexpr double kNearestBend = 2 * kCarriagewayOffset;
        Link& link = m_graph.links[index];
        const bool atStart = link.from == node;
        if (atStart)
            link.Reverse();
        link.path.pop_back();
        if (link.path.size() > 1 && Distance(link.path.back(), place) < kNearestBend)
            link.path.pop_back();
        link.path.push_back(place);
        link.to = newNode;
        if (atStart)
            link.Reverse();
    }

    void SplitJunction(Index node) {
        std::vector<Index> through;
        std::vector<Index> sideRoads;
        for (const Index link : m_linksAt[node])
            (m_graph.links[link].divided ? through : sideRoads).push_back(link);
        if (through.size() != 2)
            return;

        const Link& onward = m_graph.links[through[m_graph.links[through[0]].from == node ? 0 : 1]];
        const Link& arriving = m_graph.links[through[m_graph.links[through[0]].from == node ? 1 : 0]];
        const Vec middle = onward.path.front();
        const Vec right = Right(Unit(onward.Leaving(node) - arriving.Leaving(node)));
        const Path across{middle + right * kCarriagewayOffset, middle - right * kCarriagewayOffset};
        const Index nodes[] = {node, m_graph.NewNode()};
        for (const Index link : through) {
            MoveEnd(link, node, nodes[0], across[0]);
            MoveEnd(m_graph.links[link].opposite, node, nodes[1], across[1]);
        }
        bool hasRoad[] = {false, false};
        for (const Index link : sideRoads) {
            const int side = Dot(m_graph.links[link].Leaving(node), right) > 0 ? 0 : 1;
            MoveEnd(link, node, nodes[side], across[side]);
            hasRoad[side] = true;
        }
        if (!sideRoads.empty())
            CrossMedian(MakeLink(nodes[0], nodes[1], across, {}), sideRoads.front(), hasRoad[0] && hasRoad[1]);
    }

    /// From a mere lane one can only turn right.
    void CrossMedian(Link gap, Index sideRoad, bool crossroads) {
        gap.roadClass = m_graph.links[sideRoad].roadClass;
        gap.street = m_graph.links[sideRoad].street;
        if (m_hasLink && gap.roadClass > RoadClass::Street)
            return;
        if (!crossroads || !m_hasLink) {
            gap.kind = RoadKind::Link;
            m_hasLink = true;
        }
        m_graph.links.push_back(std::move(gap));
    }

    RoadGraph& m_graph;
    std::vector<std::vector<Index>> m_linksAt;
    bool m_hasLink = false;
};

Vec PlaceOf(const Link& link, Index node) {
    return node == link.from ? link.path.front() : link.path.back();
}

Path Arc(Vec centre, Vec from, Vec to) {
    constexpr double kStep = kFullTurn / 24;
    const double start = Angle(from - centre);
    const double sweep = std::fmod(start - Angle(to - centre) + kFullTurn, kFullTurn);
    const int steps = static_cast<int>(sweep / kStep) + 1;
    Path arc{from};
    for (int step = 1; step < steps; ++step)
        arc.push_back(centre + Heading(start - sweep * step / steps) * kRoundaboutRadius);
    arc.push_back(to);
    return arc;
}

void BuildRoundabout(RoadGraph& graph, Index node, std::vector<Index> legs) {
    const Vec centre = PlaceOf(graph.links[legs[0]], node);
    const Link chief = graph.links[std::ranges::min(legs, {}, [&](Index leg) { return graph.links[leg].roadClass; })];
    std::vector<std::pair<Index, Vec>> entries;
    // Falling angles: traffic keeps to the right, so it goes round anticlockwise.
    std::ranges::stable_sort(legs, std::greater(), [&](Index leg) { return Angle(graph.links[leg].Leaving(node)); });
    for (const Index leg : legs) {
        Link& link = graph.links[leg];
        const bool leaves = link.from == node;
        if (leaves)
            link.Reverse();
        PullBack(graph, link, kRoundaboutRadius);
        entries.emplace_back(link.to, link.path.back());
        if (leaves)
            link.Reverse();
    }
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const auto& [from, fromPlace] = entries[i];
        const auto& [to, toPlace] = entries[(i + 1) % entries.size()];
        Link arc = MakeLink(from, to, Arc(centre, fromPlace, toPlace), chief.roadClass);
        arc.kind = RoadKind::Roundabout;
        arc.street = chief.street;
        arc.oneWay = true;
        graph.links.push_back(std::move(arc));
    }
    graph.roundabouts.push_back(centre);
}

void BuildRoundabouts(RoadGraph& graph, Random& random) {
    constexpr double kLeastDistance = 700;
    constexpr std::size_t kLinksForEach = 700;
    const auto linksAt = graph.LinksAtNodes();
    const auto hasRoom = [&](Index index) {
        const Link& link = graph.links[index];
        return !link.oneWay && !link.bridge && !link.embankment &&
               Length(link.path) > kRoundaboutRadius + kShortestDeadEnd + 1;
    };
    std::vector<Index> nodes;
    for (Index node = 0; node < linksAt.size(); ++node) {
        if (linksAt[node].size() >= 3 && std::ranges::all_of(linksAt[node], hasRoom))
            nodes.push_back(node);
    }
    random.Shuffle(nodes);
    std::ranges::stable_sort(nodes, std::greater(), [&](Index node) {
        return std::ranges::count_if(linksAt[node], [&](Index link) { return IsMajor(graph.links[link]); });
    });

    const std::size_t wanted = 2 + graph.links.size() / kLinksForEach;
    for (auto node = nodes.begin(); node != nodes.end() && graph.roundabouts.size() < wanted; ++node) {
        const Vec place = PlaceOf(graph.links[linksAt[*node][0]], *node);
        const auto isNear = [&](Vec other) { return Distance(place, other) < kLeastDistance; };
        if (std::ranges::none_of(graph.roundabouts, isNear) && std::ranges::all_of(linksAt[*node], hasRoom))
            BuildRoundabout(graph, *node, linksAt[*node]);
    }
}

/// Every other small street of the centre, as far as one can still get everywhere and back.
void MakeOneWayStreets(RoadGraph& graph) {
    std::vector<Index> changed;
    std::vector<Index> streets;
    for (Index index = 0; index < graph.links.size(); ++index) {
        Link& link = graph.links[index];
        if (!link.central || IsMajor(link) || link.oneWay || link.street == kNone)
            continue;
        auto street = std::ranges::find(streets, link.street);
        if (street == streets.end())
            street = streets.insert(street, link.street);
        const auto number = street - streets.begin();
        if (number % 2 != 0)
            continue;
        if (number % 4 == 0)
            link.Reverse();
        link.oneWay = true;
        changed.push_back(index);
    }

    const Index start = std::ranges::find(graph.links, true, &Link::divided)->from;
    const auto there = graph.Reach(start, false);
    const auto back = graph.Reach(start, true);
    for (const Index index : changed) {
        Link& link = graph.links[index];
        link.oneWay = there[link.from] && back[link.from] && there[link.to] && back[link.to];
    }
}

} // namespace

void Link::Reverse() {
    std::swap(from, to);
    std::ranges::reverse(path);
}

Vec Link::Leaving(Index node) const {
    return Unit(node == from ? path[1] - path[0] : path[path.size() - 2] - path.back());
}

std::vector<std::vector<Index>> RoadGraph::LinksAtNodes() const {
    std::vector<std::vector<Index>> linksAt(nodeCount);
    for (Index link = 0; link < links.size(); ++link) {
        linksAt[links[link].from].push_back(link);
        linksAt[links[link].to].push_back(link);
    }
    return linksAt;
}

std::vector<bool> RoadGraph::Reach(Index start, bool backwards) const {
    const auto linksAt = LinksAtNodes();
    std::vector<bool> reached(nodeCount);
    reached[start] = true;
    for (std::vector<Index> open{start}; !open.empty();) {
        const Index node = open.back();
        open.pop_back();
        for (const Index index : linksAt[node]) {
            const Link& link = links[index];
            const Index next = link.OtherEnd(node);
            if (reached[next] || (link.oneWay && (link.from == node) == backwards))
                continue;
            reached[next] = true;
            open.push_back(next);
        }
    }
    return reached;
}

RoadGraph ConnectRoads(const StreetPlan& plan, Random& random) {
    RoadGraph graph;
    graph.nodeCount = plan.mesh.Nodes().size();
    for (const PlannedRoad& road : plan.roads)
        graph.links.push_back({road});
    StopAtRailway(graph, plan);
    MakeDeadEnds(graph, random);
    DropUnreachable(graph);
    JoinChains(graph);
    return graph;
}

void AddIslandRoads(RoadGraph& graph, const Path& ring) {
    constexpr double kSpurLength = 35;
    const Path loop = Closed(ring);
    const auto half = loop.begin() + ring.size() / 4;
    const Index first = graph.NewNode();
    const Index second = graph.NewNode();
    graph.links.push_back(MakeLink(first, second, {loop.begin(), half + 1}, RoadClass::Lane));
    graph.links.push_back(MakeLink(second, first, {half, loop.end()}, RoadClass::Lane));
    const Vec shore = *half + Unit(*half - Centroid(ring)) * kSpurLength;
    graph.links.push_back(MakeLink(second, graph.NewNode(), {*half, shore}, RoadClass::Driveway));
}

void EngineerRoads(RoadGraph& graph, Random& random) {
    RoadDivider(graph).Divide();
    BuildRoundabouts(graph, random);
    MakeOneWayStreets(graph);
}

void AddRoads(City& city, const RoadGraph& graph) {
    std::vector<Index> junctions(graph.nodeCount, kNone);
    Index junctionCount = 0;
    const auto junctionOf = [&](Index node) {
        return junctions[node] != kNone ? junctions[node] : junctions[node] = junctionCount++;
    };
    for (const Link& link : graph.links) {
        city.roads.push_back({junctionOf(link.from), junctionOf(link.to), ToLine(link.path), link.roadClass, link.kind,
                              link.street, link.oneWay, link.bridge, link.opposite});
    }
}

} // namespace SampleCity
