#include "platform/files/FileContent.h"
#include "platform/text/CodePages.h"
#include "plugins/layers/document/LayerReader.h"

#include <charconv>
#include <sstream>

// The notes on the map of an older version.

namespace LumoLayer {
namespace {

std::optional<LONG> ToInteger(std::wstring_view text) {
    const std::string digits = Platform::ToUtf8(text);
    const char* const end = digits.data() + digits.size();
    LONG value = 0;
    const auto [next, error] = std::from_chars(digits.data(), end, value);
    return error == std::errc() && next == end ? std::optional(value) : std::nullopt;
}

} // namespace

void TUIPoint::ParseMapNote(std::wstring_view line) {
    // After a blank come ten fields with a colon behind each, and then the text.
    std::wstring_view fields[10];
    std::wstring_view rest = line.substr(std::min(line.find(L' '), line.size()));
    for (std::wstring_view& field : fields) {
        const std::size_t colon = rest.find(L':');
        if (colon == std::wstring_view::npos)
            return;
        field = rest.substr(0, colon);
        rest.remove_prefix(colon + 1);
    }
    const auto x = ToInteger(fields[4]);
    const auto y = ToInteger(fields[5]);
    if (!x || !y || rest.empty())
        return;
    FName = L"Заметка ";
    FDescription = std::wstring(rest);
    SetPositionFromMap({static_cast<double>(*x), static_cast<double>(*y)});
}

TUIFolder& LayerReader::AddMapNotesFolder(const std::wstring& notesFile, const TPicture& picture,
                                          const std::wstring& iconFileName, const std::wstring& iconFolder) {
    const TIconLook icon{picture, iconFileName, 0.5, 1};
    if (picture)
        Platform::ReplaceFileContent(iconFolder + iconFileName, *picture);

    auto& folder = m_document->Make<TUIFolder>();
    folder.FName = folder.FDescription = L"Заметки на карте";
    folder.FIconIndex = kNotesFolderIcon;
    folder.FTreeIcon = m_document->surroundings.getIcon(kNotesFolderIcon);
    folder.FAllScales = true;
    folder.FSpecial = true;
    static_cast<TIconLook&>(folder) = icon;
    folder.UpdatePresentation();

    std::wistringstream lines(Platform::FromCp1251(Platform::ReadFileContent(notesFile).value_or("")));
    for (std::wstring line; std::getline(lines, line);) {
        if (line.ends_with(L'\r'))
            line.pop_back();
        auto& point = folder.Make<TUIPoint>();
        point.FIconIndex = kNoteIcon;
        static_cast<TIconLook&>(point) = icon;
        point.ParseMapNote(line);
        point.FName = point.FName + std::to_wstring(folder.ChildCount());
        point.UpdatePresentation();
    }
    return folder;
}

} // namespace LumoLayer
