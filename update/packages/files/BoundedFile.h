#pragma once

#include "core/file/FileWrite.h"
#include "update/packages/files/Checkpoint.h"

namespace UpdateServerLib {

/// A file that is written anew from front to back and may not grow beyond a size. Failures throw.
class BoundedFile {
public:
    BoundedFile(const std::wstring& path, std::uint32_t largestSize, Checkpoint checkpoint = {});

    void Write(std::string_view bytes);
    /// The last bytes reach the file only by this.
    void Flush();

    std::uint32_t Size() const { return m_flushed + m_pending.size(); }

private:
    Tesvil::file_write_win32 m_file;
    std::uint32_t m_largestSize;
    Checkpoint m_checkpoint;
    std::uint32_t m_flushed = 0;
    std::string m_pending;
};

} // namespace UpdateServerLib
