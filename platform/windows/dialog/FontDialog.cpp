#include "platform/windows/FontDialog.h"

#include "platform/MulDiv.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/FontFamilies.h"
#include "platform/windows/ColourSelector.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/controls/Look.h"

#include <algorithm>

using namespace Platform;

namespace {

constexpr int kMargin = 12;
constexpr int kGap = 8;
constexpr int kListTop = 32;
constexpr int kListHeight = 158; ///< of seven rows
constexpr int kUnitsPerInch = 96;
constexpr int kPointsPerInch = 72;

enum Id { kFace = 10, kStyle, kSize, kStrikeOut, kUnderline, kColour, kSample };

/// By the bits for bold (1) and italic (2).
constexpr const wchar_t* kStyles[] = {L"Обычный", L"Полужирный", L"Курсив", L"Полужирный курсив"};

class FontDialog {
public:
    explicit FontDialog(CHOOSEFONTW& request) : m_request(request), m_font(*request.lpLogFont) {}
    ~FontDialog() { DeleteObject(m_sampleFont); }
    FontDialog(const FontDialog&) = delete;
    FontDialog& operator=(const FontDialog&) = delete;

    bool Run() {
        if (DialogBoxIndirectW(Layout(), m_request.hwndOwner, std::bind_front(&FontDialog::OnMessage, this)) != IDOK)
            return false;
        *m_request.lpLogFont = m_font;
        m_request.rgbColors = m_colour;
        return true;
    }

private:
    static DialogTemplate Layout() {
        DialogTemplate layout{.caption = L"Шрифт", .width = 456, .height = 332, .inPixels = true};
        const auto add = [&](const wchar_t* kind, const wchar_t* text, int id, DWORD style, const RECT& rect) {
            layout.items.push_back({kind, text, id, style, rect.left, rect.top, Width(rect), Height(rect)});
        };
        const auto addList = [&](const wchar_t* text, int id, int left, int right) {
            add(WC_STATIC, text, -1, 0, {left, kMargin, right, kListTop});
            add(WC_LISTBOX, L"", id, WS_BORDER | WS_TABSTOP | LBS_NOTIFY,
                {left, kListTop, right, kListTop + kListHeight});
        };
        addList(L"&Шрифт:", kFace, kMargin, 212);
        addList(L"&Начертание:", kStyle, 220, 372);
        addList(L"&Размер:", kSize, 380, 444);

        int top = kListTop + kListHeight + kMargin;
        add(WC_BUTTON, L"&Зачёркнутый", kStrikeOut, WS_TABSTOP | BS_AUTOCHECKBOX, {kMargin, top, 140, top + 20});
        add(WC_BUTTON, L"&Подчёркнутый", kUnderline, WS_TABSTOP | BS_AUTOCHECKBOX, {kMargin, top + 24, 140, top + 44});
        add(WC_STATIC, L"&Цвет:", -1, SS_CENTERIMAGE, {kMargin, top + 50, 56, top + 50 + kFieldHeight});
        add(WC_COLORSELECTOR, L"", kColour, WS_TABSTOP, {60, top + 50, 140, top + 50 + kFieldHeight});
        add(WC_STATIC, L"Образец", kSample, WS_BORDER | SS_CENTER | SS_CENTERIMAGE, {156, top, 444, top + 74});

        top = layout.height - kMargin - kFieldHeight;
        add(WC_BUTTON, L"ОК", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, {260, top, 348, top + kFieldHeight});
        add(WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, {356, top, 444, top + kFieldHeight});
        return layout;
    }

    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_INITDIALOG: OnOpen(dialog); return TRUE;
        case WM_CTLCOLORSTATIC:
            if (reinterpret_cast<HWND>(lParam) != GetDlgItem(dialog, kSample))
                return FALSE;
            SetTextColor(reinterpret_cast<HDC>(wParam), m_colour);
            return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_WINDOW));
        case WM_COMMAND:
            if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL)
                EndDialog(dialog, LOWORD(wParam));
            else
                ReadControls();
            return TRUE;
        default: return FALSE;
        }
    }

    LRESULT Send(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendDlgItemMessageW(m_dialog, id, message, wParam, lParam);
    }

    void Add(int id, const std::wstring& text) const {
        Send(id, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
    }

    /// The font's own name stays, also when another font stands in for it.
    void OnOpen(HWND dialog) {
        m_dialog = dialog;
        std::vector<std::wstring> faces = FontFamilies();
        if (const std::wstring face = m_font.lfFaceName; !face.empty() && std::ranges::count(faces, face) == 0)
            faces.insert(std::ranges::upper_bound(faces, face), face);
        for (const std::wstring& face : faces)
            Add(kFace, face);
        for (const wchar_t* style : kStyles)
            Add(kStyle, style);
        for (int size = m_request.nSizeMin; size <= m_request.nSizeMax; ++size)
            Add(kSize, std::to_wstring(size));

        const int points = MulDiv(std::abs(m_font.lfHeight), kPointsPerInch, kUnitsPerInch);
        const bool bold = m_font.lfWeight >= FW_BOLD;
        Send(kFace, LB_SETCURSEL, std::ranges::find(faces, m_font.lfFaceName) - faces.begin());
        Send(kStyle, LB_SETCURSEL, (bold ? 1 : 0) + (m_font.lfItalic ? 2 : 0));
        Send(kSize, LB_SETCURSEL, std::clamp(points, m_request.nSizeMin, m_request.nSizeMax) - m_request.nSizeMin);
        Send(kColour, CPM_SETCOLOR, 0, m_request.rgbColors);
        CheckDlgButton(dialog, kStrikeOut, m_font.lfStrikeOut ? BST_CHECKED : BST_UNCHECKED);
        CheckDlgButton(dialog, kUnderline, m_font.lfUnderline ? BST_CHECKED : BST_UNCHECKED);
        ReadControls();
    }

    void ReadControls() {
        std::wstring face;
        if (Send(kFace, LB_GETTEXT, Send(kFace, LB_GETCURSEL), reinterpret_cast<LPARAM>(&face)) > 0) {
            face.resize(std::min<std::size_t>(face.size(), LF_FACESIZE - 1));
            *std::ranges::copy(face, m_font.lfFaceName).out = L'\0';
        }
        const LRESULT style = Send(kStyle, LB_GETCURSEL);
        const auto size = static_cast<int>(Send(kSize, LB_GETCURSEL)) + m_request.nSizeMin;
        m_font.lfWeight = style & 1 ? FW_BOLD : FW_NORMAL;
        m_font.lfItalic = style & 2 ? TRUE : FALSE;
        m_font.lfHeight = -MulDiv(size, kUnitsPerInch, kPointsPerInch);
        m_font.lfStrikeOut = IsDlgButtonChecked(m_dialog, kStrikeOut) == BST_CHECKED;
        m_font.lfUnderline = IsDlgButtonChecked(m_dialog, kUnderline) == BST_CHECKED;
        m_colour = static_cast<COLORREF>(Send(kColour, CPM_GETCOLOR));

        const HFONT before = std::exchange(m_sampleFont, CreateFontIndirectW(&m_font));
        Send(kSample, WM_SETFONT, reinterpret_cast<WPARAM>(m_sampleFont), TRUE);
        DeleteObject(before);
    }

    CHOOSEFONTW& m_request;
    HWND m_dialog = nullptr;
    LOGFONTW m_font;
    COLORREF m_colour = 0;
    HFONT m_sampleFont = nullptr;
};

} // namespace

BOOL ChooseFontW(CHOOSEFONTW* dialog) {
    return FontDialog(*dialog).Run();
}
