#include "feedback/sending/LoginPage.h"

#include <regex>

namespace Feedback {

bool IsLoginPage(std::string_view body) {
    // Each repetition costs the stack that it takes, so they have limits.
    static const std::regex kSigns(R"(<form[\s>])"
                                   R"(|<meta(?=[^<>]{1,500}refresh)[^<>]{1,500}url\s{0,9}=)"
                                   R"(|\blocation\.(href\s{0,9}=[^=]|(replace|assign)\s{0,9}\())"
                                   R"(|([.'"]|[>{;]\s{0,9})location\s{0,9}=[^=])",
                                   std::regex::icase);
    return std::regex_search(body.begin(), body.end(), kSigns);
}

} // namespace Feedback
