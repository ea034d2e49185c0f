#pragma once

#include "api/util/CommandIdPool.h"
#include "api/util/Wrappers.h"
#include "platform/ribbon/CXTPRibbonGroup.h"
#include "ui/frame/ribbon/VeskXTPControlContainer.h"

class RibbonGroupCOMObject;
class RibbonGroupExCOMObject;
class VeskRibbonTab;

/// A tab or a group, whose tag is its maker's until he ends. Then whoever makes one with that tag gets it.
class RibbonClaim {
public:
    bool HasEnded() const { return *m_hasEnded; }
    /// For the maker's end. It may come after the claim has gone, or has been replaced by another's.
    std::function<void()> Ender() const {
        return [hasEnded = m_hasEnded] { *hasEnded = true; };
    }

private:
    std::shared_ptr<bool> m_hasEnded = std::make_shared<bool>(false);
};

/// A group of the program's ribbon. Its controls stack in the columns that their placements name.
class VeskRibbonGroup : public CXTPRibbonGroup, public VeskXTPControlContainer {
public:
    VeskRibbonGroup();
    ~VeskRibbonGroup() override;

    /// The tab calls it before the group stands on it.
    void Init(BaseViewThreadContext& context, std::wstring caption, std::wstring tag, std::wstring placementCode);

    const std::wstring& GetPlacementCode() const { return m_placementCode; }
    const RibbonClaim& GetClaim() const { return m_claim; }
    /// Nothing of a plug-in's group is shown while it is.
    virtual bool IsEmpty() const { return GetControls().GetCount() == 0 && !GetOptionsButton(); }
    /// Null when the group has no control with that id.
    CXTPControl* FindControl(UINT id) const { return GetControls().FindControl(id); }

    /// What the group shows when it is collapsed: an IRaster or an IRasterBag, or one more size from a PNG resource.
    void SetIcon(IUnknown* icon);
    void AddIconResource(UINT resource);

    /// Whether plug-ins may read and set the options command. True at first.
    bool IsOptionsCommandAccessible() const { return m_optionsCommandAccessible; }
    void SetOptionsCommandAccessible(bool accessible) { m_optionsCommandAccessible = accessible; }

    /// The command of the small button beside the caption; null for none. Setting throws Tesvil::exception for an
    /// object that is no command or has no icon, and then changes nothing.
    IUnknown* GetOptionsCommand() const { return m_options ? m_options->GetObject() : nullptr; }
    void SetOptionsCommand(IUnknown* command);

protected:
    void Place(const Item& item, const Item* previous) override;

private:
    ScopedCommandId m_id;
    std::wstring m_placementCode;
    const RibbonClaim m_claim;
    std::shared_ptr<Item> m_options;
    bool m_optionsCommandAccessible = true;
};

/// A group that follows all of its controls' placements: rows, sizes and outer captions too.
class VeskRibbonGroupInfoPositioning : public VeskRibbonGroup {
protected:
    void Place(const Item& item, const Item* previous) override;
};

// The groups that plug-ins make.

class VeskRibbonGroupExternal final : public VeskRibbonGroup,
                                      public WrapperContentBase<VeskRibbonGroup, RibbonGroupCOMObject> {
public:
    VeskRibbonGroupExternal() : WrapperContentBase(static_cast<VeskRibbonGroup&>(*this)) {}
};

class VeskRibbonGroupInfoPositioningExternal final
    : public VeskRibbonGroupInfoPositioning,
      public WrapperContentBase<VeskRibbonGroup, RibbonGroupExCOMObject> {
public:
    VeskRibbonGroupInfoPositioningExternal() : WrapperContentBase(static_cast<VeskRibbonGroup&>(*this)) {}
};
