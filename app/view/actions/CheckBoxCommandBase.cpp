#include "app/view/actions/CheckBoxCommandBase.h"

#include "api/idl/BaseView.h"
#include "api/idl/Controls.h"
#include "api/idl/Factory.h"
#include "api/util/ClientIdentity.h"
#include "app/view/BaseViewThreadContext.h"

using namespace VeskCore;

namespace {

ComPtr<IUnknown> MakeCheckBox(BaseViewThreadContext& context) {
    const auto view = context.GetBaseViewThread(std::make_shared<COMClientInternal>());
    const auto factory = Ask(view, &IBaseViewThread::get_Factory).As<IVeskObjectFactory2>();
    return Ask(factory, &IVeskObjectFactory2::CreateVeskControl, VeskControlTypeCheckBox);
}

} // namespace

HRESULT CheckBoxCommandBase::get_InternalControl(IUnknown** control) {
    return ApiResult(control, [&] {
        if (!m_checkBox)
            m_checkBox = MakeCheckBox(GetContext());
        if (!m_checkBox)
            RefuseCall(E_FAIL);
        return m_checkBox;
    });
}
