#include "plugins/layers/text/TTimeForm.h"

#include "platform/drawing/Drawing.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/DateTimePicker.h"
#include "platform/windows/Desktop.h"

#include <algorithm>

using namespace std::chrono;

namespace LumoLayer {
namespace {

enum Control { btnOK = IDOK, btnCancel = IDCANCEL, dFrom = 10, tFrom, dTo, tTo, cbFullDay, lbError };

constexpr COLORREF kTitleColour = RGB(0x66, 0x99, 0xCC);
constexpr COLORREF kErrorColour = RGB(0xB3, 0x26, 0x1E);

/// Of a span's dialog, from its owner's corner.
constexpr POINT kOffset{10, 200};

constexpr int kListedTimes = 48;
constexpr int kShownTimes = 8;
/// Of a field with its dropped list.
constexpr int kTimesHeight = 24 + kShownTimes * 22;

const DialogTemplate& Layout() {
    constexpr DWORD kTimes = WS_TABSTOP | CBS_DROPDOWN | CBS_AUTOCOMPLETE;
    static const DialogTemplate layout{
        .caption = L"Дата и время",
        .width = 430,
        .height = 129,
        .items = {{WC_STATIC, L"Начало", 0, SS_CENTERIMAGE, 12, 12, 48, 24},
                  {DATETIMEPICK_CLASS, L"", dFrom, WS_TABSTOP, 64, 12, 136, 24},
                  {WC_COMBOBOX, L"", tFrom, kTimes, 208, 12, 76, kTimesHeight},
                  {WC_STATIC, L"Конец", 0, SS_CENTERIMAGE, 12, 40, 48, 24},
                  {DATETIMEPICK_CLASS, L"", dTo, WS_TABSTOP, 64, 40, 136, 24},
                  {WC_COMBOBOX, L"", tTo, kTimes, 208, 40, 76, kTimesHeight},
                  {WC_BUTTON, L"Целый день", cbFullDay, WS_TABSTOP | BS_AUTOCHECKBOX, 298, 14, 120, 20},
                  {WC_STATIC, L"", lbError, SS_CENTERIMAGE, 12, 68, 406, 20},
                  {WC_BUTTON, L"Установить", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 226, 93, 92, 24},
                  {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 326, 93, 92, 24}},
        .inPixels = true};
    return layout;
}

sys_seconds MomentOf(const SYSTEMTIME& time) {
    return sys_days(year(time.wYear) / time.wMonth / time.wDay) + hours(time.wHour) + minutes(time.wMinute) +
           seconds(time.wSecond);
}

/// The nearest one that a date can name.
sys_seconds MomentOf(DATE date) {
    constexpr DATE kFirst = -657434; // in the year 100
    constexpr DATE kLast = 2958465;  // in the year 9999
    SYSTEMTIME time{.wYear = 1900, .wMonth = 1, .wDay = 1};
    VariantTimeToSystemTime(std::clamp(date, kFirst, kLast), &time);
    return MomentOf(time);
}

SYSTEMTIME SystemTimeOf(sys_seconds moment) {
    const year_month_day date(floor<days>(moment));
    const hh_mm_ss time(moment - floor<days>(moment));
    return {.wYear = static_cast<WORD>(static_cast<int>(date.year())),
            .wMonth = static_cast<WORD>(static_cast<unsigned>(date.month())),
            .wDay = static_cast<WORD>(static_cast<unsigned>(date.day())),
            .wHour = static_cast<WORD>(time.hours().count()),
            .wMinute = static_cast<WORD>(time.minutes().count()),
            .wSecond = static_cast<WORD>(time.seconds().count())};
}

DATE DateOf(sys_seconds moment) {
    const SYSTEMTIME time = SystemTimeOf(moment);
    DATE date = 0;
    SystemTimeToVariantTime(&time, &date);
    return date;
}

std::wstring TwoDigits(int number) {
    return (number < 10 ? L"0" : L"") + std::to_wstring(number);
}

std::wstring TimeText(int hour, int minute) {
    return TwoDigits(hour) + L':' + TwoDigits(minute);
}

std::wstring TimeText(sys_seconds moment) {
    const SYSTEMTIME time = SystemTimeOf(moment);
    return TimeText(time.wHour, time.wMinute);
}

/// Of at most two digits; what is no number counts as 0.
int NumberIn(const std::wstring& text) {
    return text.empty() || text.find_first_not_of(L"0123456789") != text.npos ? 0 : std::stoi(text);
}

/// "7", "7:45", "1745" and "17:45" are times; so is anything else.
minutes ReadTime(std::wstring text) {
    if (text.find(L':') == 1)
        text.insert(0, 1, L'0');
    text.resize(std::max<std::size_t>(text.size(), 2), L' ');
    const std::wstring hour = text[1] == L' ' ? text.substr(0, 1) : text.substr(0, 2);
    const std::wstring minute = text.substr(text.find(L':') == 2 ? 3 : 2, 2);
    return hours(std::min(NumberIn(hour), 23)) + minutes(std::min(NumberIn(minute), 59));
}

} // namespace

bool TTimeForm::EditSpan(HWND owner, bool& FullDay, DATE start, DATE end) {
    m_isFilter = false;
    return Edit(owner, FullDay, start, end);
}

bool TTimeForm::EditFilter(HWND owner, bool& FullDay, DATE start, DATE end) {
    m_isFilter = true;
    return Edit(owner, FullDay, start, end);
}

bool TTimeForm::Edit(HWND owner, bool& fullDay, DATE start, DATE end) {
    m_start = {dFrom, tFrom, MomentOf(start)};
    m_end = {dTo, tTo, MomentOf(end)};
    m_fullDay = fullDay;
    // An object's longer span must not shrink to a day by being looked at.
    if (!m_isFilter && (m_start.value != floor<days>(m_start.value) || m_end.value != m_start.value + days(1)))
        m_fullDay = false;
    const bool isSet = ShowModal(Layout(), owner) == btnOK;
    fullDay = m_fullDay;
    if (isSet) {
        Start = DateOf(m_start.value);
        End = DateOf(m_end.value);
    }
    return isSet;
}

INT_PTR TTimeForm::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG: OnInitDialog(); break;
    case WM_DESTROY: m_fullDay = IsChecked(cbFullDay); break;
    case WM_NOTIFY:
        if (reinterpret_cast<const NMHDR*>(lParam)->code == DTN_DATETIMECHANGE)
            OnDate(static_cast<int>(wParam));
        break;
    case WM_CTLCOLORSTATIC:
        if (reinterpret_cast<HWND>(lParam) != Item(lbError))
            break;
        SetTextColor(reinterpret_cast<HDC>(wParam), kErrorColour);
        return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_BTNFACE));
    }
    return Form::OnMessage(message, wParam, lParam);
}

