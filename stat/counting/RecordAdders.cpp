#include "stat/counting/RecordAdders.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "stat/counting/StatCollectorFactory.h"
#include "stat/files/Quietly.h"

#include <charconv>

namespace ExtStat {
namespace {

/// 0 unless the whole text is a number.
std::uint32_t ParseCode(const std::string& text) {
    std::uint32_t code = 0;
    return std::from_chars(text.data(), text.data() + text.size(), code).ptr == text.data() + text.size() ? code : 0;
}

std::uint32_t OrganisationUid(City& city, std::uint32_t row) {
    return city.GetQueryCache().org_uid_query()->pk(row);
}

std::uint32_t RubricUid(City& city, std::optional<std::uint32_t> row) {
    return row ? city.GetQueryCache().rub3_uid_query()->pk(*row) : 0;
}

void AddTo(const std::shared_ptr<StatTable>& table, const std::function<void(StatTable&)>& add) {
    if (table)
        Stat::Quietly([&] { add(*table); });
}

} // namespace

std::shared_ptr<StatTable> GetCityTable(BaseViewThreadContext& context, FormatType format) try {
    const VeskData::data_file_header& header = context.GetCity().GetDataFile().get_header();
    const std::uint32_t code = ParseCode(WideToAnsi(header.stat));
    if (code == 0)
        return nullptr;

    StatCollector& collector = context.GetStatCollectorFactory().PrepareCollector(format);
    FieldSet key = collector.NewTableKey();
    key.SetValue(L"city", {.vt = VT_UINT, .uintVal = code});
    key.SetValue(L"issue", {.vt = VT_DATE, .date = header.bd});
    return collector.GetTable(key);
} catch (const std::exception& error) {
    Stat::LogFailure(error);
    return nullptr;
}

void AddExclusiveRecord(BaseViewThreadContext& context, std::uint32_t organisation, int kind) {
    AddTo(GetCityTable(context, FormatType::Exclusive), [&](StatTable& table) {
        table.AddRecord({{L"org_id", OrganisationUid(context.GetCity(), organisation)},
                         {L"exclusive_type", kind},
                         {L"use_count", 1}});
    });
}

void AddOrgViewRecord(BaseViewThreadContext& context, OrgAction action, std::uint32_t organisation,
                      std::optional<std::uint32_t> rubric, std::uint32_t searchKind) {
    AddTo(GetCityTable(context, FormatType::Orgs), [&](StatTable& table) {
        table.AddRecord({{L"rub_id", RubricUid(context.GetCity(), rubric)},
                         {L"firm_id", OrganisationUid(context.GetCity(), organisation)},
                         {L"search_type", searchKind},
                         {action == OrgAction::Shown ? L"view_count" : L"open_count", 1}});
    });
}

void AddPrintRecord(BaseViewThreadContext& context, bool printed) {
    AddTo(GetCityTable(context, FormatType::Print), [&](StatTable& table) {
        table.AddRecord({{L"print_type", printed ? 1 : 0}, {L"use_count", 1}});
    });
}

void AddRubricRecord(BaseViewThreadContext& context, std::uint32_t searchKind, std::uint32_t rubric) {
    AddTo(GetCityTable(context, FormatType::Rubs), [&](StatTable& table) {
        table.AddRecord(
            {{L"rub_id", RubricUid(context.GetCity(), rubric)}, {L"search_type", searchKind}, {L"use_count", 1}});
    });
}

void AddSearchRecord(BaseViewThreadContext& context, int searchKind, std::optional<std::uint32_t> rubric) {
    AddTo(GetCityTable(context, FormatType::SpecialOffers), [&](StatTable& table) {
        table.AddRecord(
            {{L"search_type", searchKind}, {L"search_count", 1}, {L"rub_id", RubricUid(context.GetCity(), rubric)}});
    });
}

RouteSearchStat::RouteSearchStat(BaseViewThreadContext& context)
    : table(GetCityTable(context, FormatType::SearchRoute)) {}

void AddSearchRouteRecord(const RouteSearchStat& page, RouteKind kind) {
    AddTo(page.table, [&](StatTable& table) {
        table.AddRecord({{L"transport_type", static_cast<int>(kind)}, {L"search_result_show_count", 1}});
    });
}

} // namespace ExtStat
