#pragma once

#include "feedback/card/OrganizationController.h"

namespace Feedback {

/// The card of an organisation in the directory, by its row. Throws for a row that the table lacks, and when the data
/// is damaged; a schedule that cannot be read only costs the hours.
KeeperPtr<Organization> LoadOrganization(BaseViewThreadContext& context, std::uint32_t row);

/// Shows the card of an organisation, or for row 0 that of a new one, with the changes that the user has not sent yet:
/// each is kept as a draft at once. `onChanged` follows every change by the user, and may be empty.
std::pair<KeeperPtr<Organization>, std::shared_ptr<Controller<Organization>>>
LoadCardModel(BaseViewThreadContext& context, ComPtr<VeskCore::IVeskHTMLViewControl> view,
              std::function<void()> onChanged, std::uint32_t row, const std::wstring& newName);

} // namespace Feedback
