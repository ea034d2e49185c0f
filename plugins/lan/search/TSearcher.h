#pragma once

#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/files/Records.h"

namespace LumoLan {

/// Finds networks by what the program's own searches ask for.
class TSearcher {
public:
    /// Both must outlive the searcher.
    TSearcher(TJQDataBase& base, TLansFileRec& lans) : m_base(base), m_lans(lans) {}

    /// How many networks meet all criteria that concern networks. None do when there is no such criterion, or one for a
    /// rubric. Throws _com_error, with no cards, for a value of another type.
    std::size_t Search(VeskCore::ICriteriaSet* criteria);

    /// What the last search found, in the file's order.
    const std::vector<TCardRec*>& Cards() const { return m_cards; }

private:
    TJQDataBase& m_base;
    TLansFileRec& m_lans;
    std::vector<TCardRec*> m_cards;
};

} // namespace LumoLan
