#pragma once

#include "api/idl/ComboBoxes.h"
#include "platform/objects/Variant.h"
#include "platform/windows/Controls.h"

#include <functional>

// Calls of a plug-in's drawers. Both leave the device context as it was, and only log a failure.

void DrawItemBy(VeskCore::IListBoxItemDrawer& drawer, const DRAWITEMSTRUCT& item, Variant itemData);
void DrawEditAreaBy(VeskCore::IEditAreaDrawer& drawer, HDC dc, HFONT font, const RECT& rect, int selection);

/// For other calls of a plug-in that a combo box makes by itself.
void LogFailureOf(const std::function<void()>& call) noexcept;
