#include "ui/search/rubrictree/VeskRubricatorDlg.h"

#include "core/Exceptions.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "strings/CatalogueText.h"
#include "ui/search/rubrics/Rubrics.h"

namespace {

constexpr int kSearchField = 1049;
constexpr int kHint = 1073;
constexpr int kCancelButton = 1082;

constexpr POINT kLeastSize{280, 250};
constexpr int kRightMargin = 20;
constexpr int kGapUnderHint = 5;
constexpr int kGapAroundButtons = 10;

} // namespace

VeskRubricatorDlg::VeskRubricatorDlg(City& city, std::unique_ptr<RubricatorDlgFillModal> filler, HWND owner,
                                     std::wstring initialText)
    : ModalDialog(owner), m_city(city), m_filler(std::move(filler)), m_initialText(std::move(initialText)) {}

void VeskRubricatorDlg::Choose(std::uint32_t rubric) {
    m_rubricId = rubric;
    EndDialog(rubric ? IDOK : IDCANCEL);
}

DialogTemplate VeskRubricatorDlg::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = LoadStringResource(CatalogueText::kTreeTitle),
            .style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME,
            .width = 284,
            .height = 215,
            .items = {Label(kNoId, LoadStringResource(CatalogueText::kTreeSearch), {4, 4, 25, 12}, SS_CENTERIMAGE),
                      Edit(kSearchField, {30, 3, 124, 13}),
                      Label(kHint, LoadStringResource(CatalogueText::kTreeHint), {30, 18, 247, 8}, SS_ENDELLIPSIS),
                      Button(IDOK, LoadStringResource(CatalogueText::kTreeOk), {45, 194, 50, 14}),
                      Button(kCancelButton, LoadStringResource(CatalogueText::kTreeCancel), {183, 194, 50, 14})}};
}

bool VeskRubricatorDlg::OnInitDialog() {
    if (!m_filler)
        throw Tesvil::exception("Non - valid rubricator filler");
    SetRubricatorIcon(Handle());
    SetText(kSearchField, m_initialText);

    m_tree = std::make_unique<VeskCustomTreeCtrl>(*m_filler);
    m_tree->CreateIn(Handle(), ClientRectOf(Handle()), WS_EX_CLIENTEDGE);
    // Tab leads from the field to the tree, as the eye does.
    SetWindowPos(m_tree->Handle(), Item(kHint), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    LayOut();

    m_filler->SetDialog(this);
    m_filler->Reset(*m_tree, m_city);
    m_filler->FillTree(m_initialText, 0);
    return true;
}

void VeskRubricatorDlg::OnClicked(int id) {
    if (id == kCancelButton)
        OnCancel();
}

INT_PTR VeskRubricatorDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETMINMAXINFO)
        reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = kLeastSize;
    else if (message == WM_SIZE && m_tree)
        LayOut();
    else if (message == WM_COMMAND && wParam == MAKEWPARAM(kSearchField, EN_CHANGE) && m_tree)
        m_filler->FillTree(ToLowerRu(GetText(kSearchField)), 0);
    else
        return ModalDialog::OnMessage(message, wParam, lParam);
    return TRUE;
}

void VeskRubricatorDlg::LayOut() {
    const RECT client = ClientRectOf(Handle());
    for (const int id : {kSearchField, kHint}) {
        RECT rect = ItemRect(id);
        rect.right = client.right - kRightMargin;
        MoveWindowTo(Item(id), rect);
    }

    const int quarter = client.right / 4;
    CentreButton(IDOK, quarter, client.bottom - kGapAroundButtons);
    CentreButton(kCancelButton, 3 * quarter, client.bottom - kGapAroundButtons);
    MoveWindowTo(m_tree->Handle(),
                 {0, ItemRect(kHint).bottom + kGapUnderHint, client.right, ItemRect(IDOK).top - kGapAroundButtons});
}

void VeskRubricatorDlg::CentreButton(int id, int x, int bottom) {
    const RECT rect = ItemRect(id);
    MoveWindow(Item(id), x - Width(rect) / 2, bottom - Height(rect), Width(rect), Height(rect), TRUE);
}
