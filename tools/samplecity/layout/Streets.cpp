#include "tools/samplecity/layout/Streets.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/words/PlaceWords.h"
#include "tools/samplecity/words/StreetNouns.h"

#include <array>

namespace SampleCity {
namespace {

/// "2-я Малая Садовая улица", or "улица Академика Ветрова".
struct StreetName {
    const StreetNoun* noun = nullptr;
    unsigned ordinal = 0;
    WordList adjectives;
    std::wstring dedication;

    std::wstring With(std::wstring_view nounForm, Case grammaticalCase) const {
        if (adjectives.empty())
            return Concat({nounForm, L" ", dedication});
        const Gender gender = GenderOf(noun->cases[0]);
        std::wstring words;
        for (const std::wstring_view adjective : adjectives)
            words += Inflect(adjective, gender, grammaticalCase) + L' ';
        if (ordinal == 0)
            return words.append(nounForm);
        return Concat({Ordinal(ordinal, gender, grammaticalCase), L" ", words, nounForm});
    }

    std::wstring In(Case grammaticalCase) const {
        return With(noun->cases[static_cast<int>(grammaticalCase)], grammaticalCase);
    }
};

/// Plain names are tried first; the more are taken, the longer they get.
StreetName InventName(const StreetNoun& noun, unsigned attempt, Random& random) {
    StreetName name{&noun, 0, {}, {}};
    const bool isGrand = &noun == &kAvenue || &noun == &kBoulevard;
    if (&noun != &kHighway && &noun != &kDeadEnd && random.Chance(isGrand ? 0.7 : 0.35)) {
        name.dedication = Concat({random.Pick(kSurnames), L"а"});
        if (attempt < 2 && random.Chance(isGrand ? 0.6 : 0.1))
            name.dedication = random.Pick(kStreetDedications);
        else if (attempt > 1 || random.Chance(0.15))
            name.dedication = Concat({random.Pick(kTitles), L" ", name.dedication});
        return name;
    }
    if (attempt > 2 && random.Chance(0.5))
        name.adjectives.push_back(random.Pick(kStreetModifiers));
    else if (attempt > 2 || (!isGrand && random.Chance(0.04)))
        name.ordinal = random.Between(1, 2 + attempt / 2);
    name.adjectives.push_back(random.Pick(kStreetAdjectives));
    return name;
}

bool MayContinue(const Link& first, const Link& second) {
    const auto rank = [](const Link& link) {
        return link.roadClass == RoadClass::Lane ? RoadClass::Street : link.roadClass;
    };
    return rank(first) == rank(second) && first.embankment == second.embankment &&
           (first.settlement == second.settlement || first.roadClass == RoadClass::Highway) &&
           first.divided == second.divided;
}

class StreetMaker {
public:
    StreetMaker(City& city, RoadGraph& graph, const StreetPlan& plan, Random& random)
        : m_city(city), m_graph(graph), m_plan(plan), m_random(random), m_linksAt(graph.LinksAtNodes()),
          m_taken(graph.links.size()) {}

    void Make() {
        std::vector<Index> links(m_graph.links.size());
        std::iota(links.begin(), links.end(), 0);
        // The important streets get the pick of the names.
        std::ranges::stable_sort(links, {}, [&](Index link) { return m_graph.links[link].roadClass; });
        for (const Index link : links) {
            if (!m_taken[link] && m_graph.links[link].roadClass != RoadClass::Driveway)
                AddStreet(Trace(link));
        }
        AddUnmappedStreet();
        const std::vector<Index> moved = SortByName(m_city.streets);
        for (Link& link : m_graph.links) {
            if (link.street != kNone)
                link.street = moved[link.street];
        }
    }

private:
    /// The free link that goes on most nearly straight from the end of this one.
    Index Continuation(const Link& link) const {
        double straightest = -0.88;
        Index best = kNone;
        for (const Index index : m_linksAt[link.to]) {
            const Link& next = m_graph.links[index];
            const double turn = Dot(link.Leaving(link.to), next.Leaving(link.to));
            if (!m_taken[index] && MayContinue(link, next) && (turn < straightest || (link.divided && best == kNone))) {
                straightest = turn;
                best = index;
            }
        }
        return best;
    }

    void Extend(std::vector<Index>& chain) {
        for (Index next; (next = Continuation(m_graph.links[chain.back()])) != kNone; chain.push_back(next)) {
            m_taken[next] = true;
            if (m_graph.links[next].from != m_graph.links[chain.back()].to)
                m_graph.links[next].Reverse();
        }
    }

