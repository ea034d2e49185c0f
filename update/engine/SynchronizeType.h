#pragma once

#include <string>

namespace UpdateUtil {

enum SynchronizeType : int {
    SynchronizeWithServer, ///< A check is running.
    SynchronizeFail,       ///< The last one has failed.
    SynchronizeOk,         ///< Also before the first.
};

/// The enumerator's name, for logs.
std::wstring SynchronizeTypeToString(SynchronizeType type);

} // namespace UpdateUtil
