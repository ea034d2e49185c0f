// Prints a car route, in fields that tabs separate:
//
//   cost COST length CENTIMETRES time SECONDS        the cost is the time, or with --shortest the length
//   edge ROW FROM TO CENTIMETRES SECONDS             each stretch driven; FROM and TO are fractions of the road's line
//   direction KIND STREET CENTIMETRES SECONDS TEXT   each item of the directions; a stop has no text
//   point ROLE OID POSITION FORWARD BACKWARD         where start, via points and finish were linked
//
// ROW, FORWARD and BACKWARD are rows of route_edge, 0 for none. Without a route the first line is "no route" and only
// the points follow; one that is far from any road is "point ROLE unlinked". The vehicle is the city's first type.

#include "city/City.h"
#include "core/text/Conversion.h"
#include "directory/transport/car/InstructionTexts.h"
#include "routing/car/CarRoutingEngine.h"
#include "routing/car/directions/InstructionCode.h"
#include "tools/probe/Verb.h"

#include <ctime>
#include <iomanip>
#include <limits>

namespace Probe {
namespace {

using namespace VeskRouting;

enum Tag { kStartTag = 1, kFinishTag };

tagGeoPoint ParsePoint(const std::string& text) {
    const std::vector<int> numbers = ParseNumbers(text, 2);
    return {numbers[0], numbers[1]};
}

std::tm ParseTime(const std::string& text) {
    std::tm time{};
    const char* end = strptime(text.c_str(), "%Y-%m-%d %H:%M", &time);
    const int day = time.tm_mday;
    if (!end || *end != '\0' || timegm(&time) == -1 || time.tm_mday != day)
        throw std::invalid_argument("not a time like \"2011-11-28 08:30\": " + text);
    return time;
}

void PrintEdges(const IDirectionItem& item, std::ostream& out) {
    for (int index = 0; index < item.GetRouteItemCount(); ++index) {
        const auto segment = std::dynamic_pointer_cast<IRouteSegment>(item.GetRouteItem(index));
        if (!segment)
            continue;
        double from = segment->GetStartPosition();
        double to = segment->GetEndPosition();
        if (segment->GetDirection() != kForward)
            std::swap(from, to);
        out << "edge\t" << segment->GetEdgeIndex() + 1 << '\t' << from << '\t' << to << '\t'
            << segment->GetValue(kMetricLength) << '\t' << segment->GetValue(kMetricTime) << '\n';
    }
}

void PrintDirection(BaseQueryCache& data, IDirectionItem& item, std::ostream& out) {
    const InstructionPtr instruction = item.GetInstruction();
    out << "direction\t" << (instruction ? InstructionCode(*instruction) : "stop") << '\t'
        << (instruction ? instruction->road.street : 0) << '\t' << item.GetTotal(kMetricLength) << '\t'
        << item.GetTotal(kMetricTime) << '\t' << WideToAnsi(MakeInstructionText(data, item)) << '\n';
}

void PrintDirections(BaseQueryCache& data, const IDrivingDirection& route, Metric metric, std::ostream& out) {
    out << "cost\t" << route.GetTotal(metric) << "\tlength\t" << route.GetTotal(kMetricLength) << "\ttime\t"
        << route.GetTotal(kMetricTime) << '\n';
    route.ForEach([&](const DirectionItemPtr& item) { PrintEdges(*item, out); });
    route.ForEach([&](const DirectionItemPtr& item) { PrintDirection(data, *item, out); });
}

void PrintPoint(const char* role, const LinkedPointPtr& point, std::ostream& out) {
    out << "point\t" << role << '\t';
    if (!point) {
        out << "unlinked\n";
        return;
    }
    out << point->GetLinkId() << '\t' << point->GetPosition() << '\t' << point->GetEdge(true) + 1 << '\t'
        << point->GetEdge(false) + 1 << '\n';
}

bool Calculate(CarRoutingEngine& router, tagGeoPoint start, const LinkedPoints& vias, tagGeoPoint finish) {
    router.SetStartPoint(start, {}, kStartTag);
    router.SetFinishPoint(finish, {}, kFinishTag);
    router.UpdatePriorityStops();
    for (std::size_t index = 0; index < vias.size(); ++index) {
        if (!vias[index])
            return false;
        router.GetPriorities(false)->InsertPriority({0, index}, vias[index]);
    }
    return router.Calculate();
}

void PrintRoute(const Arguments& arguments, std::ostream& out) {
    const tagGeoPoint start = ParsePoint(arguments.Word(0));
    const tagGeoPoint finish = ParsePoint(arguments.Word(1));
    const Metric metric = arguments.Has("--shortest") ? kMetricLength : kMetricTime;
    City city(AnsiToWide(arguments.City()));
    CarRoutingEngine* router = city.GetCarRouter();
    if (!router)
        throw std::runtime_error("the city has no road network");
    router->SetErrorHandler([](const std::wstring& message) { throw std::runtime_error(WideToAnsi(message)); });
    router->SetMetric(metric);
    if (const auto time = arguments.Find("--time"))
        router->SetDepartureTime(ParseTime(*time));
    LinkedPoints vias;
    for (const std::string& via : arguments.All("--via"))
        vias.push_back(router->LinkViaPoint(ParsePoint(via)));

    out << std::setprecision(std::numeric_limits<double>::max_digits10);
    if (Calculate(*router, start, vias, finish))
        PrintDirections(city.GetQueryCache(), *router->GetRoute(), metric, out);
    else
        out << "no route\n";
    PrintPoint("start", router->LinkPoint(start, kStartTag), out);
    for (const LinkedPointPtr& via : vias)
        PrintPoint("via", via, out);
    PrintPoint("finish", router->LinkPoint(finish, kFinishTag), out);
}

const Verb kRoute("route", "X,Y X,Y [--via X,Y] [--time WHEN] [--shortest]", PrintRoute);

} // namespace
} // namespace Probe
