#include "tools/probe/check/NameCheck.h"

#include "core/text/Conversion.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/MapText.h"
#include "search/dictionary/Words.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <map>

namespace Probe {
namespace {

using jqMap::jqcmp::JQDatabase, jqMap::jqcmp::JQDBTable;
using UniSearch::Dictionary::SplitWords, UniSearch::Dictionary::Word;
using Words = std::vector<Word>;

Words WordsOfObject(JQDBTable& table, std::uint32_t object) {
    Words words;
    for (int field = 0; field < table.GetFieldCount(); ++field)
        if (const char* text = table.GetString(object, field))
            std::ranges::move(SplitWords(jqMap::FromMapText(text)), std::back_inserter(words));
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

void CheckPlaces(CityTables& city, const JQDatabase& map, Findings& findings) {
    constexpr std::pair<std::string_view, std::string_view> kPlaces[] = {{"city", "UMLRCITY"},
                                                                         {"district", "UMLRADM0"},
                                                                         {"larial", "UMLRLREG"},
                                                                         {"territory", "UMLRPLCS"},
                                                                         {"sight", "UMLRPOIS"}};
    for (const auto& [table, layer] : kPlaces) {
        Comparison places(city, table);
        const auto& objects = city.Column(table, "map_oid");
        for (std::uint32_t row = 1; row < objects.size(); ++row)
            places.Add(row, map.FindTable(layer), objects[row]);
        places.Report(findings);
    }
}

} // namespace

void CheckNames(CityTables& city, const JQDatabase& map, Findings& findings) {
    for (const auto check : {CheckStreets, CheckStations, CheckPlaces})
        findings.Try("map", [&] { check(city, map, findings); });
}

} // namespace Probe
