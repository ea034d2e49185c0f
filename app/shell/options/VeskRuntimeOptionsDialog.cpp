#include "app/shell/options/VeskRuntimeOptionsDialog.h"

#include "app/shell/options/RestoreDefaultsLink.h"
#include "app/shell/options/VeskColorOptionsDlg.h"
#include "app/view/options/RuntimeOptions.h"
#include "core/dialogs/DialogItems.h"

namespace {

constexpr int kNoDrawingWhilePanning = 1041;
constexpr int kNoAntiAliasing = 1042;
constexpr int kNoFlights = 1043;
constexpr int kInvertWheel = 1044;
constexpr int kShowInTaskBar = 1045;
constexpr int kShowTipOfTheDay = 1046;
constexpr int kChangeColours = 1047;
constexpr int kRestoreDefaults = 1048;
constexpr int kNoAnimation = 1049;
constexpr int kShowNavigationPanels = 1050;
constexpr int kShowToolPanels = 1051;
constexpr int kCalloutAutoSize = 1052;
constexpr int kFlyToBoundaryObjects = 1053;
constexpr int kDirectoryLeft = 1070;
constexpr int kDirectoryRight = 1071;
constexpr int kZoomFromCentre = 1072;
constexpr int kZoomFromCorner = 1073;

struct Binding {
    int control;
    IOptionValueT<bool>* (RuntimeOptions::*option)();
    /// The control is checked when the option is off.
    bool inverted;
};

constexpr Binding kBindings[] = {
    {kNoDrawingWhilePanning, &RuntimeOptions::GetSmoothPan, true},
    {kNoAntiAliasing, &RuntimeOptions::GetMapAntiAliasing, true},
    {kNoFlights, &RuntimeOptions::GetSmoothPosChange, true},
    {kInvertWheel, &RuntimeOptions::GetMapMouseWheelInv, true},
    {kShowInTaskBar, &RuntimeOptions::GetMinimizeToTray, true},
    {kShowTipOfTheDay, &RuntimeOptions::GetTipOfTheDayShow, false},
    {kDirectoryLeft, &RuntimeOptions::GetDirectoryLeft, false},
    {kDirectoryRight, &RuntimeOptions::GetDirectoryLeft, true},
    {kNoAnimation, &RuntimeOptions::GetAnimationEnabled, true},
    {kZoomFromCentre, &RuntimeOptions::GetMapZoomFromCenter, false},
    {kZoomFromCorner, &RuntimeOptions::GetMapZoomFromCenter, true},
    {kShowNavigationPanels, &RuntimeOptions::GetShowNavigationPanels, false},
    {kShowToolPanels, &RuntimeOptions::GetShowToolPanels, false},
    {kCalloutAutoSize, &RuntimeOptions::GetCalloutAutoSize, false},
    {kFlyToBoundaryObjects, &RuntimeOptions::GetFlyToBoundaryObjects, false},
};

} // namespace

DialogTemplate VeskRuntimeOptionsDialog::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = L"Общие настройки",
            .width = 460,
            .height = 468,
            .items =
                {
                    GroupBox(L"Снижение нагрузки на процессор", {16, 12, 428, 124}),
                    CheckBox(kNoDrawingWhilePanning, L"Не отрисовывать карту при сдвиге", {26, 34, 408, 20}),
                    CheckBox(kNoAntiAliasing, L"Не сглаживать объекты карты", {26, 58, 408, 20}),
                    CheckBox(kNoFlights, L"Отключить \"перелет\" при смене объекта карты", {26, 82, 408, 20}),
                    CheckBox(kNoAnimation, L"Не отображать эффекты анимации", {26, 106, 408, 20}),

                    GroupBox(L"Открывать справочник", {16, 148, 208, 52}),
                    Radio(kDirectoryLeft, L"слева", {26, 170, 96, 20}),
                    Radio(kDirectoryRight, L"справа", {126, 170, 88, 20}),

                    GroupBox(L"Выставлять рамку масштаба", {236, 148, 208, 52}),
                    Radio(kZoomFromCentre, L"от центра", {246, 170, 96, 20}),
                    Radio(kZoomFromCorner, L"от угла", {346, 170, 88, 20}),

                    GroupBox(L"Показывать панели над картой", {16, 212, 428, 52}),
                    CheckBox(kShowNavigationPanels, L"навигации по карте", {26, 234, 188, 20}),
                    CheckBox(kShowToolPanels, L"инструментов карты", {246, 234, 188, 20}),

                    CheckBox(kInvertWheel, L"Инвертировать колесо мыши", {26, 276, 408, 20}),
                    CheckBox(kCalloutAutoSize, L"Автонастройка размера информационной карточки", {26, 300, 408, 20}),
                    CheckBox(kFlyToBoundaryObjects, L"Перелетать к объектам на границе карты при клике",
                             {26, 324, 408, 20}),
                    CheckBox(kShowInTaskBar, L"Показывать в панели задач", {26, 348, 408, 20}),
                    Hidden(CheckBox(kShowTipOfTheDay, L"Показывать совет дня при запуске", {26, 372, 408, 20})),

                    Button(kChangeColours, L"Изменить цвета объектов...", {16, 380, 208, 24}),
                    Label(kRestoreDefaults, {}, {16, 432, 208, 18}),
                    Button(IDOK, L"OK", {260, 428, 88, 24}),
                    Button(IDCANCEL, L"Отмена", {356, 428, 88, 24}),
                },
            .inPixels = true,
            .helpPage = L"options.html#general"};
}

bool VeskRuntimeOptionsDialog::OnInitDialog() {
    SetUpRestoreDefaultsLink(m_restoreDefaults, Item(kRestoreDefaults));
    ShowValues(&IOptionValueT<bool>::Get);
    return true;
}

void VeskRuntimeOptionsDialog::ShowValues(bool (IOptionValueT<bool>::*read)() const) {
    for (const auto& [control, option, inverted] : kBindings)
        SetChecked(control, std::invoke(read, std::invoke(option, m_options)) != inverted);
}

void VeskRuntimeOptionsDialog::OnClicked(int id) {
    if (id == kRestoreDefaults)
        ShowValues(&IOptionValueT<bool>::GetDefault);
    else if (id == kChangeColours)
        VeskColorOptionsDlg(m_options, Handle()).DoModal();
}

void VeskRuntimeOptionsDialog::OnOK() {
    for (const auto& [control, option, inverted] : kBindings)
        std::invoke(option, m_options)->Set(IsChecked(control) != inverted);
    m_options.Save();
    EndDialog(IDOK);
}
