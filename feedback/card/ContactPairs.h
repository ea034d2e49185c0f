#pragma once

#include "feedback/card/CardModel.h"

#include <map>
#include <vector>

namespace Feedback {

/// Whether both are one number or address. A phone that the user has typed may lack its area code.
bool IsSameNumber(const Contact& listed, const Contact& typed);

/// A contact with the city's group in which it belongs; null when that has gone.
struct PlacedContact {
    Keeper<Contact>* contact;
    const Keeper<ContactGroup>* group;
};

using ContactPairs = std::map<const Keeper<Contact>*, Keeper<Contact>*>;

/// Finds the contacts of a branch in an earlier issue's card among those that the city has now: each as it was, or as
/// the user has written it. Those that have gone have no pair, nor have added ones that the city still lacks.
ContactPairs PairContacts(const std::vector<PlacedContact>& earlier, const std::vector<PlacedContact>& city);

} // namespace Feedback
