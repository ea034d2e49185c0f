#pragma once

#include "api/rows/OrgRows.h"
#include "directory/org/DirectoryOrg.h"

struct CardOrgData;
struct FoundOrg;
struct OrgSearch;

namespace ExtStat {
enum class OrgAction;
}

/// The card of one organisation in a list. Until it is first shown it holds nothing but its place in the result, and
/// it never keeps rows or HTML.
class DirectoryOrg::CellCtl final
    : public Object<VeskCore::IDirectoryViewCellController, VeskCore::IDirectoryHTMLViewCellController,
                    VeskCore::IDirectoryViewCellControllerProp, VeskCore::IDirectoryExpandableViewCellController,
                    VeskCore::IDirectoryClipboardViewCellController, VeskCore::IDirectoryPrintableViewCellController,
                    Private::IDirectoryFilteredCell> {
public:
    /// The position is among the organisations of the search's result.
    CellCtl(std::shared_ptr<OrgSearch> search, std::size_t position);

    std::size_t GetPosition() const { return m_position; }
    FoundOrg& GetFound() const;

    /// Tests its branches against the user's filters anew.
    void Reevaluate();

    HRESULT OnAttach(VeskCore::IDirectoryViewCell* cell) override;
    HRESULT OnDetach() override;

    HRESULT MakeContent(BSTR* html) override;
    HRESULT get_Images(VeskCore::IRasterSet** images) override;
    HRESULT OnSetCursor(BSTR elementId, VARIANT_BOOL* done) override;
    HRESULT OnLink(BSTR link) override;
    HRESULT OnClick(BSTR elementId) override;
    HRESULT FillContextMenu(BSTR elementId, VeskCore::IMenu* menu) override;
    HRESULT HitTest(BSTR elementId, VeskCore::IHitTestFill* tip, VARIANT_BOOL* done) override;

    HRESULT get_Flags(LONG* flags) override;
    HRESULT put_Flags(LONG flags) override;

    HRESULT get_CanExpand(VARIANT_BOOL* can) override;
    HRESULT get_CanCollapse(VARIANT_BOOL* can) override;
    HRESULT Expand() override;
    HRESULT Collapse() override;

    HRESULT MakeClipboardContentText(BSTR* text) override;
    HRESULT MakeClipboardContentHTML(BSTR* html) override;

    HRESULT get_CanPrint(VARIANT_BOOL* can) override;
    HRESULT MakePrintContent(BSTR* html) override;
    HRESULT get_PrintImages(VeskCore::IRasterSet** images) override;

    bool IsFilteredOut() override;

private:
    using Content = VeskCore::CellAdditionalContentType;
    using OrgRow = IVeskCOMDataRowOrgInternal;
    struct Presence;

    ~CellCtl() override;

    DirectoryOrg& GetDirectory() const;
    Presence& GetPresence();
    ComPtr<OrgRow> GetRow() const;
    std::vector<OrgRow::Branch> GetShownBranches(OrgRow& org) const;

    std::wstring MakeCardHtml();
    void AddExpandedPart(CardOrgData& card, OrgRow& org);
    std::wstring Render(CardOrgData& card) const;
    std::wstring MakeExport(Content content);
    ComPtr<VeskCore::IRasterSet> MakeImages(Content content);

    bool HandleOwnLink(std::wstring_view link);
    void SetExpanded(bool expanded);
    void OnOpened();
    void Count(ExtStat::OrgAction action) const;
    void Update();

    std::shared_ptr<OrgSearch> m_search;
    std::size_t m_position;
    /// Null until it is needed.
    std::unique_ptr<Presence> m_presence;
    bool m_expanded = false;
    /// Also those that the search has not found.
    bool m_showsAllBranches = false;
    bool m_wasShown = false;
};
