#pragma once

#include "update/centre/lists/PackagesHTMLView.h"
#include "update/engine/IPackageDownloader.h"
#include "update/engine/SynchronizeType.h"
#include "update/packages/PackageLists.h"

class VeskUpdateContext;

/// The packages that are installed, those that have an update, and the new ones; or why there is no list yet.
class MainPackagesList final : public SelectablePackagesHTMLView {
public:
    using RealSizes = std::shared_ptr<const UpdateUtil::IPackageDownloader::RealSizeMap>;

    /// `onRendered` is called whenever the list of packages has been put on the page, with all check boxes clear.
    MainPackagesList(VeskUpdateContext& context, HWND placeholder, IListener& listener,
                     std::function<void()> onRendered);

    void SetState(UpdateUtil::SynchronizeType state);
    UpdateUtil::SynchronizeType GetState() const { return m_state; }

    /// Takes what the catalogue knows now.
    void Reload();
    void Render();

    /// What will really be downloaded. An empty answer keeps what was known.
    void SetRealSizes(const RealSizes& sizes);
    const RealSizes& GetRealSizes() const { return m_realSizes; }

private:
    std::wstring MakePackagesPage() const;
    std::string GetPackageValue(const UpdateServerLib::V3::PackageInfo& package, const std::string& field) const;
    /// There is a newer one, which can't be installed.
    bool IsOutdated(const UpdateServerLib::V3::PackageInfo& installed) const;
    /// Why the package can't be installed, or the last run has not done so; empty for all others.
    std::wstring FindReason(const std::string& fullName) const;

    VeskUpdateContext& m_context;
    std::function<void()> m_onRendered;
    UpdateUtil::SynchronizeType m_state;
    UpdateServerLib::V3::PackageGroups m_installed; ///< Without an update.
    UpdateServerLib::V3::PackageGroups m_updates;
    UpdateServerLib::V3::PackageGroups m_newInstalls;
    std::vector<UpdateServerLib::V3::PackageInfo> m_untrusted;
    std::vector<UpdateServerLib::V3::PackageInfo> m_undescribed;
    RealSizes m_realSizes = std::make_shared<UpdateUtil::IPackageDownloader::RealSizeMap>();
};
