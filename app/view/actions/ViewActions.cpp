#include "api/util/commands/AcceleratorTable.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"

/// What runs the view's commands. Plug-ins may share the container for longer, so it is closed and not just let go.
struct BaseViewThreadContext::Actions {
    explicit Actions(BaseViewThreadContext& context)
        : container(std::make_shared<VeskActionContainer>(context, context.GetMessageLoopImitation())) {}

    ~Actions() { container->Close(); }

    std::shared_ptr<VeskActionContainer> container;
    ComPtr<VeskCore::IAcceleratorTable> acceleratorTable;
};

VeskActionContainer& BaseViewThreadContext::GetActionContainer() {
    if (!m_actions)
        m_actions = std::make_shared<Actions>(*this);
    return *m_actions->container;
}

VeskCore::IAcceleratorTable& BaseViewThreadContext::GetAcceleratorTable() {
    VeskActionContainer& container = GetActionContainer();
    if (!m_actions->acceleratorTable)
        m_actions->acceleratorTable = VeskUtil::CreateAcceleratorTable(container.shared_from_this());
    return *m_actions->acceleratorTable.Get();
}

void BaseViewThreadContext::CloseActions() {
    if (!m_actions)
        return;
    m_actions->acceleratorTable = nullptr;
    m_actions->container->Close();
}

ResourceRasterLoader& BaseViewThreadContext::GetRasterLoader() {
    return GetDefaultRasterLoader();
}
