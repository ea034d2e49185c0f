#pragma once

#include "api/idl/Menus.h"
#include "plugins/notes/Interfaces.h"
#include "plugins/notes/cards/MenuButton.h"
#include "plugins/notes/model/Categories.h"

#include <memory>

namespace LumoNotes {

/// The commands in the menu of an organisation's card. The same ones serve all cards: each menu sets their captions and
/// states anew.
class CardCommandGroup {
public:
    enum class Command { SwitchCategory, EditText, RemoveCategories, RemoveText, None };

    /// The categories must outlive the group.
    void Init(const std::weak_ptr<IOnButtonClick>& receiver, VeskCore::IBaseViewThread* view,
              const IMenuInformer& categories);

    void FillMenu(VeskCore::IMenu* menu, const std::vector<int>& categories, bool hasText);
    void RefreshCategoryCaptions();

    /// The command that a tag names. `rest` gets the text after its name.
    static Command ParseTag(const std::wstring& tag, std::wstring& rest);

private:
    const IMenuInformer* m_categories = nullptr;
    ComPtr<MenuButton> m_editText, m_removeCategories, m_removeText;
    std::vector<ComPtr<MenuButton>> m_categoryCommands;
};

} // namespace LumoNotes
