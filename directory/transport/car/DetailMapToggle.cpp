#include "directory/transport/car/DetailMapToggle.h"

#include "api/idl/BaseView.h"
#include "api/idl/Controls.h"
#include "api/idl/Factory.h"
#include "api/util/ClientIdentity.h"
#include "app/view/BaseViewThreadContext.h"

using namespace VeskCore;
using Toggle = CarRouteState::PreviewCommand_ToggleMapVisbility;

namespace {

constexpr UINT kTextCaption = 705;
constexpr UINT kTextDescription = 706;

ComPtr<IUnknown> MakeCheckBox(BaseViewThreadContext& context) {
    const auto view = context.GetBaseViewThread(std::make_shared<COMClientInternal>());
    const auto factory = Ask(view, &IBaseViewThread::get_Factory).As<IVeskObjectFactory2>();
    return Ask(factory, &IVeskObjectFactory2::CreateVeskControl, VeskControlTypeCheckBox);
}

} // namespace

Toggle::PreviewCommand_ToggleMapVisbility(DirectoryTransport& directory) : m_directory(&directory) {
    Init(L"1000Areas:0700", L"Vesk.ToggleMapVisibilityCommand", kTextCaption, kTextDescription);
}

void Toggle::Execute() {
    m_visible = !m_visible;
    if (const auto feedback = m_feedback)
        ThrowIfFailed(feedback->OnChanged());
}

HRESULT Toggle::get_InternalControl(IUnknown** control) {
    return ApiResult(control, [&] {
        if (!m_checkBox)
            m_checkBox = MakeCheckBox(m_directory->GetContext());
        if (!m_checkBox)
            RefuseCall(E_FAIL);
        return m_checkBox;
    });
}
