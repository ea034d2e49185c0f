#include "api/rows/rows/ViewLink.h"

#include "api/rows/VeskCOMDatabase.h"
#include "app/view/BaseViewThreadContext.h"

#include <stdexcept>

ViewLink::ViewLink(BaseViewThreadContext& context) : m_context(context.GetCOMDatabase().GetWeakContext()) {}

BaseViewThreadContext& ViewLink::Get() const {
    if (!IsOpen())
        throw std::runtime_error("context is absent");
    return *m_context.lock();
}
