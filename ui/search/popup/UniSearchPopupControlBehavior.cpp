#include "ui/search/popup/UniSearchPopupControlBehavior.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/TimedDelayActionContainer.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "core/text/Characters.h"
#include "core/text/StringResource.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Look.h"
#include "strings/SearchFieldText.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/search/items/UniSearchItems.h"
#include "ui/search/popup/IUniSearchControlCallback.h"
#include "ui/search/popup/StreetHouses.h"
#include "ui/search/popup/TypedHouse.h"
#include "ui/search/popup/VeskPopupCtrlContextMenu.h"

namespace {

constexpr int kTipGap = 4;

void LogFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"UniSearchPopupControlBehavior") << error.what();
}

/// How well the text names the row, if that is a house. One that was found by a name of its own needs no number.
int RateHouse(const std::wstring& text, const IPopupCtrlItem* row,
              const std::function<bool(const UniSearchHouseItemBase&)>& isOnNamedStreet) {
    constexpr std::wstring_view kBeforeNumber = L", ";
    const auto* house = dynamic_cast<const UniSearchHouseItemBase*>(row);
    if (!house)
        return 0;
    const std::wstring title = house->GetText();
    if (const std::wstring alias = house->GetAliasText(); !alias.empty())
        return HasNumberBeyond(text, alias + L' ' + title) ? 0 : 2;

    const std::size_t comma = title.rfind(kBeforeNumber);
    const int rating =
        RateHouseNumber(text, comma == std::wstring::npos ? title : title.substr(comma + kBeforeNumber.size()));
    return rating > 0 && isOnNamedStreet(*house) ? rating : 0;
}

std::uint32_t RowOfStreet(const PopupCtrlItemPtr& item) {
    const auto* street = dynamic_cast<const UniSearchStreetItemBase*>(item.get());
    return street ? street->GetRowId() : 0;
}

/// In the client area of another window.
RECT RectIn(HWND window, HWND other) {
    RECT rect = WindowRectOf(window);
    MapWindowRect(nullptr, other, &rect);
    return rect;
}

} // namespace

/// Gives the list the theme's frame, and lines it up with the border that is drawn around the field.
class UniSearchPopupControlBehavior::PopupHacker final : public WindowObject {
public:
    explicit PopupHacker(HWND list) { SubclassWindow(list); }

private:
    static constexpr POINT kOffset{-1, 1};
    static constexpr int kExtraWidth = 2;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_WINDOWPOSCHANGING)
            Adjust(*reinterpret_cast<WINDOWPOS*>(lParam));
        const LRESULT answer = WindowObject::OnMessage(message, wParam, lParam);
        if (message == WM_NCPAINT)
            PaintBorder();
        return answer;
    }

    static void Adjust(WINDOWPOS& position) {
        if (!(position.flags & SWP_NOMOVE)) {
            position.x += kOffset.x;
            position.y += kOffset.y;
        }
        if (!(position.flags & SWP_NOSIZE))
            position.cx += kExtraWidth;
    }

    /// The scroll bars inside it stay as they were painted.
    void PaintBorder() const {
        constexpr int kBorder = Platform::kRoundedBorderWidth;
        const RECT whole = WindowRectOf(Handle());

        const HDC dc = GetWindowDC(Handle());
        ExcludeClipRect(dc, kBorder, kBorder, Width(whole) - kBorder, Height(whole) - kBorder);
        GetVeskPaintManager().DrawPopupFrame(dc, Handle());
        ReleaseDC(Handle(), dc);
    }
};

UniSearchPopupControlBehavior::UniSearchPopupControlBehavior(BaseViewThreadContext& context) : m_context(context) {
    for (auto* record : {&m_queryAction, &m_tipAction})
        *record = std::make_shared<TimedDelayActionInfo>(TimedDelayActionInfo{this, kQuery});
}

UniSearchPopupControlBehavior::~UniSearchPopupControlBehavior() {
    DetachPopupCtrl();
}

void UniSearchPopupControlBehavior::SetSearchContext(IUniSearchControlCallback* owner,
                                                     std::shared_ptr<UniSearchClientCustomized> client) {
    m_owner = owner;
    m_client = std::move(client);
}

// The control

