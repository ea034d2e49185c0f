#include "directory/org/cards/OrgCardHtmlGenerator.h"

#include "core/text/Utf8.h"
#include "ui/html/archive/ZipArchive.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/HostList.h"

using HtmlGen::HostList;

namespace {

template <class Record, class Text = std::wstring>
using NameTable = std::map<std::string_view, Text Record::*>;

const NameTable<CardOrgData, std::string> kOrgNames = {
    {"Highlight", &CardOrgData::Highlight},
    {"FeedbackRef", &CardOrgData::FeedbackRef},
    {"OrgName", &CardOrgData::OrgName},
    {"AdditionalTitleContent", &CardOrgData::AdditionalTitleContent},
    {"ImgDiscountRef", &CardOrgData::ImgDiscountRef},
    {"TxtDiscountRef", &CardOrgData::TxtDiscountRef},
    {"ArticleRef", &CardOrgData::ArticleRef},
    {"HasComment", &CardOrgData::HasComment},
    {"Microcomment", &CardOrgData::Microcomment},
    {"MicrocommentWarning", &CardOrgData::MicrocommentWarning},
    {"Banner", &CardOrgData::Banner},
    {"BannerWarning", &CardOrgData::BannerWarning},
    {"AdComment", &CardOrgData::AdComment},
    {"AdCommentWarning", &CardOrgData::AdCommentWarning},
    {"Rubrics", &CardOrgData::Rubrics},
    {"RubricsCount", &CardOrgData::RubricsCount},
    {"PluginsContent", &CardOrgData::PluginsContent},
    {"Filials", &CardOrgData::Filials},
    {"MoreFilials", &CardOrgData::MoreFilials},
    {"Comment", &CardOrgData::Comment},
    {"CommentWarning", &CardOrgData::CommentWarning},
    {"OrgCardData", &CardOrgData::OrgCardData},
};

const NameTable<CardFilData> kFilialNames = {
    {"MapRef", &CardFilData::MapRef},
    {"InfocardRef", &CardFilData::InfocardRef},
    {"Address", &CardFilData::Address},
    {"Office", &CardFilData::Office},
    {"PluginText", &CardFilData::PluginText},
    {"AddrComment", &CardFilData::AddrComment},
    {"WarningComment", &CardFilData::WarningComment},
    {"RubricsCount", &CardFilData::RubricsCount},
    {"DiscountRef", &CardFilData::DiscountRef},
    {"Title", &CardFilData::Title},
    {"WorkTime", &CardFilData::WorkTime},
};

const NameTable<CardRubricData> kRubricNames = {{"Name", &CardRubricData::Name}, {"Ref", &CardRubricData::Ref}};

const NameTable<CardContactData> kContactNames = {
    {"Text", &CardContactData::Text},
    {"Href", &CardContactData::Href},
    {"Tooltip", &CardContactData::Tooltip},
    {"Comment", &CardContactData::Comment},
};

const NameTable<CardPaymentData> kPaymentNames = {
    {"Image", &CardPaymentData::Image},
    {"Name", &CardPaymentData::Name},
    {"TooltipImage", &CardPaymentData::TooltipImage},
};

const NameTable<CardFoundRubData> kFoundRubricNames = {
    {"Name", &CardFoundRubData::Name},         {"HaveSynonym", &CardFoundRubData::HaveSynonym},
    {"Synonym", &CardFoundRubData::Synonym},   {"Ref", &CardFoundRubData::Ref},
    {"OrgCount", &CardFoundRubData::OrgCount},
};

template <class Record, class Text>
std::string ReadField(const NameTable<Record, Text>& names, const Record& record, const std::string& name) {
    const auto found = names.find(name);
    if (found == names.end())
        return {};
    if constexpr (std::same_as<Text, std::string>)
        return record.*found->second;
    else
        return WideToUtf8(record.*found->second);
}

std::string ReadGroupField(const CardContactGroupData& group, const std::string& name) {
    if (name == "Name")
        return WideToUtf8(group.Name);
    return name == "Contacts" ? name : std::string();
}

/// The plain fields of a record that it does not own.
template <class Record, class Text>
class RecordHost final : public HtmlGen::Generator::ICallback {
public:
    RecordHost(const NameTable<Record, Text>& names, const Record& record) : m_names(names), m_record(record) {}

