#include "api/util/commands/MenuBase.h"

#include "api/util/PlacementCodes.h"
#include "api/util/commands/ActionContainer.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/Rasters.h"
#include "core/drawing/AddToImageList.h"
#include "core/log/Log.h"
#include "core/text/Hotkeys.h"
#include "platform/drawing/WinImage.h"

#include <algorithm>

namespace VeskUtil {

using namespace VeskCore;

namespace {

constexpr int kIconSide = 16;

using OwnedIcon = std::shared_ptr<CursorHandle>;

/// Null for a command that has no picture, or fails to give it: that command still works.
OwnedIcon MenuIconOf(const ComPtr<IControlAppearance>& appearance) try {
    const auto nearest = PickRasterForSize(Ask(appearance, &IControlAppearance::get_Icon), kIconSide, kIconSide);
    const auto raster = ReadRaster(FitRasterToSize(nearest, kIconSide, kIconSide));
    if (!raster)
        return nullptr;

    const HIMAGELIST list = ImageList_Create(kIconSide, kIconSide, ILC_COLOR32, 1, 0);
    const HICON icon = ImageList_GetIcon(list, AddToImageList(list, *raster->GetImage()), ILD_NORMAL);
    ImageList_Destroy(list);
    return {icon, DestroyIcon};
} catch (...) {
    return nullptr;
}

/// A command that cannot tell, such as one that needs a place on the map in a menu from the keyboard, is left out.
bool IsOffered(const ComPtr<IUnknown>& command) try { return IsCommandAvailable(command); } catch (...) {
    return false;
}

/// An item as it is to be shown.
struct MenuRow {
    std::wstring text;
    UINT flags = MF_STRING;
    WORD id = 0;
    HICON icon = nullptr;
    UniqueMenu subMenu;
};

bool AppendRow(HMENU menu, MenuRow row) {
    if (!row.subMenu)
        return AppendMenuW(menu, row.flags, row.id, row.text.c_str(), row.icon);

    if (!AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(row.subMenu.get()), row.text.c_str()))
        return false;
    row.subMenu.release();
    return true;
}

} // namespace

class MenuBase::IMenuItemBase {
public:
    virtual ~IMenuItemBase() = default;

    virtual std::wstring GetPlacementCode() const = 0;
    /// Nothing when the item is hidden now.
    virtual std::optional<MenuRow> MakeRow() const = 0;
    virtual bool IsFor(const ComPtr<ICommandAction>&) const { return false; }
};

namespace {

class MenuItemCommand final : public MenuBase::IMenuItemBase {
public:
    MenuItemCommand(ActionContainer& container, ComPtr<ICommandAction> action)
        : m_container(container.shared_from_this()), m_action(std::move(action)),
          m_appearance(m_action.As<IControlAppearance>()), m_placement(m_action.As<IControlPlacement>()) {
        RequireArgument(m_appearance && m_placement);
        m_id = container.AddAction(m_action);
        if (m_id == 0)
            RefuseCall(E_FAIL);
    }

    ~MenuItemCommand() override { m_container->RemoveActionById(m_id); }

    std::wstring GetPlacementCode() const override { return Ask(m_placement, &IControlPlacement::get_PlacementCode); }

    std::optional<MenuRow> MakeRow() const override {
        if (!IsOffered(m_action))
            return std::nullopt;

        m_icon = MenuIconOf(m_appearance);
        MenuRow row{.text = Ask(m_appearance, &IControlAppearance::get_Caption), .id = m_id, .icon = m_icon.get()};
        if (!IsCommandEnabled(m_action))
            row.flags |= MF_GRAYED;
        else if (IsCommandChecked(m_action))
            row.flags |= MF_CHECKED;
        if (const LONG accelerator = GetCommandAccelerator(m_action))
            row.text += L'\t' + HotkeyText(accelerator);
        return row;
    }