void UniSearchPopupControlBehavior::AttachPopupCtrl(VeskPopupCtrl* control) {
    DetachPopupCtrl();
    m_control = control;
    m_windows = control ? control->GetWindows() : VeskPopupCtrl::Windows{};
    if (!Control())
        return;

    SendMessageW(m_windows.control, WM_SETFONT, reinterpret_cast<WPARAM>(GetVeskPaintManager().GetRegularFont()), TRUE);
    UpdateBackground(control->IsEditFocused());
    m_listFrame = std::make_unique<PopupHacker>(m_windows.list);

    m_previousListener = control->GetPopupListener();
    control->SetPopupListener(this);
}

VeskPopupCtrl* UniSearchPopupControlBehavior::DetachPopupCtrl() {
    if (Control()) {
        UpdateBackground(false);
        UpdateStreetTip(false);
        if (m_control->GetPopupListener() == this)
            m_control->SetPopupListener(m_previousListener);
    }

    m_listFrame.reset();
    m_windows = {};
    return std::exchange(m_control, nullptr);
}

VeskPopupCtrl* UniSearchPopupControlBehavior::Control() const {
    return IsWindow(m_windows.control) ? m_control : nullptr;
}

bool UniSearchPopupControlBehavior::HasRows() const {
    return Control() && m_control->GetItemCount() > 0;
}

void UniSearchPopupControlBehavior::HideList() {
    if (Control())
        m_control->ShowPopup(false);
}

void UniSearchPopupControlBehavior::UpdateBackground(bool focused) {
    if (Control() && !Has(kKeepBackground))
        m_control->SetBackgroundColor(GetVeskPaintManager().GetWindowBackColor(focused));
}

void UniSearchPopupControlBehavior::UpdateStreetTip(bool allowed) {
    if (!m_context.GetFrame())
        return;

    XTPExt::VeskToolTipContext& tips = m_context.GetCommandBars().GetToolTipContext();
    const bool onStreet = dynamic_cast<UniSearchStreetItemBase*>(GetSelectedItem(false).get()) != nullptr;
    if (!allowed || !onStreet || m_houseList || !m_control->IsPopupVisible())
        return tips.CancelTip(m_windows.control);

    // A tip stands under its tool, and under the field it would cover the rows. So the tool is beside the list.
    const RECT field = RectIn(m_windows.control, m_windows.control);
    const RECT list = RectIn(m_windows.list, m_windows.control);
    const RECT tool{list.right + kTipGap, field.top, list.right + 2 * kTipGap, field.bottom};
    tips.ShowTip(m_windows.control, tool, {}, {}, LoadStringResource(SearchFieldText::kStreetTip));
}

// What the user does

void UniSearchPopupControlBehavior::OnTextChanged() {
    m_typedText.clear();
    if (!Control())
        return;

    m_enterPending = false;
    if (m_control->GetText().empty()) {
        m_control->ClearItems();
        HideList();
    } else {
        m_queryPending = true;
        Schedule(m_queryAction, kQuery, kDelay);
    }
}

void UniSearchPopupControlBehavior::OnItemChosen(bool) {
    if (const auto item = std::dynamic_pointer_cast<UniSearchActiveItem>(GetSelectedItem(false))) {
        if (!Has(kNoSelectAction))
            item->OnSelect();
        const auto* street = dynamic_cast<const UniSearchStreetItemBase*>(item.get());
        m_street = street ? Street{street->GetRowId(), street->GetText()} : Street{};
    }
    Schedule(m_tipAction, kTip, 0);
}

void UniSearchPopupControlBehavior::OnSearchKey() {
    HideList();

    if (m_enterPending || Has(kDirectEnter))
        return EnterAtOnce();

    RunPendingQuery();
    if (HasRows())
        Schedule(m_queryAction, kAccept, kDelay);
    else
        TakeSelection(true);
    m_enterPending = true;
}

void UniSearchPopupControlBehavior::EnterAtOnce() {
    m_queryAction->parameter = kCancelled;
    if (!m_owner)
        return;

    RunPendingQuery();
    if (!GetSelectedItem(false) && !Has(kNoAutoComplete))
        TakeSelection(true);
    m_owner->OnEnter();
}

void UniSearchPopupControlBehavior::OnPopupShown(bool) {
    Schedule(m_tipAction, kTip, 0);
}

void UniSearchPopupControlBehavior::OnSetFocus(HWND) {
    m_enterPending = false;
    UpdateBackground(true);
}

