#include "ui/dialogs/SmallDialogPages.h"

#include "core/links/ProductAddresses.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "strings/HelpText.h"
#include "ui/dialogs/PageElement.h"
#include "ui/html/MessageBoxFont.h"

namespace {

/// In the order of SmallDialogIcon.
constexpr PagePicture kIcons[] = {{L"update_client_icon48", 639}, {L"update_client_icon32", 652}};

/// These messages break their own lines, which in our type are longer than the page is wide.
std::shared_ptr<ElementHTMLite> MakeUpdateElement(SmallDialogIcon icon, const std::wstring& message) {
    return MakeSmallDialogElement(L"<style>body > div {width: auto !important}</style>" + SmallDialogPageHead(icon) +
                                  message + SmallDialogPageTail());
}

} // namespace

std::wstring SmallDialogPageHead(SmallDialogIcon icon) {
    const PageFont font = GetMessageBoxFont();
    const auto index = static_cast<std::size_t>(icon);
    return L"<html><head><style>"
           L"body {margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px;}"
           L"html {background-color: transparent; overflow:hidden; font-family:" +
           font.face + L"; font-size:" + std::to_wstring(font.pixels) +
           L"px;}</style></head><body>"
           L"<div style='width:340'><table border=0 width=100% height=100%>"
           L"<tr><td valign=top><div style='margin-right:12px'><img src=\"" +
           (index < std::size(kIcons) ? kIcons[index].name : L"") + L"\"></div></td>";
}

std::wstring SmallDialogPageTail() {
    return L"</table></div></body></html>";
}

std::shared_ptr<ElementHTMLite> MakeSmallDialogElement(const std::wstring& page) {
    return MakePageElement(page, kIcons);
}

std::shared_ptr<ElementHTMLite> MakeUpdateNotificationElement() {
    return MakeUpdateElement(SmallDialogIcon::LargeUpdate, LoadStringResource(HelpText::kVisitSite));
}

std::shared_ptr<ElementHTMLite> MakeCloseForUpdateElement(const std::wstring& spanId) {
    std::wstring message = LoadStringResource(HelpText::kCloseForUpdate);
    ReplaceAll(message, L"{update_span_id}", spanId);
    return MakeUpdateElement(SmallDialogIcon::SmallUpdate, message);
}

std::wstring GetExternalPageAddress(int key) {
    return key == kProductSitePage ? L"http://" + GetProductAddress(ProductAddress::Site) : L"";
}
