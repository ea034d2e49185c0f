#include "api/rows/rows/DatabaseLink.h"

#include "api/rows/VeskCOMDatabase.h"

#include <stdexcept>

DatabaseLink::DatabaseLink(VeskCOMDatabase& database) : m_database(database.GetWeakLink()) {}

VeskCOMDatabase& DatabaseLink::Get() const {
    if (m_database.expired())
        throw std::runtime_error("context is absent");
    return *m_database.lock();
}
