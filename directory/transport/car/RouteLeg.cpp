#include "directory/transport/car/RouteLeg.h"

#include "core/text/Escaping.h"
#include "directory/transport/car/RouteItems.h"

RouteLeg::RouteLeg(const CarRouteState& state, int point, bool details)
    : m_state(state), m_route(state.GetDirections()), m_point(point), m_summary(state.GetPointSummary(point)),
      m_instructionCount(details ? m_summary.instructionCount : 0) {}

std::wstring RouteLeg::MakeTitleHtml() const {
    return HtmlEscape(GetItem(0).GetName());
}

std::wstring RouteLeg::MakeMarkerImage() const {
    return CarRouteState::MakePointMarkerImage(m_state.CountRoutePoints(m_point));
}

std::wstring RouteLeg::FormatLength() const {
    return FormatRouteDistance(GetCity(), m_summary.length);
}

std::wstring RouteLeg::FormatDuration() const {
    return FormatRouteDuration(m_summary.duration);
}

std::wstring RouteLeg::FormatLengthOf(int number) const {
    return FormatRouteDistance(GetCity(), GetItem(number).GetTotal(VeskRouting::kMetricLength));
}
