#pragma once

#include "platform/Types.h"

/// Has the user choose a city's file, and opens it. He is told when it is none. False when no city has opened.
bool OpenCityFile(HWND owner);
