#pragma once

#include "api/util/commands/ActionContainer.h"

class BaseViewThreadContext;

/// The action container of a view, which tells the frame what stands behind each command id.
class VeskActionContainer final : public VeskUtil::ActionContainer {
public:
    /// The context closes the container before it ends.
    VeskActionContainer(BaseViewThreadContext& context, VeskMessageLoopImitation& loop);
    ~VeskActionContainer() override;

    /// Throws once the container is closed, so those who share it can tell that the view has gone.
    BaseViewThreadContext& GetViewContext() const;

private:
    void OnActionAdded(const ComPtr<IUnknown>& action, WORD id) override;
    void OnActionRemoved(const ComPtr<IUnknown>& action, WORD id) override;
    void OnActionChosen(const ComPtr<IUnknown>& action) override;

    BaseViewThreadContext& m_context;
};
