#pragma once

#include "api/rows/rows/DatabaseLink.h"

class BaseViewThreadContext;

/// How an object that needs more of its view than the data reaches it; a client can make it outlive that.
class ViewLink {
public:
    /// Open as long as the data base that the view has now.
    explicit ViewLink(BaseViewThreadContext& context);

    /// Throws "context is absent" once the view has closed.
    BaseViewThreadContext& Get() const;

private:
    BaseViewThreadContext& m_context;
    const DatabaseLink m_database;
};
