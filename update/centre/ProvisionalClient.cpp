// Stands in for the client's and the installer's classes until they are there, and is then deleted.

#include "api/util/VeskMessageLoopImitation.h"
#include "core/system/PostponedExec.h"
#include "core/text/Counts.h"
#include "core/text/Utf8.h"
#include "stat/counting/StatCollectorFactory.h"
#include "update/client/PackageSelection.h"
#include "update/client/PackageStatesTracker.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/installer/VeskUpdateInstaller.h"
#include "update/packages/PackageLists.h"

// VeskUpdateClient

class VeskUpdateClient::Impl {
public:
    explicit Impl(VeskUpdateClient& client) : context(engine, client, exec) {}

    UpdateUtil::UpdateUtilContext engine{{}, [](const auto&, const auto&, auto reply) { reply(nullptr); }};
    std::shared_ptr<VeskCommon::PostponedExec> exec = std::make_shared<VeskCommon::PostponedExec>();
    VeskUpdateContext context;
};

VeskUpdateClient::VeskUpdateClient() : m_impl(std::make_unique<Impl>(*this)) {}
VeskUpdateClient::~VeskUpdateClient() = default;
VeskUpdateContext* VeskUpdateClient::GetContext() const {
    return &m_impl->context;
}

// VeskUpdateContext

VeskUpdateContext::VeskUpdateContext(UpdateUtil::UpdateUtilContext& engine, VeskUpdateClient& client,
                                     std::shared_ptr<VeskCommon::PostponedExec> postponedExec)
    : m_engine(engine), m_client(client), m_postponedExec(std::move(postponedExec)),
      m_messageLoop(std::make_unique<VeskMessageLoopImitation>()),
      m_statCollectorFactory(std::make_unique<ExtStat::StatCollectorFactory>(*m_messageLoop)),
      m_installer(std::make_unique<VeskUpdateInstaller>(
          VeskUpdateInstaller::Owner{engine, [this](std::function<void()> work) { Post(std::move(work)); }, nullptr})),
      m_statesTracker(std::make_unique<PackageStatesTracker>(*this)),
      m_packageSelection(std::make_unique<PackageSelection>(*this)) {}

VeskUpdateContext::~VeskUpdateContext() = default;

void VeskUpdateContext::Post(std::function<void()> work) const {
    m_postponedExec->Post(std::move(work));
}

bool VeskUpdateContext::IsBusy() const {
    return m_engine.GetPackageDownloader()->IsRunning() || m_installer->IsRunning();
}

// PackageSelection

PackageSelection::PackageSelection(VeskUpdateContext& owner) : m_owner(owner), m_resolver([] {}) {}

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
    m_resolver.ChangeSelection(changed, fullName, select, true);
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

UpdateUtil::Connection PackageSelection::ConnectSelectionChanged(ChangedSlot slot) {
    return m_selectionChanged->connect(std::move(slot));
}

void PackageSelection::NotifyChanged(Names changed) const {
    if (!changed.empty())
        m_owner.Post([signal = m_selectionChanged, names = std::make_shared<const Names>(std::move(changed))] {
            (*signal)(names);
        });
}

// PackageStatesTracker

class PackageStatesTracker::Impl {
public:
    States none = std::make_shared<std::vector<PackageCurrentState>>();
};

PackageStatesTracker::PackageStatesTracker(VeskUpdateContext&) : m_impl(std::make_unique<Impl>()) {}
PackageStatesTracker::~PackageStatesTracker() = default;
void PackageStatesTracker::LoadStoredPackageStates(const RealSizes&) {}
PackageStatesTracker::States PackageStatesTracker::GetProcessedPackages() const {
    return m_impl->none;
}
PackageStatesTracker::States PackageStatesTracker::GetStoredPackageStates() const {
    return m_impl->none;
}

std::string PackageStatesTracker::PackageCurrentState::GetPackageStatusValue(std::string_view key) const {
    if (key == "Status.Downloading" && IsDownloadPhase(state) && state != Unpacking && state != UnpackFailed)
        return "1";
    if ((key == "Status.Active" && IsActive(state)) || (key == "Status.Error" && IsError(state)) ||
        (key == "Status.Unpacking" && (state == Unpacking || state == UnpackFailed)) ||
        (key == "Status.Downloaded" && state == Downloaded) || (key == "Status.Installing" && IsInstallPhase(state)) ||
        (key == "Status.Complete" && state == Complete))
        return "1";
    if (key == "Percent" && package.dataSize)
        return std::to_string(std::uint64_t{done} * 100 / package.dataSize) + "%";
    if (key == "PartSize")
        return WideToUtf8(FileSizeText(done));
    return GetPackageFieldText(package, key);
}
