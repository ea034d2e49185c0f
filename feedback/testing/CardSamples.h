#pragma once

#include "feedback/card/CardModel.h"

namespace Testing {

template <class T>
Feedback::KeeperPtr<T> Loaded(T value) {
    return std::make_shared<Feedback::Keeper<T>>(std::move(value), true);
}

template <class T>
Feedback::KeeperPtr<T> Added(T value) {
    return std::make_shared<Feedback::Keeper<T>>(std::move(value), false);
}

/// With one branch that has something of everything.
inline Feedback::KeeperPtr<Feedback::Organization> MakeCafe() {
    using namespace Feedback;
    auto cafe = MakeOrganization({.caption = L"Кафе", .stable_id = 70}, true);
    cafe->rubrics->items = {Loaded<OrganizationRubric>({.stable_id = 7, .name = L"Кафе", .index = 1}),
                            Loaded<OrganizationRubric>({.name = L"Бары", .index = 2})};
    auto branch = MakeBranch({.address = L"Садовая, 5", .office = L"2 этаж"}, true);
    auto group = Loaded<ContactGroup>({.caption = L"Зал"});
    group->contacts = {Loaded<Contact>({.value = L"22-33", .additional = L"4", .description = L"бар"}),
                       Loaded<Contact>({.type = ContactType::Site, .value = L"cafe.test"})};
    branch->contact_groups->items = {group};
    branch->hours = Loaded<Hours>({.schedule = L"<?xml version=\"1.0\"?><week/>", .work_comment = L"a<b"});
    branch->payment_types = Loaded<PaymentTypes>({.types = {L"visa", L"cash"}});
    cafe->branches->items = {branch};
    return cafe;
}

} // namespace Testing
