#pragma once

#include <functional>
#include <string>

/// Whether this program may be replacing files now. Of what it has installed it tells the user in its own way.
bool IsInstallingOwnUpdates();

/// By a balloon, unless the user wants none: another program has installed a newer issue of an open city.
void TellOfNewIssue(const std::wstring& city, std::function<void()> onClick);
