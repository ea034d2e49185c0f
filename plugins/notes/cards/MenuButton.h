#pragma once

#include "plugins/notes/controls/VeskControlBase.h"

namespace LumoNotes {

class MenuButton : public VeskControlBase<VeskCore::ICommandAction, VeskCore::ICommandState> {};

} // namespace LumoNotes
