#include "core/text/Conversion.h"
#include "platform/html/HtmlCheck.h"
#include "ui/html/archive/ZipArchive.h"

#include <gmock/gmock.h>

#include <regex>

namespace {

/// Template tags that only steer are taken out, so all their branches are looked at. A style that holds a value which
/// is filled in later cannot be judged.
std::vector<std::string> DroppedFromTemplate(std::string text) {
    const std::string placeholder = "filled-in-later";
    text = std::regex_replace(text, std::regex(R"(<\?cs\s+(\w?var|name|call)[^?]*\?>|\{\w+\})"), placeholder);
    text = std::regex_replace(text, std::regex(R"(<\?cs[^?]*\?>)"), "");
    std::vector<std::string> dropped = FindDroppedStyles(text);
    std::erase_if(dropped, [&](const std::string& style) { return style.find(placeholder) != style.npos; });
    return dropped;
}

TEST(OwnPages, UseOnlyStylesThatTheViewUnderstands) {
    const HtmlUi::ZipArchive& archive = HtmlUi::GetResourceArchive();
    int count = 0;
    for (const std::wstring& path : archive.Paths()) {
        const bool isSheet = path.ends_with(L".css");
        if (!isSheet && !path.ends_with(L".html") && !path.ends_with(L".htm") && !path.ends_with(L".cs"))
            continue;
        ++count;
        EXPECT_THAT(DroppedFromTemplate((isSheet ? "<style>" : "") + archive.Get(path)), testing::IsEmpty())
            << WideToAnsi(path) << ": see platform/html/STYLES.md";
    }
    EXPECT_GT(count, 0);
}

} // namespace
