#include "plugins/layers/tree/Mailing.h"

#include "platform/files/Files.h"
#include "platform/net/Mail.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WaitCursor.h"
#include "plugins/layers/document/LayerWriter.h"

namespace LumoLayer {
namespace {

constexpr wchar_t kExtension[] = L".kmz";
/// Letters of two bytes, with a number and the extension, fit into a file's name.
constexpr std::size_t kLongestName = 100;
constexpr const wchar_t* kKindNames[] = {L"Каталог", L"Обновляемая группа", L"Точечный объект", L"Линия",
                                         L"Многоугольник"};

/// Mail programs take a comma for the end of an attachment, and an apostrophe for that of all of them: what follows it
/// could add recipients.
bool IsUnfitForNames(wchar_t letter) {
    return letter < L' ' || std::wstring_view(L"/\\:*?\"<>|',").find(letter) != std::wstring_view::npos;
}

const wchar_t* TextOfFailure(ULONG result) {
    switch (result) {
    case MAPI_E_NOT_SUPPORTED: return L"Не установлена библиотека MAPI.\r\nНевозможно отправить файл";
    case MAPI_E_FAILURE: return L"Не установлен почтовый клиент по умолчанию.\r\nНевозможно отправить файл";
    default: return nullptr;
    }
}

} // namespace

std::wstring NewAttachmentPath(const std::wstring& folder, std::wstring name) {
    name.resize(std::min(name.size(), kLongestName));
    std::ranges::replace_if(name, IsUnfitForNames, L'_');
    const std::wstring start = folder + L'/' + name;
    std::wstring path = start + kExtension;
    for (int number = 2; PathFileExistsW(path.c_str()); ++number)
        path = start + std::to_wstring(number) + kExtension;
    return path;
}

void Mailing::Send(const TUIObject& object, HWND owner) {
    if (!m_folder)
        m_folder = std::make_unique<Platform::TempFolder>();
    const std::wstring path = NewAttachmentPath(m_folder->Path(), object.FName);
    const std::wstring name = object.FName, kind = kKindNames[static_cast<int>(object.FKind)];
    if (!LayerWriter(object.FDocument).SaveObject(path, object))
        return;

    const ULONG result = [&] {
        const WaitCursor wait;
        return MAPISendMail({L"Слой Kestra", L"Во вложении находится " + kind + L" \"" + name + L'"', path});
    }();
    if (const wchar_t* text = TextOfFailure(result))
        MessageBoxW(owner, text, L"Ошибка почтового интерфейса", MB_OK);
}

} // namespace LumoLayer
