#include "plugins/layers/dialogs/TStyleFrame.h"

#include "platform/MulDiv.h"
#include "platform/windows/ColourSelector.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/FontDialog.h"
#include "platform/windows/LinkLabel.h"
#include "platform/windows/UpDown.h"
#include "plugins/layers/dialogs/NumberField.h"

#include <cmath>

namespace LumoLayer {
namespace {

constexpr int kPageWidth = 362;
constexpr int kRow = 20; ///< in a group, from its top
constexpr int kFieldHeight = 24;
constexpr int kFirstField = 58;
constexpr int kSecondLabel = 152;
constexpr int kSecondField = 218;

constexpr int kWidest = 100;

constexpr int kSmallestFont = 8;
constexpr int kLargestFont = 14;
constexpr int kUnitsPerInch = 96;
constexpr int kPointsPerInch = 72;
constexpr double kUnitsPerPoint = 1.33;

DialogItem Group(const wchar_t* text, int top, int height) {
    return {WC_BUTTON, text, 0, BS_GROUPBOX, 0, top, kPageWidth, height};
}

DialogItem Caption(const wchar_t* text, int left, int top, int width) {
    return {WC_STATIC, text, 0, SS_CENTERIMAGE, left, top, width, kFieldHeight};
}

LOGFONTW FontOf(const TLabelLook& label) {
    LOGFONTW font{.lfHeight = -MulDiv(label.FFontSize, kUnitsPerInch, kPointsPerInch),
                  .lfWeight = label.FFontStyle & TLabelLook::kBold ? FW_BOLD : FW_NORMAL,
                  .lfItalic = (label.FFontStyle & TLabelLook::kItalic) != 0,
                  .lfUnderline = (label.FFontStyle & TLabelLook::kUnderline) != 0,
                  .lfStrikeOut = (label.FFontStyle & TLabelLook::kStrikeOut) != 0};
    label.FFontName.Get().copy(font.lfFaceName, LF_FACESIZE - 1);
    return font;
}

TLabelLook LabelWith(const LOGFONTW& font, COLORREF colour) {
    const int style = (font.lfWeight >= FW_BOLD ? TLabelLook::kBold : 0) | (font.lfItalic ? TLabelLook::kItalic : 0) |
                      (font.lfUnderline ? TLabelLook::kUnderline : 0) | (font.lfStrikeOut ? TLabelLook::kStrikeOut : 0);
    const auto size = static_cast<LONG>(std::lround(-font.lfHeight / kUnitsPerPoint));
    return {font.lfFaceName, size, colour, static_cast<BYTE>(style)};
}

} // namespace

TStyleFrame::~TStyleFrame() {
    DeleteObject(m_sampleFont);
}

TStyleFrame::Items TStyleFrame::LineGroup(const wchar_t* text, int top) {
    const int row = top + kRow;
    return {Group(text, top, kGroupHeight),
            Caption(L"Цвет:", 8, row, 48),
            {WC_COLORSELECTOR, L"", btnLineColor, WS_TABSTOP, kFirstField, row, 88, kFieldHeight},
            Caption(L"Толщина:", kSecondLabel, row, 61),
            {WC_EDIT, L"", edLineWidth, WS_TABSTOP | WS_BORDER | ES_NUMBER, kSecondField, row, 72, kFieldHeight},
            {UPDOWN_CLASS, L"", udLineWidth, UDS_AUTOBUDDY | UDS_ALIGNRIGHT}};
}

TStyleFrame::Items TStyleFrame::FillGroup(int top) {
    const int row = top + kRow;
    return {Group(L"Заливка", top, kGroupHeight),
            Caption(L"Цвет:", 8, row, 48),
            {WC_COLORSELECTOR, L"", btnFillColor, WS_TABSTOP, kFirstField, row, 88, kFieldHeight},
            Caption(L"Заливать:", kSecondLabel, row, 61),
            {WC_COMBOBOX, L"", cbFillType, WS_TABSTOP | CBS_DROPDOWNLIST, kSecondField, row, 136, kFieldHeight}};
}

TStyleFrame::Items TStyleFrame::LabelGroup(int top) {
    const int row = top + kRow;
    return {
        Group(L"Подпись", top, kGroupHeight),
        Caption(L"Шрифт:", 8, row, 48),
        {WC_STATIC, L"Образец", kSample, WS_BORDER | SS_CENTER | SS_CENTERIMAGE, kFirstField, row, 88, kFieldHeight},
        {WC_LINK, L"Выбрать", kChooseFont, WS_TABSTOP, kSecondLabel - 3, row, 61, kFieldHeight},
        {WC_BUTTON, L"Скрыть подпись", cbLabelVisible, WS_TABSTOP | BS_AUTOCHECKBOX, kSecondField - 2, row, 138,
         kFieldHeight}};
}

void TStyleFrame::CreateGroups(std::initializer_list<Items> groups, HWND parent) {
    Items items;
    for (const Items& group : groups)
        items.insert(items.end(), group.begin(), group.end());
    CreatePage(std::move(items), parent);
    SendMessageW(Item(udLineWidth), UDM_SETRANGE32, 1, kWidest);
    for (const wchar_t* type : {L"Контур", L"Контур + Область", L"Область"})
        SendMessageW(Item(cbFillType), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(type));
}

void TStyleFrame::ShowLine(const TLineLook& line) {
    SendMessageW(Item(btnLineColor), CPM_SETCOLOR, 0, line.FLineColor);
    SendMessageW(Item(udLineWidth), UDM_SETPOS32, 0, line.FLineWidth);
}

TLineLook TStyleFrame::Line() const {
    return {static_cast<LONG>(SendMessageW(Item(udLineWidth), UDM_GETPOS32, 0, 0)),
            static_cast<COLORREF>(SendMessageW(Item(btnLineColor), CPM_GETCOLOR, 0, 0))};
}

void TStyleFrame::ShowFill(const TFillLook& fill) {
    SendMessageW(Item(btnFillColor), CPM_SETCOLOR, 0, fill.FFillColor);
    SendMessageW(Item(cbFillType), CB_SETCURSEL, std::clamp(fill.FPolyMode, TFillLook::kOutline, TFillLook::kArea), 0);
}

TFillLook TStyleFrame::Fill() const {
    return {static_cast<COLORREF>(SendMessageW(Item(btnFillColor), CPM_GETCOLOR, 0, 0)),
            static_cast<LONG>(SendMessageW(Item(cbFillType), CB_GETCURSEL, 0, 0))};
}

void TStyleFrame::ShowLabel(const TLabelLook& label) {
    m_label = label;
    const LOGFONTW font = FontOf(label);
    const HFONT before = std::exchange(m_sampleFont, CreateFontIndirectW(&font));
    SendMessageW(Item(kSample), WM_SETFONT, reinterpret_cast<WPARAM>(m_sampleFont), TRUE);
    DeleteObject(before);
}

void TStyleFrame::LoadLabel(const TUIProxy& proxy) {
    ShowLabel(proxy);
    Check(cbLabelVisible, proxy.IsNew() || proxy.FHideLabel);
}

void TStyleFrame::StoreLabel(TUIProxy& proxy) const {
    static_cast<TLabelLook&>(proxy) = m_label;
    proxy.FHideLabel = IsChecked(cbLabelVisible);
}

void TStyleFrame::Changed() const {
    if (m_onChange)
        m_onChange();
}

INT_PTR TStyleFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_CTLCOLORSTATIC || reinterpret_cast<HWND>(lParam) != Item(kSample))
        return Form::OnMessage(message, wParam, lParam);
    SetTextColor(reinterpret_cast<HDC>(wParam), m_label.FLabelColor);
    return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_WINDOW));
}

void TStyleFrame::OnCommand(int id, int event) {
    if (id == kChooseFont)
        ChooseFont();
    else if ((id == edLineWidth && event == EN_CHANGE && !KeepWithin(Item(id), 1, kWidest)) ||
             ((id == btnLineColor || id == btnFillColor) && event == CPN_SELENDOK) ||
             (id == cbFillType && event == CBN_SELCHANGE))
        Changed();
}

void TStyleFrame::ChooseFont() {
    LOGFONTW font = FontOf(m_label);
    CHOOSEFONTW dialog{GetAncestor(Handle(), GA_ROOT), &font, m_label.FLabelColor, kSmallestFont, kLargestFont};
    if (ChooseFontW(&dialog))
        ShowLabel(LabelWith(font, dialog.rgbColors));
}

} // namespace LumoLayer
