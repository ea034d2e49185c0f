#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"

#include <string>

class BaseViewThreadContext;

/// Puts the cell's text and HTML on the clipboard, as the menu's command does. Nothing happens when it has neither.
void CopyCell(BaseViewThreadContext& context, const ComPtr<VeskCore::IDirectoryViewCellController>& controller);

/// "Копировать", and what the controller adds for that element. The point is on the screen.
void ShowCellMenu(BaseViewThreadContext& context, const ComPtr<VeskCore::IDirectoryViewCellController>& controller,
                  const std::wstring& elementId, POINT point);
