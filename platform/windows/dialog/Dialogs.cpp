#include "platform/windows/Dialogs.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/DisabledWindows.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/tree/Focus.h"
#include "platform/windows/tree/Overflow.h"
#include "platform/windows/tree/Placement.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

constexpr SIZE kUnitsPerLetter{4, 8};

class Dialog final : public Control {
public:
    Dialog(HWND window, DialogProcedure procedure, std::wstring helpPage)
        : Control(window), m_procedure(std::move(procedure)), m_helpPage(std::move(helpPage)) {}

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_NCDESTROY)
            End(m_result.value_or(IDCANCEL));
        if (!lParam && (message == WM_VSCROLL || message == WM_HSCROLL) && ScrollDialog(m_window, message, wParam))
            return 0;
        if (const INT_PTR result = m_procedure(m_window, message, wParam, lParam))
            return result;
        if (IsWheelOrSwipe(message) && ScrollDialog(m_window, message, wParam))
            return TRUE;
        if (message == WM_WINDOWPOSCHANGING)
            KeepOnScreen(Pointee<WINDOWPOS>(lParam));
        if (message == WM_CLOSE)
            return SendMessageW(m_window, WM_COMMAND, IDCANCEL, 0);
        if (message == WM_ERASEBKGND)
            return Erase(reinterpret_cast<HDC>(wParam));
        if (message == WM_GETHELPPAGE && !m_helpPage.empty())
            HelpPageOf(lParam) = m_helpPage;
        if (message == WM_SETFOCUS)
            PassFocusOn();
        return message == WM_GETFONT || message == WM_SETFONT ? Control::OnMessage(message, wParam, lParam)
                                                              : DefWindowProcW(m_window, message, wParam, lParam);
    }

    /// The message wakes a modal loop that has only answered a sent message.
    void End(INT_PTR result) {
        m_result = result;
        PostMessageW(nullptr, WM_NULL, 0, 0);
    }

    std::optional<INT_PTR> Result() const { return m_result; }

    COLORREF Background() const override { return GetControlColours().face; }

private:
    void Paint(HDC dc, const RECT& client) override { FillSolidRect(dc, client, Background()); }

    bool Erase(HDC dc) {
        Paint(dc, Client());
        return true;
    }

    /// It neither appears nor unfolds out of sight. Where the user moves it is for him to say.
    void KeepOnScreen(WINDOWPOS& request) const {
        if (Style() & WS_CHILD)
            return;
        RECT before;
        GetWindowRect(m_window, &before);
        if (request.flags & SWP_NOMOVE)
            std::tie(request.x, request.y) = std::pair(before.left, before.top);
        if (request.flags & SWP_NOSIZE)
            std::tie(request.cx, request.cy) = std::pair(Width(before), Height(before));
        if (IsWindowVisible(m_window) && request.cx <= Width(before) && request.cy <= Height(before))
            return;
        const RECT place = FitOnScreen(MakeRect({request.x, request.y}, {request.cx, request.cy}), Style());
        std::tie(request.x, request.y) = std::pair(place.left, place.top);
        std::tie(request.cx, request.cy) = std::pair(Width(place), Height(place));
        request.flags &= ~(SWP_NOMOVE | SWP_NOSIZE);
    }

    /// A child dialog has no use for the focus itself.
    void PassFocusOn() const {
        if (const HWND first = GetNextDlgTabItem(m_window, nullptr, FALSE); first && (Style() & DS_CONTROL))
            SetFocus(first);
    }

    DialogProcedure m_procedure;
    const std::wstring m_helpPage;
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
    const WNDCLASSW windowClass{CS_DBLCLKS, CallControl, LoadCursorW(nullptr, IDC_ARROW), nullptr, WC_DIALOG};
    RegisterClassW(&windowClass); // fails from the second time on
    RECT rect = PixelRect(layout, {}, {layout.width, layout.height});
    if (!(layout.style & WS_CHILD))
        rect = CentredRect({Width(rect), Height(rect)}, parent);
    const DWORD exStyle = layout.exStyle | (layout.style & WS_CHILD ? WS_EX_CONTROLPARENT : 0);
    return CreateWindowExW(exStyle, WC_DIALOG, layout.caption.c_str(), layout.style & ~WS_VISIBLE, rect.left, rect.top,
                           Width(rect), Height(rect), parent, nullptr, nullptr, nullptr);
}

bool CreateItems(const DialogTemplate& layout, HWND dialog) {
    return std::ranges::all_of(layout.items, [&](const DialogItem& item) {
        const RECT rect = PixelRect(layout, {item.x, item.y}, {item.width, item.height});
        return CreateWindowExW(item.exStyle, item.className.c_str(), item.text.c_str(),
                               item.style | WS_CHILD | (item.hidden ? 0 : WS_VISIBLE), rect.left, rect.top, Width(rect),
                               Height(rect), dialog, reinterpret_cast<HMENU>(static_cast<INT_PTR>(item.id)), nullptr,
                               nullptr) != nullptr;
    });
}

