#pragma once

#include "core/Exceptions.h"
#include "core/fs/Path.h"
#include "platform/Types.h"

namespace Tesvil::fs {

enum class error_kind {
    system = 1,
    other,
    security,
    read_only,
    input_output,
    path,
    not_found,
    not_directory,
    busy,
    already_exists,
    not_empty,
    is_directory,
    out_of_space,
    out_of_memory,
    out_of_resources,
};

/// Its message is `who: text`, or `who: "native path": text`.
class filesystem_error : public tstd::uexception {
public:
    filesystem_error(const std::wstring& who, const std::wstring& text);
    filesystem_error(const std::wstring& who, const path& subject, const std::wstring& text, error_kind kind);
    /// Text and kind follow from the system's error number.
    filesystem_error(const std::wstring& who, const path& subject, DWORD system_error);

    const std::wstring& message() const noexcept override { return m_message; }
    const std::wstring& who() const { return m_who; }
    const path& path1() const { return m_path; }
    error_kind kind() const { return m_kind; }
    /// 0 when the library itself raised the error.
    DWORD system_error() const { return m_system_error; }

private:
    std::wstring m_who;
    path m_path;
    std::wstring m_message;
    error_kind m_kind = error_kind::other;
    DWORD m_system_error = 0;
};

} // namespace Tesvil::fs
