#include "platform/windows/Dialogs.h"

#include "platform/windows/Controls.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/dialog/DisabledWindows.h"
#include "platform/windows/tree/Placement.h"

using namespace Platform;

namespace {

constexpr SIZE kUnitsPerLetter{4, 8};

class Dialog final : public Control {
public:
    Dialog(HWND window, DialogProcedure procedure) : Control(window), m_procedure(std::move(procedure)) {}

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_NCDESTROY)
            End(m_result.value_or(IDCANCEL));
        if (const INT_PTR result = m_procedure(m_window, message, wParam, lParam))
            return result;
        if (message == WM_CLOSE)
            return SendMessageW(m_window, WM_COMMAND, IDCANCEL, 0);
        return Control::OnMessage(message, wParam, lParam);
    }

    /// The message wakes a modal loop that has only answered a sent message.
    void End(INT_PTR result) {
        m_result = result;
        PostMessageW(nullptr, WM_NULL, 0, 0);
    }

    std::optional<INT_PTR> Result() const { return m_result; }

private:
    void Paint(HDC, const RECT&) override {}

    DialogProcedure m_procedure;
    std::optional<INT_PTR> m_result;
};

/// Destroys a modal dialog however its loop ends.
struct DialogGuard {
    ~DialogGuard() { DestroyWindow(window); }

    HWND window;
};

std::shared_ptr<Dialog> FindDialog(HWND window) {
    return std::dynamic_pointer_cast<Dialog>(FindControl(window));
}

SIZE AverageLetter() {
    constexpr std::wstring_view kLetters = L"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    constexpr int kCount = kLetters.size();
    static const SIZE all = MeasureText(kLetters, DT_SINGLELINE);
    return {(all.cx + kCount / 2) / kCount, all.cy};
}

RECT UnitsToPixels(const RECT& rect) {
    const auto across = [](LONG units) { return units * AverageLetter().cx / kUnitsPerLetter.cx; };
    const auto down = [](LONG units) { return units * AverageLetter().cy / kUnitsPerLetter.cy; };
    return {across(rect.left), down(rect.top), across(rect.right), down(rect.bottom)};
}

RECT PixelRect(const DialogTemplate& layout, POINT position, SIZE size) {
    const RECT rect = MakeRect(position, size);
    return layout.inPixels ? rect : UnitsToPixels(rect);
}

HWND CreateFrame(const DialogTemplate& layout, HWND parent) {
    const WNDCLASSW windowClass{CS_DBLCLKS, CallControl, LoadCursorW(nullptr, IDC_ARROW),
                                GetSysColorBrush(COLOR_BTNFACE), WC_DIALOG};
    RegisterClassW(&windowClass); // fails from the second time on
    RECT rect = PixelRect(layout, {}, {layout.width, layout.height});
    if (!(layout.style & WS_CHILD))
        rect = CentredRect({Width(rect), Height(rect)}, parent);
    return CreateWindowExW(WS_EX_DLGMODALFRAME, WC_DIALOG, layout.caption.c_str(), layout.style & ~WS_VISIBLE,
                           rect.left, rect.top, Width(rect), Height(rect), parent, nullptr, nullptr, nullptr);
}

bool CreateItems(const DialogTemplate& layout, HWND dialog) {
    return std::ranges::all_of(layout.items, [&](const DialogItem& item) {
        const RECT rect = PixelRect(layout, {item.x, item.y}, {item.width, item.height});
        return CreateWindowExW(0, item.className.c_str(), item.text.c_str(), item.style | WS_CHILD | WS_VISIBLE,
                               rect.left, rect.top, Width(rect), Height(rect), dialog,
                               reinterpret_cast<HMENU>(static_cast<INT_PTR>(item.id)), nullptr, nullptr) != nullptr;
    });
}

std::vector<HWND> ItemsOf(HWND dialog) {
    return AskWindow(dialog, [](const Window& window) { return HandlesOf(window.children); });
}

bool IsTabStop(HWND control) {
    return (GetWindowLongPtrW(control, GWL_STYLE) & (WS_TABSTOP | WS_VISIBLE | WS_DISABLED)) ==
           (WS_TABSTOP | WS_VISIBLE);
}

LRESULT DialogCode(HWND control) {
    return SendMessageW(control, WM_GETDLGCODE, 0, 0);
}

/// Clicks the button that has the focus, or else the default one.
void PressEnter(HWND dialog, HWND focus) {
    HWND button = DialogCode(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON) ? focus : nullptr;
    for (const HWND item : ItemsOf(dialog))
        if (!button && (DialogCode(item) & DLGC_DEFPUSHBUTTON))
            button = item;
    if (button)
        SendMessageW(button, BM_CLICK, 0, 0);
    else
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
}

