#pragma once

#include "feedback/card/CardModel.h"

#include <map>

namespace Feedback {

/// Whether both name one house, be it at a corner or typed in another way, as "ул. Речная, д. 9".
bool IsSameAddress(const std::wstring& a, const std::wstring& b);

using BranchPairs = std::map<const Keeper<Branch>*, Keeper<Branch>*>;

/// Finds the branches of an earlier issue's card in the one that the city has now: each by its address, or by a phone
/// that only it had, and one that the user has added or moved by the address that he has written. None is paired with
/// one that has more in common with another. Those that have gone have no pair, and nor have added ones that the city
/// still lacks.
/// With `hasAllBranches` the earlier ones are all that the card had, with all their phones.
BranchPairs PairBranches(const KeeperList<Branch>& earlier, const KeeperList<Branch>& city, bool hasAllBranches);

} // namespace Feedback
