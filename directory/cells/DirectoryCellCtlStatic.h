#pragma once

#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "platform/objects/Object.h"

#include <string>

/// The base of a cell whose HTML is made once and kept. It does not count as a result, and answers E_NOTIMPL to the
/// pointer. Further interfaces are added as ExtendedObject<DirectoryCellCtlStatic, ...>.
class DirectoryCellCtlStatic
    : public Object<VeskCore::IDirectoryViewCellController, VeskCore::IDirectoryHTMLViewCellController,
                    VeskCore::IDirectoryViewCellControllerProp, VeskCore::IDirectoryClipboardViewCellController> {
public:
    void SetContent(std::wstring html) { m_content = std::move(html); }
    void SetClipboardContent(std::wstring text, std::wstring html);
    void SetImages(ComPtr<VeskCore::IRasterSet> images) { m_images = std::move(images); }

    HRESULT OnAttach(VeskCore::IDirectoryViewCell* cell) override;
    HRESULT OnDetach() override;

    /// S_FALSE when the content stays empty.
    HRESULT MakeContent(BSTR* html) override;
    /// E_NOTIMPL unless some were set.
    HRESULT get_Images(VeskCore::IRasterSet** images) override;
    HRESULT OnSetCursor(BSTR elementId, VARIANT_BOOL* done) override;
    /// S_FALSE: the link is not the cell's.
    HRESULT OnLink(BSTR link) override;
    HRESULT OnClick(BSTR elementId) override;
    HRESULT FillContextMenu(BSTR elementId, VeskCore::IMenu* menu) override;
    HRESULT HitTest(BSTR elementId, VeskCore::IHitTestFill* tip, VARIANT_BOOL* done) override;

    HRESULT get_Flags(LONG* flags) override;
    HRESULT put_Flags(LONG flags) override;

    /// S_FALSE when none was set.
    HRESULT MakeClipboardContentText(BSTR* text) override;
    HRESULT MakeClipboardContentHTML(BSTR* html) override;

protected:
    /// Called while the content is empty, to set it. May throw.
    virtual void BuildContent() {}

    /// Forgets the content, so that it is built and shown anew.
    void Rebuild();
    /// Null while the cell is in no grid.
    const ComPtr<VeskCore::IDirectoryViewCell>& GetViewCell() const { return m_viewCell; }

private:
    std::wstring m_content;
    std::wstring m_clipboardText;
    std::wstring m_clipboardHtml;
    ComPtr<VeskCore::IRasterSet> m_images;
    ComPtr<VeskCore::IDirectoryViewCell> m_viewCell;
};

ComPtr<VeskCore::IDirectoryViewCellController> CreateStaticCell(std::wstring html, std::wstring clipboardText = {},
                                                                std::wstring clipboardHtml = {});

/// The OnAttach of a controller that serves one cell: E_FAIL while it has one, E_INVALIDARG for one that shows no HTML.
HRESULT AttachHtmlViewCell(ComPtr<VeskCore::IDirectoryViewCell>& attached, VeskCore::IDirectoryViewCell* cell);

// For any controller. Both do nothing for a cell that is null or has left its grid.

/// The grid asks for the content again before it next paints the cell.
void UpdateViewCell(const ComPtr<VeskCore::IDirectoryViewCell>& cell);
void EnsureViewCellVisible(const ComPtr<VeskCore::IDirectoryViewCell>& cell);
