#include "directory/transport/cells/ExpandableTransportCell.h"

#include "directory/cells/DirectoryCellCtlStatic.h"

using namespace VeskCore;

HRESULT ExpandableTransportCell::OnAttach(IDirectoryViewCell* cell) {
    return AttachHtmlViewCell(m_viewCell, cell);
}

HRESULT ExpandableTransportCell::OnDetach() {
    m_viewCell = nullptr;
    return S_OK;
}

HRESULT ExpandableTransportCell::get_CanExpand(VARIANT_BOOL* can) {
    return ApiResult(can, [&] { return !m_isFixed && !m_expanded; });
}

HRESULT ExpandableTransportCell::get_CanCollapse(VARIANT_BOOL* can) {
    return ApiResult(can, [&] { return !m_isFixed && m_expanded; });
}

HRESULT ExpandableTransportCell::SetExpanded(bool expanded) {
    if (m_isFixed || m_expanded == expanded)
        return S_FALSE;

    m_expanded = expanded;
    return ApiCall([&] { UpdateViewCell(m_viewCell); });
}

std::wstring ExpandableTransportCell::OnPanel(std::wstring_view html, bool hasTopLine) const {
    std::wstring content = m_directory->GetCardStyle();
    if (m_expanded) {
        content += L"<div class='tr-card' vesk_full_h_print=1 style='";
        content += hasTopLine ? L"border-top: 1px solid #cbd2e3; " : L"";
        content += L"border-bottom: 1px solid #cbd2e3; background-color:#f6f6f6;'>";
    } else {
        content += L"<div class='tr-card tr-collapsed'>";
    }
    return content.append(html) + L"</div>";
}

HRESULT ExpandableTransportCell::get_Images(IRasterSet** images) {
    return ApiResult(images, [&] { return m_directory->GetImages(); });
}

HRESULT ExpandableTransportCell::OnSetCursor(BSTR, VARIANT_BOOL* done) {
    return ApiResult(done, [] { return false; });
}

HRESULT ExpandableTransportCell::OnClick(BSTR) {
    m_expanded = !m_expanded;
    return ApiCall([&] { Refresh(); });
}

void ExpandableTransportCell::Refresh() const {
    UpdateViewCell(m_viewCell);
    EnsureViewCellVisible(m_viewCell);
}

std::wstring MakeNumberedLink(std::wstring_view prefix, std::uint32_t number, std::wstring_view style,
                              std::wstring_view html, std::wstring_view attributes) {
    std::wstring link = L"<a href='";
    link.append(prefix).append(std::to_wstring(number)).append(L"' style='").append(style).append(L"'");
    link.append(attributes).append(L">");
    return link.append(html).append(L"</a>");
}
