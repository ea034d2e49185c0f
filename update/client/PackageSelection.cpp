#include "update/client/PackageSelection.h"

#include "app/shell/VeskApp.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "platform/windows/MessageBox.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"

namespace {

constexpr UINT kTextUnresolvable = 989;
constexpr UINT kTextProgramName = 128;

void TellUnresolvable() {
    // An update without windows has nobody to tell.
    if (!VeskApp::Instance().HasFrames()) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"UpdateClient") << "A package's requirements can't be met.";
        return;
    }
    MessageBoxW(nullptr, LoadStringResource(kTextUnresolvable).c_str(), LoadStringResource(kTextProgramName).c_str(),
                MB_TASKMODAL | MB_ICONWARNING);
}

} // namespace

PackageSelection::PackageSelection(VeskUpdateContext& owner) : m_owner(owner), m_resolver(TellUnresolvable) {}

void PackageSelection::Refresh() {
    const auto snapshot = m_owner.GetEngine().GetPackagesCatalog()->GetSnapshot();
    m_resolver.ReloadLists(snapshot->GetUpdates(), snapshot->GetInstalled(), snapshot->GetNotInstalled());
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
}

void PackageSelection::SetSelectedMany(const Names& fullNames, bool select) {
    Names changed;
    m_resolver.ChangeSelectionMany(changed, fullNames, select);
    NotifyChanged(std::move(changed));
}

PackageSelection::Names PackageSelection::GetSelectedNames() const {
    return m_resolver.GetSelectedNames();
}

std::vector<std::string> PackageSelection::GetSelectedInInstallOrder() const {
    return m_resolver.GetSelectedInInstallOrder();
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
