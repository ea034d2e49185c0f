#pragma once

#include "api/symbols/Symbols.h"
#include "map/view/AggCanvas.h"

#include <memory>

// How each style of line and fill is drawn. All is antialiased.

namespace VeskUtil {

using Paths = std::vector<jqMap::AggCanvas::Path>;

/// One for each part that has points.
Paths PathsOf(DeviceParts parts);

namespace fill_symbol_details {

struct fill_look {
    jqMap::AggCanvas::Colour foreground;
    /// Between the lines of a hatch.
    jqMap::AggCanvas::Colour background;
    /// The width of those lines in pixels.
    int unit;

    bool operator==(const fill_look&) const = default;
};

class filler {
public:
    virtual ~filler() = default;
    virtual void fill(jqMap::AggCanvas& canvas, const Paths& outlines, const fill_look& look) = 0;
};

/// Null for a style that draws nothing.
std::unique_ptr<filler> make_filler(VeskCore::SimpleFillStyle style);

} // namespace fill_symbol_details

namespace line_symbol_details {

class line_painter {
public:
    virtual ~line_painter() = default;
    virtual void paint(jqMap::AggCanvas& canvas, const Paths& lines, int width, jqMap::AggCanvas::Colour colour) = 0;
};

/// Null for a style that draws nothing.
std::unique_ptr<line_painter> make_line_painter(VeskCore::SimpleLineStyle style);

} // namespace line_symbol_details

} // namespace VeskUtil
