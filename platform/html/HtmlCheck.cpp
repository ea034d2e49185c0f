#include "platform/html/HtmlCheck.h"

#include "platform/html/style/AttributeStyles.h"
#include "platform/html/style/Declarations.h"
#include "platform/html/style/StyleSheet.h"
#include "platform/html/tree/Markup.h"
#include "platform/html/tree/Parser.h"

#include <algorithm>

using namespace Platform::Html;

namespace {

void CheckSheet(std::string_view css, const DropHandler& onDrop) {
    for (const std::string_view media : {"screen", "print"}) {
        const auto sheet = StyleSheet::Parse(css, media);
        std::ranges::for_each(sheet->dropped, onDrop);
        for (const Rule& rule : sheet->rules)
            ParseDeclarations(rule.declarations, onDrop);
    }
}

void CheckElement(const Node& element, const DropHandler& onDrop) {
    ParseDeclarations(AttributeStyles(element), onDrop);
    if (const std::string* style = element.Attribute("style"))
        ParseDeclarations(*style, onDrop);
    if (const std::string* list = element.Attribute("media"))
        IncludesMedia(*list, "screen", onDrop);
    if (element.Is("style") && !element.Children().empty())
        CheckSheet(element.Children().front()->Text(), onDrop);
}

} // namespace

std::vector<std::string> FindDroppedStyles(std::string_view html) {
    std::vector<std::string> dropped;
    const DropHandler note = [&](std::string_view text) {
        if (std::ranges::count(dropped, text) == 0)
            dropped.emplace_back(text);
    };
    if (const NodePtr root = ParseDocument(DecodeMarkup(html))) {
        CheckElement(*root, note);
        root->ForEachBelow([&](const Node& element) { CheckElement(element, note); });
    }
    return dropped;
}
