#include "directory/transport/car/CellCtlCarRoute_Stop.h"

#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/transport/car/DetailMapToggle.h"

#include <sstream>

using namespace VeskCore;

CellCtlCarRoute_Stop::CellCtlCarRoute_Stop(std::shared_ptr<CarRouteState> state, int point)
    : m_state(std::move(state)), m_point(point), m_isStart(m_state->CountRoutePoints(point) == 0),
      m_hasDirections(m_state->GetPointSummary(point).instructionCount > 0) {}

bool CellCtlCarRoute_Stop::Offers(const IID& iid) const {
    if (iid == IDirectoryExpandableViewCellController::kIid)
        return !m_locked;
    if (iid == IDirectoryPrintableViewCellController::kIid ||
        iid == IDirectoryPrintCustomizationViewCellController::kIid)
        return m_isStart;
    return true;
}

HRESULT CellCtlCarRoute_Stop::OnAttach(IDirectoryViewCell* cell) {
    return AttachHtmlViewCell(m_viewCell, cell);
}

HRESULT CellCtlCarRoute_Stop::OnDetach() {
    m_viewCell = nullptr;
    return S_OK;
}

HRESULT CellCtlCarRoute_Stop::get_CanExpand(VARIANT_BOOL* can) {
    return ApiResult(can, [&] { return m_hasDirections && !m_expanded; });
}

HRESULT CellCtlCarRoute_Stop::get_CanCollapse(VARIANT_BOOL* can) {
    return ApiResult(can, [&] { return m_hasDirections && m_expanded; });
}

HRESULT CellCtlCarRoute_Stop::SetExpanded(bool expanded) {
    if (!m_hasDirections || m_expanded == expanded)
        return S_FALSE;

    m_expanded = expanded;
    return ApiCall([&] { UpdateViewCell(m_viewCell); });
}

HRESULT CellCtlCarRoute_Stop::OnClick(BSTR) {
    if (m_locked)
        return S_OK;

    m_expanded = !m_expanded;
    return ApiCall([&] {
        UpdateViewCell(m_viewCell);
        EnsureViewCellVisible(m_viewCell);
    });
}

HRESULT CellCtlCarRoute_Stop::Describe(CellAdditionalContentType kind, BSTR* description) {
    return ApiResult(description, [&] {
        std::wostringstream out;
        m_state->WritePointDescription(kind, out, m_point, m_expanded);
        return out.str();
    });
}

HRESULT CellCtlCarRoute_Stop::MakeContent(BSTR* html) {
    return Describe(CellAdditionalContentTypeViewHTML, html);
}

HRESULT CellCtlCarRoute_Stop::MakeClipboardContentText(BSTR* text) {
    return Describe(CellAdditionalContentTypeClipboardRawText, text);
}

HRESULT CellCtlCarRoute_Stop::MakeClipboardContentHTML(BSTR* html) {
    return Describe(CellAdditionalContentTypeClipboardHTML, html);
}

HRESULT CellCtlCarRoute_Stop::get_Images(IRasterSet** images) {
    return ApiResult(images, [&] { return m_state->GetDirectory().GetImages(); });
}

HRESULT CellCtlCarRoute_Stop::OnSetCursor(BSTR, VARIANT_BOOL* done) {
    return ApiResult(done, [] { return false; });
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
