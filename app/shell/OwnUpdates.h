#pragma once

#include <functional>
#include <string>

/// Whether this program is updating itself or the cities, or has done so: it tells the user of that in its own way.
bool HasOwnUpdates();

/// By a balloon, unless the user wants none: another program has installed a newer issue of an open city.
void TellOfNewIssue(const std::wstring& city, std::function<void()> onClick);
