#include "update/client/PackageRestartCheck.h"

#include "api/host/PluginManagerImpl.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CityFileWatch.h"
#include "app/view/OpenFrames.h"
#include "update/engine/InfoFilesSnapshot.h"
#include "update/packages/PackageCategory.h"

using namespace UpdateServerLib::V3;

namespace {

bool HasReplacedOpenCity() {
    bool hasReplaced = false;
    OpenFrames::Instance().ForEachBaseView(
        [&](BaseViewThreadContext& view) { hasReplaced |= view.GetFileWatch().TakeOwnIssue(); });
    return hasReplaced;
}

bool IsDisabled(const std::wstring& plugin) {
    bool isDisabled = false;
    OpenFrames::Instance().ForEachBaseView([&](BaseViewThreadContext& view) {
        PluginManagerImpl* plugins = view.GetPluginManagerImpl();
        isDisabled |= plugins && plugins->IsNamedPluginDisabled(plugin);
    });
    return isDisabled;
}

class PackageRestartCheck final : public IPackageRestartCheck {
public:
    PackageRestartCheck(const PackageParsedName& package, const UpdateUtil::InfoFilesSnapshot& snapshot)
        : m_wasInstalled(snapshot.HasInstalled(package.name)) {
        const auto file = snapshot.GetInfoFiles()->find(package.name);
        if (file != snapshot.GetInfoFiles()->end() && file->second.GetPackage().fullName == package.GetFullName())
            m_description = file->second.GetPackage();
    }

    bool IsRestartNeeded() override {
        if (HasCategory(PackageCategory::Shell))
            return true;
        if (HasCategory(PackageCategory::City))
            return HasReplacedOpenCity();
        return !HasCategory(PackageCategory::Plugin) || !m_wasInstalled || !IsDisabled(m_description.title);
    }

private:
    bool HasCategory(PackageCategory category) const {
        return std::ranges::count(m_description.categories, CategoryName(category), &TitledId::id);
    }

    const bool m_wasInstalled;
    /// Empty for a package that the catalogue doesn't describe.
    PackageInfo m_description;
};

} // namespace

std::unique_ptr<IPackageRestartCheck> MakePackageRestartCheck(const PackageParsedName& package,
                                                              const UpdateUtil::InfoFilesSnapshot& snapshot) {
    return std::make_unique<PackageRestartCheck>(package, snapshot);
}
