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

const IRouteStop& StopAt(RouteItemIterator item) {
    return static_cast<const IRouteStop&>(**item);
}

/// The same point twice in a row, and no way round between.
bool StandsStill(RouteItemIterator from, RouteItemIterator to) {
    if (StopAt(from).GetLinkedPoint()->GetSourcePoint() != StopAt(to).GetLinkedPoint()->GetSourcePoint())
        return false;
    for (; from != to; ++from) {
        if (from->GetValue(kMetricLength) != 0)
            return false;
    }
    return true;
}

class DirectionsBuilder {
public:
    DirectionsBuilder(const CodeGenerationContext& context, IDrivingDirection& directions)
        : m_context(context), m_directions(directions) {
        if (const auto* table = context.manager->GetTables().get<VeskData::tbl_route_maneuver_desc>())
            m_maneuvers = table->make_query();
    }

    void AddStop(RouteItemIterator stop) { AppendItem(m_directions)->AddRouteItem(*stop); }

    /// What lies between two stops. At the start of the trip the driver faces no way yet, so there is no U-turn.
    void AddLeg(RouteItemIterator from, RouteItemIterator to, bool isFirst) {
        if (!isFirst)
            AddIfUTurn(from + 1);
        const SegmentsIteratorPair segments{{from, to}, {to, to}};
        if (segments.begin != segments.end)
            AddSegments(segments);
        if (to - 1 != from + 1)
            AddIfUTurn(to - 1);
    }

private:
    void AddIfUTurn(RouteItemIterator item) {
        if (item->GetType() == kUTurnItem)
            AppendItem(m_directions, std::make_shared<StopUTurnCodeInstruction>())->AddRouteItem(*item);
    }

    void AddSegments(SegmentsIteratorPair rest) {
        const Block begin = GenBeginInstruction(rest, m_context.north_up);
        DirectionItemPtr current = begin ? AppendItem(m_directions, begin->instruction) : nullptr;
        RouteItemIterator unassigned = rest.begin.Position();
        while (rest.begin != rest.end) {
            const GenBlockRetValue block = NextBlock(rest);
            if (block.instruction) {
                AddRouteItems(current, unassigned, rest.begin.Position() + 1);
                current = AppendItem(m_directions, block.instruction);
                unassigned = rest.begin.Next().Position();
            }
            rest.begin = block.next;
        }
        AddRouteItems(current, unassigned, rest.end.Position());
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
};

} // namespace

DirectionsPtr BuildDrivingDirections(const CodeGenerationContext& context, const RoutePtr& route) {
    if (!route)
        return nullptr;
    DirectionsPtr directions = CreateDrivingDirection(context.network->GetSolveData()->GetTime());
    DirectionsBuilder builder(context, *directions);
    const StopIterator first(RouteBegin(route), RouteEnd(route));
    for (StopIterator stop = first; stop.Get(); ++stop) {
        builder.AddStop(stop.Position());
        if (const StopIterator next = stop.Next(); next.Get() && !StandsStill(stop.Position(), next.Position()))
            builder.AddLeg(stop.Position(), next.Position(), stop == first);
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
