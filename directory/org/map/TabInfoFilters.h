#pragma once

#include "api/idl/Database.h"
#include "api/idl/MapInfoLayer.h"
#include "api/rows/OrgRows.h"
#include "directory/org/map/MapInfoController.h"

#include <string>
#include <vector>

/// Parts the organisations of one building into those that head its tab and the others. In each part those with a
/// discount come first. A maker gives it filled, and it does not change afterwards.
class DirectoryOrg::MapInfoController::TabInfoFilterBase {
public:
    struct Entry {
        ComPtr<IVeskCOMDataRowOrgInternal> row;
        /// A name of GetTabImages, or empty.
        std::wstring icon;
        /// A current one that holds in this building, or an article about its discounts.
        bool hasDiscount = false;
    };

    virtual ~TabInfoFilterBase() = default;

    /// For the makers. An organisation whose row cannot be read is left out.
    void Build(const TabContext& context, std::uint32_t building);

    const std::vector<Entry>& GetPassed() const { return m_passed; }
    const std::vector<Entry>& GetOthers() const { return m_others; }
    /// HTML. Like its icon it is empty when nothing has passed.
    const std::wstring& GetTabTitle() const { return m_title; }
    const std::wstring& GetTabTitleIcon() const { return m_titleIcon; }
    /// Null for a building without organisations.
    const ComPtr<VeskCore::IRasterSet>& GetTabImages() const { return m_images; }

private:
    // `inSelection`: the current search has found the organisation here. An error of the first two puts it among the
    // others; one of the last three counts as no answer.

    virtual bool Check(VeskCore::IDataRow& row, bool inSelection) = 0;
    virtual std::wstring GetOrgIcon(VeskCore::IDataRow& row, bool inSelection) = 0;
    virtual std::wstring GetTitle() = 0;
    virtual std::wstring GetTitleIcon() = 0;
    virtual ComPtr<VeskCore::IRasterSet> GetImages() = 0;

    void Add(Entry entry, bool inSelection);
    void ChooseImages(const ComPtr<VeskCore::IRasterSet>& ownImages);

    std::vector<Entry> m_passed;
    std::vector<Entry> m_others;
    std::wstring m_title;
    std::wstring m_titleIcon;
    ComPtr<VeskCore::IRasterSet> m_images;
};

using TabInfoFilterPtr = std::shared_ptr<const DirectoryOrg::MapInfoController::TabInfoFilterBase>;

/// Passes what the current search has found in the building.
TabInfoFilterPtr MakeTabInfoFilterUsual(const DirectoryOrg::MapInfoController::TabContext& context,
                                        std::uint32_t building);

/// Leaves every choice to a plug-in's block.
TabInfoFilterPtr MakeTabInfoFilterByLayerBlock(const DirectoryOrg::MapInfoController::TabContext& context,
                                               std::uint32_t building, ComPtr<VeskCore::IMapInfoDirOrgFilter> filter);
