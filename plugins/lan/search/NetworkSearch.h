#pragma once

#include "plugins/lan/api/JQMain.h"

namespace LumoLan {

/// A search that the plug-in starts itself, in all directories. The texts are plain.
struct NetworkSearch {
    std::wstring_view criterion;
    Variant value;
    /// What the history of searches calls it.
    std::wstring caption;
    // What the line above the results says: what is searched for, and which.
    std::wstring_view subject;
    std::wstring description;
};

void SearchNetworks(TJQBaseView& view, const NetworkSearch& search);

/// Lists the cards that the value names, each after a "*". The criterion need not be given. The directory comes into
/// view, even if the user has switched it off.
void ListNetworks(TJQBaseView& view, NetworkSearch search);

} // namespace LumoLan
