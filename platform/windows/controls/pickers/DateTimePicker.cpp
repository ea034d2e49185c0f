#include "platform/windows/DateTimePicker.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/UpDown.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/pickers/Calendar.h"
#include "platform/windows/controls/pickers/DropField.h"

namespace Platform {
namespace {

/// A number of the moment, as a format names it.
struct Part {
    std::wstring_view pattern;
    WORD SYSTEMTIME::*member;
    int lowest;
    int highest;
};

constexpr Part kParts[] = {{L"dd", &SYSTEMTIME::wDay, 1, 31},         {L"MM", &SYSTEMTIME::wMonth, 1, 12},
                           {L"yyyy", &SYSTEMTIME::wYear, 1601, 9999}, {L"HH", &SYSTEMTIME::wHour, 0, 23},
                           {L"mm", &SYSTEMTIME::wMinute, 0, 59},      {L"ss", &SYSTEMTIME::wSecond, 0, 59}};

constexpr std::wstring_view kWeekday = L"ddd";
constexpr std::wstring_view kWeekdayRoom = L"  ";

/// A part, and where its digits stand in the format and so in the text.
struct Field {
    const Part* part;
    std::size_t start;
};

std::vector<Field> FieldsOf(std::wstring_view format) {
    std::vector<Field> fields;
    for (const Part& part : kParts)
        if (const std::size_t start = format.find(part.pattern); start != format.npos)
            fields.push_back({&part, start});
    std::ranges::sort(fields, {}, &Field::start);
    return fields;
}

Date DateOf(const SYSTEMTIME& time) {
    return std::chrono::year(time.wYear) / time.wMonth / time.wDay;
}

SYSTEMTIME WithDate(SYSTEMTIME time, Date date) {
    time.wYear = static_cast<WORD>(static_cast<int>(date.year()));
    time.wMonth = static_cast<WORD>(static_cast<unsigned>(date.month()));
    time.wDay = static_cast<WORD>(static_cast<unsigned>(date.day()));
    time.wDayOfWeek = static_cast<WORD>(std::chrono::weekday(std::chrono::sys_days(date)).c_encoding());
    return time;
}

bool IsValid(const SYSTEMTIME& time) {
    const auto fits = [&](const Part& part) {
        return time.*part.member >= part.lowest && time.*part.member <= part.highest;
    };
    return std::ranges::all_of(kParts, fits) && DateOf(time).ok();
}

SYSTEMTIME Now() {
    SYSTEMTIME now;
    GetLocalTime(&now);
    return now;
}

class DateTimePicker final : public DropField {
public:
    using DropField::DropField;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_CREATE: OnCreate(); break;
        case DTM_GETSYSTEMTIME: Pointee<SYSTEMTIME>(lParam) = m_time; break;
        case DTM_SETSYSTEMTIME: return SetTime(Pointee<SYSTEMTIME>(lParam));
        case DTM_SETMCCOLOR:
            if (wParam == MCSC_TITLEBK)
                m_calendar.titleColour = static_cast<COLORREF>(lParam);
            return wParam == MCSC_TITLEBK;
        case DTM_SETFORMAT: return SetFormat(TextAt(lParam));
        case WM_CHAR: OnCharacter(static_cast<wchar_t>(wParam)); break;
        case WM_MOUSEWHEEL:
            if (!HasFocus())
                break;
            Step(GET_WHEEL_DELTA_WPARAM(wParam) > 0 ? 1 : -1);
            return 0;
        case WM_VSCROLL: OnArrows(); break;
        case WM_CTLCOLORBTN: return reinterpret_cast<LRESULT>(SharedBrush(Background()));
        case WM_ENABLE: EnableWindow(m_arrows.Handle(), static_cast<BOOL>(wParam)); break;
        case WM_SIZE: PlaceArrows(); break;
        }
        return DropField::OnMessage(message, wParam, lParam);
    }

private:
    void OnCreate() {
        SetFormat((Style() & DTS_TIMEFORMAT) == DTS_TIMEFORMAT ? L"HH:mm:ss" : L"dd.MM.yyyy");
        if (!(Style() & DTS_UPDOWN))
            return CreatePopup();
        m_arrows.Create(
            {.style = WS_CHILD | WS_VISIBLE | (Style() & WS_DISABLED), .parent = m_window, .baseClass = UPDOWN_CLASS});
        SendMessageW(m_arrows.Handle(), UDM_SETRANGE32, -1, 1);
    }

