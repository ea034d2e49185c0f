#pragma once

#include "feedback/card/CardChanges.h"

namespace Feedback {

/// Makes the changes of one card in another issue's card of the same organisation, as LayOver promises. The first may
/// lack what has not been changed.
void LayOver(const Keeper<Organization>& changes, Keeper<Organization>& card, const RubricFinder& findRubric);

} // namespace Feedback
