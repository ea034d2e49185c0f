#include "map/ui/measure/MesuareDlg.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "map/ui/MapView.h"
#include "map/ui/measure/MeasureText.h"
#include "map/view/tools/JQToolMeaser.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/MapPanelText.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/ribbon/ISearchingGroup.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

namespace {

constexpr int kClearButton = 1052;
constexpr int kReadOut = 1054;
constexpr int kNodesBox = 1069;
constexpr int kSearchLink = 1072;

constexpr UINT kClearPicture = 302;

constexpr RECT kToolIconRect{5, 5, 37, 37};
/// Leaves the bar that tells of the search circle free.
constexpr int kDistanceFromMapTop = 33;
/// On a map that is too narrow for the dialog beside its tool panel. That bar may have two rows there.
constexpr int kGapUnderTools = 16;

constexpr UINT_PTR kHighlightTimer = 1;
constexpr UINT kHighlightTime = 1200;

/// Numbers of texts and of a picture.
struct ToolLook {
    UINT title;
    UINT valueName;
    UINT hint;
    UINT icon;
};

constexpr ToolLook kRulerLook{.title = MapPanelText::kRulerTitle,
                              .valueName = MapPanelText::kDistance,
                              .hint = MapPanelText::kRulerHint,
                              .icon = 286};
constexpr ToolLook kCircleLook{.title = MapPanelText::kCircleTitle,
                               .valueName = MapPanelText::kRadius,
                               .hint = MapPanelText::kCircleHint,
                               .icon = 319};

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.width = 280,
            .height = 28,
            .items = {Label(kReadOut, {}, {36, 2, 240, 8}, SS_NOPREFIX | SS_CENTERIMAGE),
                      CheckBox(kNodesBox, LoadStringResource(MapPanelText::kShowNodes), {36, 12, 84, 10}),
                      Hidden(Label(kSearchLink, LoadStringResource(MapPanelText::kSearchInCircle), {36, 14, 179, 10})),
                      Button(kClearButton, LoadStringResource(MapPanelText::kClear), {222, 12, 54, 13})},
            .exStyle = WS_EX_TOOLWINDOW,
            .helpPage = L"map.html#measuring"};
}

} // namespace

MesuareDlg::MesuareDlg(MapView& map) : m_map(map) {}

void MesuareDlg::SetTool(jqMap::IJQTool* tool) {
    m_tool = nullptr;
    if (!tool) {
        ShowWindow(Handle(), SW_HIDE);
        return;
    }
    if (!Handle() && !Create(MakeTemplate(), m_map.Handle(), &m_map.GetContext().GetMessageLoopImitation()))
        throw std::runtime_error("Can't create the measure dialog");

    m_tool = tool;
    LayOutForTool();
    Reposition();
    ShowWindow(Handle(), SW_SHOWNA);
}

jqMap::JQToolMeaser* MesuareDlg::GetRuler() const {
    return dynamic_cast<jqMap::JQToolMeaser*>(m_tool);
}

bool MesuareDlg::OnInitDialog() {
    const HICON clearIcon = LoadSharedIcon(nullptr, kClearPicture);
    SendDlgItemMessageW(Handle(), kClearButton, BM_SETIMAGE, 0, reinterpret_cast<LPARAM>(clearIcon));

    const COLORREF accent = GetVeskPaintManager().GetColours().accent;
    m_link.SubclassWindow(GetDlgItem(Handle(), kSearchLink));
    m_link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_UNDERLINEHOVER | HLINK_NOTOOLTIP);
    m_link.SetColors(accent, accent);
    m_link.SetHoverColor(accent);

    CentreOverMap();
    return false;
}

void MesuareDlg::LayOutForTool() {
    jqMap::JQToolMeaser* ruler = GetRuler();
    const ToolLook& look = ruler ? kRulerLook : kCircleLook;
    SetWindowTextW(Handle(), LoadStringResource(look.title).c_str());
    m_toolIcon = CXTPImage::FromResource(nullptr, look.icon);
    InvalidateRect(Handle(), &kToolIconRect, TRUE);

    ShowItem(kSearchLink, false);
    ShowItem(kNodesBox, ruler != nullptr);
    if (ruler)
        CheckDlgButton(Handle(), kNodesBox, ruler->GetGraphic().GetShowAllLabels() ? BST_CHECKED : BST_UNCHECKED);
}

void MesuareDlg::ShowValue(double length, double metresPerUnit) {
    if (!m_tool)
        return;
    jqMap::JQToolMeaser* ruler = GetRuler();
    const ToolLook& look = ruler ? kRulerLook : kCircleLook;
    const double metres = length * metresPerUnit;
    const bool isEmpty = ruler ? ruler->GetGraphic().GetVertices().empty() : metres == 0;

    ShowItem(kSearchLink, !ruler && !isEmpty);
    if (isEmpty)
        SetReadOut(LoadStringResource(look.hint), GetVeskPaintManager().GetRegularFont());
    else
        SetReadOut(LoadStringResource(look.valueName) + L": " + FormatWalk(metres),
                   GetVeskPaintManager().GetValueFont());
}

