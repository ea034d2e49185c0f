#pragma once

#include <string>

namespace UpdateUtil {

enum SynchronizeType : int {
    SynchronizeWithServer, ///< A check is running.
    SynchronizeFail,       ///< The last one has failed.
    SynchronizeOk,         ///< Also before the first.
    SynchronizeLocked,     ///< Another program is updating. The check follows by itself.
};

/// The enumerator's name, for logs.
std::wstring SynchronizeTypeToString(SynchronizeType type);

} // namespace UpdateUtil
