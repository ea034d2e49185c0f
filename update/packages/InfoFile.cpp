#include "update/packages/InfoFile.h"

#include "core/crypto/SignedFile.h"
#include "core/text/Conversion.h"
#include "update/packages/files/FileHelpers.h"

#include <sstream>

namespace UpdateServerLib::V3 {

InfoFile::InfoFile(const std::string& path, std::uint32_t fileSize, const std::string& key, bool lenient)
    : m_path(path), m_fileSize(fileSize) {
    const SignUtility::CSignedFileBase file(path, key);
    const std::wstring widePath = AnsiToWide(path);
    m_format = ParsePackageInfoXml(ReadWholeFile(widePath).substr(file.HeaderLength()), m_package, lenient);

    // Format 2 names no file.
    if (m_format == 1)
        m_package.fileName = widePath.substr(GetFileDirectory(widePath).size());
}

InfoFile::InfoFile(const std::string& signedText, const std::string& key, bool lenient)
    : m_fileSize(signedText.size()) {
    std::istringstream stream(signedText);
    const SignUtility::CSignedFileBase file(stream, key);
    m_format = ParsePackageInfoXml(signedText.substr(file.HeaderLength()), m_package, lenient);
}

InfoFile InfoFile::OfInstalled(const std::string& mark) {
    InfoFile file;
    file.m_fileSize = mark.size();
    file.m_format = ParsePackageInfoXml(mark.substr(mark.find('\n') + 1), file.m_package, /*lenient*/ true);
    return file;
}

} // namespace UpdateServerLib::V3
