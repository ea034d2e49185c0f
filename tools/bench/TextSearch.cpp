#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/StringResource.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "search/dictionary/Words.h"
#include "strings/EngineText.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/Sqlite.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <random>
#include <unistd.h>

namespace Bench {
namespace {

using UniSearch::Dictionary::SplitWords;
using UniSearch::Dictionary::Word;

constexpr int kQueryCount = 2000;
constexpr std::size_t kShownHits = 20;
constexpr std::string_view kBuildings = "inf:address_elem";

/// Texts that match much of a city.
constexpr std::wstring_view kHardTexts[] = {
    L"1",     L"к",     L"с 1",       L"1 с",       L"1 п",        L"1 переулок", L"ули 1",   L"1 1",       L"1 к 1",
    L"ул к",  L"ип а",  L"магазин к", L"магазин м", L"компания к", L"в компания", L"в 1 вел", L"1-я 1",     L"ве 1",
    L"с с с", L"1 ули", L"ули ве",    L"п 2 к",     L"ип к.в.",    L"ма ма ко",   L"2 про д", L"ве ули 1 к"};

struct Row {
    std::wstring title;
    std::vector<std::wstring> aliases;
};

using RowsByKey = std::map<std::string, std::vector<Row>, std::less<>>;

std::shared_ptr<UniSearchClientCustomized> ClientOfAllKinds(::City& opened) {
    std::vector<std::string> keys;
    for (const PlaceKind& kind : PlaceKinds())
        keys.push_back(MakeResultKindKey(kind.table));
    return CreateUniSearchClient(opened.GetUniSearchData(), keys, true);
}

RowsByKey ReadRows(const City& city) {
    ::City opened(Utf8ToWide(city.path));
    UniSearchContext& context = *opened.GetUniSearchData().GetContext();
    RowsByKey rows;
    for (const PlaceKind& kind : PlaceKinds()) {
        const std::string key = MakeResultKindKey(kind.table);
        const auto table = context.GetTable(key);
        const auto translated = [&](std::uint32_t row, std::size_t alias) {
            return context.GetResultTranslator().Translate({{{}, table, row, static_cast<std::uint32_t>(alias)}}).at(0);
        };
        for (std::uint32_t number = 1; table && number <= table->RowCount(); ++number) {
            Row& row = rows[key].emplace_back(Row{translated(number, 0).GetTitle()});
            for (std::wstring alias; !(alias = translated(number, row.aliases.size() + 1).GetSynonym()).empty();)
                row.aliases.push_back(alias);
        }
    }
    return rows;
}

/// What people look for: firms and addresses above all, in full or in part.
class QueryMaker {
public:
    explicit QueryMaker(const RowsByKey& rows) : m_rows(rows) {}

    std::wstring Next() {
        constexpr std::string_view kKinds[] = {"inf:org",    "inf:org",   "inf:org",         kBuildings,
                                               kBuildings,   kBuildings,  "inf:street",      "inf:rub3",
                                               "inf:larial", "inf:sight", "inf:ctr_station", "inf:territory"};
        const std::string_view key = kKinds[Below(std::size(kKinds))];
        const std::vector<Row>& rows = m_rows.find(key)->second;
        const Row& row = rows[Below(rows.size())];
        if (key == kBuildings)
            return Address(row.title);
        if (!row.aliases.empty() && Below(2) == 0)
            return row.aliases[Below(row.aliases.size())];
        return Below(2) == 0 ? row.title : row.title.substr(0, row.title.find(L','));
    }

private:
    std::size_t Below(std::size_t count) { return m_random() % count; }

    std::wstring Address(const std::wstring& title) {
        const std::size_t comma = title.rfind(L", ");
        const std::wstring street = title.substr(0, comma);
        const std::wstring house = title.substr(comma + 2);
        const std::wstring forms[] = {title, street + L" " + house, street + L", д. " + house, house + L" " + street};
        return forms[Below(std::size(forms))];
    }

    const RowsByKey& m_rows;
    std::mt19937 m_random{1};
};

/// SQLite's FTS5 with every help: in memory, prefix indexes, merged segments, words cut and stop words dropped for it,
/// buildings in an index of their own that is asked only for a number with another word. It returns just the numbers
/// of its best 100 rows and knows no word forms.
class FullTextRival {
public:
    explicit FullTextRival(const RowsByKey& rows) {
        for (Word& word : SplitWords(LoadStringResource(EngineText::kStopWords)))
            m_stopWords.insert(std::move(word));
        Fill("names", rows, false);
        Fill("buildings", rows, true);
        m_names = Select("names");
        m_buildings = Select("buildings");
    }

    /// The words that the rival looks for.
    std::vector<Word> WordsOf(std::wstring_view text) const {
        std::vector<Word> all = SplitWords(text), words = all;
        std::erase_if(words, [&](const Word& word) { return m_stopWords.contains(word); });
        return words.empty() ? all : words;
    }

    std::size_t CountHits(const std::vector<Word>& words) {
        const std::string match = Joined(words) + "*";
        const bool mayBeAddress = words.size() > 1 && std::ranges::any_of(words, UniSearch::Dictionary::IsNumber);
        return CountHits(*m_names, match) + (mayBeAddress ? CountHits(*m_buildings, match) : 0);
    }

private:
    static std::string Joined(const std::vector<Word>& words) {
        std::wstring text;
        for (const Word& word : words)
            text.append(L" ").append(word.begin(), word.end());
        return WideToUtf8(text);
    }

