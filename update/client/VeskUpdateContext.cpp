#include "update/client/VeskUpdateContext.h"

#include "api/util/VeskMessageLoopImitation.h"
#include "core/system/PostponedExec.h"
#include "stat/counting/StatCollectorFactory.h"
#include "update/client/PackageRestartCheck.h"
#include "update/client/PackageSelection.h"
#include "update/client/PackageStatesTracker.h"
#include "update/engine/IPackageDownloader.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/installer/VeskUpdateInstaller.h"

VeskUpdateContext::VeskUpdateContext(UpdateUtil::UpdateUtilContext& engine,
                                     std::shared_ptr<VeskCommon::PostponedExec> postponedExec)
    : m_engine(engine), m_postponedExec(std::move(postponedExec)),
      m_messageLoop(std::make_unique<VeskMessageLoopImitation>()),
      m_statCollectorFactory(std::make_unique<ExtStat::StatCollectorFactory>(*m_messageLoop)),
      m_installer(std::make_unique<VeskUpdateInstaller>(
          VeskUpdateInstaller::Owner{m_engine, [poster = m_postponedExec](auto work) { poster->Post(std::move(work)); },
                                     MakePackageRestartCheck})),
      m_statesTracker(std::make_unique<PackageStatesTracker>(*this)),
      m_packageSelection(std::make_unique<PackageSelection>(*this)) {}

VeskUpdateContext::~VeskUpdateContext() = default;

void VeskUpdateContext::Post(std::function<void()> work) const {
    m_postponedExec->Post(std::move(work));
}

bool VeskUpdateContext::IsBusy() const {
    return m_engine.GetPackageDownloader()->IsRunning() || m_installer->IsRunning();
}
