#pragma once

#include "api/idl/Commands.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

namespace VeskUtil {

/// Gives a button a ready menu as its drop-down.
class CommandPopupInternal final : public Object<VeskCore::ICommandPopup> {
public:
    explicit CommandPopupInternal(ComPtr<IUnknown> control) : m_control(std::move(control)) {}

    HRESULT get_PopupControl(IUnknown** control) override {
        return ApiResult(control, [&] { return m_control; });
    }

private:
    ComPtr<IUnknown> m_control;
};

} // namespace VeskUtil
