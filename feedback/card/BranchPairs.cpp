#include "feedback/card/BranchPairs.h"

#include "search/address/AddressWords.h"

#include <algorithm>
#include <set>
#include <span>

namespace Feedback {
namespace {

using Texts = std::set<std::wstring>;

/// By what a branch is known again.
struct Signs {
    Texts houses;
    Texts places; ///< houses with the office
    Texts phones;
    Texts linesAtPlace;  ///< contacts with extension and description
    Texts phonesAtPlace; ///< each, and all together
    // Where the user says that it is
    Texts writtenHouses;
    Texts writtenPlaces;
    Texts phonesAtWritten;
};

/// An earlier branch is the city's when they share one of these, the surest first.
constexpr std::pair<Texts Signs::*, Texts Signs::*> kSharedSigns[] = {
    {&Signs::linesAtPlace, &Signs::linesAtPlace},
    {&Signs::phonesAtPlace, &Signs::phonesAtPlace},
    {&Signs::phonesAtWritten, &Signs::phonesAtPlace},
    {&Signs::places, &Signs::places},
    {&Signs::writtenPlaces, &Signs::places},
    // These only tell something when all earlier branches are known.
    {&Signs::writtenHouses, &Signs::houses},
    {&Signs::phones, &Signs::phones},
    {&Signs::houses, &Signs::houses},
};
constexpr std::size_t kSignsOfSome = 5;

using SignedBranches = std::vector<std::pair<Keeper<Branch>*, Signs>>;

/// The same for "просп. Мира, д. 5" and "Мира проспект, 5".
std::wstring HouseOf(std::wstring_view address) {
    using namespace UniSearch::Address;
    constexpr std::size_t kLettersOfType = 2;
    const std::vector<Token> tokens = CutAddress(address);
    if (tokens.empty())
        return std::wstring(address);
    std::wstring house;
    std::multiset<Word> names;
    for (const auto& [word, gap] : tokens) {
        if (UniSearch::Dictionary::IsNumber(word))
            house.append(word.begin(), word.end()) += L' ';
        else if (gap == Gap::None) // the letter of "5д"
            names.insert(word);
        else if (const StreetTypes types = StreetTypesOf(word); types != kCommonType && !kWordsForHouse.Has(word))
            names.insert(types != 0 ? word.substr(0, kLettersOfType) : word);
    }
    for (const Word& name : names)
        house.append(name.begin(), name.end()) += L' ';
    return house;
}

/// One at a corner has an address in each of its streets.
Texts HousesOf(std::wstring_view address) {
    constexpr std::wstring_view kCorner = L"\u00A0/ ";
    Texts houses;
    for (auto end = address.find(kCorner); end != address.npos; end = address.find(kCorner)) {
        houses.insert(HouseOf(address.substr(0, end)));
        address.remove_prefix(end + kCorner.size());
    }
    houses.insert(HouseOf(address));
    return houses;
}

Texts WithEach(const Texts& first, const Texts& second) {
    Texts pairs;
    for (const std::wstring& a : first)
        for (const std::wstring& b : second)
            pairs.insert(a + L'\n' + b);
    return pairs;
}

Texts PlacesOf(const Branch& branch) {
    return WithEach(HousesOf(branch.address), {branch.office});
}

/// With their extensions: branches may share a switchboard.
Texts PhonesOf(const Keeper<Branch>& branch) {
    Texts phones;
    for (const auto& group : branch.contact_groups->items)
        for (const auto& contact : group->contacts)
            if (const Contact& phone = contact->old_value; contact->existing && IsPhone(phone))
                phones.insert(phone.value + L'\t' + phone.additional);
    return phones;
}

/// Those that the user has left as they were: the others may stand in another branch by now.
Texts LinesOf(const Keeper<Branch>& branch) {
    Texts lines;
    for (const auto& group : branch.contact_groups->items)
        for (const auto& contact : group->contacts)
            if (const Contact& line = contact->old_value; contact->state == ChangeState::NotChanged && IsPhone(line))
                lines.insert(line.value + L'\t' + line.additional + L'\t' + line.description);
    return lines;
}

/// The phones are those that tell it from the others.
Signs SignsOf(const Keeper<Branch>& branch, Texts phones) {
    Signs signs{.houses = HousesOf(branch.old_value.address), .places = PlacesOf(branch.old_value), .phones = phones};
    std::wstring all;
    for (const std::wstring& phone : PhonesOf(branch))
        all += phone + L' ';
    phones.insert(all);
    signs.phonesAtPlace = WithEach(signs.places, phones);
    signs.linesAtPlace = WithEach(signs.places, LinesOf(branch));
    return signs;
}

Signs SignsOfEarlier(const Keeper<Branch>& branch, Texts phones) {
    Signs signs = branch.existing ? SignsOf(branch, std::move(phones)) : Signs();
    if (branch.state == ChangeState::Deleted) {
        // The user says that there is none at its place. It may well be elsewhere.
        signs.phones.clear();
        signs.houses.clear();
    } else if (!IsSameAddress(branch.value.address, branch.existing ? branch.old_value.address : L"")) {
        signs.writtenHouses = HousesOf(branch.value.address);
        signs.writtenPlaces = PlacesOf(branch.value);
        signs.phonesAtWritten = WithEach(signs.writtenPlaces, signs.phones);
    }
    return signs;
}

SignedBranches SignEarlier(const KeeperList<Branch>& branches) {
    std::map<std::wstring, int> owners;
    for (const auto& branch : branches)
        for (const std::wstring& phone : PhonesOf(*branch))
            ++owners[phone];

    SignedBranches result;
    for (const auto& branch : branches) {
        Texts phones = PhonesOf(*branch);
        std::erase_if(phones, [&](const std::wstring& phone) { return owners[phone] > 1; });
        result.emplace_back(branch.get(), SignsOfEarlier(*branch, std::move(phones)));
    }
    return result;
}

std::map<std::wstring, std::vector<Keeper<Branch>*>> GroupBy(Texts Signs::*sign, const SignedBranches& branches) {
    std::map<std::wstring, std::vector<Keeper<Branch>*>> groups;
    for (const auto& [branch, signs] : branches)
        for (const std::wstring& text : signs.*sign)
            groups[text].push_back(branch);
    return groups;
}

} // namespace

bool IsSameAddress(const std::wstring& a, const std::wstring& b) {
    if (a == b)
        return true;
    const Texts houses = HousesOf(a);
    return std::ranges::any_of(HousesOf(b), [&](const auto& house) { return houses.contains(house); });
}

BranchPairs PairBranches(const KeeperList<Branch>& earlier, const KeeperList<Branch>& city, bool hasAllBranches) {
    const SignedBranches signedEarlier = SignEarlier(earlier);
    SignedBranches signedCity;
    for (const auto& branch : city)
        signedCity.emplace_back(branch.get(), SignsOf(*branch, PhonesOf(*branch)));

    BranchPairs pairs;
    std::set<Keeper<Branch>*> paired;
    const auto isPaired = [&](Keeper<Branch>* branch) { return paired.contains(branch); };
    for (const auto& [signThen, signNow] :
         std::span(kSharedSigns).first(hasAllBranches ? std::size(kSharedSigns) : kSignsOfSome)) {
        auto listed = GroupBy(signNow, signedCity);
        for (auto& [text, then] : GroupBy(signThen, signedEarlier)) {
            auto& now = listed[text];
            std::erase_if(then, isPaired);
            std::erase_if(now, isPaired);
            // A line that several have doesn't tell them apart.
            if (signThen == &Signs::linesAtPlace && std::max(then.size(), now.size()) > 1)
                continue;
            // Where one of several alike has gone or come, nothing tells which.
            if (then.size() != now.size() && (hasAllBranches || then.size() > now.size()))
                continue;
            for (std::size_t i = 0; i < then.size(); ++i) {
                pairs[then[i]] = now[i];
                paired.insert({then[i], now[i]});
            }
        }
    }
    return pairs;
}

} // namespace Feedback
