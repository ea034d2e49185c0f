#pragma once

#include "plugins/notes/Interfaces.h"

#include <memory>

namespace LumoNotes {

/// Gives the organisations' cards their controller, and adds the notes' criteria to the searches for organisations. The
/// program may keep it and its filters for longer than the core, and then they answer E_FAIL.
ComPtr<VeskCore::IStdDirectoryCustomController> MakeNodesDirController(std::weak_ptr<IDirectoryInterface> core);

} // namespace LumoNotes
