#pragma once

#include "platform/Types.h"
#include "ui/html/ImageMap.h"

#include <memory>
#include <string>

namespace Discounts {

/// Asks for the printer and the copies, and prints a coupon on one page, however long it is. A job that fails is
/// logged and shown.
void PrintHtmlPage(HWND owner, const std::wstring& html, std::shared_ptr<IImageMap> images);

} // namespace Discounts
