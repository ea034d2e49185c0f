#include "core/fs/FilesystemError.h"

#include "platform/system/Errors.h"

namespace Tesvil::fs {
namespace {

error_kind kind_of(DWORD error) {
    switch (error) {
    case ERROR_ACCESS_DENIED:
    case ERROR_INVALID_ACCESS:
    case ERROR_SHARING_VIOLATION:
    case ERROR_LOCK_VIOLATION:
    case ERROR_LOCKED:
    case ERROR_NOACCESS: return error_kind::security;
    case ERROR_WRITE_PROTECT: return error_kind::read_only;
    case ERROR_NOT_READY:
    case ERROR_SEEK:
    case ERROR_WRITE_FAULT:
    case ERROR_READ_FAULT:
    case ERROR_CANTOPEN:
    case ERROR_CANTREAD:
    case ERROR_CANTWRITE: return error_kind::input_output;
    case ERROR_INVALID_NAME:
    case ERROR_DIRECTORY: return error_kind::path;
    case ERROR_FILE_NOT_FOUND:
    case ERROR_PATH_NOT_FOUND:
    case ERROR_DEV_NOT_EXIST: return error_kind::not_found;
    case ERROR_BUSY_DRIVE:
    case ERROR_BUSY:
    case ERROR_OPEN_FILES:
    case ERROR_DEVICE_IN_USE: return error_kind::busy;
    case ERROR_FILE_EXISTS:
    case ERROR_ALREADY_EXISTS: return error_kind::already_exists;
    case ERROR_DIR_NOT_EMPTY: return error_kind::not_empty;
    case ERROR_HANDLE_DISK_FULL:
    case ERROR_DISK_FULL: return error_kind::out_of_space;
    case ERROR_NOT_ENOUGH_MEMORY:
    case ERROR_OUTOFMEMORY: return error_kind::out_of_memory;
    case ERROR_TOO_MANY_OPEN_FILES: return error_kind::out_of_resources;
    default: return error_kind::system;
    }
}

} // namespace

filesystem_error::filesystem_error(const std::wstring& who, const std::wstring& text)
    : m_who(who), m_message(who + L": " + text) {}

filesystem_error::filesystem_error(const std::wstring& who, const path& subject, const std::wstring& text,
                                   error_kind kind)
    : m_who(who), m_path(subject), m_message(who + L": \"" + subject.native() + L"\": " + text), m_kind(kind) {}

filesystem_error::filesystem_error(const std::wstring& who, const path& subject, DWORD system_error)
    : filesystem_error(who, subject, Platform::ErrorText(system_error), kind_of(system_error)) {
    m_system_error = system_error;
}

} // namespace Tesvil::fs
