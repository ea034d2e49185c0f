#include "city/search/UniSearchContext.h"

#include "city/City.h"
#include "core/file/MappedFile.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "search/dictionary/DictionaryUnit.h"
#include "search/structural/MainSearchImpl.h"
#include "search/writer/RubricDictionary.h"
#include "strings/EngineText.h"

#include <sstream>
#include <stdexcept>

using namespace UniSearch;
using Dictionary::Binary::Impl::DictionaryUnit;

namespace {

StopWordSet LoadStopWords() {
    StopWordSet words;
    std::wistringstream lines(LoadStringResource(EngineText::kStopWords));
    for (std::wstring word; std::getline(lines, word);)
        words.insert(word);
    return words;
}

/// The first table of a key counts.
Dictionary::TableList TablesOf(const DictionaryUnit* rubrics, const DictionaryUnit& city) {
    Dictionary::TableList tables, more;
    if (rubrics)
        rubrics->GetTables(tables);
    city.GetTables(more);
    tables.insert(tables.end(), more.begin(), more.end());
    return tables;
}

} // namespace

UniSearchContext::UniSearchContext(VeskData::vesk_data_file& dataFile, bool forRoute)
    : m_dataFile(dataFile), m_image(GetDataFile().get_aligned_data().map()),
      m_unit(std::make_shared<DictionaryUnit>(m_image->bytes())), m_metadata({}),
      m_mainSearch(std::make_unique<Structural::Impl::MainSearchImpl>()), m_forRoute(forRoute) {
    m_mainSearch->AddTables(m_unit);
    const auto rubrics = Dictionary::OpenRubricDictionary(GetDataFile().get_tables());
    if (rubrics)
        m_mainSearch->AddTables(rubrics);
    m_metadata = Interpreter::MetadataShell(TablesOf(rubrics.get(), *m_unit));
    m_mainSearch->SetStopWords(LoadStopWords());
}

const ResultKindInfo* UniSearchContext::FindResultKind(std::string_view key) const {
    const ResultKindTable& kinds = GetResultKinds(m_forRoute);
    const auto found = kinds.find(key);
    return found == kinds.end() ? nullptr : &found->second;
}

UniSearchContext::Table UniSearchContext::GetTable(std::string_view key) {
    const Table table = m_metadata.GetTable(key);
    if (!table || m_registeredTables.contains(table))
        return table;
    const ResultKindInfo* kind = FindResultKind(key);
    auto translator = kind ? CreateTranslator(*kind) : nullptr;
    if (!translator)
        return nullptr;

    m_translator.RegisterTable(table, std::move(translator));
    if (kind->afterRegistration)
        kind->afterRegistration(*this, *table);
    for (Table ancestor = table->GetParent(); ancestor; ancestor = ancestor->GetParent())
        GetTable(ancestor->GetKey());
    m_registeredTables.insert(table);
    return table;
}

std::shared_ptr<Interpreter::ITableTranslator> UniSearchContext::CreateTranslator(const ResultKindInfo& kind) {
    if (kind.isAvailable && !kind.isAvailable(*this))
        return nullptr;
    try {
        return kind.createTranslator(GetDataFile(), m_metadata, LoadStringResource(kind.titleId), kind.weight);
    } catch (const VeskData::missing_part&) {
        return nullptr;
    }
}

UniSearchData::UniSearchData(City& city, bool forRoute)
    : m_context(new UniSearchContext(city.GetDataFile(), forRoute)), m_city(city) {}
