#include "tools/probe/check/TextCheck.h"

#include "core/text/Characters.h"
#include "core/text/ParseXml.h"
#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"
#include "data/format/schema.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "routing/car/network/SpaceTime.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/EncodingFault.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/Leftovers.h"

#include <tinyxml.h>

#include <algorithm>
#include <set>
#include <sstream>

namespace Probe {
namespace {

using namespace VeskData;

/// Cards show their texts as they are; adverts beside routes may have HTML.
constexpr std::string_view kPlainTables[] = {"org", "fil", "fil_contact", "org_adprop", "rub3_advertisement"};

/// Their texts are for programs, or have HTML.
constexpr std::string_view kCodedTables[] = {"wrk_time", "route_time_table", "ad_tr_blocks"};

/// Texts that are mostly numbers.
constexpr std::pair<std::string_view, std::string_view> kNumbered[] = {
    {"address_elem", "building"}, {"building", "post_index"}, {"ctr_route", "name"}, {"fil_contact", "ph_ext"}};

bool HasTag(const std::wstring& text) {
    for (std::size_t at = text.find(L'<'); at != text.npos; at = text.find(L'<', at + 1)) {
        const wchar_t next = at + 1 < text.size() ? text[at + 1] : L' ';
        if ((next == L'/' || (next >= L'a' && next <= L'z')) && text.find(L'>', at) != text.npos)
            return true;
    }
    return false;
}

void CheckColumn(CityTables& city, Findings& findings, const table_schema& table, const column_schema& column) {
    const bool isName =
        (column.name == "name" && table.name != "ctr_route_trip") || column.name == "alias" || column.name == "kwd";
    const bool isPlain = std::ranges::count(kPlainTables, table.name) != 0;
    const bool isCoded = std::ranges::count(kCodedTables, table.name) != 0 || column.name == "info";
    const bool isRubric = table.name == "rub3" && isName; // A blank before it puts it above the catalogue too.
    const bool isNumbered = std::ranges::count(kNumbered, std::pair(table.name, column.name)) != 0;
    RowFaults nameless, misread, tagged;
    city.ForEachText(table.name, column.name, [&](std::uint32_t row, const std::wstring& text) {
        if (isName && text.empty())
            nameless.Add(row, "it has no " + Quoted(column.name));
        if (const std::string fault = FindEncodingFault(text); !fault.empty())
            misread.Add(row, Quoted(column.name) + ": " + fault);
        else if (const std::string leftover = isCoded ? "" : FindLeftover(isRubric ? TrimmedLeft(text) : text);
                 !leftover.empty())
            misread.Add(row, Quoted(column.name) + ": " + leftover);
        else if (isNumbered && IsSpreadsheetNumber(text))
            misread.Add(row, Quoted(column.name) + " is \"" + WideToUtf8(text) +
                                 "\": a spreadsheet made another number or a date of it");
        if (std::ranges::equal(text, column.name))
            misread.Add(row, Quoted(column.name) + " is the column's name: leave out the line with the headings");
        if (isPlain && HasTag(text))
            tagged.Add(row, Quoted(column.name) + " has HTML, which readers see as it is (TABLES.md, \"Markup\")");
    });
    nameless.Report(table.name, findings);
    misread.Report(table.name, findings);
    tagged.Report(table.name, findings);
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
    const TiXmlElement* info =
        TryParseXml(document, WideToUtf8(text)) ? document.FirstChildElement("sight_info") : nullptr;
    if (!info)
        throw std::runtime_error("`info` is no XML with a root \"sight_info\"");
    constexpr const char* kParts[] = {"author", "dates", "description"};
    if (std::ranges::none_of(kParts, [&](const char* part) { return info->FirstChildElement(part); }))
        throw std::runtime_error("`info` has neither author nor dates nor description");
    for (const TiXmlElement* part = info->FirstChildElement(); part; part = part->NextSiblingElement())
        if (const TiXmlElement* mark = part->FirstChildElement())
            throw std::runtime_error("`info` has the element \"" + mark->ValueStr() + "\" in \"" + part->ValueStr() +
                                     "\", and what follows it isn't shown: marks of HTML are escaped (&lt;br&gt;)");
    if (text.find(L"& ") != text.npos)
        throw std::runtime_error("`info` has a bare \"&\", which nobody sees: write \"&amp;\"");
}

void CheckDays(const std::wstring& schedule) {
    TiXmlDocument document;
    TryParseXml(document, WideToUtf8(schedule));
    const TiXmlElement* week = document.RootElement();
    std::set<std::string> days;
    for (auto day = week ? week->FirstChildElement("day") : nullptr; day; day = day->NextSiblingElement())
        if (const char* label = day->Attribute("label"); label && !days.insert(label).second)
            throw std::runtime_error("`schedule` has the day " + std::string(label) + " twice");
    if (days.empty())
        throw std::runtime_error("`schedule` has no day");
}

void ParseSchedule(const std::wstring& text) {
    const auto week = WorkTimeWeek::Parse(text);
    if (!week)
        throw std::runtime_error("`schedule` is no XML");
    CheckDays(text);
    for (std::size_t day = 0; day < WorkTimeWeek::kDays; ++day) {
        const auto& pause = week->Day(day).workBreak;
        if (pause && std::pair(pause->startHour, pause->startMinute) > std::pair(pause->endHour, pause->endMinute))
            throw std::runtime_error("`schedule` has hours within others: a break is what lies between two intervals");
        for (const auto& time : {week->Day(day).work, pause})
            if (time && (time->startHour > 24 || time->endHour > 24 || time->startMinute > 59 || time->endMinute > 59))
                throw std::runtime_error("`schedule` has a time that no clock shows");
            else if (time && time->startHour == time->endHour && time->startMinute == time->endMinute)
                throw std::runtime_error("`schedule` has hours that end as they begin: a whole day is 0:00 to 24:00");
    }
}

void CheckTimeTable(const std::vector<VeskRouting::ScheduleEntry>& entries) {
    if (entries.empty())
        throw std::runtime_error("`data` has no time: it needs a SCHEDULE in a RESTSCHEDULE");
    for (const VeskRouting::ScheduleEntry& entry : entries)
        if (entry.finishHour != VeskRouting::ScheduleEntry::kOpen && entry.startHour > entry.finishHour)
            throw std::runtime_error("`data` has a time that ends before it begins, and so never holds: a night needs "
                                     "one until 23:59 and one from 0:00");
}

void CheckXml(CityTables& city, Findings& findings) {
    CheckParsed(city, findings, "wrk_time", "schedule", ParseSchedule);
    CheckParsed(city, findings, "sight", "info", ParseSight);
    CheckParsed(city, findings, "phone_format", "format", [](const std::wstring& text) {
        if (text.find(L'0') == text.npos)
            throw std::runtime_error("`format` needs a 0 for each digit");
    });
    CheckParsed(city, findings, "route_time_table", "data",
                [](const std::wstring& text) { CheckTimeTable(VeskRouting::ParseTimeTable(text)); });
}

void CheckMarkup(CityTables& city, Findings& findings) {
    constexpr std::wstring_view kMarks = L"piun_\\/";
    for (const std::string_view table : {"org", "fil"}) {
        RowFaults faults;
        city.ForEachText(table, "ad_comment", [&](std::uint32_t row, const std::wstring& text) {
            for (std::size_t at = text.find(L'\\'); at != text.npos; at = text.find(L'\\', at + 2))
                if (at + 1 == text.size() || kMarks.find(text[at + 1]) == kMarks.npos)
                    return faults.Add(row, "`ad_comment` has the unknown mark \"" + WideToUtf8(text.substr(at, 2)) +
                                               "\" (TABLES.md, \"Markup\")");
        });
        faults.Report(table, findings);
    }
}

void CheckHouseNumbers(CityTables& city, Findings& findings) {
    bool isRussian = false;
    city.ForEachText("street", "name", [&](std::uint32_t, const std::wstring& name) {
        isRussian |= std::ranges::any_of(name, [](wchar_t unit) { return unit >= L'А' && unit <= L'я'; });
    });
    RowFaults faults;
    city.ForEachText("address_elem", "building", [&](std::uint32_t row, const std::wstring& text) {
        const std::string is = "`building` is \"" + WideToUtf8(text) + "\": ";
        const bool hasStreet = text.find(L',') != text.npos && !(text.front() >= L'0' && text.front() <= L'9');
        if (hasStreet)
            faults.Add(row, is + "it is the house's number alone");
        else if (isRussian && HasLookAlike(text))
            faults.Add(row, is + "its letter is Latin, but people type a Russian one");
    });
    faults.Report("address_elem", findings);
}

struct CaseForm {
    std::string_view column;
    const wchar_t *wrong, *right;
};

/// Words that change in that case, as streets have them.
constexpr CaseForm kCaseForms[] = {
    {"name_d", L"улица", L"улице"},       {"name_d", L"проспект", L"проспекту"}, {"name_d", L"площадь", L"площади"},
    {"name_d", L"переулок", L"переулку"}, {"name_d", L"бульвар", L"бульвару"},   {"name_v", L"улица", L"улицу"},
    {"name_d", L"улицу", L"улице"},       {"name_v", L"улице", L"улицу"},        {"name_v", L"проспекту", L"проспект"},
};

/// Streets such as "Набережная" have no other word that changes.
bool IsNominativeAlone(std::wstring_view text) {
    constexpr std::wstring_view kEndings[] = {L"ная", L"вая", L"ская"};
    return text.find(L' ') == text.npos &&
           std::ranges::any_of(kEndings, [&](std::wstring_view ending) { return text.ends_with(ending); });
}

bool HasWord(const std::wstring& text, std::wstring_view word) {
    const std::wstring spaced = L' ' + text + L' ';
    return spaced.find(L' ' + std::wstring(word) + L' ') != spaced.npos;
}

void CheckCaseForms(CityTables& city, Findings& findings) {
    for (const std::string_view column : {"name_d", "name_v"}) {
        RowFaults faults;
        city.ForEachText("street", column, [&](std::uint32_t row, const std::wstring& text) {
            if (IsNominativeAlone(text))
                faults.Add(row, Quoted(column) + " is the name as it stands: \"" + WideToUtf8(text) + '"');
            for (const CaseForm& form : kCaseForms)
                if (form.column == column && HasWord(text, form.wrong))
                    faults.Add(row, Quoted(column) + " is no " + (column == "name_d" ? "dative" : "accusative") +
                                        ": \"" + WideToUtf8(text) + "\" needs \"" + WideToUtf8(form.right) + '"');
        });
        faults.Report("street", findings);
    }
}

/// The words that tell one street from others, in lower case.
std::vector<std::wstring> OwnWords(const std::wstring& name) {
    constexpr std::wstring_view kKinds[] = {L"улиц",  L"просп",   L"переул", L"площад", L"набереж",
                                            L"шоссе", L"бульвар", L"проезд", L"тупик",  L"алле"};
    std::vector<std::wstring> words;
    std::wistringstream stream(ToLowerRu(name));
    for (std::wstring word; stream >> word;)
        if (std::ranges::none_of(kKinds, [&](std::wstring_view kind) { return word.starts_with(kind); }))
            words.push_back(word);
    return words;
}

/// A word begins alike in all its cases: "Лесная", "Лесной".
bool HaveCommonWord(const std::vector<std::wstring>& a, const std::vector<std::wstring>& b) {
    constexpr std::size_t kBeginning = 2;
    return std::ranges::any_of(a, [&](const std::wstring& word) {
        return std::ranges::any_of(
            b, [&](const std::wstring& other) { return word.substr(0, kBeginning) == other.substr(0, kBeginning); });
    });
}

void CheckOwnForms(CityTables& city, Findings& findings) {
    std::vector<std::wstring> names(1);
    city.ForEachText("street", "name", [&](std::uint32_t, const std::wstring& name) { names.push_back(name); });
    for (const std::string_view column : {"name_d", "name_v"}) {
        RowFaults faults;
        city.ForEachText("street", column, [&](std::uint32_t row, const std::wstring& text) {
            const auto own = OwnWords(row < names.size() ? names[row] : std::wstring());
            if (!text.empty() && !own.empty() && !HaveCommonWord(own, OwnWords(text)))
                faults.Add(row, Quoted(column) + " is \"" + WideToUtf8(text) + "\", but the street's name is \"" +
                                    WideToUtf8(names[row]) + '"');
        });
        faults.Report("street", findings);
    }
}

/// The search knows "ул." and "пр-т", but not these.
void CheckAbbreviations(CityTables& city, Findings& findings) {
    constexpr std::pair<std::wstring_view, const char*> kWords[] = {
        {L"пр.", "проспект"},    {L"просп.", "проспект"}, {L"пер.", "переулок"}, {L"пл.", "площадь"},
        {L"наб.", "набережная"}, {L"ш.", "шоссе"},        {L"бул.", "бульвар"},  {L"туп.", "тупик"}};
    RowFaults faults;
    city.ForEachText("street", "name", [&](std::uint32_t row, const std::wstring& name) {
        for (const auto& [word, whole] : kWords)
            if (HasWord(ToLowerRu(name), word))
                faults.Add(row, "`name` is \"" + WideToUtf8(name) + "\", but who types \"" + whole +
                                    "\" doesn't find it: write whole words");
    });
    faults.Report("street", findings);
}

} // namespace

void CheckTexts(CityTables& city, Findings& findings) {
    for (const auto check :
         {CheckAllTexts, CheckXml, CheckMarkup, CheckHouseNumbers, CheckCaseForms, CheckOwnForms, CheckAbbreviations})
        findings.Try("texts", [&] { check(city, findings); });
}

} // namespace Probe