    std::string Value(const std::string& name) override { return ReadField(m_names, m_record, name); }
    std::vector<std::string> Children(const std::string&) override { return {}; }

private:
    const NameTable<Record, Text>& m_names;
    const Record& m_record;
};

using OrgHtmlValues = RecordHost<CardOrgData, std::string>;
using FilHtmlValues = RecordHost<CardFilData, std::wstring>;

template <class Record>
void AddRecords(HostList& hosts, std::string name, const std::vector<Record>& records, const NameTable<Record>& names) {
    hosts.AddList(std::move(name), records,
                  [&names](const Record& record, const std::string& field) { return ReadField(names, record, field); });
}

void AddContactGroups(HostList& hosts, const std::vector<CardContactGroupData>& groups) {
    hosts.AddList("ContactGroups", groups, ReadGroupField);
    for (std::size_t i = 0; i < groups.size(); ++i)
        AddRecords(hosts, "ContactGroups." + std::to_string(i) + ".Contacts", groups[i].Contacts, kContactNames);
}

} // namespace

std::wstring OrgCardHtmlGenerator::Generate(CardOrgData& card, const std::wstring& orgTemplate,
                                            const std::wstring& filialTemplate) {
    if (!filialTemplate.empty())
        card.Filials = WideToUtf8(RenderFilialCards(card.FilialItems, filialTemplate));

    HostList hosts;
    hosts.Add<OrgHtmlValues>(kOrgNames, card);
    AddRecords(hosts, "Rubrics", card.RubricItems, kRubricNames);
    return Render(hosts, orgTemplate);
}

std::wstring OrgCardHtmlGenerator::RenderFilialCards(const std::vector<CardFilData>& filials,
                                                     const std::wstring& filialTemplate) {
    std::wstring html;
    for (const CardFilData& filial : filials)
        html += RenderFilialCard(filial, filialTemplate);
    return html;
}

std::wstring OrgCardHtmlGenerator::RenderFilialCard(const CardFilData& filial, const std::wstring& filialTemplate) {
    HostList hosts;
    if (!filial.Rubrics.empty())
        AddRecords(hosts, "Rubrics", filial.Rubrics, kRubricNames);
    if (!filial.ContactGroups.empty())
        AddContactGroups(hosts, filial.ContactGroups);
    hosts.Add<FilHtmlValues>(kFilialNames, filial);
    if (!filial.Payments.empty())
        AddRecords(hosts, "Payments", filial.Payments, kPaymentNames);

    hosts.AddValue("ShowDreskLink", filial.ShowDreskLink ? "1" : "0");
    if (filial.ShowDreskLink) {
        hosts.AddValue("DreskReviewCount", std::to_string(filial.DreskReviewCount));
        hosts.AddValue("DreskLink", filial.DreskLink);
    }
    return Render(hosts, filialTemplate);
}

std::wstring OrgCardHtmlGenerator::RenderAdvert(const CardAdvertData& advert, const std::wstring& advertTemplate) {
    HostList hosts;
    hosts.AddValue("AdvertCaption", advert.caption);
    hosts.AddValue("AdvertText", advert.text);
    hosts.AddValue("AdvertWarning", advert.warning);
    return Render(hosts, advertTemplate);
}

std::wstring OrgCardHtmlGenerator::RenderFoundRubrics(const CardFoundRubricsData& found,
                                                      const std::wstring& rubricsTemplate) {
    HostList hosts;
    hosts.AddValue("MoreRubrics", found.MoreRubrics ? "1" : "0");
    if (!found.Rubrics.empty())
        AddRecords(hosts, "Rubrics", found.Rubrics, kFoundRubricNames);
    return Render(hosts, rubricsTemplate);
}

std::wstring OrgCardHtmlGenerator::Render(HostList& hosts, const std::wstring& name) {
    hosts.Add<HtmlGen::IncludeHost>([this, folder = name.substr(0, name.rfind(L'/') + 1)](const std::string& included) {
        return GetTemplateText(folder + Utf8ToWide(included));
    });
    return hosts.Render(GetTemplateText(name));
}

const std::string& OrgCardHtmlGenerator::GetTemplateText(const std::wstring& name) {
    auto found = m_templates.find(name);
    if (found == m_templates.end())
        found = m_templates.emplace(name, HtmlUi::GetResourceArchive().GetAdapter(L"", m_view)->ReadText(name)).first;
    return found->second;
}
