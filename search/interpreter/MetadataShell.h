#pragma once

#include "search/dictionary/DictionaryTable.h"

#include <string>
#include <string_view>
#include <utility>

/// The key under which the search knows a table of the data base is its name after this.
constexpr std::string_view kResultKindPrefix = "inf:";

inline std::string MakeResultKindKey(std::string_view tableName) {
    return std::string(kResultKindPrefix).append(tableName);
}

namespace UniSearch::Interpreter {

/// Finds the tables of a dictionary by their keys.
class MetadataShell {
public:
    explicit MetadataShell(Dictionary::TableList tables) : m_tables(std::move(tables)) {}

    /// Null for an unknown key.
    const Dictionary::DictionaryTable* GetTable(std::string_view key) const {
        for (const Dictionary::DictionaryTable* table : m_tables)
            if (table->GetKey() == key)
                return table;
        return nullptr;
    }

private:
    Dictionary::TableList m_tables;
};

} // namespace UniSearch::Interpreter
