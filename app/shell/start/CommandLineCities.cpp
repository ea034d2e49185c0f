#include "app/shell/start/CommandLineCities.h"

#include "api/host/BaseCollection.h"
#include "api/host/CommandLine.h"
#include "api/host/bases/BaseFileRecord.h"
#include "api/util/ApiCall.h"
#include "app/shell/OwnUpdates.h"
#include "app/shell/cities/OpenBaseDialog.h"
#include "app/shell/start/RunningInstance.h"
#include "app/shell/start/StartArguments.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/OpenFrames.h"
#include "app/view/ProgramTray.h"
#include "app/view/options/RecentUsedBases.h"
#include "core/Exceptions.h"
#include "platform/windows/Session.h"
#include "platform/windows/ThreadLoop.h"

namespace {

bool IsKnownCity(VeskCore::IVesk& root, const std::wstring& text) {
    const auto collection = Ask(&root, &VeskCore::IVesk::get_BaseCollection);
    return static_cast<bool>(TryFindBase(*collection.Get(), CompleteCityPath(text)));
}

} // namespace

CommandLineCities::CommandLineCities(RunningInstance& instance, OwnUpdates& updates, std::function<bool()> runLoop)
    : m_instance(instance), m_updates(updates), m_runLoop(std::move(runLoop)) {}

HRESULT CommandLineCities::PassCommandLineToRoot(const StartArguments& arguments, bool forwarded) {
    // A second start is answered while a message or a dialog of the first one is open.
    const bool isOutermost = !std::exchange(m_isOpeningCity, true);
    const std::shared_ptr<void> end(nullptr, [&](void*) { m_isOpeningCity = !isOutermost; });
    const HRESULT result = RunInRoot(arguments, forwarded);
    const bool offers =
        FAILED(result) && isOutermost && !OpenFrames::Instance().HasFrames() && HasUser() && HasCityToOffer(arguments);
    return offers && OfferCities() ? S_OK : result;
}

HRESULT CommandLineCities::RunInRoot(const StartArguments& arguments, bool forwarded) {
    const auto line = CreateCommandLineInstance();
    for (const std::wstring& operand : arguments.operands)
        line->PushBack(Variant(operand));
    // Nobody waits for what a second start's commands have found.
    if (forwarded && !arguments.operands.empty())
        line->PushBack(Variant(kClearCommand));

    if (arguments.operands.empty() && !OpenFrames::Instance().HasFrames())
        if (const auto damaged = FindDamagedLastCity()) {
            ShowCityNotFound(*damaged);
            return E_FAIL;
        }

    VeskCore::IVesk& root = m_instance.GetRoot();
    Variant found;
    const HRESULT result = root.ExecuteCommandLine(line.Get(), found.Receive());

    // Once the root has found the city, it and the view tell of their own failures.
    if (FAILED(result) && !arguments.operands.empty() && !IsKnownCity(root, arguments.operands.front()))
        ShowCityNotFound(arguments.operands.front());
    else if (const OpenFrames& frames = OpenFrames::Instance();
             result == S_FALSE && !frames.HasFrames() && frames.IsRunningWithoutCityData()) {
        RecentUsedBases::Instance().FindNewest([](const std::wstring& lost) {
            ShowCityNotFound(lost);
            return true;
        });
        OfferUpdateCentre();
    }
    return result;
}

std::optional<std::wstring> CommandLineCities::FindDamagedLastCity() {
    const auto cities = Ask(&m_instance.GetRoot(), &VeskCore::IVesk::get_BaseCollection);
    std::optional<std::wstring> damaged;
    RecentUsedBases::Instance().FindNewest([&](const std::wstring& path) {
        const bool isThere = BaseFileRecord(path).Exists();
        if (isThere && !TryFindBase(*cities.Get(), path))
            damaged = path;
        return isThere;
    });
    return damaged;
}

/// A wrong name in a program's first command line is only reported.
bool CommandLineCities::HasCityToOffer(const StartArguments& arguments) {
    return arguments.operands.empty() || BaseFileRecord(CompleteCityPath(arguments.operands.front())).Exists() ||
           HasCompatibleBase(*Ask(&m_instance.GetRoot(), &VeskCore::IVesk::get_BaseCollection).Get());
}

bool CommandLineCities::OfferCities() {
    OpenFrames& frames = OpenFrames::Instance();
    ProgramTray::Instance().CreateTrayWindow();
    while (!frames.HasFrames() && OpenBaseDialog().DoModal() == IDOK) {
        if (!frames.HasFrames()) // the update centre was chosen
            frames.SetUpdateRequested();
        while (m_runLoop() && Platform::HasWaitingHandlers())
            Platform::AwaitNews();
    }
    return frames.HasFrames();
}

/// Where nobody could use the centre, the message goes to the error stream.
void CommandLineCities::OfferUpdateCentre() try {
    if (!m_updates.HasUpdateClient() || !HasUser())
        return ShowNoCityAtAll();
    ProgramTray::Instance().CreateTrayWindow();
    m_updates.RunUpdateClientAction(/*showCentre*/ true);
} catch (const tstd::umsgexception&) {
    ShowNoCityAtAll();
}

void CommandLineCities::OnForwardedArguments(const std::vector<std::wstring>& words) {
    const StartArguments arguments(words);
    const OpenFrames& frames = OpenFrames::Instance();
    // The root opens one city at a time, and that start has been told that its city will open.
    if (!arguments.operands.empty() && !frames.BringRootWindowToFront())
        return m_instance.Postpone(words);

    arguments.ApplySwitches();
    // The notifier does not know yet that this program runs, which looks for updates itself.
    if (arguments.Has(Switch::InstallUpdates))
        return;
    OpenFrames::Instance().BeSeen();
    if (arguments.Has(Switch::ShowUpdates))
        OwnUpdates::RequestUpdateCentre();
    if (arguments.Has(Switch::RetryUpdates))
        OwnUpdates::RequestNewAttempt();

    const bool opensCity = !arguments.operands.empty() || !(frames.HasOpenCity() || m_isOpeningCity);
    if (opensCity)
        PassCommandLineToRoot(arguments, true);
    if (!opensCity || !frames.HasOpenCity()) // only the update centre may be there
        frames.BringMainFrameForward();
    // An update without windows has become the user's program.
    if (frames.EndsProgramWithLast() && frames.HasFrames())
        ProgramTray::Instance().CreateTrayWindow();
}

void CommandLineCities::ReopenCities() {
    // One of them is open already. The last one, which was active, comes to the front.
    for (const std::wstring& city : RecentUsedBases::Instance().TakeKeptOpen())
        m_instance.Postpone({city});
    m_instance.ResumePostponed();
}
