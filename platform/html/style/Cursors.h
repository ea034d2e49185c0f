#pragma once

#include "platform/html/HtmlNotifications.h"

namespace Platform::Html {

/// For a value of the property "cursor".
std::optional<HtmlCursor> FindCursor(std::string_view name);

} // namespace Platform::Html
