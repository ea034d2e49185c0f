#pragma once

#include "api/idl/Database.h"
#include "platform/objects/ComPtr.h"

#include <vector>

namespace LumoLayer {

/// The addresses of the open city that have a house on the map. A query that the program refuses finds nothing.
class TAddressQuery {
public:
    /// A name, and its row in the program's data.
    struct Place {
        std::wstring name;
        LONG index;
    };
    using List = std::vector<Place>;

    explicit TAddressQuery(ComPtr<VeskCore::IDatabase> database) : m_database(std::move(database)) {}

    /// Each once.
    List Cities() const;
    /// Only those with the part in their names, if one is given; likewise the next.
    List Streets(LONG cityIndex, const std::wstring& namePart = {}) const;
    List Houses(LONG streetIndex, const std::wstring& numberPart = {}) const;

private:
    const ComPtr<VeskCore::IDatabase> m_database;
};

} // namespace LumoLayer
