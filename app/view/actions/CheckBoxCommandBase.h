#pragma once

#include "api/util/commands/Commands.h"

class BaseViewThreadContext;

/// A command that ribbon groups show as a check box.
class CheckBoxCommandBase : public ExtendedObject<VeskUtil::VisibleStateCommandBase, VeskCore::IContainerControl> {
public:
    /// The same control each time.
    HRESULT get_InternalControl(IUnknown** control) override;

protected:
    virtual BaseViewThreadContext& GetContext() const = 0;

private:
    ComPtr<IUnknown> m_checkBox;
};
