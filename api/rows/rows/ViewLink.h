#pragma once

#include <memory>

class BaseViewThreadContext;

/// How a row, a feature or a query reaches its view, which a client can make it outlive.
class ViewLink {
public:
    ViewLink() = default;
    /// Open as long as the data base that the view has now.
    explicit ViewLink(BaseViewThreadContext& context);

    bool IsOpen() const { return !m_context.expired(); }

    /// Throws "context is absent" once the view has closed.
    BaseViewThreadContext& Get() const;

private:
    std::weak_ptr<BaseViewThreadContext> m_context;
};
