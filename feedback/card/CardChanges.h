#pragma once

#include "feedback/card/CardModel.h"

#include <functional>

namespace Feedback {

/// What the user has changed in the card, each change with what stood there before, and by what the branches are known
/// again; empty when he has changed nothing.
std::wstring PackChanges(const Keeper<Organization>& card);

/// The rubric of that name as the city has it now. One that it lacks has only the name.
using RubricFinder = std::function<OrganizationRubric(const std::wstring& name)>;

/// Makes the changes once more in the card as the city has it now, which may have changed since too. Those of a branch
/// are made in the same one and in no other, and what the city has made itself is done. An item that has gone comes
/// back only where the user has typed another one in its place; what he has written about it stands in the comment of
/// what it belonged to. Nothing happens for a damaged text.
void LayOver(const std::wstring& changes, Keeper<Organization>& card, const RubricFinder& findRubric);

} // namespace Feedback
