#include "search/interpreter/RubricSynonyms.h"

#include "data/tables/alias_tables.h"

namespace UniSearch::Interpreter {

RubricSynonyms ReadRubricSynonyms(const VeskData::table_set& tables) {
    RubricSynonyms synonyms;
    const auto add = [&synonyms](std::uint32_t rubric, const wchar_t* text) {
        synonyms[rubric].emplace_back(text);
        return true;
    };
    if (const auto* aliases = tables.get<VeskData::tbl_rub3_alias>())
        aliases->enumerate(add);
    if (const auto* keywords = tables.get<VeskData::tbl_rub3_keyword>())
        keywords->enumerate(add);
    return synonyms;
}

} // namespace UniSearch::Interpreter
