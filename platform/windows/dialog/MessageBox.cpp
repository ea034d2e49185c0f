#include "platform/windows/MessageBox.h"

#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/DisabledWindows.h"
#include "platform/windows/Input.h"
#include "platform/windows/Session.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/dialog/MessageIcons.h"
#include "platform/windows/tree/Window.h"

#include <iostream>

using namespace Platform;

namespace {

constexpr UINT kButtonsMask = 0x000F;
constexpr UINT kIconMask = 0x00F0;

constexpr int kMargin = 24;
constexpr int kIconGap = 16;
constexpr int kWidestText = 420;
constexpr int kNarrowestBox = 320;
constexpr int kFooterHeight = 60;
constexpr SIZE kButtonSize{88, kFieldHeight};
constexpr int kButtonGap = 8;

/// Of the screen's height: the buttons must stay within reach under any text.
constexpr int kTallestTextPercent = 70;

struct Choice {
    int id;
    const wchar_t* text;
};

std::vector<Choice> ChoicesOf(UINT type) {
    constexpr Choice kOk{IDOK, L"ОК"}, kCancel{IDCANCEL, L"Отмена"}, kYes{IDYES, L"Да"}, kNo{IDNO, L"Нет"};
    switch (type & kButtonsMask) {
    case MB_OK: return {kOk};
    case MB_OKCANCEL: return {kOk, kCancel};
    case MB_YESNOCANCEL: return {kYes, kNo, kCancel};
    case MB_YESNO: return {kYes, kNo};
    default: return {};
    }
}

class MessageBox {
public:
    MessageBox(std::wstring text, UINT type) : m_text(std::move(text)), m_type(type), m_choices(ChoicesOf(type)) {}

    int Run(HWND owner, const std::wstring& caption) {
        if (m_choices.empty())
            return Fail(ERROR_INVALID_PARAMETER);
        if (IsSessionEnding() || !HasUser()) {
            std::cerr << ToUtf8(caption + L": " + m_text) << '\n';
            return RefusalId();
        }
        m_disabled.emplace(!owner && (m_type & MB_TASKMODAL) ? ThreadWindows() : std::vector<HWND>{});
        const INT_PTR result =
            DialogBoxIndirectW(Layout(caption), owner, std::bind_front(&MessageBox::OnMessage, this));
        if (result == IDCANCEL)
            return RefusalId();
        return result < 0 ? 0 : static_cast<int>(result);
    }

private:
    /// For a box that is cancelled, or that nobody can answer: to "Сохранить?" that is no "Нет".
    int RefusalId() const { return m_choices.back().id; }

    static std::vector<HWND> ThreadWindows() {
        const Lock lock = LockScheduler();
        return TopLevelWindowsOf(CurrentQueue());
    }

    UINT Icon() const { return m_type & kIconMask; }
    int DefaultId() const { return m_choices[(m_type & MB_DEFBUTTON2) && m_choices.size() > 1 ? 1 : 0].id; }

    /// A question of yes or no must be answered.
    bool CanBeDismissed() const { return (m_type & kButtonsMask) != MB_YESNO; }

    DialogTemplate Layout(const std::wstring& caption) const {
        RECT screen{};
        SystemParametersInfoW(SPI_GETWORKAREA, 0, &screen, 0);
        SIZE text = MeasureText(m_text, kWrappedText | DT_NOPREFIX, kWidestText);
        text.cy = std::min(text.cy, Height(screen) * kTallestTextPercent / 100);
        const int textLeft = kMargin + (Icon() ? kMessageIconSide + kIconGap : 0);
        const int bodyHeight = std::max(text.cy, Icon() ? kMessageIconSide : 0);
        const int buttonsWidth = static_cast<int>(m_choices.size()) * (kButtonSize.cx + kButtonGap) - kButtonGap;

        DialogTemplate layout{.caption = caption, .inPixels = true};
        layout.style &= CanBeDismissed() ? ~0u : ~WS_SYSMENU;
        layout.width = std::max({kNarrowestBox, textLeft + text.cx + kMargin, buttonsWidth + 2 * kMargin});
        layout.height = bodyHeight + 2 * kMargin + kFooterHeight;
        layout.items.push_back({WC_STATIC, m_text, kMessageBoxTextId, SS_NOPREFIX, textLeft,
                                kMargin + (bodyHeight - text.cy) / 2, text.cx, text.cy});
        AddButtons(layout, buttonsWidth);
        return layout;
    }

    void AddButtons(DialogTemplate& layout, int buttonsWidth) const {
        const int inset = (kFooterHeight - kButtonSize.cy) / 2;
        int left = layout.width - inset - buttonsWidth;
        for (const Choice& choice : m_choices) {
            const DWORD style = WS_TABSTOP | (choice.id == DefaultId() ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON);
            layout.items.push_back({WC_BUTTON, choice.text, choice.id, style, left,
                                    layout.height - kFooterHeight + inset, kButtonSize.cx, kButtonSize.cy});
            left += kButtonSize.cx + kButtonGap;
        }
    }

    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
        switch (message) {
        case WM_INITDIALOG: SetFocus(GetDlgItem(dialog, DefaultId())); return FALSE;
        case WM_ERASEBKGND: PaintBackground(dialog, reinterpret_cast<HDC>(wParam)); return TRUE;
        case WM_CTLCOLORSTATIC: return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_WINDOW));
        case WM_COMMAND: Choose(dialog, LOWORD(wParam)); return TRUE;
        default: return FALSE;
        }
    }

    void PaintBackground(HWND dialog, HDC dc) const {
        RECT area;
        GetClientRect(dialog, &area);
        FillRect(dc, &area, GetSysColorBrush(COLOR_BTNFACE));
        area.bottom -= kFooterHeight;
        FillRect(dc, &area, GetSysColorBrush(COLOR_3DLIGHT));
        --area.bottom;
        FillRect(dc, &area, GetSysColorBrush(COLOR_WINDOW));
        if (Icon())
            PaintMessageIcon(dc, {kMargin, kMargin}, Icon());
    }

    void Choose(HWND dialog, int id) {
        if (id == IDCANCEL && !CanBeDismissed())
            return;
        m_disabled->Enable();
        EndDialog(dialog, id);
    }

    const std::wstring m_text;
    const UINT m_type;
    const std::vector<Choice> m_choices;
    std::optional<DisabledWindows> m_disabled;
};

} // namespace

int MessageBoxW(HWND owner, const wchar_t* text, const wchar_t* caption, UINT type) {
    return MessageBox(text ? text : L"", type).Run(owner, caption ? caption : L"Ошибка");
}
