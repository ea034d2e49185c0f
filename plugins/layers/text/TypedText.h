#pragma once

#include <string>

namespace LumoLayer {

/// HTML that shows a description. It is HTML itself, or was typed as plain text: that shows as it was typed, with its
/// lines and whatever signs are in it.
std::wstring ShownDescription(const std::wstring& description);
/// HTML that shows any text as it was typed, with its tags.
std::wstring TextAsHtml(const std::wstring& text);

/// The same for other programs, which take all descriptions for HTML. What they show rightly stays as it is, and so
/// does what TypedDescription couldn't give back.
std::wstring DescriptionForOthers(const std::wstring& description);
/// The text for which the HTML was made; any other HTML stays as it is.
std::wstring TypedDescription(const std::wstring& html);

} // namespace LumoLayer
