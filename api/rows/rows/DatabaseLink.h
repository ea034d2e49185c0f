#pragma once

#include <memory>

class VeskCOMDatabase;

/// How a row or a query reaches its data base, which a client can make it outlive.
class DatabaseLink {
public:
    DatabaseLink() = default;
    explicit DatabaseLink(VeskCOMDatabase& database);

    /// Throws "context is absent" once the view has closed.
    VeskCOMDatabase& Get() const;

private:
    std::weak_ptr<VeskCOMDatabase> m_database;
};
