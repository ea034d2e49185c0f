#pragma once

#include "directory/transport/DirectoryTransport.h"

/// What the cards of lines, of ways and of the points of a car route share: a click anywhere expands or collapses it,
/// and it can be printed while it is expanded. It counts as a result.
class ExpandableTransportCell
    : public Object<VeskCore::IDirectoryViewCellController, VeskCore::IDirectoryExpandableViewCellController,
                    VeskCore::IDirectoryHTMLViewCellController, VeskCore::IDirectoryPrintableViewCellController> {
public:
    /// E_FAIL while it has a cell, and E_INVALIDARG for one that shows no HTML.
    HRESULT OnAttach(VeskCore::IDirectoryViewCell* cell) override;
    HRESULT OnDetach() override;

    HRESULT get_CanExpand(VARIANT_BOOL* can) override;
    HRESULT get_CanCollapse(VARIANT_BOOL* can) override;
    /// S_FALSE when it is so already.
    HRESULT Expand() override { return SetExpanded(true); }
    HRESULT Collapse() override { return SetExpanded(false); }

    HRESULT MakeContent(BSTR* html) override {
        return ApiResult(html, [&] { return MakeHtml(); });
    }
    HRESULT get_Images(VeskCore::IRasterSet** images) override;
    HRESULT OnSetCursor(BSTR elementId, VARIANT_BOOL* done) override;
    HRESULT OnClick(BSTR elementId) override;
    HRESULT FillContextMenu(BSTR, VeskCore::IMenu*) override { return E_NOTIMPL; }
    HRESULT HitTest(BSTR, VeskCore::IHitTestFill*, VARIANT_BOOL*) override { return E_NOTIMPL; }

    HRESULT get_CanPrint(VARIANT_BOOL* can) override { return get_CanCollapse(can); }
    HRESULT MakePrintContent(BSTR* html) override { return MakeContent(html); }
    HRESULT get_PrintImages(VeskCore::IRasterSet** images) override { return get_Images(images); }

protected:
    /// One that `isFixed` has nothing to unfold.
    ExpandableTransportCell(DirectoryTransport& directory, bool expanded, bool isFixed = false)
        : m_directory(&directory), m_expanded(expanded), m_isFixed(isFixed) {}

    /// May throw.
    virtual std::wstring MakeHtml() = 0;
    /// Without `hasTopLine` the panel of an expanded card is open at its top.
    std::wstring OnPanel(std::wstring_view html, bool hasTopLine) const;

    bool IsExpanded() const { return m_expanded; }
    /// After a change of its size: shows it anew, and all of it.
    void Refresh() const;

    DirectoryTransport& GetDirectory() const { return *m_directory.Get(); }
    BaseViewThreadContext& GetContext() const { return m_directory->GetContext(); }

private:
    HRESULT SetExpanded(bool expanded);

    ComPtr<DirectoryTransport> m_directory;
    ComPtr<VeskCore::IDirectoryViewCell> m_viewCell;
    bool m_expanded;
    bool m_isFixed;
};

/// Inside the tag of an element that is left out on paper.
constexpr std::wstring_view kScreenOnly = L" vesk_purpose='display-only'";

/// An anchor around HTML. The target is the prefix and the number; the attributes begin with a blank.
std::wstring MakeNumberedLink(std::wstring_view prefix, std::uint32_t number, std::wstring_view style,
                              std::wstring_view html, std::wstring_view attributes = {});
