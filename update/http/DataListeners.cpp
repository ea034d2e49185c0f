#include "update/http/DataListeners.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "platform/system/Errors.h"

namespace AtlHttpClient {

void FileWriteListener::OnStart(std::uint32_t offset) {
    m_file.reset();
    if (offset == 0 && !DeleteFileW(m_path.c_str()) && GetLastError() != ERROR_FILE_NOT_FOUND)
        throw Tesvil::exception("DeleteFile() error " + std::to_string(GetLastError()) + " \"" + WideToAnsi(m_path) +
                                '"');

    m_file.emplace(m_path, offset == 0 ? CREATE_NEW : OPEN_EXISTING);
    m_size = m_file->Size();
    if (m_size != offset)
        throw Tesvil::exception("the range does not begin at the file's end");
}

void FileWriteListener::WriteBody(std::string_view bytes) {
    if (m_size + std::uint64_t{bytes.size()} > m_greatestSize) {
        m_file.reset();
        DeleteFileW(m_path.c_str());
        throw Tesvil::exception("the file is longer than described");
    }
    m_file->WriteAt(m_size, bytes);
    m_size += static_cast<std::uint32_t>(bytes.size());
}

} // namespace AtlHttpClient
