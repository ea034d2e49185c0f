#include "update/packages/writer/WriteDeltaFile.h"

#include "core/file/CompressedWriter.h"
#include "core/file/FileView.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/text/Conversion.h"
#include "update/packages/delta/DiffFormat.h"
#include "update/packages/writer/FindDifferences.h"
#include "update/packages/writer/PackageTexts.h"
#include "update/packages/writer/Streams.h"

namespace UpdateServerLib {
namespace {

namespace fs = std::filesystem;

Tesvil::mapped_view_ptr Map(const fs::path& path) {
    return Tesvil::file_view(Tesvil::file_read_win32(AnsiToWide(path.string()))).map();
}

void WriteAreas(const fs::path& source, const fs::path& target, const fs::path& commands, const fs::path& inserted) {
    std::ofstream commandsFile = CreateOutput(commands), insertedFile = CreateOutput(inserted);
    DiffLib::FindDifferences(Tesvil::as_text(Map(source)->bytes()), Tesvil::as_text(Map(target)->bytes()), commandsFile,
                             insertedFile);
    commandsFile.close();
    insertedFile.close();
}

std::string MakeDiffHead(std::uint32_t commandsSize) {
    std::string head(DiffLib::kMagic);
    Tesvil::append_compressed_integral(head, commandsSize);
    return head;
}

void WriteSigned(const fs::path& path, const fs::path& body, const PackageSigner& signer) {
    std::ifstream data(body, std::ios::binary);
    std::ofstream file = CreateOutput(path);
    file << signer.MakeSignatureLine(data);
    ReadInPieces(body, [&](std::string_view piece) { file << piece; });
    file.close();
}

} // namespace

void WriteDeltaFile(const fs::path& path, const V3::PackageParsedName& deltaName, const fs::path& source,
                    const fs::path& target, const PackageSigner& signer) {
    SilentScopedDeleteFiles guard;
    const auto piece = [&](const char* suffix) {
        guard.AddNarrow(path.string() + suffix);
        return fs::path(path.string() + suffix);
    };
    const fs::path diffHead = piece(".head"), commands = piece(".commands"), inserted = piece(".inserted");
    const fs::path body = piece(".body");

    WriteAreas(source, target, commands, inserted);
    WriteWholeFile(diffHead, MakeDiffHead(fs::file_size(commands)));

    const auto hash = [](const fs::path& package) { return HashFile(AnsiToWide(package.string())); };
    WriteWholeFile(body, MakeDeltaHead(deltaName, hash(source), hash(target)));
    AppendGzipped(body, {diffHead, commands, inserted});
    WriteSigned(path, body, signer);
}

} // namespace UpdateServerLib
