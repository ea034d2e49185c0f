#include "platform/drawing/fonts/TextLine.h"
#include "platform/windows/ClipboardText.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/edit/EditCommands.h"
#include "platform/windows/controls/edit/TextBuffer.h"
#include "platform/windows/controls/edit/TextLayout.h"
#include "platform/windows/scrolling/ScrollingControl.h"

namespace Platform {
namespace {

using Position = TextBuffer::Position;

constexpr Position kEnd = std::wstring::npos;
constexpr wchar_t kPasswordSign = L'•';
constexpr wchar_t kDeleteCharacter = 0x7F;
constexpr int kFieldMargin = 4;
constexpr int kPaddingAboveLines = 2;
constexpr int kCaretWidth = 1;

// The caret blinks for a while after each input and then stands still, so that an idle program paints nothing.
constexpr UINT_PTR kCaretTimer = UINTPTR_MAX - 1;
constexpr UINT kBlinkTime = 530;
constexpr int kBlinkPhases = 10;

HFONT SmallHintFont() {
    constexpr int kHeight = 11;
    static const HFONT font = [] {
        LOGFONTW description{};
        GetObjectW(MessageFont(), sizeof description, &description);
        description.lfHeight = -kHeight;
        return CreateFontIndirectW(&description);
    }();
    return font;
}

struct Shortcut {
    std::vector<int> modifiers;
    WPARAM key;
    UINT command;
};

/// The first that fits counts.
const Shortcut kShortcuts[] = {{{VK_CONTROL, VK_SHIFT}, 'Z', EM_REDO}, {{VK_CONTROL}, 'Z', WM_UNDO},
                               {{VK_CONTROL}, 'Y', EM_REDO},           {{VK_CONTROL}, 'X', WM_CUT},
                               {{VK_CONTROL}, 'C', WM_COPY},           {{VK_CONTROL}, 'V', WM_PASTE},
                               {{VK_SHIFT}, VK_DELETE, WM_CUT},        {{VK_CONTROL}, VK_INSERT, WM_COPY},
                               {{VK_SHIFT}, VK_INSERT, WM_PASTE}};

/// The message that a key stands for with the modifiers held now; 0 for none.
UINT CommandOfKey(WPARAM key) {
    for (const Shortcut& shortcut : kShortcuts)
        if (shortcut.key == key && std::ranges::all_of(shortcut.modifiers, IsKeyHeld))
            return shortcut.command;
    return 0;
}

/// Every kind of line break becomes the given one, a tab a space; other control characters go.
std::wstring Cleaned(std::wstring_view text, std::wstring_view lineBreak) {
    std::wstring cleaned;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (text[at] == L'\n' || (text[at] == L'\r' && !text.substr(at).starts_with(L"\r\n")))
            cleaned += lineBreak;
        else if (text[at] == L'\t')
            cleaned += L' ';
        else if (text[at] >= L' ' && text[at] != kDeleteCharacter)
            cleaned += text[at];
    }
    return cleaned;
}

class Edit : public ScrollingControl {
public:
    explicit Edit(HWND window, DWORD eventMask = ENM_CHANGE) : ScrollingControl(window), m_eventMask(eventMask) {
        m_buffer.Reset(GetWindowTextW(window));
        if (AskWindow(window, [](const Window& own) { return own.HasFieldBorder(); }))
            m_leftMargin = m_rightMargin = kFieldMargin;
    }

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (IsFilteredOut(message, wParam, lParam))
            return 0;
        if (const std::optional<LRESULT> answer = OnRequest(message, wParam, lParam))
            return *answer;
        if (OnCommand(message) || OnInput(message, wParam, lParam))
            return 0;
        const LRESULT answer = ScrollingControl::OnMessage(message, wParam, lParam);
        if (message == WM_SIZE || message == WM_SETFONT)
            Arrange();
        return answer;
    }

    COLORREF Background() const override {
        return m_background.value_or(IsReadOnly() ? GetControlColours().face : Control::Background());
    }

private:
    bool IsMultiLine() const { return Style() & ES_MULTILINE; }
    bool IsReadOnly() const { return Style() & ES_READONLY; }
    bool IsSecret() const { return Style() & ES_PASSWORD; }

    int RowHeight() const override { return LineHeight(); }
    Bars WantedBars() const override { return m_hasBar ? Bars::WhenNeeded : Bars::Never; }

