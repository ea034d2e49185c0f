#include "api/rows/rows/ViewLink.h"

#include "app/view/BaseViewThreadContext.h"

ViewLink::ViewLink(BaseViewThreadContext& context) : m_context(context), m_database(context.GetCOMDatabase()) {}

BaseViewThreadContext& ViewLink::Get() const {
    m_database.Get();
    return m_context;
}
