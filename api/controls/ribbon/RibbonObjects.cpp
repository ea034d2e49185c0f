#include "api/controls/ribbon/RibbonObjects.h"

#include "api/controls/ribbon/IRibbonGroupPriv.h"
#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Additions.h"
#include "ui/frame/ribbon/VeskRibbonBar.h"
#include "ui/search/VeskSearchGroup.h"

using namespace VeskCore;

namespace {

std::wstring TextOf(BSTR text) {
    return std::wstring(BstrView(text));
}

/// What a new tab or group is called. Refuses the call for an empty text.
struct Naming {
    Naming(BSTR tag, BSTR placementCode, BSTR caption)
        : tag(RequireText(tag)), placementCode(RequireText(placementCode)), caption(RequireText(caption)) {}

    std::wstring tag;
    std::wstring placementCode;
    std::wstring caption;
};

} // namespace

// Groups

template <class Group, class... Interfaces>
class RibbonGroupCOMBase
    : public WrapperCOMBase<Group, IRibbonGroup2, IControlSet, VeskHidden::IRibbonGroupPriv, Interfaces...> {
public:
    HRESULT SetIcon(IUnknown* icon) override {
        return ApiCall([&] {
            RequireArgument(icon);
            this->GetContent().SetIcon(icon);
        });
    }

    HRESULT get_OptionsCommand(IUnknown** command) override {
        return ApiResult(command, [&] { return FalseIfNull(GetGroupWithOptions().GetOptionsCommand()); });
    }

    HRESULT putref_OptionsCommand(IUnknown* command) override {
        return ApiCall([&] {
            const ComPtr<IUnknown> earlier = GetGroupWithOptions().GetOptionsCommand();
            GetGroupWithOptions().SetOptionsCommand(command);
            Platform::NoteRemoval(*this, earlier.Get());
            Platform::NoteAddition(*this, command, [this, earlier] {
                // That may have ended too.
                if (FAILED(putref_OptionsCommand(earlier.Get())))
                    putref_OptionsCommand(nullptr);
            });
        });
    }

    HRESULT AddControl(IUnknown* control) override {
        return ApiCall([&] {
            RequireArgument(control);
            this->GetContent().AddItem(control);
            Platform::NoteAddition(*this, control, [this, control] { RemoveControl(control); });
        });
    }

    HRESULT RemoveControl(IUnknown* control) override {
        return ApiCall([&] {
            RequireArgument(control);
            this->GetContent().RemoveItem(control);
            Platform::NoteRemoval(*this, control);
        });
    }

    HRESULT BringIntoView(IUnknown* control) override {
        return ApiCall([&] {
            const ComPtr<IUnknown> identity = QueryAs<IUnknown>(control);
            const auto& items = this->GetContent().GetItems();
            const auto found = std::ranges::find(items, identity.Get(), &VeskRibbonGroup::Item::GetObject);
            this->GetContent().BringIntoView(identity && found != items.end() ? (*found)->GetControl().get() : nullptr);
        });
    }

private:
    Group& GetGroupWithOptions() const {
        if (!this->GetContent().IsOptionsCommandAccessible())
            RefuseCall(E_NOTIMPL);
        return this->GetContent();
    }
};

class RibbonGroupCOMObject final : public RibbonGroupCOMBase<VeskRibbonGroup> {};
class RibbonGroupExCOMObject final : public RibbonGroupCOMBase<VeskRibbonGroup> {};

class RibbonGroupSearchCOMObject final : public RibbonGroupCOMBase<VeskSearchGroup, ISearchRibbonGroup> {
public:
    HRESULT SetGroupImage(IUnknown* icon) override {
        return ApiCall([&] { GetContent().SetGroupImage(icon); });
    }

    HRESULT SetSearchButtonTooltips(BSTR tooltip, BSTR whenDisabled) override {
        return ApiCall([&] {
            GetContent().SetSearchButtonTooltips(TextOf(tooltip), TextOf(whenDisabled ? whenDisabled : tooltip));
        });
    }

