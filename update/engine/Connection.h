#pragma once

#include <boost/signals2/connection.hpp>
#include <functional>

namespace UpdateUtil {

/// A listener stays connected as long as it keeps this.
using Connection = boost::signals2::scoped_connection;

using Slot = std::function<void()>;

} // namespace UpdateUtil
