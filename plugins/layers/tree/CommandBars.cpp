#include "plugins/layers/tree/CommandBars.h"

#include "platform/windows/Input.h"
#include "platform/windows/Menus.h"
#include "plugins/layers/tree/TLayerActions.h"

namespace LumoLayer {
namespace {

constexpr int kSeparator = 0;
constexpr int kNoPicture = -1;

struct Shortcut {
    WORD key = 0;
    BYTE modifiers = 0;
    const wchar_t* text = nullptr;
};

struct Command {
    int id;
    const wchar_t* caption;
    const wchar_t* hint;
    int picture;
    Shortcut shortcut{};
};

constexpr Command kCommands[] = {
    {TLayerActions::actAddCatalog, L"Добавить каталог", L"Добавить каталог", 0},
    {TLayerActions::actAddGroup, L"Добавить обновляемую группу", L"Добавить обновляемый каталог", 1},
    {TLayerActions::actToolPoint, L"Добавить точечный объект", L"Добавить точечный объект", 2},
    {TLayerActions::actToolLine, L"Добавить линию", L"Добавить линию", 3},
    {TLayerActions::actToolPolygon, L"Добавить многоугольник", L"Добавить многоугольник", 4},
    {TLayerActions::actOpenFile, L"Открыть", L"Открыть файл KMZ", TreePictures::kOpen, {'O', FCONTROL, L"Ctrl+O"}},
    {TLayerActions::actSaveFile,
     L"Сохранить",
     L"Сохранить выделенный объект в файл KMZ",
     TreePictures::kSave,
     {'S', FCONTROL, L"Ctrl+S"}},
    {TLayerActions::actEditItem,
     L"Редактировать",
     L"Редактировать свойства выделенного объекта",
     TreePictures::kEdit,
     {'E', FCONTROL, L"Ctrl+E"}},
    {TLayerActions::actDeleteItem,
     L"Удалить",
     L"Удалить выделенный объект",
     TreePictures::kDelete,
     {VK_DELETE, 0, L"Del"}},
    {TLayerActions::actUnselect, L"Снять выделение", L"Снять выделение", kNoPicture, {'U', FCONTROL, L"Ctrl+U"}},
    {TLayerActions::actShowObject,
     L"Показать на карте",
     L"Показать выделенный объект на карте",
     kNoPicture,
     {'W', FCONTROL, L"Ctrl+W"}},
    {TLayerActions::actSendEMail,
     L"Переслать по почте",
     L"Переслать выделенный объект по почте",
     kNoPicture,
     {'M', FCONTROL, L"Ctrl+M"}},
    {TLayerActions::btnTimeFilter, L"Установить фильтр", L"Установить фильтр по времени", TreePictures::kFilter},
};

constexpr int kMainBar[] = {
    TLayerActions::actAddCatalog, TLayerActions::actAddGroup,    kSeparator, TLayerActions::actToolPoint,
    TLayerActions::actToolLine,   TLayerActions::actToolPolygon, kSeparator, TLayerActions::btnTimeFilter};
constexpr int kButtonBar[] = {TLayerActions::actOpenFile, TLayerActions::actSaveFile, TLayerActions::actEditItem,
                              TLayerActions::actDeleteItem};
constexpr int kMenu[] = {TLayerActions::actAddCatalog, TLayerActions::actAddGroup,    TLayerActions::actToolPoint,
                         TLayerActions::actToolLine,   TLayerActions::actToolPolygon, kSeparator,
                         TLayerActions::actShowObject, TLayerActions::actUnselect,    kSeparator,
                         TLayerActions::actSaveFile,   TLayerActions::actSendEMail,   kSeparator,
                         TLayerActions::actDeleteItem, TLayerActions::actEditItem};

const Command& Find(int id) {
    return *std::ranges::find(kCommands, id, &Command::id);
}

void FillBar(WindowObject& bar, HWND page, HIMAGELIST pictures, std::span<const int> commands, bool showsCaptions) {
    std::vector<TBBUTTON> buttons;
    for (const int id : commands) {
        if (id == kSeparator) {
            buttons.push_back({.fsStyle = BTNS_SEP});
            continue;
        }
        const Command& command = Find(id);
        buttons.push_back({.idCommand = id,
                           .iBitmap = command.picture,
                           .fsStyle = id == TLayerActions::btnTimeFilter ? BTNS_WHOLEDROPDOWN : BTNS_BUTTON,
                           .text = showsCaptions ? command.caption : L"",
                           .hint = command.hint});
    }
    bar.Create({.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .parent = page, .baseClass = TOOLBARCLASSNAME});
    SendMessageW(bar.Handle(), TB_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(pictures));
    SendMessageW(bar.Handle(), TB_ADDBUTTONS, buttons.size(), reinterpret_cast<LPARAM>(buttons.data()));
}

HACCEL MakeKeys() {
    std::vector<ACCEL> keys;
    for (const Command& command : kCommands)
        if (const Shortcut& shortcut = command.shortcut; shortcut.key)
            keys.push_back(
                {static_cast<BYTE>(FVIRTKEY | shortcut.modifiers), shortcut.key, static_cast<WORD>(command.id)});
    return CreateAcceleratorTableW(keys.data(), static_cast<int>(keys.size()));
}

} // namespace

CommandBars::CommandBars(HWND page, HIMAGELIST pictures)
    : m_page(page), m_pictures(pictures), m_keys(MakeKeys()),
      m_hook([this](const MSG& message) { return OnKey(message); }) {
    FillBar(m_main, page, pictures, kMainBar, false);
    FillBar(m_buttons, page, pictures, kButtonBar, true);
}

CommandBars::~CommandBars() {
    DestroyAcceleratorTable(m_keys);
}

void CommandBars::Enable(int command, bool enabled) {
    if (enabled)
        m_disabled.erase(command);
    else
        m_disabled.insert(command);
    SendMessageW(barButtons(), TB_ENABLEBUTTON, command, enabled);
}

/// An open menu and a drag have the mouse, and then the keys are theirs.
bool CommandBars::OnKey(const MSG& message) const {
    return IsChild(m_page, GetFocus()) && IsWindowEnabled(m_page) && !GetCapture() &&
           TranslateAcceleratorW(m_page, m_keys, &message);
}

int CommandBars::AskMenu(POINT screenPoint) const {
    const HMENU menu = CreatePopupMenu();
    std::vector<HICON> icons;
    for (const int id : kMenu) {
        if (id == kSeparator) {
            AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
            continue;
        }
        const Command& command = Find(id);
        const std::wstring shortcut = command.shortcut.text ? std::wstring(L"\t") + command.shortcut.text : L"";
        icons.push_back(ImageList_GetIcon(m_pictures, command.picture, ILD_TRANSPARENT));
        AppendMenuW(menu, IsEnabled(id) ? MF_STRING : MF_GRAYED, id, (command.caption + shortcut).c_str(),
                    icons.back());
    }
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, screenPoint.x, screenPoint.y, 0, m_page, nullptr);
    DestroyMenu(menu);
    std::ranges::for_each(icons, DestroyIcon);
    return chosen;
}

} // namespace LumoLayer
