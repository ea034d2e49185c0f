#include "tools/samplecity/layout/Demolition.h"

#include <algorithm>
#include <set>

namespace SampleCity {

Index FindQuietHouse(const City& city) {
    std::set<Index> busy;
    for (const Sight& sight : city.sights)
        busy.insert(sight.building);
    for (const Branch& branch : city.directory.branches) {
        if (branch.address != kNone)
            busy.insert(city.addresses[branch.address].building);
    }
    for (Index index = 0; index < city.buildings.size(); ++index) {
        const Building& building = city.buildings[index];
        if (building.purpose <= Purpose::Cottage && building.addresses.size() == 1 && !busy.contains(index))
            return index;
    }
    return kNone;
}

void Demolish(City& city, Index building) {
    const auto follow = [&](Index& reference) {
        if (reference == building)
            reference = kNone;
        else if (reference != kNone && reference > building)
            --reference;
    };
    for (Address& address : city.addresses)
        follow(address.building);
    for (Sight& sight : city.sights)
        follow(sight.building);
    city.buildings.erase(city.buildings.begin() + building);
}

} // namespace SampleCity