void TTimeForm::OnCommand(int id, int event) {
    if (id == tFrom || id == tTo)
        OnTime(id == tFrom ? m_start : m_end, event);
    else if (event != BN_CLICKED)
        return;
    else if (id == cbFullDay)
        OnFullDay();
    else if (id == btnOK)
        OnOk();
    else if (id == btnCancel)
        Close(id);
}

void TTimeForm::OnInitDialog() {
    if (const HWND owner = GetWindow(Handle(), GW_OWNER); owner && !m_isFilter) {
        POINT corner = kOffset;
        ClientToScreen(owner, &corner);
        SetWindowPos(Handle(), nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    if (m_isFilter)
        SetText(cbFullDay, L"Указать время");
    for (const Field* field : {&m_start, &m_end}) {
        SendMessageW(Item(field->dateId), DTM_SETFORMAT, 0, reinterpret_cast<LPARAM>(L"ddd dd.MM.yyyy"));
        SendMessageW(Item(field->dateId), DTM_SETMCCOLOR, MCSC_TITLEBK, kTitleColour);
        for (int item = 0; item < kListedTimes; ++item)
            SendMessageW(Item(field->timeId), CB_ADDSTRING, 0,
                         reinterpret_cast<LPARAM>(TimeText(item / 2, item % 2 * 30).c_str()));
        Show(*field);
    }
    Check(cbFullDay, m_fullDay);
    OnFullDay();
}

void TTimeForm::OnDate(int id) {
    SYSTEMTIME chosen;
    SendMessageW(Item(id), DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&chosen));
    Moment& value = id == dFrom ? m_start.value : m_end.value;
    value = floor<days>(MomentOf(chosen)) + (value - floor<days>(value));
    if (id == dTo && !m_isFilter) {
        Check(cbFullDay, false);
        EnableTimes();
    }
    ShowError();
}

void TTimeForm::OnTime(Field& field, int event) {
    if (event == CBN_DROPDOWN)
        ScrollTimes(field);
    else if (event == CBN_KILLFOCUS)
        TakeTypedTime(field);
    else if ((event == CBN_EDITCHANGE || event == CBN_SELCHANGE) && ShowsListedTime(field)) {
        field.value = floor<days>(field.value) + ReadTime(Text(field.timeId));
        ShowError();
    }
}

void TTimeForm::OnFullDay() {
    EnableTimes();
    if (!IsWindowEnabled(Item(tFrom))) {
        m_start.value = floor<days>(m_start.value);
        m_end.value = m_isFilter ? floor<days>(m_end.value) : m_start.value + days(1);
        Show(m_start);
        Show(m_end);
    }
    ShowError();
}

/// By Enter the dialog may end while a time is still being typed.
void TTimeForm::OnOk() {
    TakeTypedTime(m_start);
    TakeTypedTime(m_end);
    if (IsWindowEnabled(Item(btnOK)))
        Close(btnOK);
}

void TTimeForm::Show(const Field& field) {
    const SYSTEMTIME time = SystemTimeOf(field.value);
    SendMessageW(Item(field.dateId), DTM_SETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&time));
    const std::wstring text = TimeText(field.value);
    const LRESULT item =
        SendMessageW(Item(field.timeId), CB_FINDSTRINGEXACT, -1, reinterpret_cast<LPARAM>(text.c_str()));
    SendMessageW(Item(field.timeId), CB_SETCURSEL, item, 0);
    if (item == CB_ERR)
        SetText(field.timeId, text);
}

