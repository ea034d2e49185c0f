#pragma once

#include <string_view>
#include <vector>

namespace UpdATLEx {

/// The challenges of a proxy's headers, each with its parameters. One header may hold several.
std::vector<std::string_view> ReadChallenges(const std::vector<std::string_view>& headers);

bool IsOfScheme(std::string_view challenge, std::string_view scheme);

} // namespace UpdATLEx
