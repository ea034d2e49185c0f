#pragma once

#include <memory>

class BaseViewThreadContext;
class VeskCOMDatabase;

/// How a row, a feature or a query reaches its view, which a client can make it outlive.
class ViewLink {
public:
    ViewLink() = default;
    /// Open as long as the data base that the view has now.
    explicit ViewLink(BaseViewThreadContext& context);
    explicit ViewLink(VeskCOMDatabase& database);

    bool IsOpen() const { return !m_database.expired(); }

    // Both throw "context is absent" once the view has closed.

    BaseViewThreadContext& Get() const;
    VeskCOMDatabase& GetDatabase() const;

private:
    std::weak_ptr<VeskCOMDatabase> m_database;
};
