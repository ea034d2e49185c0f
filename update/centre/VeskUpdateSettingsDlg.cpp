#include "update/centre/VeskUpdateSettingsDlg.h"

#include "core/dialogs/DialogItems.h"
#include "platform/windows/ComboBox.h"

namespace {

constexpr int kDefaultServers = 1070;
constexpr int kConnectionIconPlace = 1078;
constexpr int kShowNotifications = 1139;
constexpr int kAlternativeServers = 1169;
constexpr int kPeriod = 1215;
constexpr int kAutomatic = 1262;
constexpr int kOnlyCheck = 1263;
constexpr int kManual = 1264;
constexpr int kServersPlace = 1273;
constexpr int kConnectionLink = 1280;
constexpr int kHelpLink = 1284;
constexpr int kJournalIconPlace = 1286;
constexpr int kJournalLink = 1287;

} // namespace

VeskUpdateSettingsDlg::VeskUpdateSettingsDlg(VeskUpdateContext& context, HWND owner)
    : ModalDialog(owner), m_context(context) {}

VeskUpdateSettingsDlg::~VeskUpdateSettingsDlg() = default;

DialogTemplate VeskUpdateSettingsDlg::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = L"Настройки обновления",
            .width = 231,
            .height = 214,
            .items = {GroupBox(L"Предпочтительный сервер", {6, 6, 218, 82}),
                      Radio(kDefaultServers, L"Сервер Velm", {12, 17, 100, 10}),
                      Radio(kAlternativeServers, L"Альтернативные сервера", {12, 28, 99, 10}),
                      Label(kNoId, L"(", {112, 29, 3, 8}),
                      Label(kHelpLink, L"что это?", {116, 29, 28, 8}),
                      Label(kNoId, L")", {145, 29, 3, 8}),
                      Label(kServersPlace, {}, {12, 41, 206, 41}),
                      GroupBox(L"Способ обновления", {6, 92, 218, 79}),
                      Radio(kAutomatic, L"Полностью автоматически (рекомендуется)", {12, 103, 206, 10}),
                      Label(kNoId, L"с периодом:", {23, 115, 46, 8}),
                      Make(WC_COMBOBOX, kPeriod, {}, {71, 114, 73, 60}, WS_TABSTOP | CBS_DROPDOWNLIST),
                      CheckBox(kShowNotifications, L"Выводить уведомления об обновлениях", {23, 128, 195, 10}),
                      Radio(kOnlyCheck, L"Проверять обновления, но не загружать их", {12, 144, 206, 10}),
                      Radio(kManual, L"Вручную", {12, 156, 206, 10}),
                      Hidden(Label(kJournalIconPlace, {}, {6, 174, 16, 16})),
                      Label(kJournalLink, L"Сохранить журнал загрузок", {18, 174, 100, 10}),
                      Hidden(Label(kConnectionIconPlace, {}, {127, 174, 16, 16})),
                      Label(kConnectionLink, L"Настройки подключения", {139, 174, 86, 10}),
                      Button(IDOK, L"ОК", {125, 192, 47, 17}),
                      Button(IDCANCEL, L"Отмена", {177, 192, 47, 17})}};
}

void VeskUpdateSettingsDlg::SetUseAlternativeServers(bool alternative) {
    m_alternativeServers = alternative;
}

void VeskUpdateSettingsDlg::SetCustomServers(const ServerList& servers) {
    if (servers && !servers->empty())
        m_servers = servers;
}

void VeskUpdateSettingsDlg::SetUpdateMode(UpdateMode mode) {
    m_mode = mode;
}

void VeskUpdateSettingsDlg::SetPeriod(UpdateUtil::UpdatePeriod period) {
    m_period = period;
}

bool VeskUpdateSettingsDlg::IsChanged() const {
    return false;
}

bool VeskUpdateSettingsDlg::AreServersChanged() const {
    return false;
}

bool VeskUpdateSettingsDlg::IsConnectionChanged() const {
    return false;
}

VeskUpdateSettingsDlg::ServerList VeskUpdateSettingsDlg::GetCustomServers() const {
    return m_servers;
}

bool VeskUpdateSettingsDlg::UsesCustomServers() const {
    return m_alternativeServers && !m_servers->empty();
}

VeskUpdateSettingsDlg::UpdateMode VeskUpdateSettingsDlg::GetUpdateMode() const {
    return m_mode;
}

UpdateUtil::UpdatePeriod VeskUpdateSettingsDlg::GetPeriod() const {
    return m_period;
}
