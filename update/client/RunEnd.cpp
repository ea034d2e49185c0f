#include "update/client/RunEnd.h"

#include "app/tray/TrayWindow.h"
#include "core/text/Conversion.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "strings/UpdateText.h"

#include <algorithm>

namespace {

/// Those that a balloon has room for, with so many letters beside them. Its end tells what a click does, and must not
/// be cut.
std::wstring MakeReasons(const std::vector<RunEnd::Package>& packages, std::size_t lettersBeside) {
    constexpr int kMost = 3;
    std::wstring text;
    int count = 0;
    for (const RunEnd::Package& package : packages)
        if (!package.reason.empty() && ++count <= kMost)
            text += L'\n' + package.title + L". " + package.reason;
    if (count > kMost)
        text += L"\n…";
    return TruncateWithEllipsis(text, TrayWindow::kLongestBalloonText - lettersBeside);
}

std::wstring MakeAdvice(bool isComplete, bool needsRestart) {
    if (!needsRestart)
        return isComplete ? L"" : L'\n' + LoadStringResource(UpdateText::kTryAgain);
    return isComplete ? L' ' + LoadStringResource(UpdateText::kNeedsRestart)
                      : L'\n' + LoadStringResource(UpdateText::kOthersNeedRestart);
}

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

    const std::wstring result = LoadStringResource(isComplete  ? UpdateText::kInstalled
                                                   : HasNews() ? UpdateText::kPartlyInstalled
                                                               : UpdateText::kFailed);
    const std::wstring advice = MakeAdvice(isComplete, needsRestart);
    return result + MakeReasons(packages, result.size() + advice.size()) + advice;
}
