#include "ui/search/routes/RouteStopRows.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "map/ui/RouteSearchState.h"
#include "platform/windows/Input.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/WindowIcons.h"
#include "platform/windows/controls/Look.h"
#include "strings/RouteSearchText.h"
#include "ui/search/routes/RouteSettingsSearchCtrl.h"
#include "ui/search/routes/RouteStopImage.h"

namespace {

constexpr int kRowCount = 4;

constexpr int kScrollBarId = 1094;

// The ids of the first row's controls; those of the other rows follow each.
constexpr int kRemoveId = 1102;
constexpr int kUpId = 1106;
constexpr int kDownId = 1110;
constexpr int kImageId = 1133;
constexpr int kFieldId = 1140;

constexpr int kUpIcon = 720;
constexpr int kDownIcon = 721;
constexpr int kRemoveIcon = 723;

// In pixels
constexpr int kGap = 3;
constexpr int kFrameBorder = 1;
constexpr int kFrameMargin = 8;
constexpr int kScrollBarWidth = 10;

HWND PrepareButton(HWND dialog, int id, int icon) {
    SendDlgItemMessageW(dialog, id, BM_SETIMAGE, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, icon)));
    return GetDlgItem(dialog, id);
}

void Show(HWND window, bool shown) {
    ShowWindow(window, shown ? SW_SHOWNA : SW_HIDE);
}

} // namespace

struct RouteStopRows::Row {
    Row(BaseViewThreadContext& context, RouteSearchState& route, HWND dialog, int number)
        : image(route.GetTransportRasterSet()), field(context, route),
          remove(PrepareButton(dialog, kRemoveId + number, kRemoveIcon)),
          up(PrepareButton(dialog, kUpId + number, kUpIcon)), down(PrepareButton(dialog, kDownId + number, kDownIcon)) {
        image.SubclassWindow(GetDlgItem(dialog, kImageId + number));
        image.SetNumber(0);

        if (!field.Create({.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_GROUP,
                           .exStyle = WS_EX_CLIENTEDGE,
                           .parent = dialog,
                           .id = kFieldId + number}))
            throw Tesvil::exception("can't create search field");
    }

    RouteStopImage image;
    RouteSettingsSearchCtrl field;
    HWND remove;
    HWND up;
    HWND down;
    bool movesUp = false;
    bool movesDown = false;
};

void RouteStopRows::AddItemsTo(DialogTemplate& layout) {
    using namespace DialogItems;
    layout.items.push_back(Make(WC_SCROLLBAR, kScrollBarId, {}, {}, SBS_VERT));
    for (int number = 0; number < kRowCount; ++number) {
        layout.items.push_back(Label(kImageId + number, {}, {}));
        for (const int first : {kRemoveId, kUpId, kDownId})
            layout.items.push_back(Button(first + number, {}, {}));
    }
}

