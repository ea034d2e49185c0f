#pragma once

#include "feedback/card/OrganizationController.h"

class VeskCOMDatabase;

namespace Feedback {

/// The card of an organisation in the directory, by its row. Throws for a row that the table lacks, and when the data
/// is damaged; a schedule that cannot be read only costs the hours.
KeeperPtr<Organization> LoadOrganization(VeskCOMDatabase& database, std::uint32_t row);

/// Shows on the page the card of an organisation, or for row 0 that of a new one, with the changes that the user has
/// not sent yet: each is kept as a draft at once, before the page's onChanged.
std::pair<KeeperPtr<Organization>, std::shared_ptr<Controller<Organization>>>
LoadCardModel(VeskCOMDatabase& database, CardPage page, std::uint32_t row, const std::wstring& newName);

} // namespace Feedback
