#include "update/packages/writer/Streams.h"

#include "core/Exceptions.h"

#include <zlib.h>

namespace UpdateServerLib {
namespace {

constexpr std::size_t kPieceSize = 64 * 1024;

void RequireWritten(bool succeeded, const std::filesystem::path& path) {
    if (!succeeded)
        throw Tesvil::exception("can't write " + path.string());
}

} // namespace

std::ofstream CreateOutput(const std::filesystem::path& path) {
    std::ofstream file(path, std::ios::binary);
    RequireWritten(file.is_open(), path);
    file.exceptions(std::ios::badbit | std::ios::failbit);
    return file;
}

void WriteWholeFile(const std::filesystem::path& path, std::string_view bytes) {
    std::ofstream file = CreateOutput(path);
    file << bytes;
    file.close();
}

void ReadInPieces(const std::filesystem::path& path, const std::function<void(std::string_view)>& take) {
    std::ifstream file(path, std::ios::binary);
    std::string piece(kPieceSize, '\0');
    while (file.read(piece.data(), piece.size()).gcount() > 0)
        take(std::string_view(piece).substr(0, file.gcount()));
    if (!file.eof() || file.bad())
        throw Tesvil::exception("can't read " + path.string());
}

void AppendGzipped(const std::filesystem::path& target, std::initializer_list<std::filesystem::path> sources) {
    std::unique_ptr<gzFile_s, int (*)(gzFile)> file(gzopen(target.c_str(), "ab"), gzclose);
    RequireWritten(file != nullptr, target);

    for (const std::filesystem::path& source : sources) {
        ReadInPieces(source, [&](std::string_view piece) {
            RequireWritten(gzwrite(file.get(), piece.data(), piece.size()) > 0, target);
        });
    }
    RequireWritten(gzclose(file.release()) == Z_OK, target);
}

} // namespace UpdateServerLib
