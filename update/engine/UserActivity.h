#pragma once

namespace UpdateUtil {

/// Whether the user has touched keyboard or mouse within the last second, in any program.
bool IsUserActive();

} // namespace UpdateUtil
