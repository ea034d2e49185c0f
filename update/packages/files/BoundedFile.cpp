#include "update/packages/files/BoundedFile.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"

namespace UpdateServerLib {
namespace {
constexpr std::size_t kBufferSize = 64 * 1024;
}

BoundedFile::BoundedFile(const std::wstring& path, std::uint32_t largestSize, Checkpoint checkpoint)
    : m_file(path, CREATE_ALWAYS), m_largestSize(largestSize), m_checkpoint(std::move(checkpoint)) {}

void BoundedFile::Write(std::string_view bytes) {
    if (bytes.size() > m_largestSize - Size())
        throw Tesvil::exception("Превышен допустимый размер файла: " + WideToAnsi(m_file.Path()));

    m_pending += bytes;
    if (m_pending.size() >= kBufferSize)
        Flush();
}

void BoundedFile::Flush() {
    if (m_checkpoint)
        m_checkpoint();

    m_file.WriteAt(m_flushed, m_pending);
    m_flushed += m_pending.size();
    m_pending.clear();
}

} // namespace UpdateServerLib