void UniSearchPopupControlBehavior::OnKillFocus(HWND) {
    UpdateBackground(false);
    FinishTyping();
    m_enterPending = false;
}

void UniSearchPopupControlBehavior::OnContextMenu(int x, int y) {
    if (!Control())
        return;

    SetFocus(m_windows.edit);
    POINT point{x, y};
    ClientToScreen(m_windows.edit, &point);
    VeskPopupCtrlContextMenu(m_windows.edit).Show(point);
}

// Delayed work

void UniSearchPopupControlBehavior::Schedule(const std::shared_ptr<TimedDelayActionInfo>& record, Action action,
                                             UINT delay) {
    record->parameter = action;
    m_context.GetTimedDelayActionContainer().Schedule(record, delay);
}

void UniSearchPopupControlBehavior::Run(int action) {
    if (!Control() || !m_client)
        return;

    try {
        UpdateStreetTip(action == kTip);
        RunAction(action);
    } catch (const std::exception& error) {
        LogFailure(error);
    }
}

void UniSearchPopupControlBehavior::RunAction(int action) {
    switch (action) {
    case kQuery:
        RunQuery();
        m_control->ShowPopup(HasRows() && IsWindowVisible(m_windows.control) && m_control->IsEditFocused());
        // What is highlighted is what Enter takes.
        if (m_control->IsPopupVisible() && m_control->GetSelectedIndex() == -1 &&
            FindMeantRow(m_control->GetText()) != 0)
            m_control->ClearSelection();
        break;
    case kCancelled: HideList(); break;
    case kAccept: AcceptSelection(); break;
    }
}

// Queries

/// A row that the user has taken while a query was waiting stands: the field holds its text, not the typed one.
bool UniSearchPopupControlBehavior::IsQueryDue() const {
    if (!m_queryPending || !Control())
        return false;
    const PopupCtrlItemPtr current = m_control->GetItem(m_control->GetSelectedIndex());
    return !current || current->GetText() != m_control->GetText();
}

void UniSearchPopupControlBehavior::RunPendingQuery() {
    if (!IsQueryDue())
        return;
    // Run again later, it would drop the row that is taken now.
    m_queryAction->parameter = kCancelled;
    RunQuery();
}

void UniSearchPopupControlBehavior::CancelQuery(std::wstring typedText) {
    m_typedText = std::move(typedText);
    m_queryPending = false;
    m_queryAction->parameter = kCancelled;
}

void UniSearchPopupControlBehavior::RunQuery() {
    const std::wstring text = m_control->GetText();
    if (text.empty() || !m_owner || !m_client)
        return;

    PopupCtrlItems items = FindItems(text);
    m_street = {};
    m_owner->PostProcessResults(items);
    m_queryPending = items.empty();
    m_owner->FillPopup(*m_control, items);
}

PopupCtrlItems UniSearchPopupControlBehavior::FindItems(const std::wstring& text) {
    if (PopupCtrlItemPtr special = m_owner->GetSpecialItem(text))
        return {std::move(special)};

    m_houseList = m_street.row != 0 && text == m_street.text + L' ';
    return MakeRows([&] {
        if (m_houseList)
            return ListStreetWithHouses(*m_client->GetContext(), m_street.row);
        return Has(kAnyText) ? m_client->SearchWithTableLimit(text) : SearchOrFindStreet(*m_client, text);
    });
}

/// A search that fails has found nothing.
PopupCtrlItems UniSearchPopupControlBehavior::MakeRows(const Search& search) try {
    return m_owner->GetResults(search());
} catch (const std::exception& error) {
    LogFailure(error);
    return {};
}

// Taking a row

PopupCtrlItemPtr UniSearchPopupControlBehavior::GetSelectedItem(bool take) {
    if (take)
        TakeSelection(true);
    return Control() ? m_control->GetItem(m_control->GetSelectedIndex()) : nullptr;
}

void UniSearchPopupControlBehavior::FinishTyping() {
    HideList();
    RunPendingQuery();
    TakeSelection(true);
}

void UniSearchPopupControlBehavior::TakeSelection(bool notify) {
    if (!Control())
        return;

    const std::wstring typed = m_control->GetText();
    const bool completes = m_control->GetSelectedIndex() == -1;
    if (completes)
        CompleteWithFirstRow(typed);
    if (const PopupCtrlItemPtr item = GetSelectedItem(false); item && !Has(kNoAutoComplete))
        m_control->SetTextAndSelect(item->GetText());
    if (completes)
        m_control->SetNote(ChooseNote(typed));

    if (IVeskPopupCtrlCallback* listener = m_control->GetPopupListener(); listener && notify)
        listener->OnItemChosen(true);
}

