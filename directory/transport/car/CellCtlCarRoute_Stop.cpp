#include "directory/transport/car/CellCtlCarRoute_Stop.h"

#include "directory/transport/car/DetailMapToggle.h"

#include <sstream>

using namespace VeskCore;

CellCtlCarRoute_Stop::CellCtlCarRoute_Stop(std::shared_ptr<CarRouteState> state, int point)
    : ExtendedObject(state->GetDirectory(), false, state->GetPointSummary(point).instructionCount == 0),
      m_state(std::move(state)), m_point(point), m_isStart(m_state->CountRoutePoints(point) == 0) {}

bool CellCtlCarRoute_Stop::Offers(const IID& iid) const {
    if (iid == IDirectoryExpandableViewCellController::kIid)
        return !m_locked;
    if (iid == IDirectoryPrintableViewCellController::kIid ||
        iid == IDirectoryPrintCustomizationViewCellController::kIid)
        return m_isStart;
    return true;
}

HRESULT CellCtlCarRoute_Stop::OnClick(BSTR elementId) {
    return m_locked ? S_OK : ExpandableTransportCell::OnClick(elementId);
}

std::wstring CellCtlCarRoute_Stop::Describe(CellAdditionalContentType kind) const {
    std::wostringstream out;
    m_state->WritePointDescription(kind, out, m_point, IsExpanded());
    return out.str();
}

HRESULT CellCtlCarRoute_Stop::MakeClipboardContentText(BSTR* text) {
    return ApiResult(text, [&] { return Describe(CellAdditionalContentTypeClipboardRawText); });
}

HRESULT CellCtlCarRoute_Stop::MakeClipboardContentHTML(BSTR* html) {
    return ApiResult(html, [&] { return Describe(CellAdditionalContentTypeClipboardHTML); });
}

HRESULT CellCtlCarRoute_Stop::OnLink(BSTR link) {
    return ApiCall([&] { return m_state->GetDirectory().HandleLink(BstrView(link), false) ? S_OK : S_FALSE; });
}

HRESULT CellCtlCarRoute_Stop::FillContextMenu(BSTR, IMenu* menu) {
    return ApiCall([&] { m_state->AddCopyRouteCommand(menu); });
}

HRESULT CellCtlCarRoute_Stop::get_CanPrint(VARIANT_BOOL* can) {
    return ApiResult(can, [] { return true; });
}

HRESULT CellCtlCarRoute_Stop::MakePrintContent(BSTR* html) {
    return ApiResult(html, [&] {
        std::wostringstream out;
        m_state->WriteRouteDescription(CellAdditionalContentTypePrintHTML, out, true);
        return out.str();
    });
}

HRESULT CellCtlCarRoute_Stop::SetPrintFeedback(IUnknown* feedback) {
    return ApiCall([&] {
        if (feedback)
            m_state->GetDetailMapToggle().SetFeedback(QueryAs<VeskHidden::IPrintElementFeedback>(feedback));
    });
}

HRESULT CellCtlCarRoute_Stop::get_CommandCount(LONG* count) {
    return ApiResult(count, [] { return 1; });
}

HRESULT CellCtlCarRoute_Stop::GetCommand(LONG index, IControlAppearance** command) {
    return ApiResult(command, [&] {
        RequireArgument(index == 0);
        return &m_state->GetDetailMapToggle();
    });
}
