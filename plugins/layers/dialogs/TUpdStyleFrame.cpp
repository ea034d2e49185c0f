#include "plugins/layers/dialogs/TUpdStyleFrame.h"

#include "platform/windows/ComboBox.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/UpDown.h"
#include "plugins/layers/dialogs/NumberField.h"
#include "plugins/layers/forms/LayerFileDialogs.h"

namespace LumoLayer {
namespace {

enum Id {
    edUpdFile = 300,
    btnUpdFile,
    cbUpdMove,
    cbUpdType,
    kEvery,
    edUpdTimeHour,
    udUpdTimeHour,
    kHours,
    edUpdTimeMin,
    udUpdTimeMin,
    kMinutes,
    edUpdTimeSec,
    udUpdTimeSec,
    kSeconds
};

struct TimePart {
    int field;
    int arrows;
    int unit;
    const wchar_t* unitName;
    int highest;
    int seconds;
    int left;
};
constexpr TimePart kTimeParts[] = {{edUpdTimeHour, udUpdTimeHour, kHours, L"ч", 23, 3600, 82},
                                   {edUpdTimeMin, udUpdTimeMin, kMinutes, L"м", 59, 60, 166},
                                   {edUpdTimeSec, udUpdTimeSec, kSeconds, L"с", 59, 1, 250}};

std::vector<DialogItem> Items() {
    constexpr DWORD kField = WS_TABSTOP | WS_BORDER;
    std::vector<DialogItem> items{
        {WC_BUTTON, L"Обновляемый файл", 0, BS_GROUPBOX, 0, 8, 362, 52},
        {WC_EDIT, L"", edUpdFile, kField, 8, 28, 314, 24},
        {WC_BUTTON, L"...", btnUpdFile, WS_TABSTOP, 326, 28, 28, 24},
        {WC_BUTTON, L"Переход к объектам при обновлении", cbUpdMove, WS_TABSTOP | BS_AUTOCHECKBOX, 0, 68, 362, 20},
        {WC_BUTTON, L"Обновлять", 0, BS_GROUPBOX, 0, 96, 362, 84},
        {WC_STATIC, L"Когда:", 0, SS_CENTERIMAGE, 8, 116, 70, 24},
        {WC_COMBOBOX, L"", cbUpdType, WS_TABSTOP | CBS_DROPDOWNLIST, 82, 116, 148, 24},
        {WC_STATIC, L"Каждые:", kEvery, SS_CENTERIMAGE, 8, 148, 70, 24}};
    for (const TimePart& part : kTimeParts) {
        items.push_back({WC_EDIT, L"", part.field, kField | ES_NUMBER, part.left, 148, 60, 24});
        items.push_back({UPDOWN_CLASS, L"", part.arrows, UDS_AUTOBUDDY | UDS_ALIGNRIGHT});
        items.push_back({WC_STATIC, part.unitName, part.unit, SS_CENTERIMAGE, part.left + 64, 148, 12, 24});
    }
    return items;
}

} // namespace

TUpdStyleFrame::TUpdStyleFrame(HWND parent) {
    CreatePage(Items(), parent);
    for (const wchar_t* type : {L"Периодически", L"Однократно"})
        SendMessageW(Item(cbUpdType), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(type));
    std::vector<HWND> order{Item(edUpdFile), Item(btnUpdFile), Item(cbUpdMove), Item(cbUpdType)};
    for (const TimePart& part : kTimeParts) {
        SendMessageW(Item(part.arrows), UDM_SETRANGE32, 0, part.highest);
        order.push_back(Item(part.field));
    }
    m_order.Attach(std::move(order), true);
}

void TUpdStyleFrame::Load(const TUIProxy& proxy) {
    SetText(edUpdFile, proxy.FSource);
    m_isSourceEntered = false;
    Check(cbUpdMove, proxy.FFlyToView);
    SendMessageW(Item(cbUpdType), CB_SETCURSEL, proxy.FOnceOnly, 0);
    EnableInterval();
    int rest = (std::max(proxy.FIntervalMs, 0) + 500LL) / 1000;
    for (const TimePart& part : kTimeParts) {
        SendMessageW(Item(part.arrows), UDM_SETPOS32, 0, rest / part.seconds);
        rest %= part.seconds;
    }
    m_shownInterval = Interval();
}

void TUpdStyleFrame::Store(TUIProxy& proxy) const {
    proxy.FSource = Text(edUpdFile);
    proxy.FForeignSource = proxy.FForeignSource && !m_isSourceEntered;
    proxy.FFlyToView = IsChecked(cbUpdMove);
    proxy.FOnceOnly = SendMessageW(Item(cbUpdType), CB_GETCURSEL, 0, 0) == 1;
    if (Interval() != m_shownInterval)
        proxy.FIntervalMs = Interval();
}

LONG TUpdStyleFrame::Interval() const {
    LONG interval = 0;
    for (const TimePart& part : kTimeParts)
        interval += NumberIn(Item(part.field)) * part.seconds * 1000;
    return interval;
}

void TUpdStyleFrame::OnCommand(int id, int event) {
    if (id == btnUpdFile)
        return ChooseFile();
    m_isSourceEntered |= id == edUpdFile && event == EN_CHANGE;
    if (id == cbUpdType && event == CBN_SELCHANGE)
        return EnableInterval();
    const auto part = std::ranges::find(kTimeParts, id, &TimePart::field);
    if (part == std::end(kTimeParts))
        return;
    if (event == EN_CHANGE)
        KeepWithin(Item(id), 0, part->highest);
    else if (event == EN_KILLFOCUS)
        SendMessageW(Item(part->arrows), UDM_SETPOS32, 0, NumberIn(Item(id)));
}

void TUpdStyleFrame::EnableInterval() {
    const bool repeats = SendMessageW(Item(cbUpdType), CB_GETCURSEL, 0, 0) == 0;
    Enable(kEvery, repeats);
    for (const TimePart& part : kTimeParts)
        for (const int id : {part.field, part.arrows, part.unit})
            Enable(id, repeats);
}

void TUpdStyleFrame::ChooseFile() {
    const std::wstring path = AskFileToOpen(GetAncestor(Handle(), GA_ROOT), kLayerFiles);
    if (!path.empty())
        SetText(edUpdFile, path);
}

} // namespace LumoLayer
