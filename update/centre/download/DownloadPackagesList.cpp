#include "update/centre/download/DownloadPackagesList.h"

#include "core/text/Conversion.h"
#include "core/text/Utf8.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/Hosts.h"
#include "update/centre/lists/PackageValues.h"
#include "update/client/VeskUpdateContext.h"

using UpdateServerLib::V3::PackageInfo;

namespace {

/// Common to a package and to the delta that leads to it.
std::string PackageKey(const PackageInfo& package) {
    return package.parsedName.name + '-' + package.parsedName.version.number;
}

} // namespace

DownloadPackagesList::DownloadPackagesList(const VeskUpdateContext& context, HWND placeholder)
    : PackagesHTMLView(placeholder, nullptr), m_context(context) {}

std::optional<DownloadPackagesList::Row> DownloadPackagesList::Refresh(bool showError) {
    m_rows = m_context.GetStatesTracker().GetProcessedPackages();
    const auto row = std::ranges::find_if(*m_rows, [showError](const Row& each) {
        return PackageStatesTracker::IsActive(each.state) || (showError && PackageStatesTracker::IsError(each.state));
    });
    if (row == m_rows->end()) {
        Render();
        return std::nullopt;
    }
    ShowRow(*row);
    // When it is tried again, it is shown anew.
    if (PackageStatesTracker::IsError(row->state))
        m_current.clear();
    return *row;
}

std::optional<DownloadPackagesList::Row> DownloadPackagesList::ShowProgress(const PackageInfo& file) {
    m_rows = m_context.GetStatesTracker().GetProcessedPackages();
    const auto row =
        std::ranges::find(*m_rows, PackageKey(file), [](const Row& each) { return PackageKey(each.package); });
    if (row == m_rows->end())
        return std::nullopt;

    if (row->package.fullName != m_current) {
        ShowRow(*row);
        return *row;
    }
    if (row->package.dataSize != 0)
        SetElementHtml(L"percent:" + AnsiToWide(m_current), Utf8ToWide(GetStateValue(*row, "Percent")));
    return std::nullopt;
}

void DownloadPackagesList::ShowRow(const Row& row) {
    m_current = row.package.fullName;
    Render();
    EnsureElementVisible(L"package:" + AnsiToWide(m_current));
}

void DownloadPackagesList::Render() {
    std::vector<Row> rows = *m_rows;
    std::ranges::copy(*m_context.GetStatesTracker().GetExcludedPackages(), std::back_inserter(rows));
    HtmlGen::SimpleArrayHost<Row> packages("Downloads.Packages", std::move(rows), GetStateValue);
    SetContent(HtmlGen::Generator(&packages).Generate(GetUpdatePages().ReadPage(HtmlUi::PageId::Downloads)));
}
