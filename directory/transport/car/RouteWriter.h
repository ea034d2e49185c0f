#pragma once

#include "directory/transport/car/RouteLeg.h"

#include <memory>

/// Tells a car route in one form. The legs come in their order: first the point, then its instructions.
class RouteWriter {
public:
    virtual ~RouteWriter() = default;

    virtual void Begin() = 0;
    virtual void Point(const RouteLeg& leg) = 0;
    virtual void Instruction(const RouteLeg& leg, int number) = 0;
    virtual void End() = 0;
};

// They keep the stream, and the printing one the state.

/// The card of a point, with a link to the callout of each item.
std::unique_ptr<RouteWriter> MakeScreenRouteWriter(std::wostream& out);
/// The whole route as the print preview shows it, with a small map for each item unless the user has taken them away.
std::unique_ptr<RouteWriter> MakePrintRouteWriter(std::wostream& out, CarRouteState& state);
/// For other programs: without links, pictures and style sheet.
std::unique_ptr<RouteWriter> MakeClipboardHtmlRouteWriter(std::wostream& out);
/// Plain text in columns.
std::unique_ptr<RouteWriter> MakeClipboardTextRouteWriter(std::wostream& out);
