#include "tools/samplecity/layout/Sights.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/words/PlaceWords.h"

namespace SampleCity {
namespace {

Sight InventSight(SightKind kind, Random& random) {
    const std::wstring_view surname = random.Pick(kSurnames);
    Sight sight;
    sight.kind = kind;
    sight.author = Concat({L"Скульптор ", random.Pick(kSurnames)});
    sight.dates = std::to_wstring(random.Between(1950, 2010)) + L" год";
    switch (kind) {
    case SightKind::ArchMemorial:
        sight.name = Concat({random.Pick(kOldHouses), L" ", surname, L"а"});
        sight.author = Concat({L"Архитектор ", random.Pick(kSurnames)});
        sight.dates = std::to_wstring(random.Between(1820, 1914)) + L" год";
        sight.description = L"Памятник архитектуры. Сохранились лепной фасад и чугунная лестница.";
        break;
    case SightKind::Fountain:
        sight.name = Concat({L"Фонтан «", random.Pick(kProperNames), L"»"});
        sight.description = L"Работает с мая по сентябрь, по вечерам с подсветкой.";
        break;
    case SightKind::Memorial:
        sight.name = Concat({L"Памятник ", surname, L"у"});
        sight.aliases = {Concat({L"Бронзовый ", surname})};
        sight.description = L"Поставлен почётному гражданину города на средства жителей.";
        break;
    case SightKind::NatureMemorial:
        sight.name = random.Pick(kOldTrees);
        sight.author = sight.dates = {};
        sight.description = L"Памятник природы, охраняется городом.";
        break;
    case SightKind::Sight:
        sight.name = random.Pick(kLandmarks);
        sight.description = L"Любимое место встреч горожан.";
        break;
    }
    return sight;
}

Sight& AddSight(City& city, SightKind kind, Point position, Random& random) {
    Sight& sight = city.sights.emplace_back(InventSight(kind, random));
    sight.position = position;
    return sight;
}

/// Clear of the streets, and of the pond that may be in the middle.
Point InParkCorner(const Block& park, std::size_t corner) {
    const double clearance = 2 * std::ranges::max(park.margins) / Distance(park.ring[corner], park.centre);
    return ToPoint(Mix(park.ring[corner], park.centre, std::clamp(clearance, 0.2, 0.8)));
}

/// Its texts show wherever they get into markup unescaped.
void AddPlaque(City& city, Index building) {
    const Building& house = city.buildings[building];
    Sight& plaque = city.sights.emplace_back();
    plaque.name = L"Табличка \"Чай & кофе\" <1913>";
    plaque.description = L"Вывеска лавки \"Братья Ветровы & Ко\", найденная при ремонте фасада.";
    plaque.position = ToPoint(Mix(ToVec(house.centre), ToVec(house.shape.outer[house.shape.outer.size() / 2]), 0.8));
    plaque.building = building;
}

/// The first of them holds three sights.
void AddOldHouses(City& city, Random& random) {
    constexpr unsigned kOneIn = 30;
    unsigned houses = 0;
    for (Index index = 0; index < city.buildings.size(); ++index) {
        Building& building = city.buildings[index];
        if (building.shape.holes.empty() || houses++ % kOneIn != 0)
            continue;
        Sight& house = AddSight(city, SightKind::ArchMemorial, building.centre, random);
        house.building = index;
        building.name = house.name;
        if (houses == 1) {
            const Point wall = ToPoint(Mix(ToVec(building.centre), ToVec(building.shape.outer[0]), 0.8));
            AddSight(city, SightKind::Memorial, wall, random).building = index;
            AddPlaque(city, index);
        }
    }
}

} // namespace

void AddSights(City& city, const StreetPlan& plan, const RoadGraph& graph, Random& random) {
    for (std::size_t i = 0; i < graph.roundabouts.size(); ++i)
        AddSight(city, i % 2 == 0 ? SightKind::Memorial : SightKind::Fountain, ToPoint(graph.roundabouts[i]), random);
    for (const Block& block : plan.blocks) {
        if (block.use == LandUse::Square) {
            AddSight(city, SightKind::Fountain, ToPoint(block.centre), random);
        } else if (block.use == LandUse::Park) {
            AddSight(city, SightKind::NatureMemorial, InParkCorner(block, 0), random);
            AddSight(city, SightKind::Sight, InParkCorner(block, block.ring.size() / 2), random);
        }
    }
    AddOldHouses(city, random);
    SortByName(city.sights);
}

} // namespace SampleCity
