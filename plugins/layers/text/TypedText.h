#pragma once

#include <string>

namespace LumoLayer {

/// HTML that shows a description. It is HTML itself, or was typed as plain text: that shows as it was typed, with its
/// lines and whatever signs are in it.
std::wstring ShownDescription(const std::wstring& description);

} // namespace LumoLayer
