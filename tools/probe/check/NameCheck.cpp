#include "tools/probe/check/NameCheck.h"

#include "app/view/places/PlaceUses.h"
#include "core/text/Conversion.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/MapText.h"
#include "search/PlaceKinds.h"
#include "search/dictionary/Words.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/EncodingFault.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <map>
#include <set>

namespace Probe {
namespace {

using jqMap::jqcmp::JQDatabase, jqMap::jqcmp::JQDBTable;
using UniSearch::Dictionary::SplitWords, UniSearch::Dictionary::Word;
using Words = std::vector<Word>;

/// Without texts in another encoding, of which the check of the look tells.
Words WordsOfObject(JQDBTable& table, std::uint32_t object) {
    Words words;
    for (int field = 0; field < table.GetFieldCount(); ++field)
        if (const char* stored = table.GetString(object, field))
            if (const std::wstring text = jqMap::FromMapText(stored); FindEncodingFault(text).empty())
                std::ranges::move(SplitWords(text), std::back_inserter(words));
    return words;
}

/// The words by which each row is told from the others: not "улица", which many have.
std::vector<Words> NamesOf(CityTables& city, std::string_view table) {
    std::vector<Words> names(1);
    std::map<Word, int> counts;
    city.ForEachText(table, "name", [&](std::uint32_t, const std::wstring& name) {
        for (const Word& word : names.emplace_back(SplitWords(name)))
            ++counts[word];
    });
    for (Words& name : names)
        std::erase_if(name, [&](const Word& word) { return counts[word] > 1; });
    return names;
}

class Comparison {
public:
    Comparison(CityTables& city, std::string_view table) : m_table(table), m_names(NamesOf(city, table)) {
        for (std::uint32_t row = 1; row < m_names.size(); ++row)
            for (const Word& word : m_names[row])
                if (word.size() >= kTellingLength)
                    m_owners.emplace(word, row);
    }

    void Add(std::uint32_t row, JQDBTable* objects, std::uint32_t object) {
        constexpr int kEnough = 1000;
        if (m_compared == kEnough || !objects || object == 0 || row >= m_names.size() || m_names[row].empty())
            return;
        const Words words = WordsOfObject(*objects, object);
        if (words.empty())
            return;
        ++m_compared;
        if (std::ranges::find_first_of(words, m_names[row]) != words.end())
            return;
        ++m_others;
        for (const Word& word : words)
            if (const auto owner = m_owners.find(word); owner != m_owners.end())
                return m_mixed.Add(row, "its object on the map has the name of row " + std::to_string(owner->second));
    }

    /// Maps shorten names, and some differ; but not most of them.
    void Report(Findings& findings) const {
        constexpr int kFewest = 3;
        if (m_compared >= kFewest && m_others * 2 > m_compared)
            findings.Add(m_table,
                         "most rows lead to objects of the map with other names: rows count from 1, and must not "
                         "be sorted any more once something refers to them");
        else
            m_mixed.Report(m_table, findings);
    }

private:
    static constexpr std::size_t kTellingLength = 4;

    std::string_view m_table;
    std::vector<Words> m_names;
    std::map<Word, std::uint32_t> m_owners;
    RowFaults m_mixed;
    int m_compared = 0;
    int m_others = 0;
};

void CheckStreets(CityTables& city, const JQDatabase& map, Findings& findings) {
    Comparison streets(city, "street");
    JQDBTable* lines = map.FindTable("UMLRULIC");
    for (const auto& [street, line] : city.Index("street_to_map"))
        streets.Add(street, lines, line);
    streets.Report(findings);
}

void CheckStations(CityTables& city, const JQDatabase& map, Findings& findings) {
    std::vector<JQDBTable*> layers(1);
    city.ForEachText("map_layer", "code", [&](std::uint32_t, const std::wstring& code) {
        layers.push_back(map.FindTable(WideToAnsi(code)));
    });
    Comparison stations(city, "ctr_station");
    const auto &owners = city.Column("ctr_st_stop", "station"), &objects = city.Column("ctr_st_stop", "oid"),
               &layerOf = city.Column("ctr_st_stop", "layer");
    for (std::uint32_t row = 1; row < owners.size(); ++row)
        if (At(layerOf, row) < layers.size())
            stations.Add(owners[row], layers[At(layerOf, row)], At(objects, row));
    stations.Report(findings);
}

/// Those whose rows are objects of one layer.
void CheckPlaces(CityTables& city, const JQDatabase& map, Findings& findings) {
    for (const PlaceKind& kind : PlaceKinds()) {
        const auto& columns = VeskData::find_table_schema(kind.table)->columns;
        if (kind.nameColumn != "name" || !std::ranges::count(columns, "map_oid", &VeskData::column_schema::name))
            continue;
        Comparison places(city, kind.table);
        const auto& objects = city.Column(kind.table, "map_oid");
        for (std::uint32_t row = 1; row < objects.size(); ++row)
            places.Add(row, map.FindTable(UseOf(kind).layer), objects[row]);
        places.Report(findings);
    }
}

/// The numbers that houses have in the directory, beside a text that they have on the map.
class HouseNumbers {
public:
    explicit HouseNumbers(CityTables& city) {
        constexpr std::size_t kEnough = 5000;
        const auto &objects = city.Column("address_elem", "map_oid"), &streets = city.Column("address_elem", "street");
        city.ForEachText("address_elem", "building", [&](std::uint32_t row, const std::wstring& number) {
            if (At(objects, row) == 0 || (m_houses.size() == kEnough && !m_houses.contains(objects[row])))
                return;
            const Address address{At(streets, row), SplitWords(number)};
            m_houses[objects[row]].emplace(address, row);
            m_addresses.insert(address);
        });
    }

