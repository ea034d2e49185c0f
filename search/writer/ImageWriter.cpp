#include "search/writer/ImageWriter.h"

#include "core/text/RussianCase.h"
#include "search/dictionary/ImageFormat.h"
#include "search/dictionary/Words.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <span>
#include <stdexcept>
#include <unordered_map>

namespace UniSearch::Dictionary {
namespace {

using namespace Binary;
using Numbers = std::vector<std::uint32_t>;

std::uint32_t CountOf(const auto& items) {
    return static_cast<std::uint32_t>(items.size());
}

/// The numbers from 0 to count - 1 in the given order; equal ones ascend.
Numbers SortedNumbers(std::size_t count, const auto& isBefore) {
    Numbers numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    std::ranges::stable_sort(numbers, isBefore);
    return numbers;
}

Numbers Inverted(const Numbers& permutation) {
    Numbers inverse(permutation.size());
    for (std::uint32_t index = 0; index < permutation.size(); ++index)
        inverse[permutation[index]] = index;
    return inverse;
}

class ImageBytes {
public:
    template <class Records>
    Section Add(const Records& records) {
        const auto bytes = std::as_bytes(std::span(records));
        const std::size_t offset = m_bytes.size();
        const std::size_t end = offset + (bytes.size() + kAlignment - 1) / kAlignment * kAlignment;
        if (end > kNone)
            throw std::length_error("search dictionary is too large");
        m_bytes.resize(end);
        std::ranges::copy(bytes, reinterpret_cast<std::byte*>(m_bytes.data() + offset));
        return {static_cast<std::uint32_t>(offset), CountOf(records)};
    }

    VeskData::byte_string Finish(const ImageHeader& header) {
        std::memcpy(m_bytes.data(), &header, sizeof(header));
        return std::move(m_bytes);
    }

private:
    VeskData::byte_string m_bytes = VeskData::byte_string(sizeof(ImageHeader));
};

/// Numbers the words as they come; their final numbers are known once all have come.
class Vocabulary {
public:
    std::uint32_t Add(Word word) {
        const auto [known, isNew] = m_numbers.try_emplace(std::move(word), CountOf(m_words));
        if (isNew)
            m_words.push_back(known->first);
        return known->second;
    }

    /// Returns the final number of each word.
    Numbers Write(ImageBytes& image, ImageHeader& header) const {
        const Numbers order = SortedNumbers(m_words.size(), [&](auto a, auto b) { return m_words[a] < m_words[b]; });
        Stemmer stemmer;
        std::u16string letters;
        std::vector<WordRecord> records;
        for (const std::uint32_t number : order) {
            const Word& word = m_words[number];
            records.push_back({CountOf(letters), static_cast<std::uint16_t>(word.size()),
                               static_cast<std::uint16_t>(stemmer.StemLength(word))});
            letters += word;
        }
        header.letters = image.Add(letters);
        header.words = image.Add(records);
        return Inverted(order);
    }

private:
    std::unordered_map<Word, std::uint32_t> m_numbers;
    std::vector<Word> m_words;
};

class TableWriter {
public:
    TableWriter(const SourceTable& source, const TableWriter* parent, Vocabulary& vocabulary)
        : m_source(source), m_parent(parent) {
        if (source.rows.size() > Posting::kMaxPlace)
            throw std::length_error("too many rows in " + source.key);
        const Numbers order = SortedNumbers(source.rows.size(), [&](auto a, auto b) {
            return CompareNatural(source.rows[a].title, source.rows[b].title) < 0;
        });
        m_places = Inverted(order);
        for (const std::uint32_t index : order)
            AddEntry(index + 1, source.rows[index], vocabulary);
        m_entries.push_back({0, kNone, CountOf(m_text)});
    }

