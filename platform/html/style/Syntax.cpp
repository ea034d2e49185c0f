#include "platform/html/style/Syntax.h"

#include "platform/html/tree/Ascii.h"

namespace Platform::Html {

std::string WithoutComments(std::string_view css) {
    std::string result;
    while (!css.empty()) {
        result += Take(css, css.find("/*"));
        Take(css, css.find("*/", 2));
        Take(css, 2);
    }
    return result;
}

std::size_t FindAtTopLevel(std::string_view css, std::string_view wanted) {
    int depth = 0;
    char quote = 0;
    for (std::size_t index = 0; index < css.size(); ++index) {
        const char c = css[index];
        if (quote)
            quote = c == quote || c == '\n' ? 0 : quote;
        else if (depth == 0 && wanted.find(c) != wanted.npos)
            return index;
        else if (c == '"' || c == '\'')
            quote = c;
        else if (c == '(' || c == '[' || c == '{')
            ++depth;
        else if (c == ')' || c == ']' || c == '}')
            depth = std::max(0, depth - 1);
    }
    return css.npos;
}

std::vector<std::string_view> SplitAtTopLevel(std::string_view css, std::string_view separators) {
    std::vector<std::string_view> parts;
    while (!css.empty()) {
        if (const auto part = Trim(Take(css, FindAtTopLevel(css, separators))); !part.empty())
            parts.push_back(part);
        Take(css, 1);
    }
    return parts;
}

std::string_view UrlOf(std::string_view token) {
    constexpr std::string_view kStart = "url(";
    if (ToLower(token.substr(0, kStart.size())) == kStart)
        token = token.substr(kStart.size(), token.rfind(')') - kStart.size());
    return Unquote(token);
}

} // namespace Platform::Html