void StepFocus(HWND dialog, HWND focus, bool backwards) {
    if (const HWND next = GetNextDlgTabItem(dialog, focus, backwards))
        SetFocus(next);
}

bool HandleKey(HWND dialog, HWND focus, int key) {
    const LRESULT wanted = DialogCode(focus);
    if (wanted & DLGC_WANTALLKEYS)
        return false;
    if (key == VK_TAB && !(wanted & DLGC_WANTTAB))
        StepFocus(dialog, focus, GetKeyState(VK_SHIFT) < 0);
    else if (key >= VK_LEFT && key <= VK_DOWN && !(wanted & DLGC_WANTARROWS))
        StepFocus(dialog, focus, key == VK_LEFT || key == VK_UP);
    else if (key == VK_RETURN)
        PressEnter(dialog, focus);
    else if (key == VK_ESCAPE)
        SendMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
    else
        return false;
    return true;
}

void Dispatch(const MSG& message) {
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

/// The result outlives the window, which the procedure may destroy at any time.
std::shared_ptr<Dialog> Initialise(HWND window, DialogProcedure procedure) {
    const auto dialog = std::make_shared<Dialog>(window, std::move(procedure));
    AttachControl(window, dialog);
    const HWND first = GetNextDlgTabItem(window, nullptr, FALSE);
    if (SendMessageW(window, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), 0))
        ChangeWindow(window, [&](Window& frame) { frame.frame.lastFocus = first; });
    return dialog;
}

} // namespace

HWND CreateDialogIndirectW(const DialogTemplate& layout, HWND parent, DialogProcedure procedure) {
    DialogGuard guard{CreateFrame(layout, parent)};
    if (!guard.window || !CreateItems(layout, guard.window))
        return nullptr;
    Initialise(guard.window, std::move(procedure));
    if (layout.style & WS_VISIBLE)
        ShowWindow(guard.window, SW_SHOW);
    return IsWindow(guard.window) ? std::exchange(guard.window, nullptr) : nullptr;
}

INT_PTR DialogBoxIndirectW(const DialogTemplate& layout, HWND owner, DialogProcedure procedure) {
    owner = GetAncestor(owner, GA_ROOT);
    const DialogGuard guard{CreateFrame(layout, owner)};
    if (!guard.window || !CreateItems(layout, guard.window))
        return -1;
    DisabledWindows disabled({owner});
    const std::shared_ptr<Dialog> dialog = Initialise(guard.window, std::move(procedure));
    if (!dialog->Result())
        ShowWindow(guard.window, SW_SHOW);
    RunModalLoop([&] { return !dialog->Result(); },
                 [&](const MSG& message) {
                     if (!IsDialogMessageW(guard.window, &message))
                         Dispatch(message);
                 });
    disabled.Enable();
    if (!IsWindow(guard.window) && !GetActiveWindow()) // it went while its owner could not take over
        SetActiveWindow(owner);
    return dialog->Result().value_or(IDCANCEL);
}

BOOL EndDialog(HWND window, INT_PTR result) {
    const std::shared_ptr<Dialog> dialog = FindDialog(window);
    return dialog && RunOnWindowThread(window, [&] { dialog->End(result); });
}

BOOL IsDialogMessageW(HWND dialog, const MSG* message) {
    if (message->hwnd != dialog && !IsChild(dialog, message->hwnd))
        return FALSE;
    if (message->message != WM_KEYDOWN || !HandleKey(dialog, message->hwnd, static_cast<int>(message->wParam)))
        Dispatch(*message);
    return TRUE;
}

HWND GetDlgItem(HWND dialog, int id) {
    const std::vector<HWND> items = ItemsOf(dialog);
    const auto found = std::ranges::find(items, id, GetDlgCtrlID);
    return found == items.end() ? nullptr : *found;
}

int GetDlgCtrlID(HWND control) {
    return static_cast<int>(GetWindowLongPtrW(control, GWLP_ID));
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    std::vector<HWND> items = ItemsOf(dialog);
    if (previous)
        std::ranges::reverse(items);
    if (const auto current = std::ranges::find(items, control); current != items.end())
        std::ranges::rotate(items, current + 1);
    const auto found = std::ranges::find_if(items, IsTabStop);
    return found == items.end() ? nullptr : *found;
}

BOOL MapDialogRect(HWND dialog, RECT* rect) {
    if (!FindDialog(dialog))
        return FALSE;
    *rect = UnitsToPixels(*rect);
    return TRUE;
}
