#pragma once

#include "map/ui/RouteSearchState.h"
#include "map/ui/testing/MapInfoFixture.h"

/// The sample town's map window, for tests of routes.
class RouteFixture : public MapInfoFixture {
protected:
    /// Houses far from each other.
    static constexpr jqMap::tagGeoPoint kWest{510813, 525412};
    static constexpr jqMap::tagGeoPoint kNorth{524263, 506934};
    static constexpr jqMap::tagGeoPoint kSouth{549000, 574300};

    RouteFixture() { Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false); }

    RouteSearchState& Search() const { return context->GetRouteSearchState(); }
    RouteStopList& Stops() const { return Search().GetStopList(); }

    std::vector<jqMap::tagGeoPoint> ListedPoints() const {
        std::vector<jqMap::tagGeoPoint> points;
        for (int index = 0; index < Stops().GetCount(); ++index)
            points.push_back(Stops().GetEntry(index).point);
        return points;
    }
};
