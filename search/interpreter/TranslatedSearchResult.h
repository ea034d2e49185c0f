#pragma once

#include "search/interpreter/ITableTranslator.h"
#include "search/structural/SearchHit.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace UniSearch::Interpreter {

/// A hit as a row of the data base. Each text is read when it is first asked for.
class TranslatedSearchResult {
public:
    TranslatedSearchResult(const SearchHit& hit, std::shared_ptr<ITableTranslator> translator)
        : m_hit(hit), m_translator(std::move(translator)) {}

    const SearchHit& GetHit() const { return m_hit; }
    const Dictionary::DictionaryTable* GetTable() const { return m_hit.table; }
    std::uint32_t GetRowId() const { return m_hit.row; }
    int GetMatchScore() const { return m_hit.score.matchScore; }
    int GetWeight() const { return m_translator->GetWeight(); }

    const std::wstring& GetTitle() const;
    const std::wstring& GetDescription() const;
    bool IsFoundBySynonym() const { return m_hit.alias != 0; }
    /// Empty when the row was found by its own name.
    const std::wstring& GetSynonym() const;

private:
    struct Texts {
        std::optional<std::wstring> title, description, synonym;
    };

    Texts& Cache() const;

    SearchHit m_hit;
    std::shared_ptr<ITableTranslator> m_translator;
    mutable std::shared_ptr<Texts> m_texts; ///< Most hits are never shown, and stay small.
};

using TranslatedSearchResults = std::vector<TranslatedSearchResult>;

} // namespace UniSearch::Interpreter
