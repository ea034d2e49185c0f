#include "ui/search/fields/FieldClient.h"

#include "city/search/UniSearchClientCustomized.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"

std::shared_ptr<UniSearchClientCustomized>
CreateFieldClient(const UniSearchData& data, const std::vector<std::string_view>& tables, bool wordForms) {
    std::vector<std::string> keys;
    std::ranges::transform(tables, std::back_inserter(keys), MakeResultKindKey);

    try {
        return CreateUniSearchClient(data, keys, wordForms);
    } catch (const Tesvil::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"CreateFieldClient") << error.what();
        return nullptr;
    }
}
