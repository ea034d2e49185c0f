#include "platform/windows/ToolTips.h"

#include "platform/windows/Input.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/Popups.h"

#include <array>
#include <map>

namespace Platform {
namespace {

constexpr int kStandardWidth = 320;
constexpr SIZE kPadding{9, 6};
constexpr int kTitleGap = 4;
constexpr int kCursorHeight = 20;
constexpr UINT kTipText = kWrappedText | DT_NOPREFIX;

/// By the TTDT_ numbers.
constexpr std::array<UINT, 4> kStandardDelays{0, 100, 10000, 500};

constexpr UINT_PTR kShowTimer = 1;
constexpr UINT_PTR kHideTimer = 2;

/// An owner that relays the mouse does not tell when it leaves, so the pointer is looked at while a tip shows.
constexpr UINT_PTR kWatchTimer = 3;
constexpr UINT kWatchInterval = 100;

using ToolKey = std::pair<HWND, UINT_PTR>;

struct TipTexts {
    std::wstring title;
    std::wstring text;
};

std::wstring CopyOf(const wchar_t* text) {
    return text ? text : L"";
}

/// Relays the input of a window to a tooltip.
class Watcher final : public WindowObject {
public:
    Watcher(HWND watched, HWND tooltip) : m_tooltip(tooltip) { SubclassWindow(watched); }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const HWND window = Handle();
        const HWND tooltip = m_tooltip;
        const bool mouse = message >= WM_MOUSEFIRST && message <= WM_MOUSELAST;
        const MSG relayed{window, message, wParam, lParam, 0, PointFromLParam(GetMessagePos())};
        const auto relay = [&] { SendMessageW(tooltip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&relayed)); };
        if (message != WM_MOUSEMOVE) {
            if (mouse || message == WM_MOUSELEAVE || message == WM_KEYDOWN)
                relay();
            return WindowObject::OnMessage(message, wParam, lParam);
        }

        // The window goes first, for it may move its tools to the pointer.
        const LRESULT answer = WindowObject::OnMessage(message, wParam, lParam);
        const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, window};
        TrackMouseEvent(&request);
        relay();
        return answer;
    }

    HWND m_tooltip;
};

struct Tool {
    HWND window = nullptr;
    std::optional<RECT> rect;      ///< Else the whole window.
    std::optional<TipTexts> texts; ///< Else they are asked for.

    bool Contains(POINT screenPoint) const {
        RECT area;
        GetClientRect(window, &area);
        if (rect)
            IntersectRect(&area, &area, &*rect);
        return ScreenToClient(window, &screenPoint) && PtInRect(&area, screenPoint) && IsWindowVisible(window);
    }
};

class ToolTips final : public Control {
public:
    explicit ToolTips(HWND window) : Control(window) {
        SetWindowLongPtrW(window, GWL_EXSTYLE, kPopupExStyle | WS_EX_TRANSPARENT);
    }

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case TTM_ADDTOOL: AddTool(Pointee<TOOLINFOW>(lParam)); return TRUE;
        case TTM_DELTOOL: DeleteTool(KeyOf(Pointee<TOOLINFOW>(lParam))); break;
        case TTM_NEWTOOLRECT:
        case TTM_UPDATETIPTEXT: UpdateTool(message, Pointee<TOOLINFOW>(lParam)); break;
        case TTM_RELAYEVENT: OnEvent(Pointee<MSG>(lParam)); break;
        case TTM_POP: Hide(); break;
        case TTM_ACTIVATE: Activate(wParam); break;
        case TTM_SETDELAYTIME: SetDelay(wParam, static_cast<SHORT>(lParam)); break;
        case TTM_SETMAXTIPWIDTH: m_widest = static_cast<int>(lParam); break;
        case WM_TIMER: OnTimer(wParam); break;
        case WM_ACTIVATEAPP: // on Wayland nobody tells that the pointer has left for another program
            if (!wParam)
                TurnTo(std::nullopt);
            break;
        case WM_DESTROY: m_watchers.clear(); break;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    static ToolKey KeyOf(const TOOLINFOW& info) { return {info.hwnd, info.uId}; }

    static std::optional<TipTexts> TextsOf(const TOOLINFOW& info) {
        if (info.lpszText == LPSTR_TEXTCALLBACK)
            return std::nullopt;
        return TipTexts{CopyOf(info.lpszTitle), CopyOf(info.lpszText)};
    }

    /// A watcher stays when its tools go, since that may happen from within its own message.
    void AddTool(const TOOLINFOW& info) {
        const bool whole = info.uFlags & TTF_IDISHWND;
        const HWND window = whole ? reinterpret_cast<HWND>(info.uId) : info.hwnd;
        m_tools[KeyOf(info)] = {window, whole ? std::nullopt : std::optional(info.rect), TextsOf(info)};
        if (info.uFlags & TTF_SUBCLASS)
            m_watchers.try_emplace(window, window, m_window);
    }

    void DeleteTool(ToolKey key) {
        m_tools.erase(key);
        if (m_current == key)
            TurnTo(std::nullopt);
    }

    void UpdateTool(UINT message, const TOOLINFOW& info) {
        const auto found = m_tools.find(KeyOf(info));
        if (found == m_tools.end())
            return;
        if (message == TTM_NEWTOOLRECT) {
            found->second.rect = info.rect;
            return;
        }
        found->second.texts = TextsOf(info);
        if (m_shown == found->first)
            ShowTip();
    }

