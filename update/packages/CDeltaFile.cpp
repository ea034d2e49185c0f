#include "update/packages/CDeltaFile.h"

#include "core/crypto/Digests.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/text/Conversion.h"
#include "core/text/ParseXml.h"
#include "update/packages/delta/RestoreNewFile.h"
#include "update/packages/files/BoundedFile.h"
#include "update/packages/files/FileHelpers.h"
#include "update/packages/files/GunzipFile.h"
#include "update/packages/text/Numbers.h"
#include "update/packages/text/ParseXml.h"

#include <tinyxml.h>

namespace UpdateServerLib {
namespace {

constexpr std::string_view kHeadEnd = "</package_delta>\n";
constexpr std::size_t kLongestHead = 64 * 1024;

/// Without its end it is all that was read.
std::string ReadHead(const std::wstring& path, std::uint32_t offset) {
    std::string head(kLongestHead, '\0');
    head.resize(Tesvil::file_read_win32(path).read(offset, head.data(), head.size()));
    if (const std::size_t end = head.find(kHeadEnd); end != head.npos)
        head.resize(end + kHeadEnd.size());
    return head;
}

const TiXmlElement& RequiredChild(const TiXmlNode& parent, const std::string& name) {
    return ::RequiredChild(parent, name, "не найден элемент " + name);
}

std::string TextOf(const TiXmlElement& element) {
    return element.GetText() ? element.GetText() : "";
}

const std::string& RequiredAttribute(const TiXmlElement& element, const std::string& name) {
    const std::string* value = element.Attribute(name);
    if (!value)
        throw Tesvil::exception("не найден атрибут " + name);
    return *value;
}

FileHashInfo ReadFileAttributes(const TiXmlElement& element) {
    FileHashInfo file;
    file.size = ParseFileSize(RequiredAttribute(element, "size"));
    file.hashType = RequiredAttribute(element, "hash");
    file.hashValue = RequiredAttribute(element, "hash_value");
    return file;
}

/// That of a diff which spends its longest command on every single byte, with room for its head.
std::uint32_t LargestDiffSize(std::uint32_t targetSize) {
    constexpr std::uint64_t kLongestCommand = 7;
    return std::min<std::uint64_t>(kLongestCommand * targetSize + kLongestHead, INT32_MAX);
}

} // namespace

CDeltaFile::CDeltaFile(const std::wstring& path, const std::string& key)
    : CSignedFileBase(WideToAnsi(path), key), m_path(path) {
    const std::string head = ReadHead(path, HeaderLength());
    TiXmlDocument document;
    ParseXmlOrThrow(document, head);

    const TiXmlElement& root = RequiredChild(document, "package_delta");
    m_fullName = TextOf(RequiredChild(root, "full_name"));
    m_sourcePackage = TextOf(RequiredChild(root, "src_package"));
    m_sourceFile = ReadFileAttributes(RequiredChild(root, "src_file"));
    m_targetFile = ReadFileAttributes(RequiredChild(root, "dst_file"));

    if (!head.ends_with(kHeadEnd))
        throw Tesvil::exception("не найден конец элемента package_delta");
    m_diffOffset = HeaderLength() + head.size();
}

void CDeltaFile::CheckSourceFile(const std::wstring& sourcePath, const Checkpoint& checkpoint) const {
    if (GetFileSizeOrThrowW(sourcePath) != m_sourceFile.size)
        throw Tesvil::exception("неправильный размер файла");
    if (Sha256Hex(WideToAnsi(sourcePath), checkpoint) != m_sourceFile.hashValue)
        throw Tesvil::exception("неправильный хэш файла");
}

void CDeltaFile::ApplyDeltaFile(const std::wstring& sourcePath, const std::wstring& targetPath,
                                const Checkpoint& checkpoint) const {
    const std::wstring diffPath = m_path + L".diff";
    SilentScopedDeleteFiles diffGuard, targetGuard;
    diffGuard.Add(diffPath);
    targetGuard.Add(targetPath);

    GunzipFile(m_path, diffPath, LargestDiffSize(m_targetFile.size), checkpoint, m_diffOffset);

    BoundedFile target(targetPath, m_targetFile.size, checkpoint);
    const Tesvil::file_read_win32 diff(diffPath), source(sourcePath);
    DiffLib::RestoreNewFile(source, diff, target, nullptr);
    target.Flush();
    targetGuard.Dismiss();
}

} // namespace UpdateServerLib