bool TTimeForm::ShowsListedTime(const Field& field) const {
    const std::wstring text = Text(field.timeId);
    return SendMessageW(Item(field.timeId), CB_FINDSTRINGEXACT, -1, reinterpret_cast<LPARAM>(text.c_str())) != CB_ERR;
}

/// Seconds that aren't shown stay while the text does.
void TTimeForm::TakeTypedTime(Field& field) {
    const std::wstring text = Text(field.timeId);
    if (text == TimeText(field.value))
        return;
    field.value = floor<days>(field.value) + ReadTime(text);
    Show(field);
    ShowError();
}

void TTimeForm::ScrollTimes(const Field& field) {
    const auto hour = static_cast<int>(duration_cast<hours>(ReadTime(Text(field.timeId))).count());
    SendMessageW(Item(field.timeId), CB_SETTOPINDEX, std::clamp(2 * hour - 3, 0, kListedTimes - kShownTimes), 0);
}

/// The check box does without the times in a span, and asks for them in the filter.
void TTimeForm::EnableTimes() {
    for (const int id : {tFrom, tTo})
        Enable(id, IsChecked(cbFullDay) == m_isFilter);
}

void TTimeForm::ShowError() {
    const std::wstring error = FindError();
    SetText(lbError, error);
    Enable(btnOK, error.empty());
}

const wchar_t* TTimeForm::FindError() const {
    const Moment start = m_start.value, end = m_end.value;
    if (Parent && (start < MomentOf(Parent->begin) || end > MomentOf(Parent->end)))
        return L"Указанный интервал выходит за границы родительского каталога";
    if (Children && (MomentOf(Children->begin) < start || MomentOf(Children->end) > end))
        return L"Дочерние объекты выходят за границы указанного интервала";
    if (floor<days>(start) > floor<days>(end))
        return L"Дата начала не может быть позже даты окончания";
    return start > end ? L"Время начала не может быть позже времени окончания" : L"";
}

} // namespace LumoLayer
