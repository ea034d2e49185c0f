#include "app/view/options/CommonOptionsHolder.h"

#include "app/view/options/RecentUsedBases.h"

namespace {

constexpr wchar_t kWheelValue[] = L"MapMouseWheelInv";

/// Somebody who has opened cities before keeps the direction of the wheel that earlier versions had. False when there
/// are no settings at all.
bool SettleWheelDirection() try {
    constexpr DWORD kAbsent = 0xFFFFFFFF;
    if (VeskCommon::OpenSettingsKeyRead()->GetDword(kWheelValue, kAbsent) != kAbsent)
        return true;
    const bool isOldUser = RecentUsedBases().FindNewest([](const std::wstring&) { return true; });
    VeskCommon::OpenSettingsKeyWrite()->SetDword(kWheelValue, !isOldUser);
    return true;
} catch (const std::runtime_error&) {
    return false;
}

} // namespace

std::shared_ptr<CommonOptionsHolder> CommonOptionsHolder::Get() {
    static std::weak_ptr<CommonOptionsHolder> living;
    std::shared_ptr<CommonOptionsHolder> holder = living.lock();
    if (!holder) {
        holder.reset(new CommonOptionsHolder);
        living = holder;
    }
    return holder;
}

CommonOptionsHolder::CommonOptionsHolder() {
    // Left unwritten, the wheel would turn round at the next start, which takes the user for an old one.
    if (!SettleWheelDirection())
        mapMouseWheelInv.MarkChanged();
    section.Load();
}

std::function<void()> CommonOptionsHolder::Tell(OptionChange change) {
    return [this, change] {
        for (const auto& [view, follow] : views)
            follow(change);
    };
}
