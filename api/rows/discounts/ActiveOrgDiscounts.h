#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

class City;

// A discount is current until its end, if it has one; also before it has begun. Organisations, branches and discounts
// are named by their rows. What reads an organisation or a branch that does not exist throws.

namespace Discounts {

/// Address and OrgName are HTML, the other texts plain.
struct DiscountInfo {
    std::uint32_t id = 0;
    std::wstring Header;
    /// Of the branch whose discount it is; empty for one of the whole organisation.
    std::wstring Address;
    std::wstring OrgName;
    std::wstring Description;
    /// "01 января 2012 г.", or empty.
    std::wstring BeginTime;
    std::wstring EndTime;
    std::wstring Warning;
    /// A row of the table of discount pictures, or 0.
    std::uint32_t picture = 0;
};

/// The texts that it adds are plain.
struct FullDiscountData : DiscountInfo {
    std::wstring Conditions;
    std::wstring Promocode;
    /// The coupon on the web, and the text to show for it.
    std::wstring Link;
    std::wstring LinkAlias;
    /// What the city's file says about all its discounts.
    std::wstring CommentVelm;
};

/// The discounts of one organisation and its branches that were current when it was made.
class ActiveOrgDiscounts {
public:
    using List = std::vector<DiscountInfo>;

    ActiveOrgDiscounts(City& city, std::uint32_t org);

    const List& GetOrgDiscounts() const { return m_orgDiscounts; }
    /// By branch; none is empty.
    const std::map<std::uint32_t, List>& GetFilDiscounts() const { return m_filDiscounts; }

    /// A discount counts once for each list that it is in.
    std::size_t Count() const;
    /// The id, when there is exactly one in all, or in that branch's list.
    std::optional<std::uint32_t> GetSingleDiscount() const;
    std::optional<std::uint32_t> GetSingleFilDiscount(std::uint32_t branch) const;
    /// The first branch that has it, or 0.
    std::uint32_t FindFilialOfDiscount(std::uint32_t id) const;

private:
    List m_orgDiscounts;
    std::map<std::uint32_t, List> m_filDiscounts;
};

/// The branch may be 0. False, leaving the data as it is, when there is no such discount.
bool LoadFullDiscountData(City& city, std::uint32_t id, std::uint32_t org, std::uint32_t branch,
                          FullDiscountData& data);

/// Each tells only of the discounts that are its own.
bool OrgHasCurrentDiscount(City& city, std::uint32_t org);
bool FilHasCurrentDiscount(City& city, std::uint32_t branch);

/// The plain text of any advert's legal warning; empty for 0 and for one that does not exist.
std::wstring GetWarningText(City& city, std::uint32_t warning);

} // namespace Discounts

/// An organisation's name and a branch's addresses, as HTML; empty for 0.
std::wstring QueryOrgCardScan(City& city, std::uint32_t org);
std::wstring QueryFilCardScan(City& city, std::uint32_t branch);
