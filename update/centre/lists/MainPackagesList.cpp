#include "update/centre/lists/MainPackagesList.h"

#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/Utf8.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/Hosts.h"
#include "update/centre/lists/PackageValues.h"
#include "update/client/PackageSelection.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/http/CurlHttpRequester.h"

using namespace UpdateServerLib::V3;

namespace {

using GroupHost = HtmlGen::SimpleArrayHost<PackageInfo>;

std::vector<PackageInfo> ListOf(const PackageMap& packages) {
    std::vector<PackageInfo> list;
    for (const auto& [name, package] : packages)
        list.push_back(package);
    return list;
}

PackageGroups GroupPackages(const PackageMap& packages) {
    PackageGroups groups;
    GroupPackagesByCategory(groups, ListOf(packages), false);
    return groups;
}

PackageMap WithoutUpdate(const PackageMap& installed, const PackageMap& updates) {
    PackageMap current = installed;
    std::erase_if(current, [&](const auto& entry) { return updates.contains(entry.first); });
    return current;
}

std::vector<PackageInfo> FindGroup(const PackageGroups& groups, PackageCategory category) {
    const auto found = groups.find(category);
    return found == groups.end() ? std::vector<PackageInfo>() : found->second;
}

} // namespace

MainPackagesList::MainPackagesList(VeskUpdateContext& context, HWND placeholder, IListener& listener,
                                   std::function<void()> onRendered)
    : SelectablePackagesHTMLView(placeholder, &listener), m_context(context), m_onRendered(std::move(onRendered)),
      m_state(context.GetEngine().GetPackagesCatalog()->GetSynchronizeState()) {}

void MainPackagesList::SetState(UpdateUtil::SynchronizeType state) {
    m_state = state;
    Render();
}

void MainPackagesList::Reload() {
    const auto snapshot = m_context.GetEngine().GetPackagesCatalog()->GetSnapshot();
    const PackageMap& updates = *snapshot->GetUpdates();
    m_installed = GroupPackages(WithoutUpdate(*snapshot->GetInstalled(), updates));
    m_untrusted = ListOf(*snapshot->GetUntrusted());
    m_undescribed = ListOf(*snapshot->GetUndescribed());
    m_updates = GroupPackages(updates);
    m_newInstalls = GroupPackages(*snapshot->GetNotInstalled());
    Render();
}

void MainPackagesList::Render() {
    if (!Handle())
        return;

    const HtmlUi::ZipArchivePathAdapter& pages = GetUpdatePages();
    switch (m_state) {
    case UpdateUtil::SynchronizeWithServer:
        return SetContent(DecodeUtf8Text(pages.ReadPage(HtmlUi::PageId::ConnectionDuring)));
    case UpdateUtil::SynchronizeFail:
        if (const auto trouble = UpdateUtil::FindLockTrouble())
            return SetContent(
                FillText(DecodeUtf8Text(pages.Read(L"no_access.html")), {{L"{FOLDER}", HtmlEscape(trouble->folder)}}));
        if (const std::string library = UpdateServerLib::Curl::FindMissingLibrary(); !library.empty())
            return SetContent(FillText(DecodeUtf8Text(pages.Read(L"no_library.html")),
                                       {{L"{LIBRARY}", HtmlEscape(AnsiToWide(library))}}));
        return SetContent(DecodeUtf8Text(m_context.GetEngine().IsDiskFull()
                                             ? pages.Read(L"disk_full.html")
                                             : pages.ReadPage(HtmlUi::PageId::ConnectionFail)));
    case UpdateUtil::SynchronizeLocked: return SetContent(DecodeUtf8Text(pages.Read(L"other_update.html")));
    case UpdateUtil::SynchronizeOk: break;
    }
    m_context.GetStatesTracker().LoadStoredPackageStates(m_realSizes);
    SetContent(MakePackagesPage());
    m_onRendered();
}

std::wstring MainPackagesList::MakePackagesPage() const {
    const auto packageValue = std::bind_front(&MainPackagesList::GetPackageValue, this);
    std::list<GroupHost> groups;
    const auto addGroups = [&](const std::string& name, const PackageGroups& packages) {
        groups.emplace_back(name + ".ShellPackages", FindGroup(packages, PackageCategory::Shell), packageValue);
        groups.emplace_back(name + ".BasePackages", FindGroup(packages, PackageCategory::City), packageValue);
        groups.emplace_back(name + ".PluginPackages", FindGroup(packages, PackageCategory::Plugin), packageValue);
    };
    addGroups("Installed", m_installed);
    addGroups("Updates", m_updates);
    addGroups("NewInstalls", m_newInstalls);
    groups.emplace_back("Untrusted", m_untrusted, packageValue);
    groups.emplace_back("Undescribed", m_undescribed, packageValue);
    HtmlGen::SimpleArrayHost<PackageStatesTracker::PackageCurrentState> states(
        "PackagesState", *m_context.GetStatesTracker().GetStoredPackageStates(), GetStateValue);

    std::vector<HtmlGen::Generator::ICallback*> hosts;
    for (GroupHost& group : groups)
        hosts.push_back(&group);
    hosts.push_back(&states);
    HtmlGen::ComplexHost host(std::move(hosts));
    return HtmlGen::Generator(&host).Generate(GetUpdatePages().ReadPage(HtmlUi::PageId::Packages));
}

std::string MainPackagesList::GetPackageValue(const PackageInfo& package, const std::string& field) const {
    if (field == "Reason")
        return EscapeForPage(WideToUtf8(FindReason(package.fullName)));
    if (field == "IsOutdated")
        return IsOutdated(package) ? "1" : "";
    const auto real = m_realSizes->find(package.fullName);
    return field == "MsiSize" && real != m_realSizes->end() ? WideToUtf8(FileSizeText(real->second.size))
                                                            : EscapeForPage(GetPackageFieldText(package, field));
}

bool MainPackagesList::IsOutdated(const PackageInfo& installed) const {
    const auto isNewer = [&](const PackageInfo& offer) { return offer.parsedName.name == installed.parsedName.name; };
    return std::ranges::any_of(m_untrusted, isNewer) || std::ranges::any_of(m_undescribed, isNewer);
}

std::wstring MainPackagesList::FindReason(const std::string& fullName) const {
    if (m_context.GetEngine().GetPackagesCatalog()->IsInstalled(PackageParsedName(fullName)))
        return {}; // by another program since
    const std::wstring missing = m_context.GetPackageSelection().GetMissingText(fullName);
    return missing.empty() ? m_context.GetStatesTracker().GetReason(fullName) : missing;
}

void MainPackagesList::SetRealSizes(const RealSizes& sizes) {
    if (sizes && !sizes->empty())
        m_realSizes = sizes;
}
