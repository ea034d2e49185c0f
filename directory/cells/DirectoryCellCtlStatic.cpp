#include "directory/cells/DirectoryCellCtlStatic.h"

#include "api/util/ApiCall.h"

using namespace VeskCore;

namespace {

std::optional<std::wstring> FalseIfEmpty(const std::wstring& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

} // namespace

void DirectoryCellCtlStatic::SetClipboardContent(std::wstring text, std::wstring html) {
    m_clipboardText = std::move(text);
    m_clipboardHtml = std::move(html);
}

void DirectoryCellCtlStatic::Rebuild() {
    m_content.clear();
    UpdateViewCell(m_viewCell);
}

HRESULT DirectoryCellCtlStatic::OnAttach(IDirectoryViewCell* cell) {
    m_viewCell = cell;
    return S_OK;
}

HRESULT DirectoryCellCtlStatic::OnDetach() {
    m_viewCell = nullptr;
    return S_OK;
}

HRESULT DirectoryCellCtlStatic::MakeContent(BSTR* html) {
    return ApiResult(html, [&] {
        if (m_content.empty())
            BuildContent();
        return FalseIfEmpty(m_content);
    });
}

HRESULT DirectoryCellCtlStatic::get_Images(IRasterSet** images) {
    return m_images ? ApiResult(images, [&] { return m_images; }) : E_NOTIMPL;
}

HRESULT DirectoryCellCtlStatic::OnSetCursor(BSTR, VARIANT_BOOL*) {
    return E_NOTIMPL;
}

HRESULT DirectoryCellCtlStatic::OnLink(BSTR) {
    return S_FALSE;
}

HRESULT DirectoryCellCtlStatic::OnClick(BSTR) {
    return E_NOTIMPL;
}

HRESULT DirectoryCellCtlStatic::FillContextMenu(BSTR, IMenu*) {
    return E_NOTIMPL;
}

HRESULT DirectoryCellCtlStatic::HitTest(BSTR, IHitTestFill*, VARIANT_BOOL*) {
    return E_NOTIMPL;
}

HRESULT DirectoryCellCtlStatic::get_Flags(LONG* flags) {
    return ApiResult(flags, [] { return DirectoryViewCellControllerFlagNonCountable; });
}

HRESULT DirectoryCellCtlStatic::put_Flags(LONG) {
    return E_NOTIMPL;
}

HRESULT DirectoryCellCtlStatic::MakeClipboardContentText(BSTR* text) {
    return ApiResult(text, [&] { return FalseIfEmpty(m_clipboardText); });
}

HRESULT DirectoryCellCtlStatic::MakeClipboardContentHTML(BSTR* html) {
    return ApiResult(html, [&] { return FalseIfEmpty(m_clipboardHtml); });
}

ComPtr<IDirectoryViewCellController> CreateStaticCell(std::wstring html, std::wstring clipboardText,
                                                      std::wstring clipboardHtml) {
    const auto cell = MakeObject<DirectoryCellCtlStatic>();
    cell->SetContent(std::move(html));
    cell->SetClipboardContent(std::move(clipboardText), std::move(clipboardHtml));
    return cell;
}

HRESULT AttachHtmlViewCell(ComPtr<IDirectoryViewCell>& attached, IDirectoryViewCell* cell) {
    if (attached)
        return E_FAIL;
    if (!QueryAs<IDirectoryHTMLViewCell>(cell))
        return E_INVALIDARG;

    attached = cell;
    return S_OK;
}

void UpdateViewCell(const ComPtr<IDirectoryViewCell>& cell) {
    if (const auto html = cell.As<IDirectoryHTMLViewCell>())
        html->Update();
}

void EnsureViewCellVisible(const ComPtr<IDirectoryViewCell>& cell) {
    ComPtr<IDirectoryView> view;
    if (cell && SUCCEEDED(cell->get_View(view.Receive())) && view)
        view->EnsureVisible(cell.Get());
}
