#include "ui/help/window/HelpAddress.h"

#include "chm/ChmFile.h"
#include "core/text/Characters.h"
#include "core/text/Conversion.h"
#include "platform/programs/Shell.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

namespace {

std::wstring WithoutPercentCodes(std::wstring_view text) {
    const std::string coded = WideToAnsi(text);
    std::string bytes;
    for (std::size_t i = 0; i < coded.size(); ++i) {
        unsigned char byte = coded[i];
        const char* digits = coded.data() + i + 1;
        if (unsigned char code = 0;
            byte == '%' && i + 2 < coded.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            byte = code;
            i += 2;
        }
        bytes += static_cast<char>(byte);
    }
    return DecodeHelpText(bytes);
}

} // namespace

bool IsOutsideLink(std::wstring_view link) {
    link = Trimmed(link);
    return link.starts_with(L"//") || !Platform::SchemeOf(link).empty();
}

HelpAddress ResolveHelpLink(std::wstring_view page, std::wstring_view link) {
    link = Trimmed(link);
    const std::size_t hash = link.find(L'#');
    const std::wstring fragment = hash == link.npos ? L"" : WithoutPercentCodes(link.substr(hash + 1));

    std::wstring target = WithoutPercentCodes(link.substr(0, link.find_first_of(L"?#")));
    if (target.empty())
        return {std::wstring(page), fragment};

    std::ranges::replace(target, L'\\', L'/');
    const auto path = std::filesystem::path(WideToAnsi(page)).parent_path() / WideToAnsi(target);
    return {AnsiToWide(path.lexically_normal().string()), fragment};
}
