#include "plugins/layers/kml/Pictures.h"

#include "platform/drawing/PictureFile.h"
#include "platform/system/FileContent.h"
#include "platform/system/LetterCase.h"
#include "plugins/layers/kml/TextValues.h"

using namespace std::string_view_literals;

namespace LumoLayer {

std::shared_ptr<const std::string> FinishPicture(const std::string& file, const TIconFinish& finish) {
    constexpr SIZE kMost{48, 48}; // no mark is larger
    if (finish == TIconFinish())
        return nullptr;
    std::string finished = Platform::FinishPictureFile({reinterpret_cast<const BYTE*>(file.data()), file.size()}, kMost,
                                                       finish.scale, finish.tint);
    return finished.empty() ? nullptr : std::make_shared<const std::string>(std::move(finished));
}

bool IsPictureName(const std::wstring& path) {
    constexpr std::wstring_view kExtensions[] = {L".png", L".jpg", L".jpeg", L".gif", L".ico", L".bmp"};
    const std::wstring extension = ExtractExtension(path);
    return std::ranges::any_of(kExtensions, [&](auto known) { return Platform::EqualInAnyCase(extension, known); });
}

bool IsPicture(std::string_view file) {
    constexpr std::string_view kStarts[] = {"\x89PNG\r\n\x1A\n"sv, "\xFF\xD8\xFF"sv, "GIF87a"sv, "GIF89a"sv,
                                            "\0\0\1\0"sv};
    const bool isBitmap = file.starts_with("BM") && file.substr(6).starts_with("\0\0\0\0"sv);
    return isBitmap || std::ranges::any_of(kStarts, [&](std::string_view known) { return file.starts_with(known); });
}

PicturePlace FindPlace(const std::wstring& folder, const std::wstring& name, std::string_view bytes) {
    std::wstring ownName = name;
    for (int copy = 2;; ++copy) {
        const auto stored = Platform::ReadFileContent(folder + ownName);
        if (!stored || *stored == bytes)
            return {ownName, stored.has_value()};
        ownName = std::to_wstring(copy) + L'_' + name;
    }
}

bool CopyContent(const std::wstring& from, const std::wstring& to) {
    const auto content = Platform::ReadFileContent(from);
    // Most copies are of what an earlier load has left there.
    return content && (Platform::ReadFileContent(to) == content || Platform::ReplaceFileContent(to, *content));
}

bool CopyPicture(const std::wstring& from, const std::wstring& to) {
    constexpr std::size_t kStart = 10;
    const auto start = Platform::ReadFileContent(from, kStart);
    return start && IsPicture(*start) && CopyContent(from, to);
}

} // namespace LumoLayer
