#include "platform/html/style/Dropped.h"

#include "platform/programs/Process.h"

#include <set>
#include <string>

namespace Platform::Html {

void ReportDropped(std::string_view text) {
    constexpr std::size_t kMostRemembered = 256;
    constexpr std::size_t kLongestShown = 200;
    static std::set<std::string> reported;
    if (reported.size() == kMostRemembered)
        reported.clear();
    if (const auto [shown, isNew] = reported.emplace(text.substr(0, kLongestShown)); isNew)
        OutputDebugStringA(("HTML: style not understood: " + *shown + "\n").c_str());
}

} // namespace Platform::Html