    HRESULT SetClearButtonTooltips(BSTR tooltip, BSTR whenDisabled) override {
        return ApiCall([&] {
            GetContent().SetClearButtonTooltips(TextOf(tooltip), TextOf(whenDisabled ? whenDisabled : tooltip));
        });
    }

    HRESULT IsSearchEnabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [&] { return GetContent().IsSearchEnabled(); });
    }

    HRESULT IsClearEnabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [&] { return GetContent().IsClearEnabled(); });
    }

    HRESULT DoSearch() override {
        return ApiCall([&] { GetContent().DoSearch(); });
    }

    HRESULT ClearAll() override {
        return ApiCall([&] { GetContent().ClearAll(); });
    }

    HRESULT SetQueryDescription(BSTR title, BSTR text) override {
        return ApiCall([&] { GetContent().SetQueryDescription(TextOf(title), TextOf(text)); });
    }

    HRESULT SetGroupImageTooltip(BSTR tooltip) override {
        return ApiCall([&] { GetContent().SetGroupImageTooltip(TextOf(tooltip)); });
    }
};

// The bar

HRESULT RibbonBarCOMObject::get_Tab(BSTR tag, IRibbonTab** tab) {
    return ApiResult(tab, [&] {
        const std::wstring_view wanted = RequireText(tag);
        VeskRibbonTab* found = GetOpenBar().TabByTag(wanted);
        return FalseIfNull(found ? found->GetWrapper() : nullptr);
    });
}

HRESULT RibbonBarCOMObject::CreateTab(BSTR tag, BSTR placementCode, BSTR name, IRibbonTab** tab) {
    return ApiResult(tab, [&] {
        const Naming naming(tag, placementCode, name);
        VeskRibbonTab& tab = GetOpenBar().AddTab(naming.caption, naming.tag, naming.placementCode);
        Platform::NoteAddition(*this, nullptr, tab.GetClaim().Ender());
        return tab.GetWrapper();
    });
}

VeskRibbonBar& RibbonBarCOMObject::GetOpenBar() const {
    if (!GetContent().Handle())
        RefuseCall(E_FAIL);
    return GetContent();
}

// Tabs

namespace {

/// Null for an unknown type.
IRibbonGroup* MakeGroup(VeskRibbonTab& tab, RibbonGroupType type, const Naming& naming) {
    if (type == RibbonGroupTypeSimple)
        return tab.CreateGroupSimple(naming.caption, naming.tag, naming.placementCode).GetWrapper();
    if (type == RibbonGroupTypeEx)
        return tab.CreateGroupInfoPositioning(naming.caption, naming.tag, naming.placementCode).GetWrapper();
    if (type != RibbonGroupTypeSearch)
        return nullptr;

    VeskSearchGroupExternal& search = tab.CreateGroupSearch(naming.caption, naming.tag, naming.placementCode);
    search.AddSearchAndClearButtons();
    return search.GetWrapper();
}

} // namespace

HRESULT RibbonTabCOMObject::get_Group(BSTR tag, IRibbonGroup** group) {
    return ApiResult(group, [&]() -> std::optional<IRibbonGroup*> {
        const std::wstring_view wanted = RequireText(tag);
        VeskRibbonGroup* found = GetContent().GroupByTag(wanted);
        if (auto* simple = dynamic_cast<VeskRibbonGroupExternal*>(found))
            return simple->GetWrapper();
        if (auto* positioning = dynamic_cast<VeskRibbonGroupInfoPositioningExternal*>(found))
            return positioning->GetWrapper();
        return std::nullopt;
    });
}

HRESULT RibbonTabCOMObject::CreateGroup(RibbonGroupType type, BSTR tag, BSTR placementCode, BSTR name,
                                        IRibbonGroup** group) {
    return ApiResult(group, [&] {
        const Naming naming(tag, placementCode, name);
        IRibbonGroup* created = MakeGroup(GetContent(), type, naming);
        if (created)
            Platform::NoteAddition(*this, nullptr, GetContent().GroupByTag(naming.tag)->GetClaim().Ender());
        return FalseIfNull(created);
    });
}
