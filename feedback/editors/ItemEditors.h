#pragma once

#include "feedback/card/CardModel.h"

#include <functional>
#include <optional>

class City;
class BaseViewThreadContext;

// The dialogs in which the user corrects one item of a card, or adds one. Each opens over the active window and returns
// the item as the user has left it; nothing when the user has cancelled or changed nothing. With `expanded` the item's
// own fields show at once, beside the comment for the operator.

namespace Feedback {

/// While the user types, gets the item every few seconds as it is so far, since the program may end before he answers.
/// Null when there is nothing left that he could confirm, and when he has cancelled.
template <class T>
using OnTyped = std::function<void(const T* typed)>;

std::optional<Organization> EditOrganization(const Organization& item, bool addedByUser, bool expanded,
                                             const OnTyped<Organization>& onTyped = {});
std::optional<Branch> EditBranch(BaseViewThreadContext& context, const std::optional<Branch>& item, bool addedByUser,
                                 bool expanded, const OnTyped<Branch>& onTyped = {});
std::optional<ContactGroup> EditContactGroup(const std::optional<ContactGroup>& item, bool addedByUser, bool expanded,
                                             const OnTyped<ContactGroup>& onTyped = {});
std::optional<Hours> EditHours(const std::optional<Hours>& item, const OnTyped<Hours>& onTyped = {});
/// Opens nothing for a city without payment types. The result may list none.
std::optional<PaymentTypes> EditPaymentTypes(City& city, const std::optional<PaymentTypes>& item, bool addedByUser,
                                             bool expanded, const OnTyped<PaymentTypes>& onTyped = {});
std::optional<Contact> EditExistingContact(const Contact& contact, bool addedByUser, bool expanded,
                                           const OnTyped<Contact>& onTyped = {});
std::optional<Contact> AddContact(ContactType type, const OnTyped<Contact>& onTyped = {});

/// The rubric that the user picks; those that are listed already cannot be picked.
std::optional<OrganizationRubric> PickRubric(BaseViewThreadContext& context,
                                             const std::vector<OrganizationRubric>& listed);

} // namespace Feedback
