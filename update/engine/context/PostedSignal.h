#pragma once

#include "update/engine/Connection.h"
#include "update/protocol/IRequestContext.h"

#include <boost/signals2/signal.hpp>

namespace UpdateUtil {

/// An event that any thread raises, and that reaches the listeners later on the owner's thread, in the order in which
/// they were connected. It must live until the context has dropped what is posted.
template <class... Arguments>
class PostedSignal {
public:
    explicit PostedSignal(IRequestContext& context) : m_context(context) {}

    Connection Connect(const std::function<void(const Arguments&...)>& slot) { return m_signal.connect(slot); }

    void Post(const Arguments&... arguments) {
        m_context.PostToOwnerThread([this, arguments...] { m_signal(arguments...); });
    }

private:
    IRequestContext& m_context;
    boost::signals2::signal<void(const Arguments&...)> m_signal;
};

} // namespace UpdateUtil
