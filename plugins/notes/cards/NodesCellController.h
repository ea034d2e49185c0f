#pragma once

#include "plugins/notes/Interfaces.h"

#include <memory>

namespace LumoNotes {

/// One object serves all cards. The program may keep it for longer than the core, and then it answers E_FAIL.
ComPtr<VeskCore::IStdDirectoryCellCustomController> MakeNodesCellController(std::weak_ptr<INodeDisplayer> core);

} // namespace LumoNotes
