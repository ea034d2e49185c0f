#include "update/client/RunEnd.h"

#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "strings/UpdateText.h"

#include <algorithm>

namespace {

/// So many reasons a balloon has room for.
constexpr int kMostReasons = 3;

} // namespace

bool RunEnd::HasNews() const {
    return std::ranges::any_of(packages, [](const Package& package) { return package.fate != Package::NotInstalled; });
}

bool RunEnd::HasInstalled() const {
    return std::ranges::count(packages, Package::Installed, &Package::fate);
}

std::vector<std::string> RunEnd::GetLeftOut() const {
    std::vector<std::string> fullNames;
    for (const Package& package : packages)
        if (package.fate == Package::NotInstalled)
            fullNames.push_back(package.fullName);
    return fullNames;
}

std::string RunEnd::GetSummary() const {
    std::string summary = isStopped ? "The update was stopped" : "The update has ended";
    for (const Package& package : packages) {
        summary += (package.fate == Package::NotInstalled ? "; not installed: " : "; installed: ") + package.fullName;
        if (package.fate == Package::InstalledByOthers)
            summary += " (by another program)";
        if (!package.reason.empty())
            summary += " (" + WideToAnsi(package.reason) + ')';
    }
    return summary + (needsRestart ? "; the program has to start anew" : "");
}

std::wstring RunEnd::GetText() const {
    const bool isComplete = GetLeftOut().empty();
    const bool hasFailed = !isComplete && !isStopped;
    if (!hasFailed && !HasInstalled() && !needsRestart)
        return {};

    std::wstring text = LoadStringResource(isComplete  ? UpdateText::kInstalled
                                           : HasNews() ? UpdateText::kPartlyInstalled
                                                       : UpdateText::kFailed);
    int count = 0;
    for (const Package& package : packages)
        if (!package.reason.empty() && ++count <= kMostReasons)
            text += L'\n' + package.title + L". " + package.reason;
    if (count > kMostReasons)
        text += L"\n…";
    if (!needsRestart)
        return isComplete ? text : text + L'\n' + LoadStringResource(UpdateText::kTryAgain);
    return text + (isComplete ? L' ' : L'\n') +
           LoadStringResource(isComplete ? UpdateText::kNeedsRestart : UpdateText::kOthersNeedRestart);
}
