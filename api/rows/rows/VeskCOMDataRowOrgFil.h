#pragma once

#include "api/rows/OrgRows.h"
#include "api/rows/features/BuildingPlace.h"
#include "api/rows/rows/VeskCOMDataRow.h"
#include "data/tables/places/tbl_address_elem.h"

#include <optional>

class VeskCOMDatabase;
class VeskCOMFeature;

namespace VeskData {
struct fil_list_item;
}

class VeskCOMDataRowOrgFil final : public Object<VeskCOMDataRowWithParent, IVeskCOMDataRowOrgFilInternal> {
public:
    VeskCOMDataRowOrgFil(VeskCOMDatabase& database, std::uint32_t index, bool alwaysShown,
                         VeskCore::IDataRow* organisation);
    ~VeskCOMDataRowOrgFil() override;

    /// Takes the building from a list's record, unless that is settled already.
    void ApplyHint(const VeskData::fil_list_item& hint);
    void SetOrgCurrentDiscount(bool has) { m_orgCurrentDiscount = has; }
    void SetOrgDiscountArticle(bool has) { m_orgDiscountArticle = has; }
    /// Its map object, or 0.
    std::uint32_t GetBuildingId();

    std::uint32_t GetIndex() const override { return VeskCOMDataRow::GetIndex(); }
    bool IsAlwaysShown() const override { return m_alwaysShown; }

    const std::wstring& GetTitle() override { return LoadFilRecord().title; }
    const std::wstring& GetAddressText() override { return LoadFilRecord().addressText; }
    const std::wstring& GetOffice() override { return LoadFilRecord().office; }
    ComPtr<VeskCore::IFeature> GetAddrFeature() override;

    const std::wstring& GetAdComment() override { return LoadFilRecord().adComment; }
    const std::wstring& GetAdCommentWarning() override { return LoadFilRecord().adCommentWarning; }
    std::wstring GetAdCommentText() override;

    const VeskContactList& GetContactList() override;
    const VeskRubricList& GetRubricList() override;
    const std::vector<std::wstring>& GetPaymentTypes() override;

    std::shared_ptr<const WorkTimeWeek> GetWorkTime() override;
    const std::wstring& GetWorkTimeComment() override { return LoadFilRecord().workTimeComment; }

    bool HasCurrentDiscount() const override { return m_currentDiscount; }
    bool HasOrgCurrentDiscount() const override { return m_orgCurrentDiscount; }
    bool HasOrgDiscountArticle() const override { return m_orgDiscountArticle; }

    bool GetShowReviewLink() override { return LoadFilRecord().showReviewLink; }
    std::uint32_t GetReviewCount() override { return LoadFilRecord().reviewCount; }
    std::uint64_t GetReviewId() override { return LoadFilRecord().reviewId; }
    std::string GetReviewLink() override;

private:
    struct Record {
        std::wstring title;
        std::vector<VeskData::address_record> addresses;
        std::wstring addressText;
        std::wstring office;
        std::wstring adComment;
        std::wstring adCommentWarning;
        std::uint32_t workTime = 0;
        std::wstring workTimeComment;
        bool showReviewLink = false;
        std::uint32_t reviewCount = 0;
        std::uint64_t reviewId = 0;
    };

    bool LoadValue(const std::wstring& name) override;
    void LoadAddressRows();
    const Record& LoadFilRecord();
    void SetBuilding(std::uint32_t objectId, bool hasPoint, jqMap::tagGeoPoint point);

    const bool m_alwaysShown;
    const bool m_currentDiscount;
    bool m_orgCurrentDiscount = false;
    bool m_orgDiscountArticle = false;
    bool m_addressRowsLoaded = false;

    /// Empty until it is settled; its object is 0 for a branch that is not on the map.
    std::optional<BuildingPlace> m_place;
    ComPtr<VeskCOMFeature> m_building;
    std::unique_ptr<Record> m_record;
    ComPtr<IVeskCOMDataRowWorkTimeInternal> m_workTime;
    std::unique_ptr<VeskRubricList> m_rubrics;
    std::unique_ptr<VeskContactList> m_contacts;
    std::optional<std::vector<std::wstring>> m_paymentTypes;
};
