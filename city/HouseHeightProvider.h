#pragma once

#include "map/view/balloons/JQBullonLayerImpl.h"

#include <map>

/// Tells the height of the house at a point. Heights that it has found are remembered.
class HouseHeightProvider final : public jqMap::IObjectHeightProvider {
public:
    explicit HouseHeightProvider(jqMap::IJQMapLayer& houses) : m_houses(houses) {}

    int GetHeight(jqMap::tagGeoPoint point) override;

private:
    int FindHouseHeight(jqMap::tagGeoPoint point) const;

    jqMap::IJQMapLayer& m_houses;
    std::map<std::pair<int, int>, int> m_heights;
};

/// Lets the logos of "LOGO" and "LOGOALLR" stand on the roofs of raised houses, if the map has houses.
void InitHousesAndLogos(jqMap::IJQMapProject& project);
