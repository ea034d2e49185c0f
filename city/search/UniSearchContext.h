#pragma once

#include "core/file/FileView.h"
#include "search/PlaceKinds.h"
#include "search/interpreter/MetadataShell.h"
#include "search/interpreter/SearchResultVectorTranslator.h"
#include "search/structural/IMainSearch.h"

#include <memory>
#include <string_view>

class City;

using DictionaryImageView = Tesvil::Private::mapped_view_win32;

/// The search engine over one open city. It is used on the city's thread and only while that lives.
class UniSearchContext {
public:
    using Table = const UniSearch::Dictionary::DictionaryTable*;

    UniSearchContext(const UniSearchContext&) = delete;
    UniSearchContext& operator=(const UniSearchContext&) = delete;

    /// The table of a key, with its translator and those of its parents registered. Null when the city lacks it or
    /// its kind is not available; the next call tries again.
    Table GetTable(std::string_view key);

    const UniSearch::Interpreter::SearchResultVectorTranslator& GetResultTranslator() const { return m_translator; }
    UniSearch::IMainSearch& GetMainSearch() { return *m_mainSearch; }
    VeskData::vesk_data_file& GetDataFile() { return m_dataFile; }

private:
    friend class UniSearchData;

    UniSearchContext(VeskData::vesk_data_file& dataFile, bool forRoute);

    bool IsAvailable(const PlaceKind& kind) const;
    int GetWeight(const PlaceKind& kind) const;
    std::shared_ptr<UniSearch::Interpreter::ITableTranslator> CreateTranslator(const PlaceKind& kind);
    void FindByAddress(Table houses);
    void PreferDefaultCity(Table cities);

    VeskData::vesk_data_file& m_dataFile;
    UniSearch::Interpreter::SearchResultVectorTranslator m_translator;
    std::shared_ptr<DictionaryImageView> m_image;
    std::shared_ptr<UniSearch::Dictionary::Binary::Impl::DictionaryUnit> m_unit;
    UniSearch::Interpreter::MetadataShell m_metadata;
    std::unique_ptr<UniSearch::IMainSearch> m_mainSearch;
    UniSearch::TableSet m_registeredTables;
    bool m_forRoute;
};

/// What a city hands out to those who search.
class UniSearchData {
public:
    /// Maps the city's dictionary. Throws when the file has none ("aligneddata block is absent"), when it cannot be
    /// mapped, and when its header is damaged.
    UniSearchData(City& city, bool forRoute);

    const std::shared_ptr<UniSearchContext>& GetContext() const { return m_context; }
    City& GetCity() const { return m_city; }

private:
    std::shared_ptr<UniSearchContext> m_context;
    City& m_city;
};
