#pragma once

#include "feedback/card/CardChanges.h"

namespace Feedback {

/// Makes the changes of one card in another issue's card of the same organisation, as LayOver promises. The first may
/// lack what has not been changed; with `hasAllBranches` it has all branches and their phones.
void LayOver(const Keeper<Organization>& changes, Keeper<Organization>& card, const RubricFinder& findRubric,
             bool hasAllBranches);

} // namespace Feedback
