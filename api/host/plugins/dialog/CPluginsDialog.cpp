#include "api/host/plugins/dialog/CPluginsDialog.h"

#include "core/links/OpenUrl.h"
#include "core/links/ProductAddresses.h"
#include "core/text/StringResource.h"
#include "platform/windows/ListBox.h"
#include "strings/PluginText.h"

namespace {

constexpr int kList = 1007;
constexpr int kSiteLink = 1065;

constexpr COLORREF kLinkColour = RGB(0, 141, 223);
constexpr COLORREF kHoveredLinkColour = RGB(240, 0, 0);

} // namespace

DialogTemplate CPluginsDialog::GetTemplate() const {
    constexpr DWORD listStyle = WS_BORDER | WS_VSCROLL | WS_TABSTOP | LBS_NOTIFY | LBS_OWNERDRAWVARIABLE |
                                LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT | LBS_DISABLENOSCROLL;
    return {.caption = LoadStringResource(PluginText::kPlugins),
            .width = 310,
            .height = 181,
            .items = {{WC_LISTBOX, L"", kList, listStyle, 4, 4, 302, 153},
                      {WC_BUTTON, L"Закрыть", IDOK, BS_DEFPUSHBUTTON | WS_TABSTOP, 252, 162, 54, 16},
                      {WC_STATIC, L"", kSiteLink, 0, 125, 165, 98, 9},
                      {WC_STATIC, L"Дополнительные модули на сайте ", -1, 0, 5, 165, 119, 8}},
            .helpPage = L"plugins.html"};
}

bool CPluginsDialog::OnInitDialog() {
    const std::wstring address = GetProductAddress(ProductAddress::PluginsSite);
    m_link.SubclassWindow(Item(kSiteLink));
    m_link.SetLabel(address);
    m_link.SetHyperLink(address);
    m_link.SetHyperLinkExtendedStyle(HLINK_UNDERLINEHOVER | HLINK_COMMANDBUTTON);
    m_link.SetColors(kLinkColour, kLinkColour);
    m_link.SetHoverColor(kHoveredLinkColour);

    m_list.SubclassWindow(Item(kList));
    m_list.FillList(m_plugins);
    return true;
}

void CPluginsDialog::OnClicked(int id) {
    if (id == kSiteLink)
        OpenUrl(GetProductAddress(ProductAddress::PluginsSite));
}
