#pragma once

#include "feedback/card/OrganizationController.h"
#include "feedback/drafts/Draft.h"

class VeskCOMDatabase;

namespace Feedback {

/// The card of an organisation in the directory, by its row. Throws for a row that the table lacks, and when the data
/// is damaged; a schedule that cannot be read only costs the hours.
KeeperPtr<Organization> LoadOrganization(VeskCOMDatabase& database, std::uint32_t row);

/// Of a new organisation that the user hasn't sent yet, with the name under which he has begun it in a part of its own.
/// For an empty name the last one.
std::shared_ptr<Draft> OpenQuestionnaire(City& city, const std::wstring& name);
constexpr const wchar_t* kNamePart = L"name";

/// A card on a page, which the user corrects.
struct CardModel {
    KeeperPtr<Organization> card;
    std::shared_ptr<Controller<Organization>> controller;
    std::shared_ptr<Draft> draft;
};

/// The card of an organisation, or for row 0 that of a new one, with the changes that the user has not sent yet: each
/// is kept in the draft at once, before the page's onChanged.
CardModel LoadCardModel(VeskCOMDatabase& database, CardPage page, std::uint32_t row, const std::wstring& newName);

} // namespace Feedback
