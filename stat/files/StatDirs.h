#pragma once

#include <string>

namespace UpdateUtil {

// Both lie in the machine's data folder, or in the user's when this user cannot write there. Neither need exist.

/// Where the counts are written. Ends with a separator.
std::wstring GetStatDir();
/// Where packages wait until they are sent. Has no separator at its end.
std::wstring GetStatUploadDir();

} // namespace UpdateUtil

namespace Stat {

struct StatDirs {
    std::wstring statistics = UpdateUtil::GetStatDir();
    std::wstring upload = UpdateUtil::GetStatUploadDir();
};

} // namespace Stat
