#include "plugins/layers/forms/LayerFileDialogs.h"

#include "platform/windows/FileDialog.h"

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
    return Choose(GetSaveFileNameW, owner, kArchives, OFN_OVERWRITEPROMPT);
}

} // namespace LumoLayer
