#pragma once

#include "platform/objects/ComPtr.h"

#include <functional>

namespace VeskCore {
struct ICommandAction;
}

namespace Feedback {

/// What the menus of a card offer to add.
enum class AddItemKind {
    Phone = 0,
    WebSite = 1,
    Email = 2,
    Icq = 3,
    Jabber = 4,
    Skype = 5,
    Rubric = 6,
    WorkTime = 7,
    PayType = 8,
    ContactGroup = 9,
};

/// The menu's command for that kind, which runs the callback.
ComPtr<VeskCore::ICommandAction> MakeAddItemCommand(std::function<void()> callback, AddItemKind kind);

} // namespace Feedback
