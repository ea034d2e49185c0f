#pragma once

#include "api/idl/PrintHidden.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"
#include "directory/transport/cells/ExpandableTransportCell.h"

/// The card of one route point, which unfolds into the directions from there to the next. That of the start prints the
/// whole route, and is the only one that offers the two interfaces for printing.
class CellCtlCarRoute_Stop final
    : public ExtendedObject<ExpandableTransportCell, VeskCore::IDirectoryClipboardViewCellController,
                            VeskHidden::IDirectoryPrintCustomizationViewCellController> {
public:
    /// `point` is an index of the directions. The card is folded at first.
    CellCtlCarRoute_Stop(std::shared_ptr<CarRouteState> state, int point);

    /// From now on it ignores clicks, and does not offer to expand or collapse.
    void LockExpanded() { m_locked = true; }

    HRESULT OnLink(BSTR link) override;
    HRESULT OnClick(BSTR elementId) override;
    HRESULT FillContextMenu(BSTR elementId, VeskCore::IMenu* menu) override;

    HRESULT get_CanPrint(VARIANT_BOOL* can) override;
    HRESULT MakePrintContent(BSTR* html) override;

    HRESULT MakeClipboardContentText(BSTR* text) override;
    HRESULT MakeClipboardContentHTML(BSTR* html) override;

    HRESULT SetPrintFeedback(IUnknown* feedback) override;
    HRESULT get_CommandCount(LONG* count) override;
    HRESULT GetCommand(LONG index, VeskCore::IControlAppearance** command) override;

private:
    bool Offers(const IID& iid) const override;
    std::wstring MakeHtml() override { return Describe(VeskCore::CellAdditionalContentTypeViewHTML); }
    std::wstring Describe(VeskCore::CellAdditionalContentType kind) const;

    std::shared_ptr<CarRouteState> m_state;
    int m_point;
    bool m_isStart;
    bool m_locked = false;
};
