#include "update/client/VeskUpdateContext.h"

#include "api/util/VeskMessageLoopImitation.h"
#include "core/system/PostponedExec.h"
#include "stat/counting/StatCollectorFactory.h"
#include "update/client/PackageRestartCheck.h"
#include "update/client/PackageSelection.h"
#include "update/client/PackageStatesTracker.h"
#include "update/client/UpdateRun.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/installer/VeskUpdateInstaller.h"

VeskUpdateContext::VeskUpdateContext(UpdateUtil::UpdateUtilContext& engine,
                                     std::shared_ptr<VeskCommon::PostponedExec> postponedExec,
                                     std::shared_ptr<ProxyLogin> proxyLogin, std::function<bool()> isWatched)
    : m_engine(engine), m_postponedExec(std::move(postponedExec)), m_proxyLogin(std::move(proxyLogin)),
      m_messageLoop(std::make_unique<VeskMessageLoopImitation>()),
      m_statCollectorFactory(std::make_unique<ExtStat::StatCollectorFactory>(*m_messageLoop)),
      m_installer(std::make_unique<VeskUpdateInstaller>(
          VeskUpdateInstaller::Owner{m_engine, [poster = m_postponedExec](auto work) { poster->Post(std::move(work)); },
                                     MakePackageRestartCheck})),
      m_statesTracker(std::make_unique<PackageStatesTracker>(*this)),
      m_packageSelection(std::make_unique<PackageSelection>(*this)),
      m_run(std::make_unique<UpdateRun>(UpdateRun::Owner{
          .locker = *m_engine.GetGlobalLocker(),
          .downloader = *m_engine.GetPackageDownloader(),
          .installer = *m_installer,
          .post = [poster = m_postponedExec](auto work) { poster->Post(std::move(work)); },
          .takeWork =
              [this](bool afterOthers) {
                  if (afterOthers)
                      m_engine.GetPackagesCatalog()->Refresh();
                  // There is nobody else to ask, and perhaps they have only lacked another package.
                  if (m_engine.HasNoServers())
                      m_engine.ForgiveServers();
                  m_statesTracker->ResetStatesForResume();
                  return m_statesTracker->GetUnfinishedPackages();
              },
          .takeInstallable =
              [this] {
                  return m_statesTracker->LeaveOutFailedPackages() ? m_statesTracker->GetUnfinishedPackages()
                                                                   : UpdateRun::Packages();
              },
          .isWatched = isWatched,
          .takeEnd =
              [this](bool isStopped) {
                  RunEnd end{.packages = m_statesTracker->TakeEnd(isStopped), .isStopped = isStopped};
                  end.needsRestart = end.HasNews() && m_installer->IsRestartRequired();
                  return end;
              },
      })) {}

VeskUpdateContext::~VeskUpdateContext() = default;

void VeskUpdateContext::Post(std::function<void()> work) const {
    m_postponedExec->Post(std::move(work));
}

bool VeskUpdateContext::IsBusy() const {
    return m_run->IsActive();
}
