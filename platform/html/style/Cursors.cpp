#include "platform/html/style/Cursors.h"

#include <algorithm>

namespace Platform::Html {
namespace {

constexpr std::pair<std::string_view, HtmlCursor> kCursorNames[] = {
    {"pointer", HtmlCursor::Hand},         {"hand", HtmlCursor::Hand},
    {"text", HtmlCursor::IBeam},           {"wait", HtmlCursor::Wait},
    {"crosshair", HtmlCursor::Cross},      {"help", HtmlCursor::Help},
    {"progress", HtmlCursor::AppStarting}, {"move", HtmlCursor::SizeAll},
    {"not-allowed", HtmlCursor::No},       {"n-resize", HtmlCursor::SizeNs},
    {"s-resize", HtmlCursor::SizeNs},      {"e-resize", HtmlCursor::SizeWe},
    {"w-resize", HtmlCursor::SizeWe},      {"nw-resize", HtmlCursor::SizeNwSe},
    {"se-resize", HtmlCursor::SizeNwSe},   {"ne-resize", HtmlCursor::SizeNeSw},
    {"sw-resize", HtmlCursor::SizeNeSw},   {"default", HtmlCursor::Arrow},
    {"auto", HtmlCursor::Arrow},
};

} // namespace

std::optional<HtmlCursor> FindCursor(std::string_view name) {
    const auto known = std::ranges::find(kCursorNames, name, &std::pair<std::string_view, HtmlCursor>::first);
    return known == std::end(kCursorNames) ? std::nullopt : std::optional(known->second);
}

} // namespace Platform::Html
