#pragma once

#include "api/rows/OrgRows.h"
#include "api/rows/rows/VeskCOMDataRow.h"

#include <map>

class VeskCOMDatabase;
class VeskCOMDataRowOrgFil;

namespace VeskData {
struct org_list_item;
}

/// VeskCOMTableOrg makes it, and only it makes the rows of its branches.
class VeskCOMDataRowOrg final : public Object<VeskCOMDataRowWithContext, IVeskCOMDataRowOrgInternal> {
public:
    VeskCOMDataRowOrg(VeskCOMDatabase& database, std::uint32_t index);
    ~VeskCOMDataRowOrg() override;

    /// Spares the row and its branches the reading of what a list knows. What they have read already stays.
    void InitFromRecord(const VeskData::org_list_item& record);

    std::uint32_t GetIndex() const override { return VeskCOMDataRow::GetIndex(); }
    std::uint32_t GetStableId() override;
    const std::wstring& GetNameHtml() override;
    const VeskRubricList& GetRubricList() override;

    const std::wstring& GetAdComment() override;
    const std::wstring& GetAdCommentWarning() override;
    std::wstring GetAdCommentText() override;
    bool IsAdvertiser() override;
    std::uint32_t GetAdKind() const override { return m_adKind; }
    bool GetRecordFlag() const override { return m_recordFlag; }

    const std::wstring& GetBranchMicroComment(std::uint32_t rubric) override;
    const std::wstring& GetBranchMicroCommentWarning(std::uint32_t rubric) override;
    const std::wstring& GetBranchBannerWarning(std::uint32_t rubric) override;

    std::size_t GetBranchCount() override;
    Branch GetBranchAt(std::size_t position) override;
    Branch GetBranchByIndex(std::uint32_t index) override;
    Branch FindDiscountBranchByBuilding(std::uint32_t building) override;

    bool HasDiscountArticle() override;
    bool HasCurrentDiscount() override;
    bool HasBranchWithCurrentDiscount() override;
    bool HasAnyCurrentDiscount() override;

private:
    /// What both a list's record and the organisation's own tell.
    struct Summary {
        std::uint32_t stableId;
        const wchar_t* name;
        bool advertiser;
        bool discountArticle;
    };

    struct AdTexts {
        std::wstring microComment;
        std::wstring microCommentWarning;
        std::wstring bannerWarning;
    };

    bool LoadValue(const std::wstring& name) override;
    void SetSummary(const Summary& summary);
    void LoadSummary();
    void LoadOrgRecord();
    void LoadBranches();
    VeskCOMDataRowOrgFil* FindBranch(std::uint32_t index) const;
    const AdTexts& EnsureBranchAdTexts(std::uint32_t rubric);
    AdTexts ReadAdTexts(std::uint32_t rubric) const;

    bool m_summaryLoaded = false;
    std::uint32_t m_stableId = 0;
    std::wstring m_nameHtml;
    bool m_advertiser = false;
    bool m_discountArticle = false;
    bool m_currentDiscount = false;

    bool m_recordLoaded = false;
    std::wstring m_adComment;
    std::wstring m_adCommentWarning;
    std::uint32_t m_adKind = 0;
    bool m_recordFlag = false;

    std::map<std::uint32_t, AdTexts> m_adTexts;
    std::unique_ptr<VeskRubricList> m_rubrics;
    bool m_branchesLoaded = false;
    std::vector<ComPtr<VeskCOMDataRowOrgFil>> m_branches;
};
