#include "stat/files/formats/BdUsage.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"
#include "stat/files/fields/XmlText.h"

#include <tinyxml.h>

namespace Stat::ExtStat {
namespace {

bool IsEarlier(const std::string& date, const std::string& other) {
    return CompareNatural(AnsiToWide(date), AnsiToWide(other)) < 0;
}

void Add(UsageRecord& sum, const UsageRecord& record) {
    sum.runCount = static_cast<std::int32_t>(std::int64_t{sum.runCount} + record.runCount);
    sum.activity = static_cast<std::int32_t>(std::int64_t{sum.activity} + record.activity);
    sum.firstRun = std::min(sum.firstRun, record.firstRun, IsEarlier);
    sum.lastRun = std::max(sum.lastRun, record.lastRun, IsEarlier);
}

std::string RequiredAttribute(const TiXmlElement& element, const std::string& name) {
    const std::string* value = element.Attribute(name);
    return value ? *value : throw Tesvil::exception("не найден атрибут " + name);
}

void ReadCity(const TiXmlElement& city, BdUsage& usage) {
    const TiXmlElement* name = city.FirstChildElement("city_name");
    if (!name || !name->GetText())
        throw Tesvil::exception("не найден элемент city_name");

    for (auto* issue = city.FirstChildElement("stat_data"); issue; issue = issue->NextSiblingElement("stat_data")) {
        const std::string date = RequiredAttribute(*issue, "issue_date");
        UsageRecord record{.firstRun = RequiredAttribute(*issue, "first_run"),
                           .lastRun = RequiredAttribute(*issue, "last_run")};
        RequiredAttribute(*issue, "run_count");
        issue->QueryIntAttribute("run_count", &record.runCount);
        issue->QueryIntAttribute("activity", &record.activity);
        usage.AddRecord(name->GetText(), date, record);
    }
}

BdUsage ReadDocument(std::string_view bytes) {
    TiXmlDocument document;
    if (!ParseXml(document, DecodeUtf8Text(bytes)))
        throw Tesvil::exception("ошибка xml");
    const TiXmlElement* root = document.FirstChildElement("stat_bd_usage");
    if (!root)
        throw Tesvil::exception("не найден элемент stat_bd_usage");

    BdUsage usage;
    for (auto* city = root->FirstChildElement("bd_usage"); city; city = city->NextSiblingElement("bd_usage"))
        ReadCity(*city, usage);
    return usage;
}

TiXmlElement& Append(TiXmlNode& parent, const char* name) {
    return *parent.LinkEndChild(new TiXmlElement(name))->ToElement();
}

} // namespace

void BdUsage::AddRecord(const std::string& city, const std::string& issueDate, const UsageRecord& record) {
    const std::string name = Condensed(city);
    if (name.empty() || !FitsIntoXml(name + ' ' + issueDate + ' ' + record.firstRun + ' ' + record.lastRun))
        throw Tesvil::exception("ошибка xml");
    cities[name].try_emplace(issueDate, record);
}

void BdUsage::Merge(const BdUsage& other) {
    for (const auto& [city, issues] : other.cities)
        for (const auto& [date, record] : issues)
            if (const auto [own, isNew] = cities[city].try_emplace(date, record); !isNew)
                Add(own->second, record);
}

BdUsage ReadUsageXml(std::string_view bytes, const std::wstring& path) try {
    return ReadDocument(bytes);
} catch (const Tesvil::exception& error) {
    throw Tesvil::exception("Ошибка при разборе файла db-статистики - " + WideToAnsi(path) + ": " + error.what());
}

std::string WriteUsageXml(const BdUsage& usage, std::wstring_view metadata) {
    TiXmlDocument document;
    document.Parse(("<stat_bd_usage>" + WideToAnsi(metadata) + "</stat_bd_usage>").c_str(), nullptr,
                   TIXML_ENCODING_UTF8);
    for (const auto& [name, issues] : usage.cities) {
        TiXmlElement& city = Append(*document.RootElement(), "bd_usage");
        Append(city, "city_name").LinkEndChild(new TiXmlText(name));
        for (const auto& [date, record] : issues) {
            TiXmlElement& issue = Append(city, "stat_data");
            issue.SetAttribute("issue_date", date);
            issue.SetAttribute("run_count", record.runCount);
            if (record.activity != 0 || !metadata.empty())
                issue.SetAttribute("activity", record.activity);
            issue.SetAttribute("first_run", record.firstRun);
            issue.SetAttribute("last_run", record.lastRun);
        }
    }
    TiXmlPrinter printer;
    document.Accept(&printer);
    return printer.Str();
}

} // namespace Stat::ExtStat
