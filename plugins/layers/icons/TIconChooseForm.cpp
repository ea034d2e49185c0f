#include "plugins/layers/icons/TIconChooseForm.h"

#include "platform/files/FileContent.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Input.h"
#include "platform/windows/LinkLabel.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/Menus.h"
#include "platform/windows/MessageBox.h"
#include "plugins/shared/text/LatinCase.h"

#include <climits>
#include <filesystem>

namespace LumoLayer {
namespace {

constexpr int kList = 10;
constexpr int kAdd = 11;
constexpr int kDelete = 12;

/// The last built-in pictures are for the tree.
constexpr int kOffered = 46;

/// Enough to see whether a picture can be read.
constexpr SIZE kSmallest{1, 1};

const DialogTemplate& Layout() {
    static const DialogTemplate layout{
        .caption = L"Выбор значка",
        .width = 414,
        .height = 329,
        .items = {{WC_LISTBOX, L"", kList, WS_TABSTOP | LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_MULTICOLUMN, 0, 0, 414,
                   285},
                  {WC_LINK, L"Добавить из файла", kAdd, WS_TABSTOP, 12, 299, 160, 16},
                  {WC_BUTTON, L"ОК", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 238, 295, 78, 24},
                  {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 324, 295, 78, 24}},
        .inPixels = true};
    return layout;
}

/// In lower case, with its dot.
std::string ExtensionOf(const std::filesystem::path& path) {
    return Platform::ToUtf8(Platform::FoldCase(Platform::FromUtf8(path.extension().native())));
}

bool IsSupported(const std::string& extension) {
    return extension == ".png" || extension == ".ico" || extension == ".jpg" || extension == ".bmp";
}

/// Without a picture when the file holds none that can be read. A photo is made as small as an icon.
TThumbnail LoadThumbnail(const std::filesystem::path& path) {
    const std::wstring name = Platform::FromUtf8(path.native());
    TPicture picture = MakePicture(Platform::ReadFileContent(name).value_or(""));
    if (!PictureIcon(picture, kSmallest))
        picture = nullptr;
    return {.Picture = FitForMap(picture), .Filename = Platform::FromUtf8(path.filename().native())};
}

void Complain(HWND owner, const std::wstring& text) {
    MessageBoxW(owner, text.c_str(), L"Дополнительные слои", MB_OK | MB_ICONERROR);
}

} // namespace

TIconChooseForm::TIconChooseForm() {
    picList.ShowCaption = false;
    picList.Buffered = false;
}

void TIconChooseForm::Setup(const std::wstring& iconFolder) {
    m_folder = iconFolder;
    picList.BeginUpdate();
    picList.Thumbnails.clear();
    for (const TJQRaster& picture : std::span(rasPicts().Items).first(kOffered))
        picList.Thumbnails.push_back({.Picture = picture.GetPicture(), .Filename = picture.Tag});

    std::error_code error;
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(Platform::ToUtf8(iconFolder), error))
        if (entry.is_regular_file(error) && IsSupported(ExtensionOf(entry.path())))
            files.push_back(entry.path());
    std::ranges::sort(files);
    for (const std::filesystem::path& file : files)
        if (TThumbnail thumbnail = LoadThumbnail(file); thumbnail.Picture)
            picList.Thumbnails.push_back(std::move(thumbnail));
    picList.EndUpdate();
    picList.Select(0);
}

bool TIconChooseForm::Choose(HWND owner) {
    return ShowModal(Layout(), owner) == IDOK;
}

