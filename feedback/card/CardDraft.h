#pragma once

#include "feedback/card/CardModel.h"
#include "feedback/drafts/Draft.h"

class City;

// A card that the user has begun to correct, or a new organisation's, until it is sent.

namespace Feedback {

/// With all that has changed, and with what was there before.
std::wstring PackCard(const Keeper<Organization>& card);
/// Null for a text that PackCard hasn't made.
KeeperPtr<Organization> UnpackCard(const std::wstring& text);

/// Each organisation has one, and so has each new one by the name under which it was begun.
Draft OpenCardDraft(City& city, const Keeper<Organization>& card);

/// The name that the user has typed for a new organisation.
Draft OpenNameDraft(City& city);
/// The card has been sent.
void ForgetCard(City& city, const Keeper<Organization>& card);

} // namespace Feedback
