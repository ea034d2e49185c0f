#include "app/shell/RecentCities.h"

#include "api/host/BaseReference.h"
#include "api/host/bases/BaseFileRecord.h"
#include "api/util/commands/Commands.h"
#include "app/shell/cities/KnownCities.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "app/view/options/RecentUsedBases.h"
#include "core/text/Hotkeys.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

#include <set>

using namespace VeskCore;

namespace {

constexpr int kMostCities = 5;

class RecentCityCmd final : public ExtendedObject<VeskUtil::VisibleCommandBase, ICommandQuickAccessOptions> {
public:
    RecentCityCmd(int number, std::wstring name, std::wstring path) : m_path(std::move(path)) {
        const std::wstring digit = std::to_wstring(number);
        Init(AppMenuPlace::kRecentCities + digit, L"Vesk.AppMenu.RecentCity",
             L'&' + digit + L' ' + EscapeMnemonics(std::move(name)), m_path);
    }

    /// The tag does not tell which city it is.
    HRESULT IsQuickAccessEnabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [] { return false; });
    }

private:
    void Execute() override {
        const auto base = FindCity(m_path);
        if (!base)
            return ShowCityNotFound(m_path);
        try {
            ShowCity(base);
        } catch (const _com_error&) {
            // The root object has told the user why.
        }
    }

    std::wstring m_path;
};

/// Nothing for a file that has gone, or that this program cannot open.
std::optional<std::wstring> ReadFullName(const std::wstring& path) try {
    const auto base = OpenBaseReference(BaseFileRecord(path), {});
    return IsBaseCompatible(base.Get()) ? std::optional(Ask(base, &IBaseReference::get_FullName)) : std::nullopt;
} catch (const std::exception&) {
    return std::nullopt;
}

} // namespace

void ListRecentCities(AppMenu& menu, IBaseReference* own) {
    for (const auto& item : std::vector(menu.GetItems()))
        if (item->GetPlacementCode().starts_with(AppMenuPlace::kRecentCities))
            menu.RemoveItem(item->GetObject());

    std::set<std::wstring> passed;
    if (own)
        passed.insert(Ask(own, &IBaseReference::get_FullName));

    int count = 0;
    RecentUsedBases::Instance().FindNewest([&](const std::wstring& path) {
        if (const auto name = ReadFullName(path); name && passed.insert(*name).second)
            menu.AddItem(VeskUtil::MakeCommand<RecentCityCmd>(++count, *name, path).Get());
        return count == kMostCities;
    });
}

void AddRecentCity(const std::wstring& path, const std::wstring& city) {
    RecentUsedBases::Instance().Add(path);
    RecentUsedBases::SetCity(path, city);
    OpenFrames::Instance().ForEachFrame([](CommonFrame& frame) {
        if (frame.ShowsOpenCity()) {
            BaseViewThreadContext& context = *frame.GetViewContext();
            ListRecentCities(context.GetMainRibbonBar().GetAppMenu(), context.GetBaseReference());
        }
    });
}
