#include "directory/org/discounts/DiscountsHtmlBuilder.h"

#include "core/text/Escaping.h"
#include "core/text/ParseUnsigned.h"
#include "core/text/Utf8.h"
#include "directory/org/discounts/DiscountsImages.h"
#include "platform/programs/Shell.h"
#include "ui/html/pages/HostList.h"

using HtmlUi::PageId;

namespace Discounts {
namespace {

constexpr std::wstring_view kDetailsLink = L"DiscountDetails:";
constexpr const char* kOrgList = "OrgDiscounts";
constexpr const char* kFilList = "FilDiscounts";
constexpr const char* kListOfOneBranch = "fil_discounts";

struct Field {
    std::string_view name;
    std::wstring DiscountInfo::*text;
    bool isHtml = false;
};

constexpr Field kFields[] = {
    {"Header", &DiscountInfo::Header},         {"Description", &DiscountInfo::Description},
    {"BeginTime", &DiscountInfo::BeginTime},   {"EndTime", &DiscountInfo::EndTime},
    {"Warning", &DiscountInfo::Warning},       {"Address", &DiscountInfo::Address, true},
    {"OrgName", &DiscountInfo::OrgName, true},
};

/// All are plain.
constexpr std::pair<std::string_view, std::wstring FullDiscountData::*> kDetailFields[] = {
    {"Conditions", &FullDiscountData::Conditions},
    {"Promocode", &FullDiscountData::Promocode},
    {"LinkAlias", &FullDiscountData::LinkAlias},
    {"CommentVelm", &FullDiscountData::CommentVelm},
};

std::string GetDiscountInfoValue(const DiscountInfo& discount, const std::string& name) {
    for (const Field& field : kFields)
        if (field.name == name)
            return WideToUtf8(field.isHtml ? discount.*field.text : HtmlEscape(discount.*field.text));
    if (name == "Link")
        return WideToUtf8(MakeDiscountDetailsLink(discount.id));
    return name == "Picture" ? WideToUtf8(MakeDiscountPictureName(discount.picture)) : std::string();
}

std::string GetFullDiscountDataValue(const FullDiscountData& discount, const std::string& name) {
    if (name == "Link")
        return WideToUtf8(HtmlEscape(Platform::WebAddress(discount.Link)));
    for (const auto& [fieldName, text] : kDetailFields)
        if (fieldName == name)
            return WideToUtf8(HtmlEscape(discount.*text));
    return GetDiscountInfoValue(discount, name);
}

std::string GetFilDiscountsMarker(int, const std::string& name) {
    return name == kListOfOneBranch ? name : std::string();
}

class DiscountDetailsValues final : public HtmlGen::Generator::ICallback {
public:
    explicit DiscountDetailsValues(const FullDiscountData& discount) : m_discount(discount) {}

    std::string Value(const std::string& name) override { return GetFullDiscountDataValue(m_discount, name); }
    std::vector<std::string> Children(const std::string&) override { return {}; }

private:
    const FullDiscountData& m_discount;
};

} // namespace

std::wstring MakeDiscountDetailsLink(std::uint32_t id) {
    return std::wstring(kDetailsLink) + std::to_wstring(id);
}

std::uint32_t ParseDiscountDetailsLink(std::wstring_view text) {
    return NumberOfLink(text, kDetailsLink);
}

std::wstring DiscountsHtmlBuilder::RenderPage(HtmlGen::HostList& values, PageId page) const {
    values.Add<HtmlGen::IncludeHost>([this](const std::string& name) { return m_folder.ReadText(Utf8ToWide(name)); });
    return values.Render(m_folder.ReadPage(page));
}

std::wstring DiscountsHtmlBuilder::RenderOrgPage(const OrgDiscountsPage& page) const {
    // The branches' own lists come first, so that they answer for their lengths.
    HtmlGen::HostList values;
    std::size_t branches = 0;
    for (const auto& [branch, discounts] : page.discounts.GetFilDiscounts())
        values.AddList(std::string(kFilList) + '.' + std::to_string(branches++) + '.' + kListOfOneBranch, discounts,
                       GetDiscountInfoValue);

    values.AddList(kOrgList, page.discounts.GetOrgDiscounts(), GetDiscountInfoValue);
    values.Add<HtmlGen::SimpleArrayHost<int>>(kFilList, std::vector<int>(branches), GetFilDiscountsMarker);
    return RenderPage(values, PageId::Organisation);
}

std::wstring DiscountsHtmlBuilder::RenderFilPage(const FilDiscountsPage& page) const {
    HtmlGen::HostList values;
    values.AddList(kOrgList, page.ofOrganisation, GetDiscountInfoValue);
    values.AddList(kFilList, page.ofBranch, GetDiscountInfoValue);
    return RenderPage(values, PageId::Branch);
}

std::wstring DiscountsHtmlBuilder::RenderDetailsPage(const DiscountDetailsPage& page) const {
    HtmlGen::HostList values;
    values.Add<DiscountDetailsValues>(page.discount);
    values.AddValue("BackEnabled", page.backEnabled ? "1" : "0");
    return RenderPage(values, page.discount.Link.empty() ? PageId::DiscountDetails : PageId::DiscountWeb);
}

std::wstring DiscountsHtmlBuilder::RenderPrintPage(const DiscountDetailsPage& page) const {
    HtmlGen::HostList values;
    values.Add<DiscountDetailsValues>(page.discount);
    return RenderPage(values, PageId::DiscountPrint);
}

} // namespace Discounts
