#include "search/interpreter/TranslatedSearchResult.h"

namespace UniSearch::Interpreter {
namespace {

const std::wstring& ReadOnce(std::optional<std::wstring>& text, const auto& read) {
    return text ? *text : text.emplace(read());
}

} // namespace

const std::wstring& TranslatedSearchResult::GetTitle() const {
    return ReadOnce(Cache().title, [this] { return m_translator->GetTitle(m_hit.row); });
}

const std::wstring& TranslatedSearchResult::GetDescription() const {
    return ReadOnce(Cache().description, [this] { return m_translator->GetDescription(m_hit.row); });
}

const std::wstring& TranslatedSearchResult::GetSynonym() const {
    return ReadOnce(Cache().synonym, [this] { return m_translator->GetSynonym(m_hit.row, m_hit.alias); });
}

TranslatedSearchResult::Texts& TranslatedSearchResult::Cache() const {
    if (!m_texts)
        m_texts = std::make_shared<Texts>();
    return *m_texts;
}

} // namespace UniSearch::Interpreter
