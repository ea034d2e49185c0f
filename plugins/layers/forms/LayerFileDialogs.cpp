#include "plugins/layers/forms/LayerFileDialogs.h"

#include "platform/files/Files.h"
#include "platform/text/LetterCase.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

std::wstring Choose(BOOL (*ask)(OPENFILENAMEW*), HWND owner, const wchar_t* filter, DWORD flags) {
    wchar_t path[1024] = L"";
    OPENFILENAMEW dialog{owner, filter, path, std::size(path), flags | OFN_PATHMUSTEXIST, L"kmz"};
    return ask(&dialog) ? path : L"";
}

} // namespace

std::wstring AskFileToOpen(HWND owner, const wchar_t* filter) {
    return Choose(GetOpenFileNameW, owner, filter, OFN_FILEMUSTEXIST);
}

std::wstring AskArchiveToSave(HWND owner) {
    std::wstring path = Choose(GetSaveFileNameW, owner, kArchives, OFN_OVERWRITEPROMPT);
    if (path.empty() || Platform::EqualInAnyCase(ExtractExtension(path), L".kmz"))
        return path;
    path += L".kmz";
    // The dialog has asked about the name that was typed.
    const std::wstring question = path + L"\nФайл уже существует. Заменить его?";
    const bool replaces = PathFileExistsW(path.c_str());
    const UINT buttons = MB_YESNO | MB_DEFBUTTON2 | MB_ICONWARNING;
    return !replaces || MessageBoxW(owner, question.c_str(), L"Сохранить как", buttons) == IDYES ? path : L"";
}

} // namespace LumoLayer
