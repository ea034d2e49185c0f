#include "platform/system/Errors.h"

#include <cerrno>

namespace {

thread_local DWORD lastError = ERROR_SUCCESS;

struct ErrorSentence {
    DWORD error;
    const wchar_t* text;
};

constexpr ErrorSentence kSentences[] = {
    {ERROR_SUCCESS, L"Ошибки нет."},
    {ERROR_FILE_NOT_FOUND, L"Файл не найден."},
    {ERROR_PATH_NOT_FOUND, L"Путь не найден."},
    {ERROR_TOO_MANY_OPEN_FILES, L"Открыто слишком много файлов."},
    {ERROR_ACCESS_DENIED, L"Доступ запрещён."},
    {ERROR_INVALID_HANDLE, L"Объект не открыт."},
    {ERROR_NOT_ENOUGH_MEMORY, L"Не хватает памяти."},
    {ERROR_INVALID_ACCESS, L"Запрошен недопустимый вид доступа."},
    {ERROR_OUTOFMEMORY, L"Память исчерпана."},
    {ERROR_NOT_SAME_DEVICE, L"Файл нельзя перенести на другой диск."},
    {ERROR_NO_MORE_FILES, L"Других файлов нет."},
    {ERROR_WRITE_PROTECT, L"Диск доступен только для чтения."},
    {ERROR_NOT_READY, L"Устройство не готово к работе."},
    {ERROR_SEEK, L"Не удалось перейти к нужному месту в файле."},
    {ERROR_WRITE_FAULT, L"Сбой при записи."},
    {ERROR_READ_FAULT, L"Сбой при чтении."},
    {ERROR_GEN_FAILURE, L"Сбой системы."},
    {ERROR_SHARING_VIOLATION, L"Файл занят другой программой."},
    {ERROR_LOCK_VIOLATION, L"Часть файла заблокирована другой программой."},
    {ERROR_HANDLE_DISK_FULL, L"Диск заполнен."},
    {ERROR_NOT_SUPPORTED, L"Действие не поддерживается."},
    {ERROR_DEV_NOT_EXIST, L"Устройство больше не доступно."},
    {ERROR_FILE_EXISTS, L"Такой файл уже есть."},
    {ERROR_INVALID_PARAMETER, L"Недопустимый параметр."},
    {ERROR_DISK_FULL, L"На диске не хватает места."},
    {ERROR_INSUFFICIENT_BUFFER, L"Буфер слишком мал."},
    {ERROR_INVALID_NAME, L"Недопустимое имя."},
    {ERROR_MOD_NOT_FOUND, L"Модуль не найден."},
    {ERROR_NEGATIVE_SEEK, L"Позиция лежит перед началом файла."},
    {ERROR_BUSY_DRIVE, L"Диск занят."},
    {ERROR_DIR_NOT_EMPTY, L"В папке есть файлы."},
    {ERROR_BUSY, L"Ресурс занят."},
    {ERROR_ALREADY_EXISTS, L"Это имя уже занято."},
    {ERROR_LOCKED, L"Объект заблокирован."},
    {ERROR_MORE_DATA, L"Данные не поместились в буфер."},
    {ERROR_NO_MORE_ITEMS, L"Других элементов нет."},
    {ERROR_DIRECTORY, L"Это не папка."},
    {ERROR_NOT_OWNER, L"Объектом владеет другой поток."},
    {ERROR_INVALID_ADDRESS, L"Недопустимый адрес."},
    {ERROR_NOACCESS, L"Область памяти недоступна."},
    {ERROR_FILE_INVALID, L"Файл пуст или непригоден."},
    {ERROR_CANTOPEN, L"Не удалось открыть хранилище настроек."},
    {ERROR_CANTREAD, L"Не удалось прочитать настройки."},
    {ERROR_CANTWRITE, L"Не удалось записать настройки."},
    {ERROR_KEY_DELETED, L"Раздел настроек удалён."},
    {ERROR_NO_UNICODE_TRANSLATION, L"Текст не соответствует своей кодировке."},
    {ERROR_MAPPED_ALIGNMENT, L"Смещение в файле не выровнено."},
    {ERROR_NO_ASSOCIATION, L"Не найдена программа, которая это открывает."},
    {ERROR_INVALID_WINDOW_HANDLE, L"Окно не существует."},
    {ERROR_RESOURCE_DATA_NOT_FOUND, L"В файле нет ресурсов."},
    {ERROR_RESOURCE_NAME_NOT_FOUND, L"Ресурс не найден."},
    {ERROR_OPEN_FILES, L"На сетевом диске остались открытые файлы."},
    {ERROR_DEVICE_IN_USE, L"Устройство используется."},
};

DWORD ErrorFromErrno(int number) {
    switch (number) {
    case ENOENT: return ERROR_FILE_NOT_FOUND;
    case ENOTDIR: return ERROR_PATH_NOT_FOUND;
    case EMFILE:
    case ENFILE: return ERROR_TOO_MANY_OPEN_FILES;
    case EACCES:
    case EPERM:
    case EISDIR: return ERROR_ACCESS_DENIED;
    case EBADF: return ERROR_INVALID_HANDLE;
    case ENOMEM: return ERROR_NOT_ENOUGH_MEMORY;
    case EXDEV: return ERROR_NOT_SAME_DEVICE;
    case EROFS: return ERROR_WRITE_PROTECT;
    case ENOMEDIUM: return ERROR_NOT_READY;
    case ESPIPE: return ERROR_SEEK;
    case EIO: return ERROR_READ_FAULT;
    case ETXTBSY: return ERROR_SHARING_VIOLATION;
    case ENOTSUP: return ERROR_NOT_SUPPORTED;
    case ENODEV:
    case ENXIO:
    case ESTALE: return ERROR_DEV_NOT_EXIST;
    case EINVAL: return ERROR_INVALID_PARAMETER;
    case ENOSPC:
    case EDQUOT:
    case EFBIG: return ERROR_DISK_FULL;
    case ENAMETOOLONG:
    case ELOOP: return ERROR_INVALID_NAME;
    case ENOTEMPTY: return ERROR_DIR_NOT_EMPTY;
    case EBUSY: return ERROR_BUSY;
    case EEXIST: return ERROR_ALREADY_EXISTS;
    case EFAULT: return ERROR_NOACCESS;
    default: return ERROR_GEN_FAILURE;
    }
}

} // namespace

DWORD GetLastError() {
    return lastError;
}

void SetLastError(DWORD error) {
    lastError = error;
}

namespace Platform {

std::wstring ErrorText(DWORD error) {
    for (const ErrorSentence& sentence : kSentences)
        if (sentence.error == error)
            return sentence.text;
    return L"Ошибка " + std::to_wstring(error) + L".";
}

BOOL FailWithErrno() {
    return Fail(ErrorFromErrno(errno));
}

BOOL Fail(DWORD error) {
    SetLastError(error);
    return FALSE;
}

} // namespace Platform
