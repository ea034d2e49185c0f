#pragma once

#include "platform/Types.h"

#include <string>

/// From any thread, for a program whose UI thread is stuck: starts it again with that city, and ends it within seconds.
void StartAnew(const std::wstring& city);
