#include "stat/files/collectors/StatCollectorFactoryBase.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "platform/sync/WallClock.h"
#include "stat/files/Quietly.h"

namespace ExtStat {
namespace {

struct Format {
    const char* id;
    std::wstring_view tableId, recordId, recordContent;
};

constexpr std::wstring_view kCityAndIssue =
    L"<field type='uint' tag='city'>ID Города</field><field type='date' tag='issue'>Выпуск</field>";

/// In the order of FormatType. The server knows a format by its whole schema, descriptions included.
constexpr Format kFormats[] = {
    {"XStatRubs", kCityAndIssue,
     L"<field type='uint' tag='rub_id'>Рубрика</field>"
     L"<field type='uint' tag='search_type'>0 или 1(1==клик из стартовой подборки)</field>",
     L"<field type='uint' tag='use_count' agg='sum'>Счётчик</field>"},
    {"XStatUICounters", kCityAndIssue, L"<field type='string' tag='ui_elem_id'>Элемент UI</field>",
     L"<field type='uint' tag='use_count' agg='sum'>Счётчик</field>"},
    {"XStatOSVersion", L"",
     L"<field type='string' tag='os_version'>Версия ОС</field>"
     L"<field type='string' tag='wine_version'>Версия Wine</field>",
     L"<field type='uint' tag='use_count' agg='sum'>Счётчик запусков</field>"},
    {"XStatDownloadBegin", L"",
     L"<field type='string' tag='full_pkg_name'>Полное имя пакета</field>"
     L"<field type='datetime' tag='download_begin_time'>Время начала загрузки</field>",
     L""},
    {"XStatExclusive", kCityAndIssue,
     L"<field type='uint' tag='org_id'>Идентификатор организации-рекламодателя</field>"
     L"<field type='uint' tag='exclusive_type'>Тип эксклюзива</field>",
     L"<field type='uint' tag='use_count' agg='sum'>Счётчик запусков</field>"},
    {"XStatSpecialOffers", kCityAndIssue,
     L"<field type='uint' tag='search_type'>Тип поиска, жёлтый или белый</field>"
     L"<field type='uint' tag='rub_id'>ID рубрики, если поиск - жёлтый</field>",
     L"<field type='uint' tag='search_count' agg='sum'>Счётчик поисков</field>"},
    {"XStatSearchRoute", kCityAndIssue,
     L"<field type='uint' tag='transport_type'>Вид транспорта: автомобильный или общественный</field>",
     L"<field type='uint' tag='search_result_show_count' agg='sum'>Счётчик показов результатов поиска</field>"},
    {"XStatOrgs", kCityAndIssue,
     L"<field type='uint' tag='rub_id'>ID рубрики либо 0</field>"
     L"<field type='uint' tag='firm_id'>ID организации</field>"
     L"<field type='uint' tag='search_type'>Участвовали ли еще критерии при поиске: да или нет (1 или 0, "
     L"соответственно)</field>",
     L"<field type='uint' tag='view_count' agg='sum'>Счётчик просмотров</field>"
     L"<field type='uint' tag='open_count' agg='sum'>Счётчик открытий (кликов)</field>"},
    {"XStatPrint", kCityAndIssue,
     L"<field type='uint' tag='print_type'>Просмотр (==0) или печать (==1) (если и просмотр и печать, то регистрируем "
     L"только печать)</field>",
     L"<field type='uint' tag='use_count' agg='sum'>Счётчик событий</field>"},
};

std::wstring SchemaTextOf(const Format& format) {
    std::wstring text = L"<data_structure><table_id>";
    text.append(format.tableId).append(L"</table_id><record_id>");
    text.append(format.recordId).append(L"</record_id><record_content>");
    return text.append(format.recordContent).append(L"</record_content></data_structure>");
}

StatTable& OnlyTableOf(StatCollector& collector) {
    return *collector.GetTable(collector.NewTableKey());
}

VARIANT NowInUtc() {
    constexpr DATE kStartOf1970 = 25569;
    constexpr double kSecondsPerDay = 24 * 60 * 60;
    return {.vt = VT_DATE, .date = kStartOf1970 + GetWallClockSeconds() / kSecondsPerDay};
}

} // namespace

std::shared_ptr<StatCollector> StatCollectorFactoryBase::PrepareCollector(const std::string& formatId,
                                                                          std::wstring_view schemaText) {
    if (!Stat::ExtStat::IsValidFormatId(formatId))
        throw Tesvil::exception("invalid format id");
    return m_collectors.emplace_back(
        std::make_shared<StatCollector>(formatId, Stat::ExtStat::XML2StatCollectorSchema(schemaText)));
}

StatCollector& StatCollectorFactoryBase::PrepareCollector(FormatType type) {
    const auto index = static_cast<std::size_t>(type);
    if (index >= std::size(kFormats))
        throw Tesvil::exception("invalid format type");
    StatCollector*& collector = m_builtIn[type];
    if (!collector)
        collector = PrepareCollector(kFormats[index].id, SchemaTextOf(kFormats[index])).get();
    return *collector;
}

void StatCollectorFactoryBase::FlushAll() {
    for (const auto& collector : m_collectors)
        collector->Flush();
}

void AddDownloadBeginRecord(StatCollectorFactoryBase& factory, const std::string& packageName) {
    Stat::Quietly([&] {
        OnlyTableOf(factory.PrepareCollector(FormatType::DownloadBegin))
            .AddRecord({{L"full_pkg_name", AnsiToWide(packageName)}, {L"download_begin_time", NowInUtc()}});
    });
}

void AddOSVersionRecord(const std::wstring& systemVersion, const std::wstring& secondVersion) {
    Stat::Quietly([&] {
        StatCollectorFactoryBase factory;
        OnlyTableOf(factory.PrepareCollector(FormatType::OSVersion))
            .AddRecord({{L"os_version", systemVersion}, {L"wine_version", secondVersion}, {L"use_count", 1}});
    });
}

} // namespace ExtStat
