#pragma once

#include "api/util/DelayedAction.h"
#include "ui/frame/ribbon/ISearchingGroup.h"
#include "ui/frame/ribbon/VeskRibbonGroup.h"

#include <optional>
#include <set>

class IVeskSearchControl;
class RibbonGroupSearchCOMObject;
class VeskSearchGroup;
struct SearchRequest;

namespace VeskCore {
struct ICommandPopup;
struct ICriteriaSet;
} // namespace VeskCore

/// For a ribbon control that must know the search group to which it is added. Its copies are not told.
class ISearchGroupMember {
public:
    virtual void OnAddedToGroup(VeskSearchGroup& group) = 0;

protected:
    ~ISearchGroupMember() = default;
};

/// A ribbon group that runs one search over all its criteria: those of its controls that are an IVeskSearchControl, in
/// their order, and then the extra ones. Make it with VeskRibbonTab::AddGroup.
class VeskSearchGroup : public VeskRibbonGroupInfoPositioning, public ISearchingGroup, private DelayedAction {
public:
    /// The column of all that the program itself puts into a search group.
    static constexpr const wchar_t* kColumn = L"100SearchGroup";

    VeskSearchGroup();
    ~VeskSearchGroup() override;

    BaseViewThreadContext& GetBaseViewContext() const { return *GetContext(); }

    // Searching

    /// Closes the ribbon's popups, gives the keyboard to the view, and has RunSearch called after the next idle turn,
    /// in place of another group's search that still waits. A failure is only logged.
    void DoSearch() override;
    /// Hands the criteria to the directories; nothing happens when there are none. A failure is only logged.
    void RunSearch();

    virtual bool IsSearchEnabled() const;
    bool IsSearchEnabledExcept(const IVeskSearchControl* excepted) const;
    bool IsClearEnabled() const;
    void ClearAll();

    /// What the criteria line says before the criteria. Both are XML text.
    void SetQueryDescription(std::wstring title, std::wstring text);

    // Controls

    /// With a popup, the search button has its commands in a drop-down.
    void AddSearchAndClearButtons(VeskCore::ICommandPopup* popup = nullptr);
    void AddSearchButton(VeskCore::ICommandPopup* popup = nullptr);
    void AddClearButton();
    void SetSearchButtonTooltips(std::wstring description, std::wstring whenDisabled);
    void SetClearButtonTooltips(std::wstring description, std::wstring whenDisabled);

    /// A criterion that has no control on the ribbon.
    void AddSearchControl(std::shared_ptr<IVeskSearchControl> control);
    /// The buttons alone search for nothing.
    bool IsEmpty() const override { return GetSearchControls().empty(); }

    // The picture at the group's left

    /// An IRaster, an IRasterBag, or null for an empty place. Throws std::runtime_error for the program's own groups.
    void SetGroupImage(IUnknown* picture);
    /// Throws std::runtime_error when the group has no picture.
    void SetGroupImageTooltip(const std::wstring& text);
    /// A "PNG" resource, or 0 for an empty place. Plug-ins cannot change it afterwards.
    void SetStandardGroupImage(UINT resource);

protected:
    /// Adds one of the program's own controls. With a name, it can be put on the quick access bar.
    void AddOwnControl(CXTPControlPtr control, WORD id, std::wstring_view name, ControlPlacement placement);
    /// Gives the id the icon from a "PNG" resource, for as long as the group lives.
    void SetControlIcon(WORD id, UINT resource);

    /// Called before each search, for a group that has texts of its own for SetQueryDescription.
    virtual void SetDefaultQueryDescription() {}
    /// Called after each search of the group; the advanced search and the catalogue search without it.
    virtual void OnSearchDone(VeskCore::ICriteriaSet&) {}
    virtual bool CanChangeGroupImage() const { return true; }

    /// Throws std::runtime_error for an object that is no ISearchGroupControl.
    std::shared_ptr<Item> MakeItem(IUnknown* object) override;
    void OnItemAdded(const Item& item) override;

private:
    struct Tooltips {
        std::wstring description;
        std::wstring whenDisabled;
    };

    void Run(int) override { RunSearch(); }
    std::optional<SearchRequest> BuildSearchRequest();
    /// Each keeps its control alive: a plug-in may remove one while it is asked.
    std::vector<std::shared_ptr<IVeskSearchControl>> GetSearchControls() const;
    void ShowTooltips(WORD id, const Tooltips& tooltips) const;
    void AddImageControl();

    ScopedCommandId m_searchId;
    ScopedCommandId m_clearId;
    ScopedCommandId m_imageId;
    std::set<WORD> m_idsWithIcons{m_imageId};
    bool m_hasStandardImage = false;
    Tooltips m_searchTooltips;
    Tooltips m_clearTooltips;
    std::wstring m_queryTitle;
    std::wstring m_queryText;
    std::vector<std::shared_ptr<IVeskSearchControl>> m_extraControls;
};

/// The search group that a plug-in makes and fills.
class VeskSearchGroupExternal final : public VeskSearchGroup,
                                      public WrapperContentBase<VeskSearchGroup, RibbonGroupSearchCOMObject> {
public:
    VeskSearchGroupExternal() : WrapperContentBase(static_cast<VeskSearchGroup&>(*this)) {}
};
