#include "feedback/card/ContactPairs.h"

#include "data/tables/contacts/phone_text.h"

#include <algorithm>
#include <set>

namespace Feedback {
namespace {

/// By `Number` they differ in the extension or the type, by `Extension` in the description.
enum class Likeness { None, Number, Extension, Description, Spelling };

Likeness LikenessOf(const Contact& listed, const Contact& meant) {
    if (!IsSameNumber(listed, meant))
        return Likeness::None;
    const bool isDescribedAlike = listed.description == meant.description;
    const int differences = (listed.type != meant.type) + (listed.additional != meant.additional) + !isDescribedAlike;
    if (differences > 1) // another line of that number
        return Likeness::None;
    if (differences == 1)
        return isDescribedAlike ? Likeness::Number : Likeness::Extension;
    return listed.value == meant.value ? Likeness::Spelling : Likeness::Description;
}

struct Sign {
    Likeness likeness;
    bool isInGroup;
};

/// By what an earlier contact is known again, the surest first.
constexpr Sign kSigns[] = {
    {Likeness::Spelling, true},     {Likeness::Description, true}, {Likeness::Extension, true},
    {Likeness::Description, false}, {Likeness::Extension, false},  {Likeness::Number, true},
};

/// An earlier contact as it was, or as the user has written it.
struct Version {
    PlacedContact place;
    const Contact* value;
    ChangeState State() const { return place.contact->state; }
};

/// Of equal ones, those that he has left as they were come first: they are there still, and a deleted one has gone.
std::vector<Version> VersionsOf(const std::vector<PlacedContact>& earlier) {
    constexpr std::pair<ChangeState, bool> kOrder[] = {{ChangeState::NotChanged, false},
                                                       {ChangeState::Updated, false},
                                                       {ChangeState::Updated, true},
                                                       {ChangeState::Deleted, false},
                                                       {ChangeState::Added, true}};
    std::vector<Version> versions;
    for (const auto& [state, isWritten] : kOrder)
        for (const PlacedContact& place : earlier)
            if (place.contact->state == state)
                versions.push_back({place, isWritten ? &place.contact->value : &place.contact->old_value});
    return versions;
}

class ContactPairing {
public:
    ContactPairing(const std::vector<PlacedContact>& earlier, const std::vector<PlacedContact>& city)
        : m_versions(VersionsOf(earlier)), m_city(city) {}

    ContactPairs Pair() {
        for (const Sign& sign : kSigns)
            for (const Version& version : m_versions)
                if (IsFree(version.place))
                    PairBy(sign, version);
        return std::move(m_pairs);
    }

private:
    bool IsFree(const PlacedContact& place) const { return !m_paired.contains(place.contact); }

    void PairBy(const Sign& sign, const Version& version) {
        const bool isEdit = version.State() == ChangeState::NotChanged || version.State() == ChangeState::Updated;
        // Who adds or deletes an extension says nothing of the number's other ones.
        if (sign.likeness == Likeness::Number && !isEdit)
            return;
        // What he has added is there: one described otherwise is another line.
        if (sign.likeness == Likeness::Extension && version.State() == ChangeState::Added && IsListed(*version.value))
            return;
        const auto isMeant = [&](const PlacedContact& listed) { return IsMeant(sign, version, listed); };
        const auto listed = std::ranges::find_if(m_city, isMeant);
        if (listed == m_city.end() || !IsFree(*listed))
            return;
        const auto isRival = [&](const Version& other) {
            return other.place.contact != version.place.contact &&
                   (IsMeant(sign, other, *listed) || (!isEdit && MayHaveBecome(other, *listed)));
        };
        // Those with one description are the same to everybody.
        if (sign.likeness < Likeness::Description &&
            (std::ranges::count_if(m_city, isMeant) > 1 || std::ranges::any_of(m_versions, isRival)))
            return;
        m_pairs[version.place.contact] = listed->contact;
        m_paired.insert({version.place.contact, listed->contact});
    }

    bool IsListed(const Contact& line) const {
        return std::ranges::any_of(m_city, [&](const PlacedContact& listed) {
            return LikenessOf(listed.contact->old_value, line) >= Likeness::Description;
        });
    }

    /// Whether the city may have changed that one into the listed one.
    bool MayHaveBecome(const Version& version, const PlacedContact& listed) const {
        return version.place.contact->existing && IsFree(version.place) &&
               LikenessOf(listed.contact->old_value, *version.value) != Likeness::None;
    }

    /// A number alone tells something only where it stands once, so there the others count too.
    bool IsMeant(const Sign& sign, const Version& version, const PlacedContact& listed) const {
        // An added one is looked for only where he has added it.
        const bool isInGroup = sign.isInGroup || version.State() == ChangeState::Added;
        return (sign.likeness == Likeness::Number || (IsFree(version.place) && IsFree(listed))) &&
               (!isInGroup || version.place.group == listed.group) &&
               LikenessOf(listed.contact->old_value, *version.value) >= sign.likeness;
    }

    const std::vector<Version> m_versions;
    const std::vector<PlacedContact>& m_city;
    ContactPairs m_pairs;
    std::set<const Keeper<Contact>*> m_paired;
};

} // namespace

bool IsSameNumber(const Contact& listed, const Contact& typed) {
    if (!IsPhone(listed) || !IsPhone(typed))
        return listed.type == typed.type && listed.value == typed.value;
    if (listed.value == typed.value)
        return true;
    const std::wstring full = VeskData::normalize_phone(listed.value), part = VeskData::normalize_phone(typed.value);
    return !part.empty() && (full == part || full.ends_with(L' ' + part));
}

ContactPairs PairContacts(const std::vector<PlacedContact>& earlier, const std::vector<PlacedContact>& city) {
    return ContactPairing(earlier, city).Pair();
}

} // namespace Feedback
