#include "update/packages/files/GunzipFile.h"

#include "core/Exceptions.h"
#include "core/file/FileRead.h"
#include "update/packages/files/BoundedFile.h"

#include <zlib.h>

namespace UpdateServerLib {
namespace {

constexpr std::size_t kChunkSize = 128 * 1024;
constexpr int kGzipWindowBits = MAX_WBITS + 16;

class Inflater {
public:
    Inflater() {
        if (inflateInit2(&m_stream, kGzipWindowBits) != Z_OK)
            throw std::bad_alloc();
    }
    Inflater(const Inflater&) = delete;
    Inflater& operator=(const Inflater&) = delete;
    ~Inflater() { inflateEnd(&m_stream); }

    /// Whether the stream has ended, with the right checksum and length.
    bool Feed(std::span<Bytef> input, BoundedFile& target) {
        m_stream.next_in = input.data();
        m_stream.avail_in = input.size();

        int result = Z_OK;
        do {
            m_stream.next_out = m_output.data();
            m_stream.avail_out = m_output.size();
            result = inflate(&m_stream, Z_NO_FLUSH);
            if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR)
                throw Tesvil::exception(std::string("Gunzip: ") + (m_stream.msg ? m_stream.msg : zError(result)));
            target.Write(Tesvil::as_text({m_output.data(), m_stream.next_out}));
        } while (result == Z_OK && m_stream.avail_out == 0);
        return result == Z_STREAM_END;
    }

private:
    z_stream m_stream{};
    std::vector<Bytef> m_output = std::vector<Bytef>(kChunkSize);
};

} // namespace

void GunzipFile(const std::wstring& sourcePath, const std::wstring& targetPath, std::uint32_t largestSize,
                const Checkpoint& checkpoint, std::uint32_t sourceOffset) {
    const Tesvil::file_read_win32 source(sourcePath);
    BoundedFile target(targetPath, largestSize, checkpoint);
    Inflater inflater;

    std::vector<Bytef> chunk(kChunkSize);
    for (std::uint32_t left = source.file_size() - std::min(sourceOffset, source.file_size()); left != 0;) {
        const std::uint32_t count = std::min<std::uint32_t>(left, chunk.size());
        Tesvil::read_exact(source, sourceOffset, chunk.data(), count);
        if (inflater.Feed({chunk.data(), count}, target))
            return target.Flush();
        sourceOffset += count;
        left -= count;
    }
    throw Tesvil::exception("Gunzip: unexpected end of data");
}

} // namespace UpdateServerLib