    void PlaceArrows() const {
        const RECT rect = Inset(ButtonRect(), 2);
        MoveWindow(m_arrows.Handle(), rect.left, rect.top, Width(rect), Height(rect), TRUE);
    }

    /// The arrows count from 0 each time.
    void OnArrows() {
        const auto step = static_cast<int>(SendMessageW(m_arrows.Handle(), UDM_GETPOS32, 0, 0));
        SendMessageW(m_arrows.Handle(), UDM_SETPOS32, 0, 0);
        SetFocus(m_window);
        Step(step);
    }

    bool SetFormat(std::wstring format) {
        const std::size_t weekday = format.find(kWeekday);
        if (weekday != format.npos)
            format.replace(weekday, kWeekday.size(), kWeekdayRoom);
        if (FieldsOf(format).empty())
            return false;
        m_weekday = weekday;
        m_format = format;
        m_fields = FieldsOf(format);
        GoTo(0);
        return true;
    }

    bool SetTime(const SYSTEMTIME& time) {
        if (!IsValid(time))
            return false;
        m_time = WithDate(time, DateOf(time));
        m_wantedDay = time.wDay;
        m_typed.clear();
        UpdateText();
        return true;
    }

    void Change(const SYSTEMTIME& time) {
        const SYSTEMTIME before = m_time;
        if (SetTime(time) && m_time != before)
            SendNotify(DTN_DATETIMECHANGE);
    }

    /// A day that the month is too short for comes back with a longer month, which is typed after it.
    void ChangePart(int value) {
        SYSTEMTIME time = m_time;
        time.wDay = m_wantedDay;
        time.*CurrentPart().member = static_cast<WORD>(value);
        Change(WithDate(time, AddMonths(DateOf(time), 0)));
        m_wantedDay = time.wDay;
    }

    const Part& CurrentPart() const { return *m_fields[m_current].part; }

    int Highest() const {
        const Date last = DateOf(m_time).year() / DateOf(m_time).month() / std::chrono::last;
        return CurrentPart().member == &SYSTEMTIME::wDay ? static_cast<int>(static_cast<unsigned>(last.day()))
                                                         : CurrentPart().highest;
    }

    void Step(int by) {
        const int lowest = CurrentPart().lowest;
        const int count = Highest() - lowest + 1;
        ChangePart(lowest + (m_time.*CurrentPart().member - lowest + by + count) % count);
    }

    void GoTo(int field) {
        m_current = std::clamp(field, 0, static_cast<int>(m_fields.size()) - 1);
        m_typed.clear();
        UpdateText();
    }

    /// Digits count as soon as they make a value, and a part that is full leads to the next one, as does a separator
    /// after too few of them.
    void OnCharacter(wchar_t character) {
        if (character < L'0' || character > L'9')
            return GoTo(m_current + (!m_typed.empty() && character >= L' ' ? 1 : 0));
        const std::wstring typed = m_typed + character;
        if (const int value = std::stoi(typed); value >= CurrentPart().lowest && value <= CurrentPart().highest)
            ChangePart(value);
        m_typed = typed;
        if (typed.size() == CurrentPart().pattern.size())
            GoTo(m_current + 1);
        UpdateText();
    }

