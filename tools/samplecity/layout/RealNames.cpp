#include "tools/samplecity/layout/RealNames.h"

#include "core/text/RussianCase.h"
#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/words/FirmWords.h"
#include "tools/samplecity/words/PlaceWords.h"
#include "tools/samplecity/words/RealNames.h"
#include "tools/samplecity/words/StreetNouns.h"

#include <map>

namespace SampleCity {
namespace {

constexpr const StreetNoun* kUsualNouns[] = {&kStreet, &kStreet,  &kStreet,  &kStreet,     &kLane,     &kPassage,
                                             &kAvenue, &kHighway, &kDeadEnd, &kEmbankment, &kBoulevard};

/// The words that a pattern's letters stand for.
struct NameWords {
    std::wstring_view adjective, surname, rank, proper, base;
    std::wstring initials;
    unsigned number = 0;
    Gender gender = Gender::Feminine;

    std::wstring Fill(std::wstring_view pattern, std::wstring_view type = {}, Case grammaticalCase = {}) const {
        std::wstring name;
        for (const wchar_t sign : pattern) {
            switch (sign) {
            case L'T': name += type; break;
            case L'A': name += Inflect(adjective, gender, grammaticalCase); break;
            case L'O': name += Ordinal(number, gender, grammaticalCase); break;
            case L'M': name += adjective; break;
            case L'N': name += std::to_wstring(number); break;
            case L'S': name += Concat({surname, L"а"}); break;
            case L'F': name += surname; break;
            case L'I': name += initials; break;
            case L'R': name += rank; break;
            case L'P': name += proper; break;
            case L'B': name += base; break;
            default: name += sign;
            }
        }
        return name;
    }
};

/// Chooses among few words, so that many names share one.
class WordBox {
public:
    WordBox(std::size_t names, Random& random) : m_random(random) {
        for (std::size_t count = 5 + names / 40; count != 0; --count) {
            m_adjectives.push_back(random.Pick(kStreetAdjectives));
            m_surnames.push_back(random.Pick(kSurnames));
            m_properNames.push_back(random.Pick(kProperNames));
        }
    }

    NameWords Choose(unsigned highestNumber) {
        return {.adjective = m_random.Pick(m_adjectives),
                .surname = m_random.Pick(m_surnames),
                .rank = m_random.Pick(kTitles),
                .proper = m_random.Pick(m_properNames),
                .initials = {m_random.Pick(kInitials), L'.', m_random.Pick(kInitials), L'.'},
                .number = m_random.Between(1, highestNumber)};
    }

private:
    Random& m_random;
    /// With those that railway stations have.
    WordList m_adjectives = {L"Берёзовый", L"Зелёный"};
    WordList m_surnames, m_properNames;
};

class PlaceNamer {
public:
    PlaceNamer(City& city, const StreetPlan& plan, const Terrain& terrain, Random& random)
        : m_city(city), m_plan(plan), m_terrain(terrain), m_random(random), m_words(city.streets.size(), random) {
        for (Index block = 0; block < plan.blocks.size(); ++block) {
            if (plan.blocks[block].settlement == 0)
                m_blocksOfTown.push_back(block);
        }
    }

    void NameAll() {
        AddVillages();
        NameAreas(m_city.microdistricts, L"");
        NameAreas(m_city.territories, L"промзона");
        std::vector<std::vector<Index>> houses(m_city.streets.size());
        for (Index address = 0; address < m_city.addresses.size(); ++address)
            houses[m_city.addresses[address].street].push_back(address);
        for (Index street = 0; street < houses.size(); ++street) {
            if (!houses[street].empty())
                m_city.streets[street].settlement = SettlementOf(houses[street]);
            NameStreet(m_city.streets[street]);
            NumberHouses(houses[street]);
        }
        SortStreets();
    }

private:
    void AddVillages() {
        const std::wstring town = m_city.settlements.front().name;
        m_base = town.substr(town.find_last_of(L' ') + 1);
        const std::size_t size = m_blocksOfTown.size() / 15;
        NameBook taken;
        taken.Claim(town);
        for (const std::wstring_view pattern : kRealVillages) {
            AddVillage(size, taken.Unique([&](unsigned attempt) {
                const NameWords words{.adjective = m_random.Pick(kStreetModifiers),
                                      .base = m_base,
                                      .number = m_random.Between(2, 4),
                                      .gender = GenderOf(m_base)};
                return words.Fill(attempt == 0 ? pattern : L"A B");
            }));
        }
        const std::wstring twins(m_words.Choose(1).adjective);
        AddVillage(size, twins);
        AddVillage(size, twins);
        m_city.settlements.front().shape = OutlineOf(m_plan, m_terrain, m_blocksOfTown);
    }

    /// Takes neighbouring blocks of the town, rather at its edge.
    void AddVillage(std::size_t size, std::wstring name) {
        const auto centreOf = [&](Index block) { return m_plan.blocks[block].centre; };
        const auto fromCentre = [&](Index block) { return Distance(centreOf(block), m_plan.centres[0]); };
        const Vec seat = centreOf(std::ranges::max(
            {m_random.Pick(m_blocksOfTown), m_random.Pick(m_blocksOfTown), m_random.Pick(m_blocksOfTown)}, {},
            fromCentre));
        std::ranges::stable_sort(m_blocksOfTown, std::ranges::greater(),
                                 [&](Index block) { return Distance(centreOf(block), seat); });
        const auto first = m_blocksOfTown.end() - size;
        const Index index = m_city.settlements.size();
        m_city.settlements.push_back(
            {std::move(name), {}, index, OutlineOf(m_plan, m_terrain, {first, m_blocksOfTown.end()}), ToPoint(seat)});
        m_blocksOfTown.erase(first, m_blocksOfTown.end());
    }