    void TurnRound(std::vector<Index>& chain) {
        std::ranges::reverse(chain);
        for (const Index link : chain)
            m_graph.links[link].Reverse();
    }

    std::vector<Index> Trace(Index start) {
        std::vector<Index> chain{start};
        m_taken[start] = true;
        Extend(chain);
        TurnRound(chain);
        Extend(chain);
        const Vec centre = m_plan.centres[m_graph.links[start].settlement];
        if (Distance(m_graph.links[chain.front()].path.front(), centre) >
            Distance(m_graph.links[chain.back()].path.back(), centre))
            TurnRound(chain);
        return chain;
    }

    const StreetNoun& NounFor(const std::vector<Index>& chain) {
        const Link& link = m_graph.links[chain.front()];
        if (link.embankment)
            return kEmbankment;
        if (chain.size() == 1 && std::min(m_linksAt[link.from].size(), m_linksAt[link.to].size()) == 1)
            return link.roadClass == RoadClass::Lane ? kDeadEnd : kStreet;
        switch (link.roadClass) {
        case RoadClass::Highway: return kHighway;
        case RoadClass::Avenue: return kAvenue;
        case RoadClass::MainStreet: return m_random.Chance(0.12) ? kBoulevard : kStreet;
        case RoadClass::Lane: return chain.size() > 3 ? kStreet : m_random.Chance(0.7) ? kLane : kPassage;
        default: return chain.size() > 2 || m_random.Chance(0.5) ? kStreet : kPassage;
        }
    }

    Street Name(const StreetNoun& noun, Index settlement) {
        StreetName name;
        Street street;
        street.name = m_names[settlement].Unique([&](unsigned attempt) {
            name = InventName(noun, attempt, m_random);
            return name.In(Case::Nominative);
        });
        street.accusative = name.In(Case::Accusative);
        street.dative = name.In(Case::Dative);
        street.label = name.With(noun.abbreviation, Case::Nominative);
        street.settlement = settlement;
        if (&noun == &kAvenue || m_random.Chance(0.05)) {
            const std::wstring former = Inflect(m_random.Pick(kStreetAdjectives), Gender::Feminine);
            street.aliases.push_back(Concat({L"бывшая ", former, L" улица"}));
        }
        return street;
    }

    void AddStreet(const std::vector<Index>& chain) {
        constexpr double kLongestLine = 1000;
        const Link& middle = m_graph.links[chain[chain.size() / 2]];
        Street street = Name(NounFor(chain), middle.settlement);
        street.roadClass = middle.roadClass;
        Path line;
        for (const Index index : chain) {
            m_graph.links[index].street = m_city.streets.size();
            Continue(line, m_graph.links[index].path);
            if (index == chain.back() || Length(line) > kLongestLine)
                street.lines.push_back({ToLine(std::exchange(line, {}))});
        }
        m_city.streets.push_back(std::move(street));
    }

    void AddUnmappedStreet() {
        Street& street = m_city.streets.emplace_back();
        street.name = street.accusative = street.label = L"Ясеневый квартал";
        street.dative = L"Ясеневому кварталу";
    }

    City& m_city;
    RoadGraph& m_graph;
    const StreetPlan& m_plan;
    Random& m_random;
    std::vector<std::vector<Index>> m_linksAt;
    std::vector<bool> m_taken;
    /// For each settlement.
    std::array<NameBook, 2> m_names;
};

} // namespace

void AddStreets(City& city, RoadGraph& graph, const StreetPlan& plan, Random& random) {
    StreetMaker(city, graph, plan, random).Make();
}

void NameBridges(City& city) {
    constexpr std::size_t kStrideInNames = 4;
    for (const Road& road : city.roads) {
        if (!road.bridge || road.street == kNone || std::ranges::count(city.bridges, road.street, &Bridge::street) != 0)
            continue;
        const auto adjective = kStreetAdjectives[(city.bridges.size() + 1) * kStrideInNames % kStreetAdjectives.size()];
        city.bridges.push_back({Concat({adjective, L" мост"}),
                                Concat({Inflect(adjective, Gender::Masculine, Case::Dative), L" мосту"}),
                                road.street,
                                {road.line}});
    }
    SortByName(city.bridges);
}

} // namespace SampleCity
