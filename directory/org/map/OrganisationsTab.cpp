#include "directory/org/map/OrganisationsTab.h"

#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/ParseUnsigned.h"
#include "core/text/Utf8.h"
#include "directory/org/map/MapInfoResources.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/HostList.h"

using Filter = DirectoryOrg::MapInfoController::TabInfoFilterBase;

namespace {

constexpr std::wstring_view kOrganisationLink = L"vesk_mapinfo_org:";

std::wstring FieldOf(const Filter::Entry& entry, const std::string& field) {
    if (field == "Name")
        return entry.row->GetNameHtml();
    if (field == "Link")
        return std::wstring(kOrganisationLink) + std::to_wstring(entry.row->GetIndex());
    if (field == "Icon")
        return HtmlEscape(entry.icon);
    return field == "DiscountIcon" && entry.hasDiscount ? MapInfoResources::kIconDiscount : L"";
}

std::string ValueOf(const Filter::Entry& entry, const std::string& field) {
    return WideToUtf8(FieldOf(entry, field));
}

} // namespace

std::wstring MakeOrganisationsTabHtml(City& city, const Filter& filter) {
    HtmlGen::HostList values;
    values.AddList("Passed", filter.GetPassed(), ValueOf);
    values.AddList("Others", filter.GetOthers(), ValueOf);
    values.AddValue("Title", WideToUtf8(filter.GetTabTitle()));
    values.AddValue("TitleIcon", WideToUtf8(HtmlEscape(filter.GetTabTitleIcon())));

    const auto folder = HtmlUi::GetResourceArchive().GetAdapter(L"Directory/Org/", &city);
    return values.Render(folder->ReadText(L"map_info.html"));
}

std::uint32_t ParseOrganisationLink(std::wstring_view link) {
    return NumberOfLink(link, kOrganisationLink);
}