void UniSearchPopupControlBehavior::CompleteWithFirstRow(const std::wstring& typed) {
    m_typedText.clear();
    if (Trimmed(typed).empty() && !typed.empty() && !Has(kAnyText))
        return m_control->SetText({});
    if (HasRows() && !Has(kNoAutoComplete)) {
        const int meant = FindMeantRow(typed);
        meant == -1 ? SelectStreet(typed) : m_control->SelectItem(meant);
    }
    if (m_control->GetSelectedIndex() != -1)
        m_typedText = typed;
}

/// "Садовая 5" is not on "2-я Садовая", if there is a "Садовая".
PopupCtrlItems UniSearchPopupControlBehavior::FindNamedStreets(const std::wstring& text) {
    return MakeRows([&] { return FindStreetsBesideNumber(*m_client, text); });
}

bool UniSearchPopupControlBehavior::IsOnOneOf(const PopupCtrlItems& streets,
                                              const UniSearchHouseItemBase& house) const {
    const std::uint32_t row = FindStreetOfHouse(*m_client->GetContext(), house.GetRowId());
    return streets.empty() || std::ranges::find(streets, row, RowOfStreet) != streets.end();
}

/// The first, unless that is another house than the text names; -1 when no row is meant.
int UniSearchPopupControlBehavior::FindMeantRow(const std::wstring& text) {
    if (!dynamic_cast<const UniSearchHouseItemBase*>(m_control->GetItem(0).get()))
        return 0;

    std::optional<PopupCtrlItems> streets;
    const auto isOnNamedStreet = [&](const UniSearchHouseItemBase& house) {
        if (!streets)
            streets = FindNamedStreets(text);
        return IsOnOneOf(*streets, house);
    };
    int meant = -1;
    for (int index = 0, best = 0; index < m_control->GetItemCount(); ++index) {
        const int rating = RateHouse(text, m_control->GetItem(index).get(), isOnNamedStreet);
        if (rating > best)
            meant = index;
        best = std::max(best, rating);
    }
    return meant;
}

/// For want of the house that the text names.
void UniSearchPopupControlBehavior::SelectStreet(const std::wstring& text) {
    const auto& house = dynamic_cast<const UniSearchHouseItemBase&>(*m_control->GetItem(0));
    PopupCtrlItems rows = FindNamedStreets(text);
    if (IsOnOneOf(rows, house) && house.GetAliasText().empty()) {
        UniSearchContext& context = *m_client->GetContext();
        rows = MakeRows([&] { return ListStreet(context, FindStreetOfHouse(context, house.GetRowId())); });
    }
    if (rows.empty())
        return;

    rows.resize(1);
    for (int index = 0; index < m_control->GetItemCount(); ++index)
        rows.push_back(m_control->GetItem(index));
    m_owner->FillPopup(*m_control, rows);
    m_control->SelectItem(0);
}

std::wstring UniSearchPopupControlBehavior::ChooseNote(const std::wstring& typed) const {
    if (Has(kAnyText) || Trimmed(typed).empty())
        return {};

    const PopupCtrlItemPtr row = m_control->GetItem(m_control->GetSelectedIndex());
    if (!row)
        return LoadStringResource(SearchFieldText::kNotFound);
    const auto* street = dynamic_cast<const UniSearchStreetItemBase*>(row.get());
    const bool lacksHouse = street && HasNumberBeyond(typed, street->GetText() + L' ' + street->GetAliasText());
    return lacksHouse ? LoadStringResource(SearchFieldText::kNoSuchHouse) : std::wstring();
}

std::wstring UniSearchPopupControlBehavior::GetUnfoundText() const {
    if (!Control() || m_control->GetNote().empty())
        return {};
    return IsAutoCompleted() ? m_typedText : m_control->GetText();
}

void UniSearchPopupControlBehavior::AcceptSelection() {
    const auto item = std::dynamic_pointer_cast<UniSearchActiveItem>(GetSelectedItem(true));
    if (item && !Has(kDirectEnter))
        item->OnActivate();
}
