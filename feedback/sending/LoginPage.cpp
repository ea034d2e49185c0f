#include "feedback/sending/LoginPage.h"

#include <regex>

namespace Feedback {

bool IsLoginPage(std::string_view body) {
    using std::regex;
    // Each repetition costs the stack that it takes, so they have limits.
    static const regex kPage(R"(<(form|frame)[\s>]|<meta(?=[^<>]{1,500}refresh)[^<>]{1,500}(url\s?=|\d\s?[;,]))",
                             regex::icase);
    static const regex kScript("<script|javascript:|on(load|click)", regex::icase);
    // Neither "?a=1&amp;location=5" in a link, nor "location=no" among the features of a new window.
    static const regex kForwarding(R"((?!amp;)[\s\S]{3}[^\w?&#-]location([\s.'"[\]]|href){0,9}=(?!=|(no|yes|\d)\b))"
                                   R"(|\blocation\s{0,9}\.\s{0,9}(replace|assign)\s{0,9}\()");
    const auto has = [body](const regex& sign) { return std::regex_search(body.begin(), body.end(), sign); };
    return has(kPage) || (has(kScript) && has(kForwarding));
}

} // namespace Feedback
