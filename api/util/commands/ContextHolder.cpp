#include "api/util/commands/ContextHolder.h"

#include "api/util/values/Contexts.h"

using VeskCore::IContextBase;

ContextHolder::Keeper::~Keeper() {
    --m_holder.m_keepers;
    m_holder.m_idlePassed = false;
}

ComPtr<IContextBase> ContextHolder::GetContext(bool create) {
    if (!m_context && create)
        SetContext(VeskUtil::CreateContextBase());
    return m_context;
}

void ContextHolder::SetContext(ComPtr<IContextBase> context) {
    m_idlePassed = false;
    // Last, since what the old bag holds may be what keeps this object alive.
    m_context = std::move(context);
}

BOOL ContextHolder::PreTranslateMessage(MSG*) {
    if (std::exchange(m_idlePassed, false) && m_keepers == 0)
        SetContext(nullptr);
    return FALSE;
}

BOOL ContextHolder::OnIdle() {
    m_idlePassed = true;
    return FALSE;
}
