#pragma once

#include "platform/Types.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class OwnUpdates;
class RunningInstance;
struct StartArguments;

/// Opens the cities that command lines name: this start's own, and those that later starts hand over.
class CommandLineCities {
public:
    /// `runLoop` runs the message loop inside a handler, until the queue is empty; false when it meets WM_QUIT.
    CommandLineCities(RunningInstance& instance, OwnUpdates& updates, std::function<bool()> runLoop);

    /// When no city opens and there is no frame, the user is told why and may choose another one.
    HRESULT PassCommandLineToRoot(const StartArguments& arguments, bool forwarded);
    void OnForwardedArguments(const std::vector<std::wstring>& words);
    /// Those that were open when the program closed for an update.
    void ReopenCities();

private:
    HRESULT RunInRoot(const StartArguments& arguments, bool forwarded);
    /// The path of the city that was closed last, if its file is there but can't be opened.
    std::optional<std::wstring> FindDamagedLastCity();
    bool HasCityToOffer(const StartArguments& arguments);
    /// Whether the user has opened one, or the update centre.
    bool OfferCities();
    void OfferUpdateCentre();

    RunningInstance& m_instance;
    OwnUpdates& m_updates;
    const std::function<bool()> m_runLoop;
    /// A command line is being run, with all that it asks the user.
    bool m_isOpeningCity = false;
};
