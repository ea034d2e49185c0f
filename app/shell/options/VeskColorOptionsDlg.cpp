#include "app/shell/options/VeskColorOptionsDlg.h"

#include "app/shell/options/RestoreDefaultsLink.h"
#include "app/view/options/RuntimeOptions.h"
#include "core/dialogs/DialogItems.h"
#include "platform/windows/ColourPicker.h"
#include "platform/windows/MessageBox.h"

namespace {

constexpr int kRestoreDefaults = 1049;
constexpr int kWarningIcon = 1058;
constexpr int kFoundObject = 2001;
constexpr int kSelectedObject = 2002;
constexpr int kFoundRoute = 2003;

constexpr std::pair<int, IOptionValueT<COLORREF>* (RuntimeOptions::*)()> kBindings[] = {
    {kFoundObject, &RuntimeOptions::GetMapColorSelectionDefault},
    {kSelectedObject, &RuntimeOptions::GetMapColorIdentify},
    {kFoundRoute, &RuntimeOptions::GetMapColorSelectionTransport},
};

DialogItem Picker(int id, DialogItems::Place place) {
    return DialogItems::Make(WC_COLORPICKER, id, {}, place, WS_TABSTOP);
}

} // namespace

VeskColorOptionsDlg::VeskColorOptionsDlg(RuntimeOptions& options, HWND owner)
    : ModalDialog(owner), m_options(options), m_warningIcon(LoadIconW(nullptr, IDI_WARNING)) {}

VeskColorOptionsDlg::~VeskColorOptionsDlg() {
    DestroyIcon(m_warningIcon);
}

DialogTemplate VeskColorOptionsDlg::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = L"Настройка цветов объектов",
            .width = 400,
            .height = 216,
            .items = {Label(kWarningIcon, {}, {16, 16, 32, 32}, SS_ICON),
                      Label(kNoId, L"Не рекомендуется изменять стандартные цвета объектов без необходимости.",
                            {60, 17, 324, 32}),
                      Label(kNoId, L"Найденный объект", {60, 64, 140, 24}, SS_CENTERIMAGE),
                      Picker(kFoundObject, {200, 64, 184, 24}),
                      Label(kNoId, L"Выделенный объект", {60, 96, 140, 24}, SS_CENTERIMAGE),
                      Picker(kSelectedObject, {200, 96, 184, 24}),
                      Label(kNoId, L"Найденный маршрут", {60, 128, 140, 24}, SS_CENTERIMAGE),
                      Picker(kFoundRoute, {200, 128, 184, 24}), Label(kRestoreDefaults, {}, {16, 180, 176, 18}),
                      Button(IDOK, L"OK", {200, 176, 88, 24}), Button(IDCANCEL, L"Отмена", {296, 176, 88, 24})},
            .inPixels = true};
}

bool VeskColorOptionsDlg::OnInitDialog() {
    ShowValues(&IOptionValueT<COLORREF>::Get);
    SetUpRestoreDefaultsLink(m_restoreDefaults, Item(kRestoreDefaults));
    SendMessageW(Item(kWarningIcon), STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(m_warningIcon));
    return true;
}

void VeskColorOptionsDlg::ShowValues(COLORREF (IOptionValueT<COLORREF>::*read)() const) {
    for (const auto& [picker, option] : kBindings)
        SendMessageW(Item(picker), CPM_SETCOLOR, 0, std::invoke(read, std::invoke(option, m_options)));
}

void VeskColorOptionsDlg::OnClicked(int id) {
    if (id == kRestoreDefaults)
        ShowValues(&IOptionValueT<COLORREF>::GetDefault);
}

void VeskColorOptionsDlg::OnOK() {
    for (const auto& [picker, option] : kBindings)
        std::invoke(option, m_options)->Set(static_cast<COLORREF>(SendMessageW(Item(picker), CPM_GETCOLOR, 0, 0)));
    EndDialog(IDOK);
}
