#include "plugins/layers/kml/Pictures.h"

#include "platform/system/FileContent.h"

using namespace std::string_view_literals;

namespace LumoLayer {
namespace {

bool IsPicture(std::string_view start) {
    constexpr std::string_view kStarts[] = {"\x89PNG\r\n\x1A\n"sv, "\xFF\xD8\xFF"sv, "GIF87a"sv, "GIF89a"sv,
                                            "\0\0\1\0"sv};
    const bool isBitmap = start.starts_with("BM") && start.substr(6) == "\0\0\0\0"sv;
    return isBitmap || std::ranges::any_of(kStarts, [&](std::string_view known) { return start.starts_with(known); });
}

} // namespace

bool CopyContent(const std::wstring& from, const std::wstring& to) {
    const auto content = Platform::ReadFileContent(from);
    // Most copies are of what an earlier load has left there.
    return content && (Platform::ReadFileContent(to) == content || Platform::ReplaceFileContent(to, *content));
}

bool CopyPicture(const std::wstring& from, const std::wstring& to) {
    const auto start = Platform::ReadFileContent(from, 10);
    return start && IsPicture(*start) && CopyContent(from, to);
}

} // namespace LumoLayer