    void NameAreas(std::vector<Region>& areas, std::wstring_view ending) {
        for (Region& area : areas) {
            if (!area.name.ends_with(ending))
                continue;
            area.name = m_areaNames.Unique([&](unsigned attempt) {
                NameWords words = m_words.Choose(5 + attempt);
                words.base = m_base;
                return words.Fill(m_random.Pick(kRealAreas));
            });
            area.aliases.clear();
        }
        SortByName(areas);
    }

    Index SettlementAt(Point place) const {
        const auto holds = [&](const Polygon& part) { return Contains(ToPath(part.outer), ToVec(place)); };
        for (Index village = 1; village < m_city.settlements.size(); ++village) {
            if (std::ranges::any_of(m_city.settlements[village].shape, holds))
                return village;
        }
        return 0;
    }

    /// Where most of the houses are.
    Index SettlementOf(const std::vector<Index>& houses) const {
        std::map<Index, int> counts{{0, 0}};
        for (const Index address : houses) {
            if (const Index building = m_city.addresses[address].building; building != kNone)
                ++counts[SettlementAt(m_city.buildings[building].centre)];
        }
        return std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; })->first;
    }

    void NameStreet(Street& street) {
        std::wstring_view pattern;
        const StreetNoun* noun = nullptr;
        NameWords words;
        const auto write = [&](std::wstring_view type, Case grammaticalCase) {
            return words.Fill(pattern, type, grammaticalCase);
        };
        const auto inCase = [&](Case form) { return write(noun->cases[static_cast<int>(form)], form); };
        street.name = m_streetNames[street.settlement].Unique([&](unsigned attempt) {
            pattern = m_random.Pick(kRealStreets);
            noun = m_random.Pick(kUsualNouns);
            words = m_words.Choose(3 + attempt);
            if (pattern.find(L'T') != pattern.npos)
                words.gender = GenderOf(noun->cases[0]);
            return inCase(Case::Nominative);
        });
        street.accusative = inCase(Case::Accusative);
        street.dative = inCase(Case::Dative);
        street.label = write(noun->abbreviation, Case::Nominative);
    }

    /// In some streets all houses have the same kind of number.
    void NumberHouses(const std::vector<Index>& houses) {
        const bool isAlike = m_random.Chance(0.2);
        const std::wstring_view common = m_random.Pick(kRealHouses);
        NameBook taken; // In lower case: people type so.
        for (const Index house : houses)
            taken.Claim(m_city.addresses[house].number);
        for (const Index house : houses) {
            std::wstring& number = m_city.addresses[house].number;
            if (!isAlike && !m_random.Chance(0.3))
                continue;
            const NameWords words{.number = static_cast<unsigned>(std::stoul(number))};
            if (std::wstring other = words.Fill(isAlike ? common : m_random.Pick(kRealHouses));
                taken.Claim(ToLowerRu(other)))
                number = std::move(other);
        }
    }

    void SortStreets() {
        const std::vector<Index> moved = SortByName(m_city.streets);
        const auto follow = [&](auto& items) {
            for (auto& item : items) {
                if (item.street != kNone)
                    item.street = moved[item.street];
            }
        };
        follow(m_city.roads);
        follow(m_city.bridges);
        follow(m_city.addresses);
        const std::vector<Index> movedAddresses =
            SortTracked(m_city.addresses, [](const Address& a, const Address& b) { return a.street < b.street; });
        for (Building& building : m_city.buildings) {
            for (Index& address : building.addresses)
                address = movedAddresses[address];
        }
    }

    City& m_city;
    const StreetPlan& m_plan;
    const Terrain& m_terrain;
    Random& m_random;
    WordBox m_words;
    std::wstring m_base; ///< The town's name without "Новый" and the like.
    std::vector<Index> m_blocksOfTown;
    NameBook m_areaNames;
    /// For each settlement.
    std::map<Index, NameBook> m_streetNames;
};

} // namespace

std::wstring InventRealTown(Random& random) {
    const std::wstring_view town = random.Pick(kRealTowns);
    return Concat({Inflect(random.Pick(kStreetModifiers), GenderOf(town)), L" ", town});
}

void GiveRealNames(City& city, const StreetPlan& plan, const Terrain& terrain, Random& random) {
    PlaceNamer(city, plan, terrain, random).NameAll();
}

void GiveRealNames(std::vector<Organisation>& firms, Random& random) {
    WordBox box(firms.size(), random);
    NameBook taken;
    for (Organisation& firm : firms) {
        const bool isPlain = firm.name != firm.brand && firm.brand.find(L'"') == firm.brand.npos;
        const std::wstring trade = firm.name.substr(firm.brand.size());
        if (isPlain && random.Chance(0.5)) {
            firm.name = taken.Unique([&](unsigned) {
                NameWords words = box.Choose(99);
                words.base = firm.brand;
                return words.Fill(random.Pick(kRealFirms)) + trade;
            });
            firm.brand = firm.name.substr(0, firm.name.size() - trade.size());
        }
    }
    SortByName(firms);
}

} // namespace SampleCity
