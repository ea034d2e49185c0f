#include "tools/probe/check/TextCheck.h"

#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"
#include "data/format/schema.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "routing/car/network/SpaceTime.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/EncodingFault.h"
#include "tools/probe/check/Findings.h"

#include <tinyxml.h>

namespace Probe {
namespace {

using namespace VeskData;

void CheckColumn(CityTables& city, Findings& findings, const table_schema& table, const column_schema& column) {
    const bool isName = column.name == "name" && table.name != "ctr_route_trip";
    RowFaults nameless, misread;
    city.ForEachText(table.name, column.name, [&](std::uint32_t row, const std::wstring& text) {
        if (isName && text.empty())
            nameless.Add(row, "it has no `name`");
        if (const std::string fault = FindEncodingFault(text); !fault.empty())
            misread.Add(row, Quoted(column.name) + ": " + fault);
    });
    nameless.Report(table.name, findings);
    misread.Report(table.name, findings);
}

void CheckAllTexts(CityTables& city, Findings& findings) {
    for (const table_schema& table : table_schemas())
        for (const column_schema& column : table.columns)
            if (column.type == value_type::text)
                try {
                    CheckColumn(city, findings, table, column);
                } catch (const std::runtime_error&) {
                    // The check of the table tells.
                }
}

/// What the parser throws is a fault of that row.
template <class Parser>
void CheckParsed(CityTables& city, Findings& findings, std::string_view table, std::string_view column, Parser parse) {
    findings.Try(table, [&] {
        city.ForEachText(table, column, [&](std::uint32_t row, const std::wstring& text) {
            try {
                parse(text);
            } catch (const std::exception& error) {
                throw std::runtime_error("row " + std::to_string(row) + ": " + error.what());
            }
        });
    });
}

void ParseSight(const std::wstring& text) {
    if (text.empty())
        return;
    TiXmlDocument document;
    if (!TryParseXml(document, WideToUtf8(text)) || !document.FirstChildElement("sight_info"))
        throw std::runtime_error("`info` is no XML with a root \"sight_info\"");
}

void ParseSchedule(const std::wstring& text) {
    const auto week = WorkTimeWeek::Parse(text);
    if (!week)
        throw std::runtime_error("`schedule` is no XML");
    for (std::size_t day = 0; day < WorkTimeWeek::kDays; ++day)
        for (const auto& time : {week->Day(day).work, week->Day(day).workBreak})
            if (time && (time->startHour > 24 || time->endHour > 24 || time->startMinute > 59 || time->endMinute > 59))
                throw std::runtime_error("`schedule` has a time that no clock shows");
}

void CheckXml(CityTables& city, Findings& findings) {
    CheckParsed(city, findings, "wrk_time", "schedule", ParseSchedule);
    CheckParsed(city, findings, "sight", "info", ParseSight);
    CheckParsed(city, findings, "phone_format", "format", [](const std::wstring& text) {
        if (text.find(L'0') == text.npos)
            throw std::runtime_error("`format` needs a 0 for each digit");
    });
    CheckParsed(city, findings, "address_elem", "building", [](const std::wstring& text) {
        if (text.empty())
            throw std::runtime_error("`building` is empty: it is the house's number");
    });
    CheckParsed(city, findings, "route_time_table", "data",
                [](const std::wstring& text) { VeskRouting::ParseTimeTable(text); });
}

struct CaseForm {
    std::string_view column;
    const wchar_t *wrong, *right;
};

/// Words that change in that case, as streets have them.
constexpr CaseForm kCaseForms[] = {
    {"name_d", L"улица", L"улице"},       {"name_d", L"проспект", L"проспекту"}, {"name_d", L"площадь", L"площади"},
    {"name_d", L"переулок", L"переулку"}, {"name_d", L"бульвар", L"бульвару"},   {"name_v", L"улица", L"улицу"},
};

bool HasWord(const std::wstring& text, std::wstring_view word) {
    const std::wstring spaced = L' ' + text + L' ';
    return spaced.find(L' ' + std::wstring(word) + L' ') != spaced.npos;
}

void CheckCaseForms(CityTables& city, Findings& findings) {
    for (const std::string_view column : {"name_d", "name_v"}) {
        RowFaults faults;
        city.ForEachText("street", column, [&](std::uint32_t row, const std::wstring& text) {
            for (const CaseForm& form : kCaseForms)
                if (form.column == column && HasWord(text, form.wrong))
                    faults.Add(row, Quoted(column) + " is no " + (column == "name_d" ? "dative" : "accusative") +
                                        ": \"" + WideToUtf8(text) + "\" needs \"" + WideToUtf8(form.right) + '"');
        });
        faults.Report("street", findings);
    }
}

} // namespace

void CheckTexts(CityTables& city, Findings& findings) {
    for (const auto check : {CheckAllTexts, CheckXml, CheckCaseForms})
        findings.Try("texts", [&] { check(city, findings); });
}

} // namespace Probe