    bool IsFilteredOut(UINT message, WPARAM wParam, LPARAM lParam) const {
        MSGFILTER filter{{}, message, wParam, lParam};
        return (m_eventMask & ENM_KEYEVENTS) && message >= WM_KEYFIRST && message <= WM_KEYLAST &&
               SendNotify(EN_MSGFILTER, filter.nmhdr);
    }

    /// What the program asks of the control; nothing for other messages.
    std::optional<LRESULT> OnRequest(UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_GETDLGCODE: return DialogCode(wParam);
        case EM_CANUNDO: return m_buffer.CanUndo();
        case EM_GETMARGINS: return MAKELONG(m_leftMargin, m_rightMargin);
        case EM_SETEVENTMASK: return std::exchange(m_eventMask, static_cast<DWORD>(lParam));
        case WM_SETTEXT: SetText(TextAt(lParam)); break;
        case EM_GETSEL: TellSelection(reinterpret_cast<DWORD*>(wParam), reinterpret_cast<DWORD*>(lParam)); break;
        case EM_SETSEL: Select(static_cast<int>(wParam), static_cast<int>(lParam)); break;
        case EM_EXSETSEL: Select(Pointee<CHARRANGE>(lParam).cpMin, Pointee<CHARRANGE>(lParam).cpMax); break;
        case EM_SCROLLCARET: ShowCaret(); break;
        case EM_REPLACESEL: Replace(TextAt(lParam), false); break;
        case EM_LIMITTEXT: m_limit = wParam ? wParam : kEnd; break;
        case EM_SETREADONLY: SetReadOnly(wParam); break;
        case EM_SETMARGINS: SetMargins(wParam, LOWORD(lParam), HIWORD(lParam)); break;
        case EM_SETCUEBANNER:
            m_hintStaysWithFocus = wParam;
            Show(m_hint, TextAt(lParam));
            break;
        case EM_SETBKGNDCOLOR:
            SetBackground(wParam ? std::nullopt : std::optional(static_cast<COLORREF>(lParam)));
            break;
        case EM_SETCHARFORMAT: SetFormat(Pointee<CHARFORMATW>(lParam)); break;
        default: return std::nullopt;
        }
        return TRUE;
    }

    bool OnCommand(UINT message) {
        switch (message) {
        case WM_COPY: Copy(); break;
        case WM_CUT:
            if (Copy())
                EraseTo(m_buffer.Caret());
            break;
        case WM_PASTE: Insert(ReadClipboardText(m_window), false); break;
        case WM_CLEAR: EraseTo(m_buffer.Caret()); break;
        case WM_UNDO:
        case EM_REDO:
            if (!IsReadOnly() && (message == WM_UNDO ? m_buffer.Undo() : m_buffer.Redo()))
                OnTextChanged();
            break;
        default: return false;
        }
        return true;
    }

    /// True when nobody else is to see the message.
    bool OnInput(UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_KEYDOWN: OnKey(wParam); break;
        case WM_CHAR:
            if (wParam >= L' ' || (wParam == L'\n' && IsMultiLine()))
                Insert(std::wstring(1, static_cast<wchar_t>(wParam)), true);
            break;
        case WM_LBUTTONDOWN:
            if (IsThirdClick(PointFromLParam(lParam)))
                Select(0, -1);
            else
                OnPress(PointFromLParam(lParam), wParam & MK_SHIFT);
            break;
        case WM_LBUTTONDBLCLK:
            SetFocus(m_window);
            SelectWordAt(PointFromLParam(lParam));
            m_doubleClickTime = GetMessageTime();
            break;
        case WM_LBUTTONUP: LetGoOfMouse(); break;
        case WM_MOUSEMOVE:
            if (GetCapture() == m_window)
                MoveCaret(PositionAt(PointFromLParam(lParam)), true);
            return true;
        case WM_CONTEXTMENU: OnContextMenu(lParam); return true;
        case WM_SETFOCUS: OnFocus(true); break;
        case WM_KILLFOCUS: OnFocus(false); break;
        case WM_TIMER:
            if (wParam == kCaretTimer)
                Blink();
            break;
        }
        return false;
    }

    LRESULT DialogCode(WPARAM key) const {
        if (!IsMultiLine())
            return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASSETSEL;
        const bool beginsLine = key == VK_RETURN && ((Style() & ES_WANTRETURN) || IsKeyHeld(VK_CONTROL));
        return DLGC_WANTARROWS | DLGC_WANTCHARS | (beginsLine ? DLGC_WANTALLKEYS : 0);
    }

    // Settings

    void SetReadOnly(bool readOnly) const {
        SetWindowLongPtrW(m_window, GWL_STYLE, readOnly ? Style() | ES_READONLY : Style() & ~ES_READONLY);
        SendMessageW(m_window, WM_SETREDRAW, TRUE, 0);
    }

    void SetBackground(std::optional<COLORREF> colour) {
        if (std::exchange(m_background, colour) != colour)
            SendMessageW(m_window, WM_SETREDRAW, TRUE, 0);
    }

    void SetFormat(const CHARFORMATW& format) {
        if (format.dwMask & CFM_COLOR)
            Show(m_textColour, std::optional(format.crTextColor));
    }

    void SetMargins(WPARAM which, int left, int right) {
        m_leftMargin = which & EC_LEFTMARGIN ? left : m_leftMargin;
        m_rightMargin = which & EC_RIGHTMARGIN ? right : m_rightMargin;
        Arrange();
    }

    // Changing the text

    void SetText(std::wstring text) {
        m_buffer.Reset(std::move(text));
        OnTextChanged();
    }

    /// As much of it as the control accepts from the user.
    void Insert(std::wstring_view offered, bool typed) {
        std::wstring text = Cleaned(offered, IsMultiLine() ? L"\r\n" : L" ");
        if (Style() & ES_NUMBER)
            std::erase_if(text, [](wchar_t unit) { return unit < L'0' || unit > L'9'; });
        const std::size_t kept = m_buffer.Text().size() - m_buffer.Selected().size();
        if (const std::size_t room = m_limit - std::min(m_limit, kept); room < text.size())
            text.resize(room > 0 && (SplitsCharacter(text, room) || text[room] == L'\n') ? room - 1 : room);
        if (!text.empty() && !IsReadOnly())
            Replace(text, typed);
    }

    void Replace(std::wstring_view text, bool typed) {
        m_buffer.Replace(text, typed);
        OnTextChanged();
    }

    void EraseTo(Position position) {
        if (IsReadOnly() || (m_buffer.Selected().empty() && position == m_buffer.Caret()))
            return;
        m_buffer.EraseTo(position);
        OnTextChanged();
    }

    bool Copy() const {
        return !IsSecret() && !m_buffer.Selected().empty() && WriteClipboardText(m_window, m_buffer.Selected());
    }

    void OnTextChanged() {
        DefWindowProcW(m_window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(m_buffer.Text().c_str()));
        Arrange();
        ShowCaret();
        if (m_eventMask & ENM_CHANGE)
            SendCommand(EN_CHANGE);
    }

    // Caret and selection

    void TellSelection(DWORD* start, DWORD* end) const {
        if (start)
            *start = static_cast<DWORD>(m_buffer.Start());
        if (end)
            *end = static_cast<DWORD>(m_buffer.End());
    }

    void Select(int anchor, int caret) {
        m_buffer.Select(anchor < 0 ? kEnd : anchor, caret < 0 ? kEnd : caret);
        if (HasFocus())
            ShowCaret();
    }

    void MoveCaret(Position position, bool selecting) {
        m_buffer.Select(selecting ? m_buffer.Anchor() : position, position);
        ShowCaret();
    }

    void SelectWordAt(POINT point) {
        if (IsSecret())
            m_buffer.Select(0, kEnd);
        else
            m_buffer.SelectWordAt(PositionAt(point));
        ShowCaret();
    }

    /// Other text fields of the desktop select their whole text then.
    bool IsThirdClick(POINT point) {
        const auto second = std::exchange(m_doubleClickTime, std::nullopt);
        const Position position = PositionAt(point);
        return second && GetMessageTime() - *second < static_cast<LONG>(GetDoubleClickTime()) && !IsMultiLine() &&
               position >= m_buffer.Start() && position <= m_buffer.End();
    }

    void ShowCaret() {
        const POINT caret = CaretPoint();
        const int room = Client().right - m_leftMargin - m_rightMargin - kCaretWidth;
        ScrollTo({std::min(caret.x, std::max(Offset().x, caret.x - room)), Offset().y});
        Reveal(caret.y, caret.y + LineHeight() + 2 * kPaddingAboveLines);
        Repaint();
        m_column.reset();
        m_phasesLeft = kBlinkPhases;
        if (HasFocus())
            SetTimer(m_window, kCaretTimer, kBlinkTime, nullptr);
    }

    void Blink() {
        if (--m_phasesLeft <= 0)
            KillTimer(m_window, kCaretTimer);
        Repaint();
    }

    void OnFocus(bool gained) {
        if (gained) {
            ShowCaret();
        } else {
            KillTimer(m_window, kCaretTimer);
            LetGoOfMouse();
        }
        SendCommand(gained ? EN_SETFOCUS : EN_KILLFOCUS);
    }

    void OnPress(POINT point, bool selecting) {
        const POINT scrolled = Offset();
        SetFocus(m_window);
        ScrollTo(scrolled);
        SetCapture(m_window);
        MoveCaret(PositionAt(point), selecting);
    }

    void OnContextMenu(LPARAM lParam) {
        POINT point = PointFromLParam(lParam);
        if (lParam == -1) {
            point = {Origin().x + CaretPoint().x, Origin().y + CaretPoint().y + LineHeight()};
            ClientToScreen(m_window, &point);
        }
        SetFocus(m_window);
        RunEditMenu(m_window, point,
                    {.writable = !IsReadOnly(),
                     .canUndo = m_buffer.CanUndo(),
                     .hasText = !m_buffer.Text().empty(),
                     .hasSelection = !m_buffer.Selected().empty(),
                     .secret = IsSecret()});
    }

    // Keys

    void OnKey(WPARAM key) {
        if (const UINT command = CommandOfKey(key))
            SendMessageW(m_window, command, 0, 0);
        else if (key == 'A' && IsKeyHeld(VK_CONTROL))
            Select(0, -1);
        else if (key == VK_BACK || key == VK_DELETE)
            EraseTo(Beside(key == VK_DELETE));
        else if (key == VK_RETURN && IsMultiLine())
            Insert(L"\n", false);
        else if (key == VK_LEFT || key == VK_RIGHT)
            StepSideways(key == VK_RIGHT);
        else if (key == VK_HOME || key == VK_END)
            MoveCaret(Edge(key == VK_END), IsKeyHeld(VK_SHIFT));
        else if (const auto line = RowAfterKey(key, m_layout.LineOf(m_buffer.Caret()), m_layout.LineCount());
                 line && IsMultiLine())
            StepToLine(*line);
    }

    /// A letter or, with Ctrl, a word from the caret. A password does not give its words away.
    Position Beside(bool forwards) const {
        const Position caret = m_buffer.Caret();
        if (!IsKeyHeld(VK_CONTROL))
            return forwards ? m_buffer.Next(caret) : m_buffer.Previous(caret);
        if (IsSecret())
            return Edge(forwards);
        return forwards ? m_buffer.NextWord(caret) : m_buffer.PreviousWord(caret);
    }

    /// Of the caret's line or, with Ctrl, of the text.
    Position Edge(bool end) const {
        if (IsKeyHeld(VK_CONTROL))
            return end ? m_buffer.Text().size() : 0;
        return m_layout.PositionAt(m_layout.LineOf(m_buffer.Caret()), end ? INT_MAX : 0);
    }

    void StepSideways(bool forwards) {
        if (!IsKeyHeld(VK_SHIFT) && !IsKeyHeld(VK_CONTROL) && !m_buffer.Selected().empty())
            MoveCaret(forwards ? m_buffer.End() : m_buffer.Start(), false);
        else
            MoveCaret(Beside(forwards), IsKeyHeld(VK_SHIFT));
    }

    void StepToLine(int line) {
        const int column = m_column.value_or(CaretPoint().x);
        MoveCaret(m_layout.PositionAt(line, column), IsKeyHeld(VK_SHIFT));
        m_column = column;
    }

    // Layout and painting

    void Arrange() {
        const int margins = m_leftMargin + m_rightMargin + kCaretWidth;
        m_layout.Arrange(IsSecret() ? std::wstring(m_buffer.Text().size(), kPasswordSign) : m_buffer.Text(), Font(),
                         IsMultiLine() ? std::optional(Client().right - margins) : std::nullopt);
        if (IsMultiLine())
            SetContentSize({0, m_layout.LineCount() * LineHeight() + 2 * kPaddingAboveLines});
        else
            SetContentSize({m_layout.XOf(0, kEnd) + margins, 0});
    }

    /// Of the text, in the client area.
    POINT Origin() const {
        return {m_leftMargin - Offset().x,
                IsMultiLine() ? kPaddingAboveLines - Offset().y : (Client().bottom - LineHeight()) / 2};
    }

    /// From the origin.
    POINT CaretPoint() const {
        const int line = m_layout.LineOf(m_buffer.Caret());
        return {m_layout.XOf(line, m_buffer.Caret()), line * LineHeight()};
    }

    Position PositionAt(POINT point) const {
        return m_layout.PositionAt((point.y - Origin().y) / LineHeight(), point.x - Origin().x);
    }

    /// A line that is too long is written in small letters, and only then cut.
    void PaintHint(HDC dc, RECT area) const {
        const COLORREF colour = TextColour(GetControlColours().mutedText);
        if (IsMultiLine())
            return PaintText(dc, m_hint, area, DT_NOPREFIX | DT_WORDBREAK, colour);

        const bool fits = MeasureText(m_hint, DT_NOPREFIX | DT_SINGLELINE, 0, Font()).cx <= area.right - area.left;
        area.bottom = area.top + LineHeight();
        const HGDIOBJ before = fits ? nullptr : SelectObject(dc, SmallHintFont());
        PaintText(dc, m_hint, area, kRowText, colour);
        if (before)
            SelectObject(dc, before);
    }

    void Paint(HDC dc, const RECT& client) override {
        const ControlColours colours = GetControlColours();
        FillSolidRect(dc, client, Background());
        IntersectClipRect(dc, m_leftMargin, 0, client.right - m_rightMargin, client.bottom);
        const POINT origin = Origin();
        if (m_buffer.Text().empty() && (m_hintStaysWithFocus || !HasFocus()))
            PaintHint(dc, {origin.x, origin.y, client.right - m_rightMargin, client.bottom});

        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, TextColour(m_textColour.value_or(colours.text)));
        const int last = std::min(m_layout.LineCount() - 1, std::max(0, client.bottom - origin.y) / LineHeight());
        for (int line = std::max(0, -origin.y / LineHeight()); line <= last; ++line)
            PaintLine(dc, line, {origin.x, origin.y + line * LineHeight()});
        if (HasFocus() && m_phasesLeft % 2 == 0 && m_buffer.Selected().empty())
            PaintCaret(dc, {origin.x + CaretPoint().x, origin.y + CaretPoint().y});
    }

    void PaintLine(HDC dc, int line, POINT corner) const {
        if (HasFocus())
            FillSolidRect(dc,
                          {corner.x + m_layout.XOf(line, m_buffer.Start()), corner.y,
                           corner.x + m_layout.XOf(line, m_buffer.End()), corner.y + LineHeight()},
                          TextSelectionColour());
        const std::wstring_view text = m_layout.TextOf(line);
        TextOutW(dc, corner.x, corner.y, text.data(), static_cast<int>(text.size()));
    }

    /// By cairo, so that the text beneath still counts as shown.
    void PaintCaret(HDC dc, POINT top) const {
        FillRoundedRect(dc, {top.x, top.y, top.x + kCaretWidth, top.y + LineHeight()}, 0, GetControlColours().text);
    }

    TextBuffer m_buffer;
    TextLayout m_layout;
    const bool m_hasBar = IsMultiLine() && (Style() & WS_VSCROLL);
    DWORD m_eventMask;
    std::size_t m_limit = kEnd;
    int m_leftMargin = 0;
    int m_rightMargin = 0;
    std::wstring m_hint;
    bool m_hintStaysWithFocus = false;
    std::optional<COLORREF> m_textColour;
    std::optional<COLORREF> m_background;
    std::optional<LONG> m_doubleClickTime; ///< Of the last press, if it was the second of two.
    std::optional<int> m_column;           ///< That the caret keeps to while it goes up and down.
    int m_phasesLeft = 0;
};

class RichEdit final : public Edit {
public:
    explicit RichEdit(HWND window) : Edit(window, 0) {}
};

} // namespace

WindowClass EditClass() {
    return {WC_EDIT, CS_DBLCLKS | kFieldBorder, ControlProcedure<Edit>, LoadCursorW(nullptr, IDC_IBEAM)};
}

WindowClass RichEditClass() {
    return {RICHEDIT_CLASS, CS_DBLCLKS | kFieldBorder, ControlProcedure<RichEdit>, LoadCursorW(nullptr, IDC_IBEAM)};
}

} // namespace Platform
