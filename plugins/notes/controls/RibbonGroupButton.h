#pragma once

#include "api/idl/Commands.h"
#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"

#include <functional>
#include <string>

namespace LumoNotes {

/// A plain button that runs a function. Without a description it shows its caption as one.
ComPtr<VeskCore::ICommandAction> CreateRibbonGroupButton(std::wstring tag, std::wstring caption,
                                                         std::wstring description, ComPtr<VeskCore::IRaster> icon,
                                                         std::function<void()> command);

} // namespace LumoNotes