    struct Comparison {
        std::size_t same = 0, others = 0;
        RowFaults mixed; ///< They bear the number of another house in their street.
    };

    Comparison CompareWith(JQDBTable& map, int field) const {
        Comparison result;
        for (const auto& [house, addresses] : m_houses) {
            const char* text = map.GetString(house, field);
            if (!text || *text < '0' || *text > '9')
                continue;
            const Words number = SplitWords(jqMap::FromMapText(text));
            const auto hasIt = [&](const auto& address) { return address.first.second == number; };
            if (std::ranges::any_of(addresses, hasIt)) {
                ++result.same;
                continue;
            }
            ++result.others;
            for (const auto& [address, row] : addresses)
                if (m_addresses.contains({address.first, number}))
                    result.mixed.Add(row, "on the map its house has the number " + std::string(text) +
                                              ", as another in the street: look at `map_oid` and `building`");
        }
        return result;
    }

private:
    using Address = std::pair<std::uint32_t, Words>; // street and number

    std::map<std::uint32_t, std::map<Address, std::uint32_t>> m_houses; // With the rows of their addresses.
    std::set<Address> m_addresses;
};

/// People know houses by the numbers that they see there.
void CheckHouseNumbers(CityTables& city, const JQDatabase& map, Findings& findings) {
    constexpr std::size_t kFewest = 5;
    JQDBTable* houses = map.FindTable("UMLRHOUS");
    const HouseNumbers numbers(city);
    HouseNumbers::Comparison best; // Other fields may count floors.
    for (int field = 0; houses && field < houses->GetFieldCount(); ++field)
        if (auto comparison = numbers.CompareWith(*houses, field);
            std::pair(comparison.same, comparison.others) > std::pair(best.same, best.others))
            best = std::move(comparison);
    if (best.others >= kFewest && best.others > best.same)
        findings.Add("address_elem",
                     "most houses bear another number on the map: `map_oid` names others, or `building` "
                     "has more than the number");
    else
        best.mixed.Report("address_elem", findings);
}

/// Many firms tell in their names what they are: "Ромашка, аптека".
void CheckFirmsInRubrics(CityTables& city, Findings& findings) {
    constexpr int kFewest = 3;
    UniSearch::Dictionary::Stemmer stemmer;
    const auto forEachStem = [&](const std::wstring& name, auto visit) {
        constexpr std::size_t kTelling = 4;
        for (const Word& word : SplitWords(name))
            if (const std::size_t length = stemmer.StemLength(word); length >= kTelling)
                visit(word.substr(0, length));
    };
    std::map<Word, std::uint32_t> rubricOf; // 0 for a word of several
    city.ForEachText("rub3", "name", [&](std::uint32_t row, const std::wstring& name) {
        forEachStem(name, [&](const Word& stem) {
            if (const auto [known, isNew] = rubricOf.try_emplace(stem, row); !isNew && known->second != row)
                known->second = 0;
        });
    });
    std::set<std::pair<std::uint32_t, std::uint32_t>> members;
    std::vector<double> sizes(city.RowCount("rub3") + 1);
    for (const auto& [rubric, org] : city.Index("rub_to_org"))
        if (rubric < sizes.size() && members.emplace(org, rubric).second)
            ++sizes[rubric];
    const double firms = city.RowCount("org");
    double told = 0, inside = 0, byChance = 0; // byChance: those that would be inside if names were dealt at random
    city.ForEachText("org", "name", [&](std::uint32_t row, const std::wstring& name) {
        forEachStem(name, [&](const Word& stem) {
            const auto rubric = rubricOf.find(stem);
            if (rubric == rubricOf.end() || rubric->second == 0)
                return;
            ++told;
            inside += members.contains({row, rubric->second});
            byChance += sizes[rubric->second] / firms;
        });
    });
    if (!members.empty() && told >= kFewest && inside < byChance + (told - byChance) / 10)
        findings.Add("org", "most firms whose names tell their trade are in the rubrics of others: rows of org or rub3 "
                            "were sorted after something had referred to them");
}

} // namespace

void CheckNames(CityTables& city, const JQDatabase& map, Findings& findings) {
    for (const auto check : {CheckStreets, CheckStations, CheckPlaces, CheckHouseNumbers})
        findings.Try("map", [&] { check(city, map, findings); });
    findings.Try("org", [&] { CheckFirmsInRubrics(city, findings); });
}

} // namespace Probe
