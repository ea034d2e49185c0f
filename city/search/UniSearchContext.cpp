#include "city/search/UniSearchContext.h"

#include "city/City.h"
#include "core/file/MappedFile.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "search/dictionary/DictionaryUnit.h"
#include "search/interpreter/TableTranslators.h"
#include "search/structural/MainSearchImpl.h"
#include "search/writer/RubricDictionary.h"
#include "strings/EngineText.h"

#include <sstream>
#include <stdexcept>

using namespace UniSearch;
using Dictionary::Binary::Impl::DictionaryUnit;

namespace {

/// Before all else.
constexpr int kStopWeightForRoute = 50;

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

UniSearchContext::Table UniSearchContext::GetTable(std::string_view key) {
    const Table table = m_metadata.GetTable(key);
    if (!table || m_registeredTables.contains(table))
        return table;
    const PlaceKind* kind = FindPlaceKind(key);
    auto translator = kind ? CreateTranslator(*kind) : nullptr;
    if (!translator)
        return nullptr;

    m_translator.RegisterTable(table, std::move(translator));
    if (kind->IsOf<VeskData::tbl_address_elem>())
        FindByAddress(table);
    if (kind->IsOf<VeskData::tbl_city>())
        PreferDefaultCity(table);
    for (Table ancestor = table->GetParent(); ancestor; ancestor = ancestor->GetParent())
        GetTable(ancestor->GetKey());
    m_registeredTables.insert(table);
    return table;
}

/// Roads need a layer.
bool UniSearchContext::IsAvailable(const PlaceKind& kind) const {
    return !kind.IsOf<VeskData::tbl_road_name>() ||
           (m_dataFile.get_tables().get<VeskData::idx_road_name_to_map>() && !m_dataFile.get_options().rnprj.empty());
}

int UniSearchContext::GetWeight(const PlaceKind& kind) const {
    return m_forRoute && kind.IsOf<VeskData::tbl_ctr_station>() ? kStopWeightForRoute : kind.weight;
}

std::shared_ptr<Interpreter::ITableTranslator> UniSearchContext::CreateTranslator(const PlaceKind& kind) {
    if (!IsAvailable(kind))
        return nullptr;
    try {
        return kind.createTranslator(GetDataFile(), m_metadata, kind, GetWeight(kind));
    } catch (const VeskData::missing_part&) {
        return nullptr;
    }
}

void UniSearchContext::FindByAddress(Table houses) {
    const auto* addresses = m_dataFile.get_tables().get<VeskData::tbl_address_elem>();
    if (houses->GetParent() && addresses)
        m_mainSearch->SetHouses(houses, Interpreter::ReadAddresses(*addresses));
}

void UniSearchContext::PreferDefaultCity(Table cities) {
    const auto* table = m_dataFile.get_tables().get<VeskData::tbl_city>();
    if (table && table->default_city_row() == VeskData::kFirstRow)
        m_mainSearch->SetTableValue(cities, VeskData::kFirstRow);
}

UniSearchData::UniSearchData(City& city, bool forRoute)
    : m_context(new UniSearchContext(city.GetDataFile(), forRoute)), m_city(city) {}
