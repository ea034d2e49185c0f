#pragma once

#include "update/centre/lists/PackagesHTMLView.h"
#include "update/client/PackageStatesTracker.h"

class VeskUpdateContext;

/// The packages of the current run, with how far each has come.
class DownloadPackagesList final : public PackagesHTMLView {
public:
    using Row = PackageStatesTracker::PackageCurrentState;

    /// Blank until it is refreshed. The context outlives it.
    DownloadPackagesList(const VeskUpdateContext& context, HWND placeholder);

    /// Shows the package that is being worked on or, with `showError`, the first one that has failed, if that comes
    /// before it. Nothing when there is neither: then the list only tells how each package stands.
    std::optional<Row> Refresh(bool showError);

    /// The package that the file belongs to, if the list did not show it as the current one until now.
    std::optional<Row> ShowProgress(const UpdateServerLib::V3::PackageInfo& file);

private:
    void ShowRow(const Row& row);
    void Render();

    const VeskUpdateContext& m_context;
    PackageStatesTracker::States m_rows;
    /// The full name of the package that is shown as being worked on, or nothing.
    std::string m_current;
};
