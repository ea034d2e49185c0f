#pragma once

#include "print/map/CalloutTail.h"

#include <vector>

/// A printed callout and what it tells about, all on the page.
struct PrintCalloutPlace {
    POINT anchor;
    RECT house; ///< Empty for a place without one.
    SIZE size;
    CalloutTailSize tail;
    POINT centre; ///< Where it would best stand.
    bool isFixed; ///< Stays there.
};

/// Moves each callout as little as it takes for all houses, pointers and callouts to be seen, and keeps it on the map.
/// Where there is no room for that, as little as possible is covered.
void PlacePrintCallouts(std::vector<PrintCalloutPlace>& callouts, const RECT& map, int dotsPerInch);
