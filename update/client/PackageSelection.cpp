#include "update/client/PackageSelection.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/windows/MessageBox.h"
#include "strings/EngineText.h"
#include "strings/NotInstalledText.h"
#include "strings/UpdateText.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"

namespace {

/// As the user knows it from an installed or offered version, if there is one.
std::wstring FindTitle(const std::string& name, const UpdateUtil::InfoFilesSnapshot& snapshot) {
    for (const auto& packages : {snapshot.GetInstalled(), snapshot.GetUpdates(), snapshot.GetNotInstalled()})
        if (const auto package = packages->find(name); package != packages->end())
            return package->second.title;
    return AnsiToWide(name);
}

void LogMissing(const PackageDependencyResolver& resolver, const PackageSelection::Names& fullNames) {
    for (const std::string& fullName : fullNames)
        if (resolver.FindMissing(fullName))
            VeskLog::Log<VeskLog::lvl::ERROR>(L"UpdateClient") << "Nobody offers what this needs: " << fullName;
}

} // namespace

PackageSelection::PackageSelection(VeskUpdateContext& owner) : m_owner(owner) {}

void PackageSelection::Refresh() {
    TakeOffer(m_resolver);
}

void PackageSelection::TakeOffer(PackageDependencyResolver& resolver) const {
    const auto snapshot = m_owner.GetEngine().GetPackagesCatalog()->GetSnapshot();
    resolver.ReloadLists(snapshot->GetUpdates(), snapshot->GetMarked(), snapshot->GetNotInstalled());
}

bool PackageSelection::IsSelected(const std::string& fullName) const {
    return m_resolver.IsSelected(fullName);
}

SelectionState PackageSelection::GetSelectionState(const std::string& fullName) const {
    return m_resolver.GetSelectionState(fullName);
}

void PackageSelection::SetSelected(const std::string& fullName, bool select) {
    Names changed;
    m_resolver.ChangeSelection(changed, fullName, select, /*isUser*/ true);
    NotifyChanged(std::move(changed));
    if (select && m_resolver.FindMissing(fullName))
        MessageBoxW(nullptr, LoadStringResource(UpdateText::kUnresolvable).c_str(),
                    LoadStringResource(EngineText::kProgramName).c_str(), MB_TASKMODAL | MB_ICONWARNING);
}

void PackageSelection::SetSelectedMany(const Names& fullNames, bool select) {
    Names changed;
    m_resolver.ChangeSelectionMany(changed, fullNames, select);
    NotifyChanged(std::move(changed));
    if (select)
        LogMissing(m_resolver, fullNames);
}

std::wstring PackageSelection::GetMissingText(const std::string& fullName) const {
    const auto missing = m_resolver.FindMissing(fullName);
    if (!missing)
        return {};
    const UpdateServerLib::V3::PackageParsedName name(missing->fullName);
    const auto snapshot = m_owner.GetEngine().GetPackagesCatalog()->GetSnapshot();
    return FillStringResource(NotInstalledText::kPackageMissing, {{L"{PACKAGE}", FindTitle(name.name, *snapshot)},
                                                                  {L"{VERSION}", AnsiToWide(name.version.GetText())}});
}

PackageSelection::Names PackageSelection::GetSelectedNames() const {
    return m_resolver.GetSelectedNames();
}

std::vector<std::string> PackageSelection::GetSelectedInInstallOrder() const {
    return m_resolver.GetSelectedInInstallOrder();
}

std::vector<std::string> PackageSelection::CompleteInInstallOrder(const Names& fullNames) const {
    PackageDependencyResolver resolver;
    TakeOffer(resolver);
    Names changed;
    resolver.ChangeSelectionMany(changed, fullNames, true);
    LogMissing(resolver, fullNames);
    return resolver.GetSelectedInInstallOrder();
}

UpdateUtil::Connection PackageSelection::ConnectSelectionChanged(ChangedSlot slot) {
    return m_selectionChanged->connect(std::move(slot));
}

void PackageSelection::NotifyChanged(Names changed) const {
    if (!changed.empty())
        m_owner.Post([signal = m_selectionChanged, names = std::make_shared<const Names>(std::move(changed))] {
            (*signal)(names);
        });
}
