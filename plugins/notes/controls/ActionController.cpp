#include "plugins/notes/controls/ActionController.h"

namespace LumoNotes {

HRESULT ActionController::OnCommand() {
    return ApiCall([&] { std::shared_ptr(m_receiver)->OnButtonClick(GetAppearance().tag); });
}

HRESULT ActionController::get_Available(VARIANT_BOOL* available) {
    return ApiResult(available, [] { return true; });
}

HRESULT ActionController::get_Enabled(VARIANT_BOOL* enabled) {
    return ApiResult(enabled, [&] { return m_isEnabled; });
}

HRESULT ActionController::get_Checked(VARIANT_BOOL* checked) {
    return ApiResult(checked, [&] { return m_isChecked; });
}

} // namespace LumoNotes