    void SetDelay(WPARAM which, int milliseconds) {
        if (which < m_delays.size())
            m_delays[which] = milliseconds < 0 ? kStandardDelays[which] : milliseconds;
    }

    void Activate(bool active) {
        m_active = active;
        if (!active)
            TurnTo(std::nullopt);
    }

    void OnEvent(const MSG& event) {
        if (event.message == WM_MOUSEMOVE)
            TurnTo(ToolAt(event.hwnd, event.pt));
        else if (event.message == WM_MOUSELEAVE && m_current && m_tools.at(*m_current).window == event.hwnd)
            TurnTo(std::nullopt);
        else if (event.message == WM_KEYDOWN || (event.message > WM_MOUSEFIRST && event.message <= WM_MOUSELAST))
            Hide();
    }

    std::optional<ToolKey> ToolAt(HWND window, POINT point) const {
        for (const auto& [key, tool] : m_tools)
            if (m_active && tool.window == window && tool.Contains(point))
                return key;
        return std::nullopt;
    }

    bool IsPointerOnTool() const {
        POINT pointer;
        GetCursorPos(&pointer);
        return m_current && m_tools.at(*m_current).Contains(pointer);
    }

    void TurnTo(std::optional<ToolKey> tool) {
        if (tool == m_current)
            return;
        const UINT delay = m_delays[m_shown ? TTDT_RESHOW : TTDT_INITIAL];
        m_current.reset();
        Hide();
        if (!tool || !m_tools.contains(*tool))
            return;
        m_current = tool;
        SetTimer(m_window, kShowTimer, delay, nullptr);
    }

    void OnTimer(UINT_PTR timer) {
        if (!IsPointerOnTool())
            TurnTo(std::nullopt);
        else if (timer == kShowTimer)
            ShowTip();
        else if (timer == kHideTimer)
            Hide();
    }

    static void Notify(ToolKey tool, UINT code, NMHDR& header, HWND tooltip) {
        header = {tooltip, tool.second, code};
        SendMessageW(tool.first, WM_NOTIFY, tool.second, reinterpret_cast<LPARAM>(&header));
    }

    TipTexts AskTexts(ToolKey tool) const {
        if (const std::optional<TipTexts>& texts = m_tools.at(tool).texts)
            return *texts;
        NMTTDISPINFOW answer{};
        Notify(tool, TTN_GETDISPINFO, answer.hdr, m_window);
        return {CopyOf(answer.lpszTitle), CopyOf(answer.lpszText)};
    }

    void ShowTip() {
        KillTimer(m_window, kShowTimer);
        m_texts = AskTexts(*m_current);
        if (!m_current || (m_texts.title.empty() && m_texts.text.empty()))
            return Hide();

        const SIZE title = Measure(m_texts.title, BoldVariant(Font()));
        const SIZE text = Measure(m_texts.text, Font());
        m_textTop = kPadding.cy + title.cy + (title.cy && text.cy ? kTitleGap : 0);
        POINT pointer;
        GetCursorPos(&pointer);
        ShowPopup(m_window,
                  PopupBelow({pointer.x, pointer.y, pointer.x, pointer.y + kCursorHeight},
                             {std::max(title.cx, text.cx) + 2 * kPadding.cx, m_textTop + text.cy + kPadding.cy}));
        Repaint();
        m_shown = m_current;
        SetTimer(m_window, kHideTimer, m_delays[TTDT_AUTOPOP], nullptr);
        SetTimer(m_window, kWatchTimer, kWatchInterval, nullptr);
    }

    void Hide() {
        for (const UINT_PTR timer : {kShowTimer, kHideTimer, kWatchTimer})
            KillTimer(m_window, timer);
        const std::optional<ToolKey> shown = std::exchange(m_shown, std::nullopt);
        if (!shown)
            return;
        ShowWindow(m_window, SW_HIDE);
        NMHDR header{};
        Notify(*shown, TTN_POP, header, m_window);
    }

    SIZE Measure(const std::wstring& text, HFONT font) const {
        return text.empty() ? SIZE{} : MeasureText(text, kTipText, m_widest - 2 * kPadding.cx, font);
    }

    void Paint(HDC dc, const RECT& client) override {
        const ControlColours colours = GetControlColours();
        PaintPopupFrame(dc, client);
        const int right = client.right - kPadding.cx;
        SelectObject(dc, BoldVariant(Font()));
        PaintText(dc, m_texts.title, {kPadding.cx, kPadding.cy, right, client.bottom}, kTipText, colours.text);
        SelectObject(dc, Font());
        PaintText(dc, m_texts.text, {kPadding.cx, m_textTop, right, client.bottom}, kTipText, colours.text);
    }

    std::map<ToolKey, Tool> m_tools;
    std::map<HWND, Watcher> m_watchers;
    std::array<UINT, 4> m_delays = kStandardDelays;
    int m_widest = kStandardWidth;
    bool m_active = true;
    std::optional<ToolKey> m_current; ///< Under the pointer.
    std::optional<ToolKey> m_shown;
    TipTexts m_texts;
    int m_textTop = 0;
};

} // namespace

WindowClass ToolTipsClass() {
    return {TOOLTIPS_CLASS, 0, ControlProcedure<ToolTips>};
}

} // namespace Platform
