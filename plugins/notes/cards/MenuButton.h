#pragma once

#include "plugins/notes/controls/ActionController.h"

namespace LumoNotes {

/// A command in the menu of a card.
class MenuButton final : public ActionController {
public:
    using ActionController::ActionController;
};

/// Throws _com_error when the program refuses it its control.
ComPtr<MenuButton> CreateMenuButton(VeskCore::IBaseViewThread* view, std::weak_ptr<IOnButtonClick> receiver,
                                    Appearance appearance);

} // namespace LumoNotes
