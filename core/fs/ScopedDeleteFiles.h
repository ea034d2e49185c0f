#pragma once

#include <set>
#include <string>

/// Deletes files and folders when it ends, unless it was dismissed. It never throws then; files are logged.
class ScopedDeleteFiles {
public:
    ScopedDeleteFiles() = default;
    ScopedDeleteFiles(const ScopedDeleteFiles&) = delete;
    ScopedDeleteFiles& operator=(const ScopedDeleteFiles&) = delete;
    ~ScopedDeleteFiles();

    void Add(std::wstring path) { m_files.insert(std::move(path)); }
    void AddNarrow(const std::string& path);
    /// With all that it holds, after the files.
    void AddFolder(const std::string& path);

    void Dismiss();

protected:
    explicit ScopedDeleteFiles(bool logs) : m_logs(logs) {}

private:
    bool m_logs = true;
    std::set<std::wstring> m_files;
    std::set<std::wstring> m_folders;
};

/// The same without the log.
class SilentScopedDeleteFiles : public ScopedDeleteFiles {
public:
    SilentScopedDeleteFiles() : ScopedDeleteFiles(false) {}
};
