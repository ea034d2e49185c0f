#pragma once

#include "platform/Types.h"

class BaseViewThreadContext;

/// Has the user choose a city's file, and opens it. He is told when it is none. False when no city has opened.
bool OpenCityFile(HWND owner);

/// Closes the city and opens what its file holds now. The context lives on until the message loop's turn ends.
void ReopenCity(BaseViewThreadContext& context);
