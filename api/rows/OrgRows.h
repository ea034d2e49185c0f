#pragma once

#include "platform/objects/ComPtr.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class VeskContactList;
class VeskRubricList;
class WorkTimeWeek;

namespace VeskCore {
struct IFeature;
}

// What the rows of the directory tell the program's own code, besides being IDataRows. They come from the tables of
// VeskCOMDatabase: GetOrgTable().GetOrg(row) of tables/VeskCOMTableOrg.h, and the branches from their organisation.
//
// A row reads what it is asked for once; that throws when the data is damaged or the view has closed. References are
// good as long as the row. Texts are HTML, ready for a card, unless they are said to be plain.

struct IVeskCOMDataRowOrgFilInternal : IUnknown {
    static constexpr IID kIid{0x1BB96451, 0xC1FF, 0x477A, {0x87, 0xCD, 0x2D, 0xE1, 0x11, 0x9D, 0xE3, 0x50}};

    virtual std::uint32_t GetIndex() const = 0;
    /// Whether a card lists it even when the search has not found it.
    virtual bool IsAlwaysShown() const = 0;

    virtual const std::wstring& GetTitle() = 0;
    /// All its addresses in one line.
    virtual const std::wstring& GetAddressText() = 0;
    virtual const std::wstring& GetOffice() = 0;
    /// Its building, whose centre is the point of the address; null when it is not on the map.
    virtual ComPtr<VeskCore::IFeature> GetAddrFeature() = 0;

    virtual const std::wstring& GetAdComment() = 0;
    virtual const std::wstring& GetAdCommentWarning() = 0;
    /// Plain.
    virtual std::wstring GetAdCommentText() = 0;

    /// cards/VeskContactList.h.
    virtual const VeskContactList& GetContactList() = 0;
    /// cards/VeskRubricList.h: those that it has besides its organisation's.
    virtual const VeskRubricList& GetRubricList() = 0;
    /// The plain codes of VeskData::tbl_payment_type.
    virtual const std::vector<std::wstring>& GetPaymentTypes() = 0;

    /// Null without a schedule, and for a damaged one.
    virtual std::shared_ptr<const WorkTimeWeek> GetWorkTime() = 0;
    virtual const std::wstring& GetWorkTimeComment() = 0;

    /// Of its own, as of the making of the row.
    virtual bool HasCurrentDiscount() const = 0;
    virtual bool HasOrgCurrentDiscount() const = 0;
    virtual bool HasOrgDiscountArticle() const = 0;

    // Its page on the reviews site.

    virtual bool GetShowReviewLink() = 0;
    virtual std::uint32_t GetReviewCount() = 0;
    virtual std::uint64_t GetReviewId() = 0;
    /// Plain, in UTF-8, without a scheme.
    virtual std::string GetReviewLink() = 0;
};

struct IVeskCOMDataRowOrgInternal : IUnknown {
    static constexpr IID kIid{0x74A7B663, 0x35E9, 0x4DCA, {0xAB, 0x54, 0x54, 0x65, 0x86, 0x84, 0xFE, 0x9D}};

    using Branch = ComPtr<IVeskCOMDataRowOrgFilInternal>;

    virtual std::uint32_t GetIndex() const = 0;
    /// Survives updates of the data.
    virtual std::uint32_t GetStableId() = 0;
    virtual const std::wstring& GetNameHtml() = 0;
    /// cards/VeskRubricList.h.
    virtual const VeskRubricList& GetRubricList() = 0;

    virtual const std::wstring& GetAdComment() = 0;
    virtual const std::wstring& GetAdCommentWarning() = 0;
    /// Plain.
    virtual std::wstring GetAdCommentText() = 0;
    virtual bool IsAdvertiser() = 0;
    /// `ad_kind` and `adv` of the list records that the row has been given. They read nothing.
    virtual std::uint32_t GetAdKind() const = 0;
    virtual bool GetRecordFlag() const = 0;

    // As it is advertised in a level-3 rubric, or outside rubrics for 0.

    virtual const std::wstring& GetBranchMicroComment(std::uint32_t rubric) = 0;
    virtual const std::wstring& GetBranchMicroCommentWarning(std::uint32_t rubric) = 0;
    virtual const std::wstring& GetBranchBannerWarning(std::uint32_t rubric) = 0;

    // The branches, which it keeps alive. They don't keep it alive: hold it while their "parent" may be asked.

    virtual std::size_t GetBranchCount() = 0;
    /// From 0. Throws beyond the count.
    virtual Branch GetBranchAt(std::size_t position) = 0;
    /// By its row in the table of branches. Throws "fils empty" or "invalid fil index".
    virtual Branch GetBranchByIndex(std::uint32_t index) = 0;
    /// The first in that building with a current discount of its own, or null.
    virtual Branch FindDiscountBranchByBuilding(std::uint32_t building) = 0;

    virtual bool HasDiscountArticle() = 0;
    /// Of its own, of one of its branches, and of either.
    virtual bool HasCurrentDiscount() = 0;
    virtual bool HasBranchWithCurrentDiscount() = 0;
    virtual bool HasAnyCurrentDiscount() = 0;
};

struct IVeskCOMDataRowRub3Internal : IUnknown {
    static constexpr IID kIid{0x75E58CC3, 0x1E8B, 0x40E5, {0xAB, 0x94, 0x6D, 0x17, 0x50, 0x77, 0x19, 0xE3}};

    virtual std::uint32_t GetIndex() const = 0;
    /// Plain.
    virtual const std::wstring& GetTrimmedName() = 0;
    /// No line begins with one of its slashes.
    virtual const std::wstring& GetHtmlName() = 0;
};

struct IVeskCOMDataRowWorkTimeInternal : IUnknown {
    static constexpr IID kIid{0x0EDC6B80, 0xFC07, 0x11DD, {0x87, 0xAF, 0x08, 0x00, 0x20, 0x0C, 0x9A, 0x66}};

    /// Null without a schedule, and for a damaged one.
    virtual const std::shared_ptr<const WorkTimeWeek>& GetWeek() const = 0;
};
