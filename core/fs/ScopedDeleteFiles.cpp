#include "core/fs/ScopedDeleteFiles.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"

#include <filesystem>

namespace {
constexpr wchar_t kChannel[] = L"ScopedDeleteFiles";
}

ScopedDeleteFiles::~ScopedDeleteFiles() {
    for (const std::wstring& path : m_files) {
        const bool deleted = DeleteFileW(path.c_str());
        if (!m_logs)
            continue;
        if (deleted)
            VeskLog::Log<VeskLog::lvl::INFO>(kChannel) << "Deleted \"" << path << '"';
        else
            VeskLog::Log<VeskLog::lvl::ERROR>(kChannel) << "Failed delete \"" << path << '"';
    }
    std::error_code ignored;
    for (const std::wstring& path : m_folders)
        std::filesystem::remove_all(Platform::NativePath(path.c_str()), ignored);
}

void ScopedDeleteFiles::AddNarrow(const std::string& path) {
    Add(AnsiToWide(path));
}

void ScopedDeleteFiles::AddFolder(const std::string& path) {
    m_folders.insert(AnsiToWide(path));
}

void ScopedDeleteFiles::Dismiss() {
    m_files.clear();
    m_folders.clear();
}
