#include "update/centre/lists/PackagesHTMLView.h"

#include "core/drawing/WindowPainting.h"
#include "core/text/Conversion.h"
#include "ui/html/archive/ZipArchive.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

namespace {

constexpr COLORREF kBorderColour = RGB(102, 153, 153);

const std::wstring kCheckBox = L"chk:";
const std::wstring kRow = L"pkgcell:";
const std::wstring kDescription = L"extinfo:";

/// The elements of a package on which a click opens its description.
const std::wstring kClickTargets[] = {L"msg:", kDescription, kRow, L"pkgtitle:", L"msg_size:", L"pkgdate:"};

std::optional<std::wstring> FindClickedPackage(const std::wstring& elementId) {
    for (const std::wstring& prefix : kClickTargets) {
        if (elementId.starts_with(prefix))
            return elementId.substr(prefix.size());
    }
    return std::nullopt;
}

} // namespace

HtmlUi::ZipArchivePathAdapter& GetUpdatePages() {
    static const auto pages = HtmlUi::GetResourceArchive().GetAdapter(L"UpdateUI/");
    return *pages;
}

PackagesHTMLView::PackagesHTMLView(HWND placeholder, IListener* listener)
    : HtmlWindow(
          placeholder, GetUpdatePages().Images(), [] { return L"<html><body></body></html>"; }, nullptr, WS_BORDER),
      m_listener(listener) {}

void PackagesHTMLView::SetContent(const std::wstring& page) {
    Show(page);
}

void PackagesHTMLView::SetElementHtml(const std::wstring& elementId, const std::wstring& html) {
    GetElement().ModifyHTML(elementId, HtmlPlace::Content, html);
    Repaint();
}

void PackagesHTMLView::EnsureElementVisible(const std::wstring& elementId) {
    GetElement().EnsureVisible(elementId);
    Repaint();
}

void PackagesHTMLView::SetChecked(const std::wstring& fullName, bool checked) {
    SetFlag(fullName, "checked", checked);
}

void PackagesHTMLView::SetCheckEnabled(const std::wstring& fullName, bool enabled) {
    SetFlag(fullName, "disabled", !enabled);
}

void PackagesHTMLView::SetFlag(const std::wstring& fullName, std::string_view attribute, bool set) {
    const HtmlElement checkBox = GetElement().FindElementById(kCheckBox + fullName);
    if (set)
        checkBox.SetAttribute(attribute, "true");
    else
        checkBox.RemoveAttribute(attribute);
    Repaint();
}

void PackagesHTMLView::SetDetailsVisible(const std::wstring& fullName, bool visible) {
    GetElement().SetStyleAttribute(kDescription + fullName, "visibility", visible ? L"visible" : L"collapse");
    Repaint();
}

void PackagesHTMLView::ShowPackageRow(const std::wstring& fullName) {
    EnsureElementVisible(kRow + fullName);
    EnsureElementVisible(kDescription + fullName);
}

std::optional<std::wstring> PackagesHTMLView::FindCheckedPackage(const std::wstring& elementId) {
    return elementId.starts_with(kCheckBox) ? std::optional(elementId.substr(kCheckBox.size())) : std::nullopt;
}

LRESULT PackagesHTMLView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_NCPAINT)
        return HtmlWindow::OnMessage(message, wParam, lParam);
    // It also paints the scroll bars.
    const LRESULT result = HtmlWindow::OnMessage(message, wParam, lParam);
    PaintBorder(Handle(), kBorderColour);
    return result;
}

void PackagesHTMLView::OnLink(const std::wstring& href) {
    if (m_listener)
        m_listener->OnLinkClicked(href);
}

void PackagesHTMLView::OnButton(const std::wstring& id) {
    if (m_listener)
        m_listener->OnButtonClicked(id);
}

void SelectablePackagesHTMLView::ToggleDetails(const std::wstring& fullName) {
    const std::wstring opened = fullName == m_openPackage ? L"" : fullName;
    SetDetailsVisible(std::exchange(m_openPackage, opened), false);
    if (!opened.empty())
        SetDetailsVisible(opened, true);
    ShowPackageRow(fullName);
}

void SelectablePackagesHTMLView::OnUnusedClick(POINT point) {
    for (HtmlElement element = GetElement().FindElementAtPoint(point.x, point.y); element; element = element.Parent()) {
        if (const auto package = FindClickedPackage(AnsiToWide(element.Attribute("id").value_or(""))))
            return ToggleDetails(*package);
    }
}
