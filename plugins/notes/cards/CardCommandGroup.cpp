#include "plugins/notes/cards/CardCommandGroup.h"

#include "plugins/notes/model/NoteTexts.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

/// In the order of CardCommandGroup::Command.
constexpr std::wstring_view kCommandNames[] = {L"addCategory", L"addNode", L"deleteCategory", L"deleteNode"};

constexpr const wchar_t* kSubMenuPlace = L"MY02notesgroup:0";

void AddTo(IControlSet* menu, const ComPtr<MenuButton>& command) {
    Tell(menu, &IControlSet::AddControl, command.As<IUnknown>());
}

/// Users name categories as they like, and a menu takes a single "&" for the mark of a mnemonic.
std::wstring MenuCaption(std::wstring name) {
    ReplaceAllText(name, L"&", L"&&");
    return name;
}

} // namespace

void CardCommandGroup::Init(const std::weak_ptr<IOnButtonClick>& receiver, IBaseViewThread* view,
                            const IMenuInformer& categories) {
    m_categories = &categories;
    const auto make = [&](Appearance appearance) { return CreateMenuButton(view, receiver, std::move(appearance)); };
    m_editText = make({L"MY02notesgroup:1", L"addNode", L"Добавить заметку", L"Добавить заметку в карточку", nullptr});
    m_removeCategories = make({L"MY02notesgroup:2", L"deleteCategory", L"Удалить все категории",
                               L"Удалить все категории из карточки", nullptr});
    m_removeText =
        make({L"MY02notesgroup:3", L"deleteNode", L"Удалить заметку", L"Удалить заметку из карточки", nullptr});
    for (int i = 0; i < categories.Count(); ++i) {
        const std::wstring tag = L"addCategory" + std::to_wstring(i);
        m_categoryCommands.push_back(make(
            {kSubMenuPlace + tag, tag, MenuCaption(categories.Name(i)), {}, categories.GetMenuImages().GetRaster(i)}));
    }
}

void CardCommandGroup::FillMenu(IMenu* menu, const std::vector<int>& categories, bool hasText) {
    m_editText->SetCaption(hasText ? L"Изменить заметку" : L"Добавить заметку");
    m_editText->SetDescription(hasText ? L"Изменить заметку карточки" : L"Добавить заметку в карточку");
    m_removeCategories->SetEnabled(!categories.empty());
    m_removeText->SetEnabled(hasText);
    for (const auto& command : {m_editText, m_removeCategories, m_removeText})
        AddTo(menu, command);

    const auto subMenu = Ask(menu, &IMenu::AddSubMenu, kSubMenuPlace, L"Выбрать категорию");
    for (int i = 0; i < std::ssize(m_categoryCommands); ++i) {
        m_categoryCommands[i]->SetChecked(std::ranges::find(categories, i) != categories.end());
        AddTo(subMenu.Get(), m_categoryCommands[i]);
    }
}

void CardCommandGroup::RefreshCategoryCaptions() {
    for (int i = 0; i < std::ssize(m_categoryCommands); ++i)
        m_categoryCommands[i]->SetCaption(MenuCaption(m_categories->Name(i)));
}

CardCommandGroup::Command CardCommandGroup::ParseTag(const std::wstring& tag, std::wstring& rest) {
    for (std::size_t i = 0; i < std::size(kCommandNames); ++i) {
        if (tag.find(kCommandNames[i]) == std::wstring::npos)
            continue;
        rest = tag.substr(kCommandNames[i].size());
        return static_cast<Command>(i);
    }
    return Command::None;
}

} // namespace LumoNotes