INT_PTR TIconChooseForm::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG)
        picList.Attach(Item(kList));
    if (message != WM_CONTEXTMENU || reinterpret_cast<HWND>(wParam) != picList.Handle())
        return Form::OnMessage(message, wParam, lParam);
    ShowMenu({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
    return TRUE;
}

void TIconChooseForm::OnCommand(int id, int event) {
    if (id == IDOK || (id == kList && event == LBN_DBLCLK))
        TakeChoice();
    else if (id == IDCANCEL)
        Close(IDCANCEL);
    else if (id == kAdd)
        AddFromFile();
}

void TIconChooseForm::TakeChoice() {
    const int index = picList.ItemIndex();
    if (index < 0)
        return;
    Picture = picList.Thumbnails[index].Picture;
    Filename = picList.Thumbnails[index].Filename;
    HotX = index < kOffered ? rasPicts().Items[index].HotX : 0.5;
    HotY = index < kOffered ? rasPicts().Items[index].HotY : 0.5;
    Close(IDOK);
}

void TIconChooseForm::AddFromFile() {
    wchar_t path[PATH_MAX] = L"";
    OPENFILENAMEW dialog{Handle(),
                         L"Все поддерживаемые форматы (*.png;*.ico;*.jpg;*.bmp)\0*.png;*.ico;*.jpg;*.bmp\0",
                         path,
                         std::size(path),
                         OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST,
                         L"png"};
    if (GetOpenFileNameW(&dialog) && Handle())
        AddIcon(path);
}

void TIconChooseForm::AddIcon(const std::wstring& path) {
    const std::filesystem::path file = Platform::ToUtf8(path);
    if (!IsSupported(ExtensionOf(file))) {
        std::wstring format = Platform::FromUtf8(file.extension().native()).erase(0, 1);
        std::ranges::transform(format, format.begin(), ToUpperLatin);
        return Complain(Handle(), L"Неподдерживаемый формат файла: \"" + format + L"\".");
    }

    TThumbnail thumbnail = LoadThumbnail(file);
    if (!thumbnail.Picture)
        return Complain(Handle(), L"Не удалось прочитать картинку \"" + thumbnail.Filename + L"\".");
    const std::wstring copy = m_folder + thumbnail.Filename;
    if (Platform::ReadFileContent(copy) != *thumbnail.Picture &&
        !Platform::ReplaceFileContent(copy, *thumbnail.Picture))
        return Complain(Handle(), L"Не удалось сохранить картинку \"" + thumbnail.Filename + L"\".");
    picList.BeginUpdate();
    picList.Thumbnails.push_back(std::move(thumbnail));
    picList.EndUpdate();
    picList.Select(static_cast<int>(picList.Thumbnails.size()) - 1);
    SetFocus(picList.Handle()); // so that Enter takes it
}

void TIconChooseForm::ShowMenu(POINT point) {
    // The menu key gives no point.
    if (const int pointed = picList.ItemAt(point); pointed >= 0)
        picList.Select(pointed);
    else if (picList.ItemIndex() >= 0)
        point = {picList.ItemRect(picList.ItemIndex()).left, picList.ItemRect(picList.ItemIndex()).bottom};

    const HMENU pmPicts = CreatePopupMenu();
    AppendMenuW(pmPicts, picList.ItemIndex() >= kOffered ? MF_STRING : MF_GRAYED, kDelete, L"Удалить");
    const BOOL chosen = TrackPopupMenu(pmPicts, TPM_RETURNCMD, point.x, point.y, 0, Handle(), nullptr);
    DestroyMenu(pmPicts);
    if (chosen == kDelete && Handle())
        muDeleteClick();
}

void TIconChooseForm::muDeleteClick() {
    const int index = picList.ItemIndex();
    if (index < kOffered)
        return;
    const std::wstring name = picList.Thumbnails[index].Filename;
    std::error_code error;
    std::filesystem::remove(Platform::ToUtf8(m_folder + name), error);
    if (error)
        return Complain(Handle(), L"Не удалось удалить картинку \"" + name + L"\".");
    picList.BeginUpdate();
    picList.Thumbnails.erase(picList.Thumbnails.begin() + index);
    picList.EndUpdate();
    picList.Select(picList.ItemIndex());
}

} // namespace LumoLayer
