#pragma once

#include "ui/search/items/IMainSearchGroupItem.h"

#include <memory>

class UniSearchPopupControlBehavior;

/// The current row of a field; null when there is none, or it is of another kind.
std::shared_ptr<IMainSearchGroupItem> GetChosenItem(UniSearchPopupControlBehavior& behavior);

/// Runs a pending query, takes the first row if the user has chosen none, and lets the row write its criterion. Beside
/// a rubric that was completed so goes the text that was typed. False when nothing was written.
bool FillCriteriaFromItem(UniSearchPopupControlBehavior& behavior, VeskCore::ICriteriaSet* criteria);
