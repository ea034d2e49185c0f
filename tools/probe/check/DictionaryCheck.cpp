#include "tools/probe/check/DictionaryCheck.h"

#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"
#include "data/file/vesk_data_file.h"
#include "search/PlaceKinds.h"
#include "search/dictionary/DictionaryUnit.h"
#include "search/dictionary/Words.h"
#include "search/interpreter/MetadataShell.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <map>
#include <span>

namespace Probe {
namespace {

using namespace UniSearch::Dictionary;

constexpr std::string_view kAdvice = ": make the dictionary anew from the tables (search/FORMAT.md)";

class TableComparison {
public:
    TableComparison(const WordList& words, const DictionaryTable& table, const CityTables::Numbers& parents)
        : m_words(words), m_table(table), m_parents(parents) {}

    /// What the dictionary has wrong about a row.
    std::string Judge(std::uint32_t row, std::span<const std::wstring> names) const {
        const std::uint32_t place = m_table.PlaceOf(row);
        if (place >= m_table.RowCount() || m_table.Entry(place).row != row)
            return "the dictionary doesn't list it";
        auto stored = m_table.Text(place);
        for (const std::wstring& name : names) {
            const auto length = static_cast<std::size_t>(std::ranges::find(stored, Binary::kNextName) - stored.begin());
            if (!HasWords(place, stored.first(length), SplitWords(name)))
                return "the dictionary has other words than \"" + WideToAnsi(name) + '"';
            stored = stored.subspan(std::min(length + 1, stored.size()));
        }
        if (!LiesInParent(row, place))
            return "the dictionary has it lie elsewhere than the table";
        return {};
    }

private:
    bool HasWords(std::uint32_t place, std::span<const std::uint32_t> stored, std::vector<Word> words) const {
        words.resize(std::min<std::size_t>(words.size(), Binary::Posting::kMaxNameWords));
        if (stored.size() != words.size())
            return false;
        const auto posting = Binary::Posting::Of(static_cast<std::uint32_t>(stored.size()), place);
        for (std::size_t i = 0; i < stored.size(); ++i) {
            const WordRange word = m_words.Find(words[i]);
            const auto terms = m_table.Terms(word);
            if (word.IsEmpty() || word.first != stored[i] || terms.empty() ||
                !std::ranges::binary_search(m_table.Postings(terms.front()), posting))
                return false;
        }
        return true;
    }

    bool LiesInParent(std::uint32_t row, std::uint32_t place) const {
        const DictionaryTable* parent = m_table.GetParent();
        if (!parent || At(m_parents, row) == 0)
            return true;
        const std::uint32_t parentPlace = m_table.Entry(place).parentPlace;
        return parentPlace == parent->PlaceOf(m_parents[row]) &&
               std::ranges::count(m_table.ChildrenOf(parentPlace), place) == 1;
    }

    const WordList& m_words;
    const DictionaryTable& m_table;
    const CityTables::Numbers& m_parents;
};

/// Hits are shown in the order of the dictionary.
std::string JudgeOrder(const DictionaryTable& table, const std::vector<std::vector<std::wstring>>& names) {
    std::map<std::uint32_t, std::wstring_view> last; // By parent, whose name begins the titles.
    for (std::uint32_t place = 0; place < table.RowCount(); ++place) {
        const auto& entry = table.Entry(place);
        if (entry.row >= names.size() || names[entry.row].empty())
            return {}; // The check of the rows tells.
        std::wstring_view& before = last[entry.parentPlace];
        const std::wstring& name = names[entry.row].front();
        if (CompareNatural(before, name) > 0)
            return "\"" + WideToAnsi(name) + "\" stands behind \"" + WideToAnsi(before) + '"';
        before = name;
    }
    return {};
}

/// Of each row, its name and then its aliases.
std::vector<std::vector<std::wstring>> NamesOf(CityTables& city, const PlaceKind& kind) {
    std::vector<std::vector<std::wstring>> names(city.RowCount(kind.table) + 1);
    city.ForEachText(kind.table, kind.nameColumn, [&](std::uint32_t row, const std::wstring& name) {
        if (row < names.size())
            names[row].push_back(name);
    });
    if (kind.aliases.empty())
        return names;
    const std::string_view owner = VeskData::find_table_schema(kind.aliases)->columns.front().name;
    const CityTables::Numbers& owners = city.Column(kind.aliases, owner);
    city.ForEachText(kind.aliases, "alias", [&](std::uint32_t row, const std::wstring& alias) {
        if (At(owners, row) < names.size())
            names[At(owners, row)].push_back(alias);
    });
    return names;
}

void Check(CityTables& city, Findings& findings, const Binary::Impl::DictionaryUnit& dictionary,
           const PlaceKind& kind) {
    TableList tables;
    dictionary.GetTables(tables);
    const std::uint32_t rowCount = city.RowCount(kind.table);
    const auto found = std::ranges::find(tables, MakeResultKindKey(kind.table), &DictionaryTable::GetKey);
    if (found == tables.end() || (*found)->RowCount() != rowCount) {
        const std::uint32_t known = found == tables.end() ? 0 : (*found)->RowCount();
        if (known != rowCount)
            findings.Add("dictionary", "it has " + std::to_string(known) + " rows of " + std::string(kind.table) +
                                           ", but the table has " + std::to_string(rowCount) + std::string(kAdvice));
        return;
    }

    static const CityTables::Numbers kNoParents;
    const TableComparison comparison(dictionary.GetWords(), **found,
                                     kind.parent.empty() || !kind.types.empty() ? kNoParents
                                                                                : city.Column(kind.table, kind.parent));
    const auto names = NamesOf(city, kind);
    findings.TryRows("dictionary", rowCount, [&](std::uint32_t row) {
        const std::string fault = comparison.Judge(row, names[row]);
        return fault.empty() ? fault : std::string(kind.table) + ": " + fault + std::string(kAdvice);
    });
    if (const std::string fault = JudgeOrder(**found, names); !fault.empty())
        findings.Add("dictionary", std::string(kind.table) + " isn't sorted by title: " + fault +
                                       " (search/FORMAT.md has the order)");
}

/// Of some it has the types too, which no table of the directory holds: "автобус 3" needs them.
void CheckTypes(CityTables& city, Findings& findings, const Binary::Impl::DictionaryUnit& dictionary) {
    TableList tables;
    dictionary.GetTables(tables);
    for (const PlaceKind& kind : PlaceKinds()) {
        const std::string table(kind.table);
        const auto types = std::ranges::find(tables, MakeResultKindKey(table + "_type"), &DictionaryTable::GetKey);
        if (!kind.types.empty() && city.RowCount(table) != 0 && (types == tables.end() || (*types)->RowCount() == 0))
            findings.Add("dictionary", "it has no " + table + "_type, the parent of " + table + std::string(kAdvice));
    }
}

} // namespace

void CheckDictionary(VeskData::vesk_data_file& file, CityTables& city, Findings& findings) {
    findings.Try("dictionary", [&] {
        const auto image = file.get_aligned_data().map();
        const Binary::Impl::DictionaryUnit dictionary(image->bytes());
        for (const PlaceKind& kind : PlaceKinds())
            Check(city, findings, dictionary, kind);
        CheckTypes(city, findings, dictionary);
    });
}

} // namespace Probe
