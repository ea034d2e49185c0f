#pragma once

#include "tools/samplecity/model/MapLayers.h"

#include <string>

namespace SampleCity {

/// A rubric of any of the three levels. A level is sorted by parent, then by name.
struct Rubric {
    std::wstring name;
    Index parent = kNone;
    std::vector<std::wstring> aliases;
    std::vector<std::wstring> keywords;
    /// The id of the map layer with its advertisers' logos; 0 without any.
    std::uint32_t logoLayer = 0;
};

/// The letters are those of the data file.
enum class ContactType : char { Phone = 'p', Fax = 'f', Mail = 'm', Web = 'w', Icq = 'i', Jabber = 'j', Skype = 's' };

struct Contact {
    ContactType type = ContactType::Phone;
    /// The number or the address.
    std::wstring value;
    /// A number's extension, or the text shown for an address.
    std::wstring detail;
    std::wstring_view comment;
    std::wstring_view group;
    Index phoneLayout = kNone;
};

struct Branch {
    Index organisation = 0;
    /// kNone for a branch that has only contacts.
    Index address = kNone;
    std::wstring title;
    std::wstring office;
    std::vector<Contact> contacts;
    /// Rubrics that it has besides its organisation's.
    std::vector<Index> rubrics;
    std::vector<Index> payments;
    Index schedule = kNone;
    std::wstring_view scheduleComment;
    std::wstring_view advert;
    std::uint32_t reviews = 0;
    bool alwaysShown = false;
    /// As `Organisation::serial`.
    std::uint32_t serial = 0;
};

struct Organisation {
    /// "Берёзка, кафе".
    std::wstring name;
    /// "Берёзка".
    std::wstring brand;
    /// Stays with the organisation whatever its row.
    std::uint32_t id = 0;
    std::vector<std::wstring> aliases;
    /// The main one first.
    std::vector<Index> rubrics;
    Index firstBranch = 0;
    std::uint32_t branchCount = 0;
    Index advertiser = kNone;
    /// What its uid is made of in a later issue: its row in the first, or a number above those. 0 in the first issue.
    std::uint32_t serial = 0;
};

/// What an organisation has paid for.
struct Advertiser {
    Index organisation = 0;
    /// From 1 to `kTopAdvertLevel`.
    std::uint32_t level = 1;
    std::uint32_t listPosition = 0;
    std::wstring slogan;
    /// In the markup of data texts.
    std::wstring comment;
    Index warning = kNone;
    /// Its picture among `Directory::banners`.
    Index banner = kNone;
    bool hasDiscounts = false;
};

constexpr std::uint32_t kTopAdvertLevel = 3;

struct Discount {
    Index organisation = 0;
    /// kNone when it holds in all branches.
    Index branch = kNone;
    std::wstring header;
    std::wstring description;
    std::wstring conditions;
    std::wstring promocode;
    std::wstring coupon;
    /// Unix seconds; 0 for no limit.
    std::uint32_t begin = 0;
    std::uint32_t end = 0;
    /// Empty when it has none.
    Picture picture;
};

/// An advertiser's sign over one of its buildings.
struct Logo {
    /// `Layer::CommonLogos` are always shown, `Layer::RubricLogos` with their rubric.
    Layer layer = Layer::CommonLogos;
    /// The rubric whose own layer holds it; kNone for a common logo.
    Index rubric = kNone;
    /// Among `Directory::logoPictures`.
    Index picture = 0;
    Index branch = 0;
    Point position;
    ObjectId oid = 0;
};

struct Directory {
    std::vector<Rubric> sections;
    std::vector<Rubric> groups;
    std::vector<Rubric> rubrics;
    /// Sorted by name.
    std::vector<Organisation> organisations;
    /// Ascending by organisation, as are the advertisers and the discounts.
    std::vector<Branch> branches;
    std::vector<Advertiser> advertisers;
    std::vector<Discount> discounts;
    /// Working hours, as XML.
    std::vector<std::wstring> schedules;
    std::vector<Picture> banners;
    std::vector<Logo> logos;
    std::vector<Picture> logoPictures;
};

} // namespace SampleCity
