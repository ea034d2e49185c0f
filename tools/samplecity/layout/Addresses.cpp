#include "tools/samplecity/layout/Addresses.h"

#include "tools/samplecity/geometry/Grid.h"

namespace SampleCity {
namespace {

/// A building further from its street stands in a yard and shares the number of the one in front.
constexpr double kYardDistance = 58;
constexpr double kCornerDistance = 36;
constexpr double kMetresPerNumber = 28;

/// Where a building stands as seen from a street.
struct Frontage {
    Index street = kNone;
    bool onRight = false;
    double along = 0;
    double distance = 0;
    Index building = kNone;
    std::uint32_t priority = 0;
    std::uint32_t number = 0;
    std::wstring suffix;
};

class StreetFinder {
public:
    explicit StreetFinder(const std::vector<Street>& streets) {
        for (Index street = 0; street < streets.size(); ++street) {
            Path path;
            for (const StreetLine& line : streets[street].lines)
                Continue(path, ToPath(line.line));
            double along = 0;
            for (std::size_t i = 1; i < path.size(); along += Distance(path[i - 1], path[i]), ++i)
                m_grid.Add({street, path[i - 1], path[i], along}, path[i - 1], path[i]);
        }
    }

    /// Finds no street when there is none within the radius.
    Frontage Within(Vec place, double radius, Index except = kNone) const {
        Frontage best;
        best.distance = radius;
        m_grid.Visit(place, radius, [&](const Segment& segment) {
            const Vec foot = Nearest(place, segment.from, segment.to);
            if (segment.street == except || Distance(place, foot) >= best.distance)
                return;
            best.street = segment.street;
            best.onRight = Cross(segment.to - segment.from, place - segment.from) > 0;
            best.along = segment.along + Distance(segment.from, foot);
            best.distance = Distance(place, foot);
        });
        return best;
    }

    Frontage NearestTo(Vec place) const {
        for (double radius = kCornerDistance;; radius *= 3) {
            if (Frontage frontage = Within(place, radius); frontage.street != kNone)
                return frontage;
        }
    }

private:
    struct Segment {
        Index street;
        Vec from;
        Vec to;
        double along;
    };

    Grid<Segment> m_grid{80};
};

std::vector<Frontage> FindFrontages(const City& city, Random& random) {
    const StreetFinder finder(city.streets);
    std::vector<Frontage> frontages;
    for (Index index = 0; index < city.buildings.size(); ++index) {
        const Building& building = city.buildings[index];
        if (building.purpose == Purpose::Shed)
            continue;
        Frontage main = finder.NearestTo(ToVec(building.centre));
        main.building = index;
        frontages.push_back(main);
        if (building.purpose == Purpose::Cottage || !random.Chance(0.4))
            continue;
        if (Frontage corner = finder.Within(ToVec(building.centre), kCornerDistance, main.street);
            corner.street != kNone) {
            corner.building = index;
            corner.priority = 1;
            frontages.push_back(corner);
        }
    }
    return frontages;
}

/// Numbers one side of one street.
class Numberer {
public:
    void Number(Frontage& house, Random& random) {
        constexpr std::wstring_view kLetters = L"абвг";
        if (m_number != 0 && house.distance > kYardDistance) {
            house.suffix = L" к" + std::to_wstring(++m_wings);
        } else if (m_number != 0 && m_letters < kLetters.size() && random.Chance(0.07)) {
            house.suffix = kLetters[m_letters++];
        } else {
            // Numbers are left out where nothing stands, so that the two sides keep in step.
            const auto inStep =
                static_cast<std::uint32_t>(house.along / kMetresPerNumber / 2) * 2 + (house.onRight ? 2 : 1);
            m_number = m_number == 0 ? inStep : std::max(m_number + 2, inStep);
            m_wings = m_letters = 0;
        }
        house.number = m_number;
    }

private:
    std::uint32_t m_number = 0;
    std::uint32_t m_wings = 0;
    std::uint32_t m_letters = 0;
};

void Number(std::vector<Frontage>& frontages, Random& random) {
    std::ranges::stable_sort(frontages, {}, [](const Frontage& f) { return std::tuple(f.street, f.onRight, f.along); });
    Numberer numberer;
    for (std::size_t i = 0; i < frontages.size(); ++i) {
        if (i > 0 &&
            (frontages[i].street != frontages[i - 1].street || frontages[i].onRight != frontages[i - 1].onRight))
            numberer = {};
        numberer.Number(frontages[i], random);
    }
    std::ranges::stable_sort(frontages, {}, [](const Frontage& f) { return std::pair(f.street, f.number); });
}

} // namespace

void AddAddresses(City& city, Random& random) {
    constexpr unsigned kStreetsForUnmapped = 40;
    std::vector<Frontage> frontages = FindFrontages(city, random);
    Number(frontages, random);
    unsigned streets = 0;
    for (std::size_t i = 0; i < frontages.size(); ++i) {
        const Frontage& house = frontages[i];
        auto& own = city.buildings[house.building].addresses;
        own.insert(house.priority == 0 ? own.begin() : own.end(), city.addresses.size());
        city.addresses.push_back(
            {house.street, std::to_wstring(house.number) + house.suffix, house.building, house.priority});

        // Now and then a street ends in a house that is too new for the map.
        const bool isLast = i + 1 == frontages.size() || frontages[i + 1].street != house.street;
        if (isLast && streets++ % kStreetsForUnmapped == 0)
            city.addresses.push_back({house.street, std::to_wstring(house.number + 2), kNone, 0});
    }
}

} // namespace SampleCity
