#include "map/ui/routes/RouteLineGroup.h"

namespace {

/// False when they share no end. The shared point is not doubled.
bool Join(RouteLineGroup::Chain& target, const RouteLineGroup::Chain& source) {
    if (source.front() == target.front())
        target.insert(target.begin(), source.rbegin(), source.rend() - 1);
    else if (source.back() == target.front())
        target.insert(target.begin(), source.begin(), source.end() - 1);
    else if (source.front() == target.back())
        target.insert(target.end(), source.begin() + 1, source.end());
    else if (source.back() == target.back())
        target.insert(target.end(), source.rbegin() + 1, source.rend());
    else
        return false;
    return true;
}

} // namespace

void RouteLineGroup::AddLine(jqMap::GeoChain line) {
    if (line.size() < 2)
        return;

    Chain added(line.begin(), line.end());
    for (Chain& chain : m_chains)
        if (Join(chain, added))
            return;
    m_chains.push_back(std::move(added));
}

void RouteLineGroup::MergeChains() {
    for (std::size_t target = 0; target < m_chains.size(); ++target) {
        std::size_t source = target + 1;
        while (source < m_chains.size()) {
            if (Join(m_chains[target], m_chains[source])) {
                m_chains.erase(m_chains.begin() + source);
                source = target;
            }
            ++source;
        }
    }
}
