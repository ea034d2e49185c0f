#include "api/rows/rows/ViewLink.h"

#include "api/rows/VeskCOMDatabase.h"
#include "app/view/BaseViewThreadContext.h"

#include <stdexcept>

ViewLink::ViewLink(BaseViewThreadContext& context) : ViewLink(context.GetCOMDatabase()) {}

ViewLink::ViewLink(VeskCOMDatabase& database) : m_database(database.GetWeakLink()) {}

BaseViewThreadContext& ViewLink::Get() const {
    return GetDatabase().GetContext();
}

VeskCOMDatabase& ViewLink::GetDatabase() const {
    if (!IsOpen())
        throw std::runtime_error("context is absent");
    return *m_database.lock();
}