RouteStopRows::RouteStopRows(BaseViewThreadContext& context, RouteSearchState& route, HWND dialog, HWND before)
    : m_list(route.GetStopList()), m_dialog(dialog), m_scrollBar(GetDlgItem(dialog, kScrollBarId)),
      m_rowHeight(Height(WindowRectOf(before))) {
    // On the ribbon stops come first; here they come after the streets of their names.
    const auto client = CreateRouteStopSearchClient(context.GetCity().GetUniSearchData());
    for (int number = 0; number < kRowCount; ++number) {
        RouteSettingsSearchCtrl& field =
            m_rows.emplace_back(std::make_unique<Row>(context, route, dialog, number))->field;
        field.Init(client);
        SetWindowPos(field.Handle(), std::exchange(before, field.Handle()), 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
}

RouteStopRows::~RouteStopRows() = default;

// Filling

void RouteStopRows::Refresh(bool force) {
    m_firstVisible = std::min(m_firstVisible, GetLastPosition());

    const Shown wanted{ChoosePoints(), m_list.GetCount(), m_list.IsPublicTransport()};
    if (std::exchange(m_shown, wanted) == wanted && !force)
        return;

    for (int number = 0; number < kRowCount; ++number)
        FillRow(number);
    FitFrame();
}

std::vector<int> RouteStopRows::ChoosePoints() const {
    if (m_list.IsPublicTransport())
        return {m_list.GetStartIndex(), m_list.GetFinishIndex()};

    std::vector<int> points(std::min(kRowCount, m_list.GetCount() - m_firstVisible));
    std::iota(points.begin(), points.end(), m_firstVisible);
    return points;
}

/// A row that stays is not hidden in between: it may have the keyboard.
void RouteStopRows::FillRow(int number) {
    Row& row = *m_rows[number];
    const bool used = number < std::ssize(m_shown.points);
    const int place = m_shown.publicTransport ? number : m_firstVisible + number;
    const int lastPlace = m_shown.publicTransport ? 1 : m_shown.count - 1;

    row.field.BindToStop(used ? m_shown.points[number] : RouteSettingsSearchCtrl::kUnbound);
    row.field.SetHint(LoadStringResource(place == 0 ? RouteSearchText::kStartHint : RouteSearchText::kFinishHint));
    row.image.SetNumber(place);
    row.movesUp = used && place != 0;
    row.movesDown = used && place != lastPlace;
    PlaceRow(row, GetFrame().top + kFrameMargin + number * (m_rowHeight + kGap));

    for (const HWND window : {row.image.Handle(), row.field.Handle(), row.remove})
        Show(window, used);
    Show(row.up, row.movesUp);
    Show(row.down, row.movesDown);
}

void RouteStopRows::PlaceRow(const Row& row, int top) const {
    const RECT frame = GetFrame();
    const SIZE marker = row.image.GetMarkerSize();
    const int markerLeft = frame.left + kGap;
    MoveWindow(row.image.Handle(), markerLeft, top + (m_rowHeight - marker.cy) / 2, marker.cx, marker.cy, TRUE);

    const int step = m_rowHeight + kGap;
    const int buttonsLeft = frame.right - kFrameBorder - kScrollBarWidth - 3 * step;
    MoveWindowTo(row.field.Handle(), {markerLeft + marker.cx + kGap, top, buttonsLeft - kGap, top + m_rowHeight});

    // An arrow that is alone stands midway between the two columns.
    const bool both = row.movesUp && row.movesDown;
    const int midway = buttonsLeft + step + step / 2;
    const auto place = [&](HWND button, int left) { MoveWindow(button, left, top, m_rowHeight, m_rowHeight, TRUE); };
    place(row.remove, buttonsLeft);
    place(row.up, both ? buttonsLeft + step : midway);
    place(row.down, both ? buttonsLeft + 2 * step : midway);
}

// The frame

RECT RouteStopRows::GetFrame() const {
    return RectInParent(GetDlgItem(m_dialog, kFrameId));
}

void RouteStopRows::FitFrame() {
    RECT frame = GetFrame();
    frame.bottom = frame.top + static_cast<int>(m_shown.points.size()) * (m_rowHeight + kGap) - kGap + 2 * kFrameMargin;
    MoveWindowTo(GetDlgItem(m_dialog, kFrameId), frame);

    const RECT inside = Platform::Inset(frame, kFrameBorder);
    MoveWindowTo(m_scrollBar, {inside.right - kScrollBarWidth, inside.top, inside.right, inside.bottom});

    const SCROLLINFO range{.cbSize = sizeof range,
                           .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                           .nMin = 0,
                           .nMax = CanScroll() ? GetLastPosition() : 0,
                           .nPage = 1,
                           .nPos = m_firstVisible,
                           .nTrackPos = 0};
    SetScrollInfo(m_scrollBar, SB_CTL, &range, TRUE);
    EnableWindow(m_scrollBar, CanScroll());
}

void RouteStopRows::PaintFrame(HDC dc) const {
    Platform::StrokeRoundedRect(dc, GetFrame(), Platform::kControlRadius, GetControlColours().line);
}

// Changing the route

bool RouteStopRows::OnClicked(int id) {
    const HWND button = GetDlgItem(m_dialog, id);
    for (const auto& row : m_rows) {
        if (button == row->remove)
            Remove(*row);
        else if (button == row->up || button == row->down)
            Move(*row, button == row->up ? -1 : 1);
        else
            continue;
        return true;
    }
    return false;
}

/// Where they can, the rows scroll along, so that the point stays under the pointer.
void RouteStopRows::Move(const Row& row, int offset) {
    if (m_list.IsPublicTransport()) {
        m_list.SwapStops(m_list.GetStartIndex(), m_list.GetFinishIndex() - m_list.GetStartIndex());
        return;
    }

    const int index = row.field.GetStopIndex();
    m_list.SwapStops(index, offset);
    if (offset < 0 || index >= kRowCount - 1)
        ScrollTo(m_firstVisible + offset);
}

void RouteStopRows::Remove(const Row& row) {
    const int countBefore = m_list.GetCount();
    m_firstVisible = std::max(m_firstVisible - 1, 0);
    if (m_list.IsPublicTransport())
        m_list.ClearStop(row.field.GetStopIndex());
    else
        m_list.RemoveStop(row.field.GetStopIndex());

    // A point that was only emptied is to get another place.
    if (m_list.GetCount() == countBefore)
        SetFocus(row.field.Handle());
}

void RouteStopRows::AppendStop() {
    if (m_list.GetCount() >= kRowCount)
        m_firstVisible = GetLastPosition() + 1;
    m_rowToFocus = std::min(m_list.GetCount(), kRowCount - 1);
    m_list.AppendStop({});
}

void RouteStopRows::FocusPendingRow() {
    if (m_rowToFocus >= 0 && IsWindowVisible(m_rows[m_rowToFocus]->field.Handle()))
        SetFocus(m_rows[std::exchange(m_rowToFocus, -1)]->field.Handle());
}

bool RouteStopRows::FocusEmptyRow() {
    const auto empty = std::ranges::find_if(
        m_rows, [](const auto& row) { return IsWindowVisible(row->field.Handle()) && row->field.GetText().empty(); });
    if (empty == m_rows.end())
        return false;
    SetFocus((*empty)->field.Handle());
    return true;
}

void RouteStopRows::FinishTyping() {
    for (const auto& row : m_rows)
        row->field.FinishTyping();
}

// What the rows show

bool RouteStopRows::IsNamed(int index) const {
    const auto row = std::ranges::find(m_rows, index, [](const auto& each) { return each->field.GetStopIndex(); });
    return row == m_rows.end() ? !m_list.GetStopTitle(index).empty() : !(*row)->field.GetText().empty();
}

int RouteStopRows::CountNamed() const {
    int count = 0;
    for (int index = 0; index < m_list.GetCount(); ++index)
        count += IsNamed(index);
    return count;
}

bool RouteStopRows::HasBothEnds() const {
    if (m_list.IsPublicTransport())
        return IsNamed(m_list.GetStartIndex()) && IsNamed(m_list.GetFinishIndex());
    return CountNamed() > 1;
}

// Scrolling

bool RouteStopRows::CanScroll() const {
    return !m_list.IsPublicTransport() && m_list.GetCount() > kRowCount;
}

int RouteStopRows::GetLastPosition() const {
    return std::max(m_list.GetCount() - kRowCount, 0);
}

void RouteStopRows::ScrollTo(int position) {
    position = std::clamp(position, 0, GetLastPosition());
    if (!CanScroll() || position == m_firstVisible)
        return;

    FinishTyping();
    m_firstVisible = position;
    Refresh(true);
}

void RouteStopRows::OnScroll(int request) {
    switch (request) {
    case SB_LINEUP:
    case SB_PAGEUP: return ScrollTo(m_firstVisible - 1);
    case SB_LINEDOWN:
    case SB_PAGEDOWN: return ScrollTo(m_firstVisible + 1);
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: return ScrollTo(RequestedScrollPos(m_scrollBar, SB_CTL, request, 1));
    }
}

bool RouteStopRows::HasOpenList() const {
    return std::ranges::any_of(m_rows, [](const auto& row) { return row->field.IsPopupVisible(); });
}

bool RouteStopRows::OnSwipe(int distance) {
    if (!CanScroll() || HasOpenList())
        return false;
    const int step = m_rowHeight + kGap;
    m_swiped += distance;
    ScrollTo(m_firstVisible - m_swiped / step);
    m_swiped %= step;
    return true;
}

void RouteStopRows::OnWheel(int delta, POINT point) {
    if (HasOpenList())
        return;

    ScreenToClient(m_dialog, &point);
    const RECT frame = GetFrame();
    ScrollTo(m_firstVisible - (PtInRect(&frame, point) ? delta / WHEEL_DELTA : std::clamp(delta, -1, 1)));
}

bool RouteStopRows::TabToHiddenPoint(bool backwards) {
    const Row& outermost = backwards ? *m_rows.front() : *m_rows.back();
    if (!CanScroll() || !outermost.field.IsEditFocused() || m_firstVisible == (backwards ? 0 : GetLastPosition()))
        return false;

    ScrollTo(m_firstVisible + (backwards ? -1 : 1));
    return true;
}

bool RouteStopRows::TabInto(bool backwards) {
    if (!CanScroll())
        return false;

    ScrollTo(backwards ? GetLastPosition() : 0);
    SetFocus((backwards ? m_rows.back() : m_rows.front())->field.Handle());
    return true;
}
