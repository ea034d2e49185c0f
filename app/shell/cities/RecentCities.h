#pragma once

class BaseViewThreadContext;

/// Puts the cities that were closed last into the view's application menu, in place of those listed there: the newest
/// first, without the view's own and without those that can no longer be opened.
void ListRecentCities(BaseViewThreadContext& context);
