#include "api/host/BaseCollection.h"
#include "api/host/CommandLine.h"
#include "api/host/bases/BaseFileRecord.h"
#include "api/util/ApiCall.h"
#include "app/shell/VeskApp.h"
#include "app/shell/cities/OpenBaseDialog.h"
#include "app/shell/start/RunningInstance.h"
#include "app/shell/start/StartArguments.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/options/RecentUsedBases.h"
#include "platform/windows/Session.h"
#include "platform/windows/ThreadLoop.h"

// The city that a start's command line opens.

namespace {

bool IsKnownCity(VeskCore::IVesk& root, const std::wstring& text) {
    const auto collection = Ask(&root, &VeskCore::IVesk::get_BaseCollection);
    return static_cast<bool>(TryFindBase(*collection.Get(), CompleteCityPath(text)));
}

} // namespace

HRESULT VeskApp::PassCommandLineToRoot(const StartArguments& arguments, bool forwarded) {
    // A second start is answered while a message or a dialog of the first one is open.
    const bool isOutermost = !std::exchange(m_isOpeningCity, true);
    const std::shared_ptr<void> end(nullptr, [&](void*) { m_isOpeningCity = !isOutermost; });
    const HRESULT result = RunInRoot(arguments, forwarded);
    const bool offers = FAILED(result) && isOutermost && !HasFrames() && HasUser() && HasCityToOffer(arguments);
    return offers && OfferCities() ? S_OK : result;
}

HRESULT VeskApp::RunInRoot(const StartArguments& arguments, bool forwarded) {
    const auto line = CreateCommandLineInstance();
    for (const std::wstring& operand : arguments.operands)
        line->PushBack(Variant(operand));
    // Nobody waits for what a second start's commands have found.
    if (forwarded && !arguments.operands.empty())
        line->PushBack(Variant(kClearCommand));

    if (arguments.operands.empty() && !HasFrames())
        if (const auto damaged = FindDamagedLastCity()) {
            ShowCityNotFound(*damaged);
            return E_FAIL;
        }

    VeskCore::IVesk& root = m_instance->GetRoot();
    Variant found;
    const HRESULT result = root.ExecuteCommandLine(line.Get(), found.Receive());

    // Once the root has found the city, it and the view tell of their own failures.
    if (FAILED(result) && !arguments.operands.empty() && !IsKnownCity(root, arguments.operands.front()))
        ShowCityNotFound(arguments.operands.front());
    else if (result == S_FALSE && !HasFrames() && IsRunningWithoutCityData()) {
        GetRecentUsedBases().FindNewest([](const std::wstring& lost) {
            ShowCityNotFound(lost);
            return true;
        });
        OfferUpdateCentre();
    }
    return result;
}

std::optional<std::wstring> VeskApp::FindDamagedLastCity() {
    const auto cities = Ask(&m_instance->GetRoot(), &VeskCore::IVesk::get_BaseCollection);
    std::optional<std::wstring> damaged;
    GetRecentUsedBases().FindNewest([&](const std::wstring& path) {
        const bool isThere = BaseFileRecord(path).Exists();
        if (isThere && !TryFindBase(*cities.Get(), path))
            damaged = path;
        return isThere;
    });
    return damaged;
}

/// A wrong name in a program's first command line is only reported.
bool VeskApp::HasCityToOffer(const StartArguments& arguments) {
    return arguments.operands.empty() || BaseFileRecord(CompleteCityPath(arguments.operands.front())).Exists() ||
           HasCompatibleBase(*Ask(&m_instance->GetRoot(), &VeskCore::IVesk::get_BaseCollection).Get());
}

bool VeskApp::OfferCities() {
    SetUpdateRequested();
    CreateTrayWindow();
    while (!HasFrames() && OpenBaseDialog().DoModal() == IDOK)
        while (RunTurns([] {}) && Platform::HasWaitingHandlers()) // in the update centre, if that was chosen
            Platform::AwaitNews();
    return HasFrames();
}

void VeskApp::OnForwardedArguments(const std::vector<std::wstring>& words) {
    const StartArguments arguments(words);
    // The root opens one city at a time, and that start has been told that its city will open.
    if (!arguments.operands.empty() && !BringRootWindowToFront())
        return m_instance->Postpone(words);

    arguments.ApplySwitches();
    // The notifier does not know yet that this program runs, which looks for updates itself.
    if (arguments.Has(Switch::InstallUpdates))
        return;
    if (arguments.Has(Switch::ShowUpdates))
        PostThreadMessageW(GetCurrentThreadId(), kShowUpdateCentre, 0, 0);

    const bool opensCity = !arguments.operands.empty() || !(HasOpenCity() || m_isOpeningCity);
    if (opensCity)
        PassCommandLineToRoot(arguments, true);
    if (!opensCity || !HasOpenCity()) // only the update centre may be there
        BringMainFrameForward();
    // An update without windows has become the user's program.
    if (m_endsWithLastFrame && HasFrames())
        CreateTrayWindow();
}
