#pragma once

#include "app/connection/ConnectionOptions.h"

namespace UpdateHelpers {

/// Asks a server that the user has typed whether it answers. For the UI thread. After the end of the object, or a new
/// check, the one before reports nothing.
class IUpdateServerChecker {
public:
    /// Gets the text that names the server, or tells what the proxy wants; an empty one when there is no answer.
    using Callback = std::function<void(bool found, const std::wstring& text)>;

    virtual ~IUpdateServerChecker() = default;

    /// Returns at once. The callback runs once, on any thread, which the object's end may have to wait for.
    virtual void Check(Callback callback) = 0;
};

/// The address is the base of the server's URLs.
std::shared_ptr<IUpdateServerChecker> CreateUpdateServerChecker(const std::wstring& address,
                                                                const VeskUtil::ConnectionOptions& options);

} // namespace UpdateHelpers