    bool OnKey(WPARAM key) override {
        if (IsDropped() && key == VK_RETURN)
            Choose(m_calendar.Cursor());
        else if (IsDropped())
            return m_calendar.OnKey(key) && InvalidateRect(PopupWindow(), nullptr, FALSE);
        else if (key == VK_LEFT || key == VK_RIGHT)
            GoTo(m_current + (key == VK_RIGHT ? 1 : -1));
        else if (key == VK_UP || key == VK_DOWN)
            Step(key == VK_UP ? 1 : -1);
        else
            return false;
        return true;
    }

    void OnPressInField(POINT point) override {
        GoTo(static_cast<int>(
                 std::ranges::count_if(m_fields, [&](const Field& field) { return XOf(field.start) <= point.x; })) -
             1);
    }

    void OnFocusChanged(bool) override { GoTo(m_current); }

    void Drop() override {
        m_calendar.Open(DateOf(m_time), DateOf(Now()));
        Open(Calendar::Size(), Style() & DTS_RIGHTALIGN);
    }

    void Choose(Date date) {
        Close();
        Change(WithDate(m_time, date));
    }

    std::optional<LRESULT> OnPopupMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_PAINT) {
            PAINTSTRUCT paint;
            m_calendar.Paint(BeginPaint(PopupWindow(), &paint));
            return EndPaint(PopupWindow(), &paint);
        }
        if (message == WM_SWIPE && (wParam & MK_LBUTTON))
            return TRUE; // a finger that pushes it picks no day
        if (message == WM_MOUSEWHEEL)
            m_calendar.TurnPage(GET_WHEEL_DELTA_WPARAM(wParam) > 0 ? -1 : 1);
        else if (message == WM_LBUTTONUP)
            ClickCalendar(PointFromLParam(lParam));
        else if (message != WM_MOUSEMOVE || !m_calendar.Hover(PointFromLParam(lParam)))
            return std::nullopt;
        return InvalidateRect(PopupWindow(), nullptr, FALSE);
    }

    void ClickCalendar(POINT point) {
        if (const std::optional<Date> date = m_calendar.Click(point))
            Choose(*date);
    }

    void UpdateText() const {
        std::wstring text = m_format;
        for (const Field& field : m_fields) {
            const bool typing = &field == &m_fields[m_current] && !m_typed.empty();
            const std::wstring digits = typing ? m_typed : std::to_wstring(m_time.*field.part->member);
            const std::size_t width = field.part->pattern.size();
            text.replace(field.start, width, std::wstring(width - digits.size(), L'0') + digits);
        }
        if (m_weekday != text.npos)
            text.replace(m_weekday, kWeekdayRoom.size(), ShortWeekday((m_time.wDayOfWeek + 6) % 7));
        SetWindowTextW(m_window, text.c_str());
    }

    int XOf(std::size_t position) const {
        return ContentRect().left + TextWidth(GetWindowTextW(m_window).substr(0, position));
    }

    void Paint(HDC dc, const RECT&) override {
        PaintEmptyField(dc);
        const RECT content = ContentRect();
        const Field& field = m_fields[m_current];
        if (HasFocus())
            FillSolidRect(
                dc,
                {XOf(field.start), content.top + 2, XOf(field.start + field.part->pattern.size()), content.bottom - 2},
                TextSelectionColour());
        PaintText(dc, GetWindowTextW(m_window), content, kRowText, TextColour(GetControlColours().text));
    }

    SYSTEMTIME m_time = Now();
    WORD m_wantedDay = m_time.wDay;
    std::wstring m_format;
    std::size_t m_weekday = m_format.npos; ///< Where its letters stand, if the format has them.
    std::vector<Field> m_fields;
    int m_current = 0;
    std::wstring m_typed; ///< The digits so far of the current part.
    Calendar m_calendar;
    WindowObject m_arrows;
};

} // namespace

WindowClass DateTimePickerClass() {
    return {DATETIMEPICK_CLASS, 0, ControlProcedure<DateTimePicker>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
