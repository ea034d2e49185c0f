#include "app/view/actions/CheckBoxCommandBase.h"

#include "api/controls/CreateVeskControlObject.h"
#include "app/view/BaseViewThreadContext.h"

HRESULT CheckBoxCommandBase::get_InternalControl(IUnknown** control) {
    return ApiResult(control, [&] {
        if (!m_checkBox)
            m_checkBox =
                CreateVeskControlObject(GetContext().GetMessageLoopImitation(), *GetContext().GetDependentObjects(true),
                                        VeskCore::VeskControlTypeCheckBox);
        return m_checkBox;
    });
}
