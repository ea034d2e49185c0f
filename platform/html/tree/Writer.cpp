#include "platform/html/tree/Writer.h"

#include "platform/html/tree/Ascii.h"

namespace Platform::Html {
namespace {

void AppendEscaped(std::string& html, std::string_view text, bool inAttribute) {
    for (const char c : text) {
        switch (c) {
        case '&': html += "&amp;"; break;
        case '<': html += "&lt;"; break;
        case '>': html += "&gt;"; break;
        case '\r': html += "&#13;"; break;
        case '"': html += inAttribute ? "&quot;" : "\""; break;
        default: html += c;
        }
    }
}

void AppendStartTag(std::string& html, const Node& element) {
    html.append("<").append(element.Tag());
    for (const auto& [name, value] : element.Attributes()) {
        html.append(" ").append(name).append("=\"");
        AppendEscaped(html, value, true);
        html += '"';
    }
    html += '>';
}

/// The parser drops the line break that follows <pre>.
bool WouldLoseLineBreak(const Node& element) {
    return IsOneOf(element.Tag(), {"pre", "listing"}) && !element.Children().empty() &&
           element.Children().front()->Text().starts_with('\n');
}

void Append(std::string& html, const Node& node) {
    if (!node.IsElement()) {
        if (node.Parent() && node.Parent()->Is("style"))
            html += node.Text();
        else
            AppendEscaped(html, node.Text(), false);
        return;
    }
    AppendStartTag(html, node);
    if (IsVoidTag(node.Tag()))
        return;
    if (WouldLoseLineBreak(node))
        html += '\n';
    for (const NodePtr& child : node.Children())
        Append(html, *child);
    html.append("</").append(node.Tag()).append(">");
}

} // namespace

std::string WriteHtml(const Node& node) {
    std::string html;
    Append(html, node);
    return html;
}

} // namespace Platform::Html