    static std::size_t CountHits(Statement& select, const std::string& match) {
        std::size_t count = 0;
        for (select.With(match); select.Step();)
            ++count;
        return count;
    }

    void Fill(const std::string& table, const RowsByKey& rows, bool ofBuildings) {
        m_database.Execute("CREATE VIRTUAL TABLE " + table +
                           " USING fts5(name, content='', tokenize='ascii', prefix='1 2 3 4'); BEGIN");
        Statement insert = m_database.Prepare("INSERT INTO " + table + "(rowid, name) VALUES(?1, ?2)");
        std::int64_t number = 0;
        for (const auto& [key, ofKind] : rows) {
            if ((key == kBuildings) != ofBuildings)
                continue;
            for (const Row& row : ofKind) {
                std::string words = Joined(SplitWords(row.title));
                for (const std::wstring& alias : row.aliases)
                    words += Joined(SplitWords(alias));
                insert.With(++number, words).Step();
            }
        }
        m_database.Execute("COMMIT; INSERT INTO " + table + "(" + table + ") VALUES('optimize')");
    }

    Statement Select(const std::string& table) {
        return m_database.Prepare("SELECT rowid FROM " + table + "(?1) ORDER BY bm25(" + table + ") LIMIT 100");
    }

    std::set<Word> m_stopWords;
    Database m_database;
    std::optional<Statement> m_names, m_buildings;
};

/// The memory that the process has in use, in megabytes.
struct Memory {
    static Memory Now() {
        constexpr double kMegabyte = 1 << 20;
        std::size_t all = 0, resident = 0, ofFiles = 0;
        std::ifstream("/proc/self/statm") >> all >> resident >> ofFiles;
        return {HeapMegabytes(), ofFiles * getpagesize() / kMegabyte};
    }

    void ReportGrowth(const char* what) const {
        const Memory now = Now();
        std::printf("  %-48s heap %7.2f MB   mapped pages %7.2f MB\n", what, now.heap - heap, now.mapped - mapped);
    }

    double heap, mapped;
};

void ForEachKeystroke(const std::vector<std::wstring>& queries, const auto& search) {
    for (const std::wstring_view query : queries)
        for (std::size_t length = 1; length <= query.size(); ++length)
            search(query.substr(0, length));
}

void ReadTexts(const UniSearchClientCustomized::Results& hits, std::size_t count) {
    for (std::size_t index = 0; index < std::min(count, hits.size()); ++index) {
        hits[index].GetTitle();
        hits[index].GetDescription();
        hits[index].GetSynonym();
    }
}

std::shared_ptr<UniSearchClientCustomized> MeasureOpening(::City& opened) {
    opened.GetDataFile().get_tables();
    Samples opening;
    const Memory before = Memory::Now();
    opening.Measure([&] { opened.GetUniSearchData(); });
    before.ReportGrowth("after opening the dictionary");
    Report("opening the dictionary", opening);
    return ClientOfAllKinds(opened);
}

/// A busy machine holds up single runs, so one that seems slow gets two more tries.
void MeasureSlowest(UniSearchClientCustomized& client, std::vector<std::wstring> queries) {
    constexpr int kTries = 3;
    queries.insert(queries.end(), std::begin(kHardTexts), std::end(kHardTexts));
    std::pair<double, std::wstring> slowest;
    ForEachKeystroke(queries, [&](std::wstring_view text) {
        Samples tries;
        for (int count = 0; count < kTries; ++count)
            if (tries.Measure([&] { ReadTexts(client.SearchWithTableLimit(text), SIZE_MAX); }) <= slowest.first)
                return;
        slowest = {tries.Percentile(0), std::wstring(text)};
    });
    std::printf("  slowest keystroke with the texts of all hits, best of three (aim: 10 ms): %.3f ms, \"%s\"\n",
                slowest.first, WideToUtf8(slowest.second).c_str());
}

/// The rival takes minutes as it is, so words that it has been asked before count again with their first time.
Samples MeasureRival(FullTextRival& rival, const std::vector<std::wstring>& queries) {
    Samples samples;
    std::map<std::vector<Word>, double> known;
    ForEachKeystroke(queries, [&](std::wstring_view text) {
        const std::vector<Word> words = rival.WordsOf(text);
        if (known.contains(words))
            samples.Add(known[words]);
        else if (!words.empty())
            known[words] = samples.Measure([&] { rival.CountHits(words); });
    });
    return samples;
}

void MeasureTextSearch(const City& city) {
    const RowsByKey rows = ReadRows(city);
    std::vector<std::wstring> queries(kQueryCount);
    std::ranges::generate(queries, [maker = QueryMaker(rows)]() mutable { return maker.Next(); });

    const Memory closed = Memory::Now();
    ::City opened(Utf8ToWide(city.path));
    const auto client = MeasureOpening(opened);
    Samples ours;
    ForEachKeystroke(queries, [&](std::wstring_view text) {
        ours.Measure([&] { ReadTexts(client->SearchWithTableLimit(text), kShownHits); });
    });
    closed.ReportGrowth("the open city after all keystrokes");
    MeasureSlowest(*client, queries);

    FullTextRival rival(rows);
    Report("a keystroke, with the texts of 20 hits", ours, "SQLite FTS5", MeasureRival(rival, queries));
    for (const std::wstring& query : queries)
        if (client->SearchWithTableLimit(query).empty() || rival.CountHits(rival.WordsOf(query)) == 0)
            throw std::runtime_error("a side does not find " + WideToUtf8(query));
}

const Benchmark kTextSearch("search", MeasureTextSearch);

} // namespace
} // namespace Bench