    bool IsFor(const ComPtr<ICommandAction>& action) const override { return action == m_action; }

private:
    std::shared_ptr<ActionContainer> m_container;
    ComPtr<ICommandAction> m_action;
    ComPtr<IControlAppearance> m_appearance;
    ComPtr<IControlPlacement> m_placement;
    WORD m_id = 0;
    mutable OwnedIcon m_icon; ///< Of the row that was made last; a menu does not own its icons.
};

class SubMenu final : public MenuObject<ISubMenu, IControlPlacement> {
public:
    SubMenu(std::shared_ptr<ActionContainer> container, std::wstring_view placementCode, std::wstring_view caption)
        : MenuObject(std::move(container)), m_placementCode(placementCode), m_caption(caption) {}

    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return m_placementCode; });
    }

    HRESULT get_Caption(BSTR* caption) override {
        return ApiResult(caption, [&] { return m_caption; });
    }

    using MenuBase::BuildMenu;

private:
    std::wstring m_placementCode;
    std::wstring m_caption;
};

class MenuItemSubMenu final : public MenuBase::IMenuItemBase {
public:
    explicit MenuItemSubMenu(ComPtr<SubMenu> menu) : m_menu(std::move(menu)) {}

    std::wstring GetPlacementCode() const override { return Ask(m_menu, &ISubMenu::get_PlacementCode); }

    std::optional<MenuRow> MakeRow() const override {
        UniqueMenu built = m_menu->BuildMenu();
        if (!built)
            return std::nullopt;
        return MenuRow{.text = Ask(m_menu, &ISubMenu::get_Caption), .subMenu = std::move(built)};
    }

private:
    ComPtr<SubMenu> m_menu;
};

void LogFailingEntry(const char* reason) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"VeskCore") << "a menu's entry is left out, since it fails: " << reason;
}

struct PlacedRow {
    std::wstring code;
    std::wstring group;
    MenuRow row;
};

PlacedRow Place(MenuRow row, const std::wstring& code) {
    return {code, PlacementCodeGroup(code), std::move(row)};
}

/// Those that are shown now. An entry that fails costs only itself.
std::vector<PlacedRow> RowsInPlacementOrder(const std::vector<std::shared_ptr<MenuBase::IMenuItemBase>>& items) {
    std::vector<PlacedRow> rows;
    for (const auto& item : items) {
        try {
            if (std::optional<MenuRow> row = item->MakeRow())
                rows.push_back(Place(std::move(*row), item->GetPlacementCode()));
        } catch (const std::exception& error) {
            LogFailingEntry(error.what());
        } catch (...) {
            LogFailingEntry("unknown exception");
        }
    }
    std::ranges::stable_sort(rows, ComparePlacementCodes, &PlacedRow::code);
    return rows;
}

} // namespace

HRESULT MenuBase::AddControl(IUnknown* control) {
    return ApiCall([&] {
        const auto action = QueryAs<ICommandAction>(control);
        RequireArgument(action);
        if (!m_container)
            return E_FAIL;

        m_items.push_back(std::make_shared<MenuItemCommand>(*m_container, action));
        return S_OK;
    });
}

HRESULT MenuBase::RemoveControl(IUnknown* control) {
    return ApiCall([&] {
        const auto action = QueryAs<ICommandAction>(control);
        const auto found = std::ranges::find_if(m_items, [&](const auto& item) { return item->IsFor(action); });
        RequireArgument(found != m_items.end());

        // The command ends only when the list is whole again: its end may call back.
        const auto removed = std::move(*found);
        m_items.erase(found);
    });
}

HRESULT MenuBase::AddSubMenu(BSTR placementCode, BSTR caption, ISubMenu** subMenu) {
    return ApiResult(subMenu, [&] {
        RequireArgument(placementCode && caption);
        if (!m_container)
            RefuseCall(E_FAIL);

        const auto menu = MakeObject<SubMenu>(m_container, BstrView(placementCode), BstrView(caption));
        m_items.push_back(std::make_shared<MenuItemSubMenu>(menu));
        return menu;
    });
}

UniqueMenu MenuBase::BuildMenu() const {
    // A plug-in's getter may change the list, and the rows' icons are the items'.
    const auto items = m_items;
    UniqueMenu menu(CreatePopupMenu());
    std::wstring runningGroup;
    for (auto& [code, group, row] : RowsInPlacementOrder(items)) {
        if (!runningGroup.empty() && group != runningGroup && !AppendMenuW(menu.get(), MF_SEPARATOR, 0, nullptr))
            continue;
        if (AppendRow(menu.get(), std::move(row)))
            runningGroup = group;
    }
    return runningGroup.empty() ? nullptr : std::move(menu);
}

} // namespace VeskUtil
