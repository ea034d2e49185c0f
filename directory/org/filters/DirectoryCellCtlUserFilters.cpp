#include "directory/org/filters/DirectoryCellCtlUserFilters.h"

#include "api/util/rasters/RasterSets.h"
#include "city/City.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cells/OrgSearch.h"
#include "directory/org/filters/FilterHtml.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

namespace {

constexpr std::wstring_view kApplyLink = L"ApplyLink";
constexpr std::wstring_view kClearLink = L"ClearLink";
constexpr std::wstring_view kStatePrefix = L"vesk_filter:";

std::shared_ptr<HtmlUi::ZipArchivePathAdapter> OpenFolder(const OrgSearch& search) {
    return HtmlUi::GetResourceArchive().GetAdapter(UserFilters::kTemplateFolder, &search.directory->GetCity());
}

} // namespace

DirectoryCellCtlUserFilters::DirectoryCellCtlUserFilters(std::shared_ptr<OrgSearch> search)
    : m_search(std::move(search)) {
    SetImages(VeskUtil::CreateRasterSetRO(OpenFolder(*m_search)->Images()));
}

void DirectoryCellCtlUserFilters::BuildContent() {
    DirectoryOrg::FilterManager& manager = m_search->filters;
    const UserFilters::FilterList& filters = m_expanded ? manager.GetWorking() : manager.GetApplied();
    SetContent(UserFilters::MakeHtmlValues(*OpenFolder(*m_search), filters, m_expanded, manager.NoneChecked(),
                                           manager.GetVisibleCount()));
}

HRESULT DirectoryCellCtlUserFilters::OnLink(BSTR link) {
    return ApiCall([&] {
        if (!HandleLink(BstrView(link)))
            return S_FALSE;
        Rebuild();
        return S_OK;
    });
}

bool DirectoryCellCtlUserFilters::HandleLink(std::wstring_view link) {
    if (link == OrgLink::kToggleExpand) {
        m_expanded = !m_expanded;
        if (m_expanded)
            m_search->filters.LookAtClock();
        return true;
    }
    if (link == kApplyLink || link == kClearLink) {
        m_search->filters.Apply(link == kClearLink);
        m_expanded = false;
        return true;
    }
    return link.starts_with(kStatePrefix) && ToggleState(link.substr(kStatePrefix.size()));
}

bool DirectoryCellCtlUserFilters::ToggleState(std::wstring_view codes) {
    const std::size_t colon = codes.find(L':');
    UserFilters::Filter* filter = UserFilters::FindFilter(m_search->filters.GetWorking(), codes.substr(0, colon));
    const UserFilters::FilterState* state = filter ? filter->FindState(codes.substr(colon + 1)) : nullptr;
    if (!state)
        return false;

    filter->SetChecked(state->Code, !state->Checked);
    return true;
}
