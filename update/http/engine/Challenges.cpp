#include "update/http/engine/Challenges.h"

#include "update/http/engine/HttpText.h"

namespace UpdATLEx {
namespace {

/// Rather than with the next parameter of the challenge before it, which has a "=" after its name.
bool BeginsWithScheme(std::string_view text) {
    text = TrimBlanks(text);
    const std::size_t end = std::min(text.find_first_of(" \t=,"), text.size());
    return end != 0 && !TrimBlanks(text.substr(end)).starts_with('=');
}

} // namespace

std::vector<std::string_view> ReadChallenges(const std::vector<std::string_view>& headers) {
    std::vector<std::string_view> challenges;
    for (const std::string_view header : headers) {
        std::size_t start = 0;
        bool isQuoted = false;
        for (std::size_t at = 0; at < header.size(); ++at) {
            if (header[at] == '"')
                isQuoted = !isQuoted;
            else if (isQuoted && header[at] == '\\')
                ++at;
            else if (!isQuoted && header[at] == ',' && BeginsWithScheme(header.substr(at + 1))) {
                challenges.push_back(TrimBlanks(header.substr(start, at - start)));
                start = at + 1;
            }
        }
        challenges.push_back(TrimBlanks(header.substr(start)));
    }
    return challenges;
}

bool IsOfScheme(std::string_view challenge, std::string_view scheme) {
    return EqualAsciiNoCase(challenge.substr(0, challenge.find(' ')), scheme);
}

} // namespace UpdATLEx
