#include "routing/car/directions/DirectionsBuilder.h"

#include "data/storage/table_set.h"
#include "routing/car/NetworkManager.h"
#include "routing/car/directions/CodeGeneration.h"

namespace VeskRouting {
namespace {

using namespace CodeGeneration;

DirectionItemPtr AppendItem(IDrivingDirection& directions, InstructionPtr instruction = nullptr) {
    DirectionItemPtr item = CreateDirectionItem();
    item->SetInstruction(std::move(instruction));
    directions.AddItem(item);
    return item;
}

void AddRouteItems(const DirectionItemPtr& item, RouteItemIterator first, RouteItemIterator end) {
    for (; item && first != end; ++first)
        item->AddRouteItem(*first);
}

class DirectionsBuilder {
public:
    DirectionsBuilder(const CodeGenerationContext& context, IDrivingDirection& directions)
        : m_context(context), m_directions(directions) {
        if (const auto* table = context.manager->GetTables().get<VeskData::tbl_route_maneuver_desc>())
            m_maneuvers = table->make_query();
    }

    void AddStop(RouteItemIterator stop) { AppendItem(m_directions)->AddRouteItem(*stop); }

    /// The first stop, and what is driven from there to the second. When they lie side by side, the few metres between
    /// them belong to the first, so that they still count.
    void AddLeg(RouteItemIterator from, RouteItemIterator to) {
        const SegmentsIteratorPair driven{{from, to}, {to, to}};
        if (driven.begin == driven.end) {
            AddRouteItems(AppendItem(m_directions), from, to);
            if (m_heading == kNoEdge)
                m_heading = EdgeBeside(to);
            return;
        }
        AddStop(from);
        if (TurnsRound(from, *driven.begin))
            AddUTurn(from);
        AddSegments(driven, SegmentIterator(from, to).Position());
        const DrivenIterator last = driven.end.Previous();
        m_heading = last->GetEdgeIndex();
        if ((to - 1)->GetType() == kUTurnItem && last.Position() == to - 2) {
            AddUTurn(to);
            m_heading = m_context.network->GetEdge(m_heading).turn_to;
        }
    }

private:
    static const INetworkLinkedPoint& PointOf(RouteItemIterator stop) {
        return *static_cast<const IRouteStop&>(**stop).GetLinkedPoint();
    }

    /// On the stop's side of the road.
    static int EdgeBeside(RouteItemIterator stop) {
        return std::max(PointOf(stop).GetEdge(true), PointOf(stop).GetEdge(false));
    }

    /// A stop beside a corner may lie on another road than those driven before and after it.
    bool TurnsRound(RouteItemIterator stop, const IRouteSegment& next) const {
        return next.GetEdgeIndex() == m_context.network->GetEdge(m_heading).turn_to ||
               (EdgeBeside(stop) == m_heading && (stop + 1)->GetType() == kUTurnItem);
    }

    void AddUTurn(RouteItemIterator stop) {
        AppendItem(m_directions, std::make_shared<StopUTurnCodeInstruction>())
            ->AddRouteItem(CreateUTurnItem(PointOf(stop)));
    }

    void AddSegments(SegmentsIteratorPair rest, RouteItemIterator unassigned) {
        if (rest.begin.Position() != unassigned)
            rest.begin = LeaveJunction(rest);
        const RouteItemIterator end = rest.end.Position();
        const Block begin = GenBeginInstruction(rest, m_context.north_up);
        DirectionItemPtr current = begin ? AppendItem(m_directions, begin->instruction) : nullptr;
        while (rest.begin != rest.end) {
            const GenBlockRetValue block = NextBlock(rest);
            if (block.instruction) {
                const RouteItemIterator afterTurn = rest.begin.Position() + 1;
                AddRouteItems(current, unassigned, afterTurn);
                current = AppendItem(m_directions, block.instruction);
                unassigned = SegmentIterator(afterTurn, end).Position();
            }
            rest.begin = block.next;
        }
        AddRouteItems(current, unassigned, end);
    }

    /// The road that leads away from the corner where the leg starts, beyond the link roads of the junction.
    DrivenIterator LeaveJunction(const SegmentsIteratorPair& segments) const {
        const DrivenIterator road = SkipLinks(*m_context.network, segments);
        return road == segments.end ? segments.begin : road;
    }

    GenBlockRetValue NextBlock(const SegmentsIteratorPair& rest) {
        Block block = GenCircleBlock(*m_context.network, rest);
        if (!block)
            block = GenCrossBlock(*m_context.manager, m_context.north_up, *m_context.network, rest);
        if (!block)
            block = GenSkipBlock(rest);
        if (InstructionPtr maneuver = GenManeuverInstruction(m_maneuvers.get(), {rest.begin, block->next}))
            block->instruction = std::move(maneuver);
        return *block;
    }

    const CodeGenerationContext& m_context;
    IDrivingDirection& m_directions;
    std::unique_ptr<ManeuverQuery> m_maneuvers;
    /// The edge along which the driver faces at a stop. At the start of the trip he faces no way yet.
    int m_heading = kNoEdge;
};

} // namespace

DirectionsPtr BuildDrivingDirections(const CodeGenerationContext& context, const RoutePtr& route) {
    if (!route)
        return nullptr;
    DirectionsPtr directions = CreateDrivingDirection(context.network->GetSolveData()->GetTime());
    DirectionsBuilder builder(context, *directions);
    for (StopIterator stop(RouteBegin(route), RouteEnd(route)); stop.Get(); ++stop) {
        if (const StopIterator next = stop.Next(); next.Get())
            builder.AddLeg(stop.Position(), next.Position());
        else
            builder.AddStop(stop.Position());
    }
    return directions;
}

DirectionsPtr BuildStopDirections(const LinkedPoints& points, const INetworkSolveData& solveData) {
    DirectionsPtr directions = CreateDrivingDirection(solveData.GetTime());
    for (const LinkedPointPtr& point : points)
        AppendItem(*directions)->AddRouteItem(CreateRouteStopCopy(*point));
    return directions;
}

} // namespace VeskRouting
