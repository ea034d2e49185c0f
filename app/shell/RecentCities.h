#pragma once

#include <string>

class AppMenu;

namespace VeskCore {
struct IBaseReference;
}

/// Puts the cities that were closed last into a view's application menu, in place of those listed there: the newest
/// first, without the view's own, which may be null, and without those that can no longer be opened.
void ListRecentCities(AppMenu& menu, VeskCore::IBaseReference* own);

/// Makes the city the newest, also in the menus of those that stay open.
void AddRecentCity(const std::wstring& path, const std::wstring& city);
