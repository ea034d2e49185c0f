#include "search/writer/RubricDictionary.h"

#include "data/tables/alias_tables.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "search/interpreter/MetadataShell.h"
#include "search/interpreter/RubricSynonyms.h"
#include "search/writer/ImageWriter.h"

namespace UniSearch::Dictionary {
namespace {

using Binary::Impl::DictionaryUnit;

struct OwnDictionary {
    explicit OwnDictionary(VeskData::byte_string bytes) : image(std::move(bytes)), unit(image) {}

    VeskData::byte_string image;
    DictionaryUnit unit;
};

std::vector<SourceRow> ReadRubrics(const VeskData::tbl_rub3& rubrics) {
    std::vector<SourceRow> rows;
    auto synonyms = Interpreter::ReadRubricSynonyms(rubrics.tables());
    rubrics.enumerate_names([&](std::uint32_t row, const wchar_t* name) {
        std::vector<std::wstring> names = std::move(synonyms[row]);
        names.insert(names.begin(), name);
        rows.push_back({std::move(names), name});
        return true;
    });
    return rows;
}

} // namespace

std::shared_ptr<const DictionaryUnit> OpenRubricDictionary(const VeskData::table_set& tables) {
    const auto* rubrics = tables.get<VeskData::tbl_rub3>();
    if (!rubrics || !tables.get<VeskData::tbl_rub3_keyword>())
        return nullptr;
    const std::string key = MakeResultKindKey(VeskData::tbl_rub3::part_name());
    const auto own = std::make_shared<OwnDictionary>(WriteImage({{key, {}, ReadRubrics(*rubrics)}}));
    return {own, &own->unit};
}

} // namespace UniSearch::Dictionary
