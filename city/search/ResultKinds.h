#pragma once

#include "platform/Types.h"
#include "search/interpreter/ITableTranslator.h"
#include "search/interpreter/MetadataShell.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

class UniSearchContext;

namespace VeskData {
class vesk_data_file;
}

/// What the hits of one dictionary table are to the user.
struct ResultKindInfo {
    using Factory = std::shared_ptr<UniSearch::Interpreter::ITableTranslator> (*)(
        VeskData::vesk_data_file& data, const UniSearch::Interpreter::MetadataShell& metadata, std::wstring title,
        int weight);

    UINT titleId = 0;
    int weight = 0; ///< Among hits of equal match score, the smaller comes first.
    Factory createTranslator = nullptr;
    /// Both may be null.
    bool (*isAvailable)(UniSearchContext& context) = nullptr;
    void (*afterRegistration)(UniSearchContext& context, const UniSearch::Dictionary::DictionaryTable& table) = nullptr;
};

using ResultKindTable = std::map<std::string, ResultKindInfo, std::less<>>;

inline std::string MakeResultKindKey(std::string_view tableName) {
    return MakeInterpreterTableKey(tableName);
}

/// The kinds by their keys. A search for the points of a route puts the stops before all else.
const ResultKindTable& GetResultKinds(bool forRoute);
