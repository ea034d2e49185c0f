#pragma once

#include "platform/Types.h"

/// Numbers in the string table.
namespace PrintMessage {

constexpr int kNoPrinter = 173;
constexpr int kNoUsablePaper = 655;
constexpr int kAreaTooSmall = 656;

} // namespace PrintMessage

/// A warning box over the active window.
void ShowPrintWarning(int messageId);
