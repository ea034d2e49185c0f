#pragma once

#include "api/idl/PrintHidden.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"

/// The card of one route point, which unfolds into the directions from there to the next. That of the start prints the
/// whole route, and is the only one that offers the two interfaces for printing.
class CellCtlCarRoute_Stop final
    : public Object<VeskCore::IDirectoryViewCellController, VeskCore::IDirectoryExpandableViewCellController,
                    VeskCore::IDirectoryHTMLViewCellController, VeskCore::IDirectoryPrintableViewCellController,
                    VeskCore::IDirectoryClipboardViewCellController,
                    VeskHidden::IDirectoryPrintCustomizationViewCellController> {
public:
    /// `point` is an index of the directions. The card is folded at first.
    CellCtlCarRoute_Stop(std::shared_ptr<CarRouteState> state, int point);

    /// From now on it ignores clicks, and does not offer to expand or collapse.
    void LockExpanded() { m_locked = true; }

    HRESULT OnAttach(VeskCore::IDirectoryViewCell* cell) override;
    HRESULT OnDetach() override;

    HRESULT get_CanExpand(VARIANT_BOOL* can) override;
    HRESULT get_CanCollapse(VARIANT_BOOL* can) override;
    HRESULT Expand() override { return SetExpanded(true); }
    HRESULT Collapse() override { return SetExpanded(false); }

    HRESULT MakeContent(BSTR* html) override;
    HRESULT get_Images(VeskCore::IRasterSet** images) override;
    HRESULT OnSetCursor(BSTR elementId, VARIANT_BOOL* done) override;
    HRESULT OnLink(BSTR link) override;
    HRESULT OnClick(BSTR elementId) override;
    HRESULT FillContextMenu(BSTR elementId, VeskCore::IMenu* menu) override;
    HRESULT HitTest(BSTR, VeskCore::IHitTestFill*, VARIANT_BOOL*) override { return E_NOTIMPL; }

    HRESULT get_CanPrint(VARIANT_BOOL* can) override;
    HRESULT MakePrintContent(BSTR* html) override;
    HRESULT get_PrintImages(VeskCore::IRasterSet** images) override { return get_Images(images); }

    HRESULT MakeClipboardContentText(BSTR* text) override;
    HRESULT MakeClipboardContentHTML(BSTR* html) override;

    HRESULT SetPrintFeedback(IUnknown* feedback) override;
    HRESULT get_CommandCount(LONG* count) override;
    HRESULT GetCommand(LONG index, VeskCore::IControlAppearance** command) override;

private:
    bool Offers(const IID& iid) const override;
    HRESULT SetExpanded(bool expanded);
    HRESULT Describe(VeskCore::CellAdditionalContentType kind, BSTR* description);

    std::shared_ptr<CarRouteState> m_state;
    int m_point;
    bool m_isStart;
    bool m_hasDirections;
    bool m_expanded = false;
    bool m_locked = false;
    ComPtr<VeskCore::IDirectoryViewCell> m_viewCell;
};