void MesuareDlg::SetReadOut(const std::wstring& text, HFONT font) {
    if (text == GetDlgItemTextW(Handle(), kReadOut))
        return;
    SendDlgItemMessageW(Handle(), kReadOut, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    SetDlgItemTextW(Handle(), kReadOut, text.c_str());
}

void MesuareDlg::ShowItem(int id, bool show) {
    ShowWindow(GetDlgItem(Handle(), id), show ? SW_SHOWNA : SW_HIDE);
}

// Its place

void MesuareDlg::CentreOverMap() {
    const RECT map = WindowRectOf(m_map.Handle()), frame = WindowRectOf(GetAncestor(m_map.Handle(), GA_ROOT));
    const int width = Width(WindowRectOf(Handle()));

    // Where it is wider than the map, it reaches over the directory and not out of the frame.
    const int centred = map.left + (Width(map) - width) / 2;
    const int left = std::max(std::min(centred, frame.right - width), frame.left) - map.left;

    const RECT tools = m_map.GetToolPanelRect();
    const int top = left + width > tools.left ? tools.bottom + kGapUnderTools : kDistanceFromMapTop;
    m_offset = {left, top + (HasDisplay() ? GetSystemMetrics(SM_CYCAPTION) : 0)};
}

void MesuareDlg::RememberOffset() {
    const RECT map = WindowRectOf(m_map.Handle()), own = WindowRectOf(Handle());
    m_offset = POINT{own.left - map.left, own.top - map.top};
}

void MesuareDlg::Reposition() {
    if (!m_tool)
        return;
    const RECT map = WindowRectOf(m_map.Handle());
    RECT own = WindowRectOf(Handle());
    OffsetRect(&own, map.left + m_offset.x - own.left, map.top + m_offset.y - own.top);
    MoveWindowTo(Handle(), MoveInto(WorkAreaOf(own), own));
}

void MesuareDlg::OnFrameShow(bool shown) {
    if (m_tool)
        ShowWindow(Handle(), shown ? SW_SHOWNA : SW_HIDE);
}

// Input

BOOL MesuareDlg::PreTranslateMessage(MSG* message) {
    const bool isOwn = message->hwnd == Handle() || IsChild(Handle(), message->hwnd);
    if (!isOwn || message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
        return VeskModelessDialogBase::PreTranslateMessage(message);

    PostMessageW(m_map.Handle(), WM_KEYDOWN, VK_ESCAPE, 0);
    SetFocus(m_map.Handle());
    return TRUE;
}

INT_PTR MesuareDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
        if (const PaintScope dc(Handle()); m_toolIcon)
            m_toolIcon->Draw(dc, kToolIconRect);
        return TRUE;
    case WM_MOVE:
        if (m_tool)
            RememberOffset();
        break;
    case WM_COMMAND: OnCommand(LOWORD(wParam)); break;
    case WM_TIMER: EndHighlight(); return TRUE;
    case WM_DESTROY: m_tool = nullptr; break;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

void MesuareDlg::OnCommand(int id) {
    if (id == kClearButton)
        Clear();
    else if (id == kSearchLink)
        SearchInCircle();
    else if (jqMap::JQToolMeaser* ruler = GetRuler(); ruler && id == kNodesBox)
        ruler->GetGraphic().SetShowAllLabels(IsDlgButtonChecked(Handle(), kNodesBox) == BST_CHECKED);
}

void MesuareDlg::OnCancel() {
    m_map.SelectDefaultTool(true);
}

void MesuareDlg::Clear() {
    if (m_tool)
        m_tool->Reset();
    ShowValue(0, 0);
    SetFocus(m_map.Handle());
}

void MesuareDlg::SearchInCircle() {
    VeskMainRibbonBar& ribbon = m_map.GetContext().GetMainRibbonBar();
    VeskRibbonTab* tab = ribbon.TabByTag(VeskMainRibbonBar::kSearchTabTag);
    if (!tab)
        return;
    ribbon.SelectTab(*tab);

    VeskRibbonGroup* group = tab->GroupByTag(ISearchingGroup::kMainGroupTag);
    if (auto* search = dynamic_cast<ISearchingGroup*>(group)) {
        ribbon.SetHighlightedGroup(group);
        SetTimer(Handle(), kHighlightTimer, kHighlightTime, nullptr);
        search->DoSearch();
    }
}

void MesuareDlg::EndHighlight() {
    KillTimer(Handle(), kHighlightTimer);
    m_map.GetContext().GetMainRibbonBar().SetHighlightedGroup(nullptr);
}