    TableRecord Write(ImageBytes& image, const Numbers& finalWords) {
        for (std::uint32_t& word : m_text)
            word = word == kNextName ? word : finalWords[word];
        TableRecord record{.parent = static_cast<std::uint32_t>(m_source.parent.value_or(kNone))};
        record.key = image.Add(m_source.key);
        record.entries = image.Add(m_entries);
        record.places = image.Add(m_places);
        record.text = image.Add(m_text);
        WritePostings(image, record, finalWords.size());
        if (m_parent)
            WriteChildren(image, record);
        return record;
    }

private:
    std::uint32_t PlaceOf(std::uint32_t row) const { return row - 1 < m_places.size() ? m_places[row - 1] : kNone; }

    void AddEntry(std::uint32_t row, const SourceRow& source, Vocabulary& vocabulary) {
        m_entries.push_back({row, m_parent ? m_parent->PlaceOf(source.parentRow) : kNone, CountOf(m_text)});
        for (const std::wstring& name : source.names) {
            if (&name != &source.names.front())
                m_text.push_back(kNextName);
            std::vector<Word> words = SplitWords(name);
            words.resize(std::min<std::size_t>(words.size(), Posting::kMaxNameWords));
            for (Word& word : words)
                m_text.push_back(vocabulary.Add(std::move(word)));
        }
    }

    void AddPostings(std::uint32_t place, std::vector<std::vector<Posting>>& byWord) const {
        const auto end = m_text.begin() + m_entries[place + 1].firstText;
        for (auto name = m_text.begin() + m_entries[place].firstText; name != end;) {
            const auto nameEnd = std::find(name, end, kNextName);
            for (auto word = name; word != nameEnd; ++word)
                byWord[*word].push_back(Posting::Of(nameEnd - name, place));
            name = nameEnd == end ? end : nameEnd + 1;
        }
    }

    void WritePostings(ImageBytes& image, TableRecord& record, std::size_t wordCount) const {
        std::vector<std::vector<Posting>> byWord(wordCount);
        for (std::uint32_t place = 0; place < m_places.size(); ++place)
            AddPostings(place, byWord);
        std::vector<TermRecord> terms;
        std::vector<Posting> postings;
        for (std::uint32_t word = 0; word < wordCount; ++word) {
            if (byWord[word].empty())
                continue;
            terms.push_back({word, CountOf(postings)});
            std::ranges::sort(byWord[word]);
            std::ranges::unique_copy(byWord[word], std::back_inserter(postings));
        }
        terms.push_back({kNone, CountOf(postings)});
        record.terms = image.Add(terms);
        record.postings = image.Add(postings);
    }

    void WriteChildren(ImageBytes& image, TableRecord& record) const {
        std::vector<Numbers> byParent(m_parent->m_places.size());
        for (std::uint32_t place = 0; place < m_places.size(); ++place)
            if (m_entries[place].parentPlace != kNone)
                byParent[m_entries[place].parentPlace].push_back(place);
        Numbers starts{0}, children;
        for (const Numbers& family : byParent) {
            children.insert(children.end(), family.begin(), family.end());
            starts.push_back(CountOf(children));
        }
        record.childStarts = image.Add(starts);
        record.children = image.Add(children);
    }

    const SourceTable& m_source;
    const TableWriter* m_parent;
    Numbers m_places;
    std::vector<EntryRecord> m_entries;
    Numbers m_text;
};

} // namespace

VeskData::byte_string WriteImage(const std::vector<SourceTable>& tables) {
    Vocabulary vocabulary;
    std::vector<TableWriter> writers;
    writers.reserve(tables.size()); // They point to their parents.
    for (const SourceTable& table : tables)
        writers.emplace_back(table, table.parent ? &writers.at(*table.parent) : nullptr, vocabulary);

    ImageBytes image;
    ImageHeader header;
    const Numbers finalWords = vocabulary.Write(image, header);
    std::vector<TableRecord> records;
    for (TableWriter& writer : writers)
        records.push_back(writer.Write(image, finalWords));
    header.tables = image.Add(records);
    return image.Finish(header);
}

} // namespace UniSearch::Dictionary