/// After WM_INITDIALOG, which checks radio buttons and disables controls.
void ChooseFirstFocus(HWND dialog) {
    const HWND first = GetNextDlgTabItem(dialog, nullptr, FALSE);
    if (SendMessageW(first, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)
        SendMessageW(first, EM_SETSEL, 0, -1);
    ChangeWindow(dialog, [&](Window& window) { window.frame.lastFocus = first; });
}

/// The result outlives the window, which the procedure may destroy at any time.
std::shared_ptr<Dialog> Initialise(HWND window, DialogProcedure procedure, const std::wstring& helpPage) {
    const auto dialog = std::make_shared<Dialog>(window, std::move(procedure), helpPage);
    AttachControl(window, dialog);
    const HWND first = GetNextDlgTabItem(window, nullptr, FALSE);
    if (SendMessageW(window, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), 0))
        ChooseFirstFocus(window);
    // Asks the dialog for a place on the screen, wherever that message has moved it.
    SetWindowPos(window, nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    return dialog;
}

} // namespace

HWND CreateDialogIndirectW(const DialogTemplate& layout, HWND parent, DialogProcedure procedure) {
    DialogGuard guard{CreateFrame(layout, parent)};
    if (!guard.window || !CreateItems(layout, guard.window))
        return nullptr;
    Initialise(guard.window, std::move(procedure), layout.helpPage);
    if (layout.style & WS_VISIBLE)
        ShowWindow(guard.window, SW_SHOW);
    return IsWindow(guard.window) ? std::exchange(guard.window, nullptr) : nullptr;
}

INT_PTR DialogBoxIndirectW(const DialogTemplate& layout, HWND owner, DialogProcedure procedure) {
    owner = GetAncestor(owner, GA_ROOT);
    // A window that is being destroyed can own no new one, but its WM_DESTROY may still have something to say.
    if (AskWindow(owner, [](Window& window) { return window.beingDestroyed; }))
        owner = nullptr;

    const DialogGuard guard{CreateFrame(layout, owner)};
    if (!guard.window || !CreateItems(layout, guard.window))
        return -1;
    // A window that fills the screen would hide what doesn't belong to it.
    if (const HWND beneath = owner ? nullptr : WindowInUse())
        ChangeWindow(guard.window, [=](Window& window) { window.frame.beneath = beneath; });
    // Who comes back from another program gets to the dialog that has come meanwhile.
    DisabledWindows disabled(owner ? std::vector{owner} : WaysBack());
    const std::shared_ptr<Dialog> dialog = Initialise(guard.window, std::move(procedure), layout.helpPage);
    if (!dialog->Result())
        ShowWindow(guard.window, SW_SHOW);
    WaitInLoop({.goesOn = [&] { return !dialog->Result(); },
                .handle = [&](const MSG& message) { return IsDialogMessageW(guard.window, &message); },
                .dialog = guard.window,
                .owner = owner,
                .onHeldUp = [&] { ShowWindow(guard.window, SW_HIDE); }}); // its user is done with it
    disabled.Enable();
    if (!IsWindow(guard.window) && !GetActiveWindow()) // it went while its owner could not take over
        SetActiveWindow(owner);
    return dialog->Result().value_or(IDCANCEL);
}

BOOL EndDialog(HWND window, INT_PTR result) {
    const std::shared_ptr<Dialog> dialog = FindDialog(window);
    return dialog && RunOnWindowThread(window, [&] { dialog->End(result); });
}

int GetDlgCtrlID(HWND control) {
    return static_cast<int>(GetWindowLongPtrW(control, GWLP_ID));
}

LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessageW(GetDlgItem(dialog, id), message, wParam, lParam);
}

BOOL SetDlgItemTextW(HWND dialog, int id, const wchar_t* text) {
    return SetWindowTextW(GetDlgItem(dialog, id), text);
}

std::wstring GetDlgItemTextW(HWND dialog, int id) {
    return GetWindowTextW(GetDlgItem(dialog, id));
}

BOOL CheckDlgButton(HWND dialog, int id, UINT state) {
    const HWND button = GetDlgItem(dialog, id);
    SendMessageW(button, BM_SETCHECK, state, 0);
    return button != nullptr;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return static_cast<UINT>(SendDlgItemMessageW(dialog, id, BM_GETCHECK, 0, 0));
}

BOOL CheckRadioButton(HWND dialog, int first, int last, int checked) {
    for (int id = first; id <= last; ++id)
        CheckDlgButton(dialog, id, id == checked ? BST_CHECKED : BST_UNCHECKED);
    return IsWindow(dialog);
}

BOOL MapDialogRect(HWND dialog, RECT* rect) {
    if (!FindDialog(dialog))
        return FALSE;
    *rect = UnitsToPixels(*rect);
    return TRUE;
}
