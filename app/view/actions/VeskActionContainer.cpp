#include "app/view/actions/VeskActionContainer.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "stat/counting/UiElementsCounter.h"
#include "ui/frame/VeskBaseViewFrame.h"

VeskActionContainer::VeskActionContainer(BaseViewThreadContext& context, VeskMessageLoopImitation& loop)
    : ActionContainer(&loop), m_context(context) {}

VeskActionContainer::~VeskActionContainer() {
    Close();
}

BaseViewThreadContext& VeskActionContainer::GetViewContext() const {
    if (IsClosed())
        throw Tesvil::exception("view is absent");
    return m_context;
}

void VeskActionContainer::OnActionAdded(const ComPtr<IUnknown>& action, WORD id) {
    if (VeskBaseViewFrame* frame = m_context.GetFrame())
        frame->OnActionAdded(action.Get(), id);
}

void VeskActionContainer::OnActionRemoved(const ComPtr<IUnknown>&, WORD id) {
    if (VeskBaseViewFrame* frame = m_context.GetFrame())
        frame->OnActionRemoved(id);
}

void VeskActionContainer::OnActionChosen(const ComPtr<IUnknown>& action) {
    m_context.GetUiElementsCounter().CountCommand(action.Get());
}
