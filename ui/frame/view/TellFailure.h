#pragma once

#include "platform/Types.h"

#include <exception>

/// A message box with the text of that number, and the error's own words below it.
void TellFailure(HWND owner, UINT text, const std::exception& error);
