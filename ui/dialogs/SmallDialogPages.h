#pragma once

#include "platform/Types.h"

#include <memory>
#include <string>

class ElementHTMLite;

// Messages for a VeskHTMLDialog that look like those of a message box: an icon at the left, then the text.

enum class SmallDialogIcon { LargeUpdate = 0, SmallUpdate = 1 };

/// Opens a table, and its first row with the icon's cell; the message goes on with cells and rows.
std::wstring SmallDialogPageHead(SmallDialogIcon icon);
std::wstring SmallDialogPageTail();

/// Shows the page with the pictures that the head names.
std::shared_ptr<ElementHTMLite> MakeSmallDialogElement(const std::wstring& page);

std::shared_ptr<ElementHTMLite> MakeUpdateNotificationElement();
/// The element with that id is left empty for the countdown.
std::shared_ptr<ElementHTMLite> MakeCloseForUpdateElement(const std::wstring& spanId);

constexpr int kProductSitePage = 0;

/// With its "http://"; empty for an unknown key.
std::wstring GetExternalPageAddress(int key);
