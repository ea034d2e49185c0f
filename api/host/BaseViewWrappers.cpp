#include "api/host/BaseViewWrappers.h"

#include "api/host/view/BaseViewThreadCOMObject.h"

ComPtr<VeskCore::IBaseViewThread> BaseViewWrappers::GetBaseViewThread(const ClientIdentityPtr& identity) {
    return m_wrappers.GetWrapper(identity);
}

void BaseViewWrappers::Fire(const std::function<void(VeskCore::CProxy_IBaseViewFrameEvents&)>& fire) {
    for (const auto& wrapper : m_wrappers.GetLiveWrappers())
        if (wrapper->IsAttached())
            fire(wrapper->GetEvents());
}
