#include "update/packages/SignFileInfo.h"

#include "core/Exceptions.h"
#include "core/crypto/Digests.h"
#include "core/crypto/SignedFile.h"
#include "core/text/Conversion.h"
#include "platform/files/Paths.h"
#include "update/packages/files/FileHelpers.h"
#include "update/packages/text/InfoLine.h"
#include "update/packages/text/Numbers.h"

#include <cryptopp/cryptlib.h>
#include <fstream>

namespace UpdateServerLib {
namespace {

constexpr char kHashType[] = "sha256";

std::string ReadSignedText(const std::wstring& path, const std::string& key) {
    std::ifstream file(Platform::NativePath(path), std::ios::binary);
    const SignUtility::CSignedFileBase signature(file, key);
    file.clear();
    file.seekg(signature.HeaderLength());
    return {std::istreambuf_iterator<char>(file), {}};
}

const std::string& RequiredValue(const InfoLineValues& values, const char* name, const char* failure) {
    const auto found = values.find(name);
    if (found == values.end())
        throw Tesvil::exception(failure);
    return found->second;
}

} // namespace

FileHashInfo HashFile(const std::wstring& path, const Checkpoint& checkpoint) {
    return {GetFileSizeOrThrowW(path), kHashType, Sha256Hex(WideToAnsi(path), checkpoint)};
}

SignFileInfo SignFileInfo::Load(const std::wstring& path, const std::string& key) {
    const InfoLineValues values = ParseInfoLine("data_file", ReadSignedText(path, key));

    FileHashInfo content;
    content.size = ParseFileSize(RequiredValue(values, "size", "Некорректный sign-файл - нет размера файла"));
    content.hashType = RequiredValue(values, "hash", "Некорректный sign-файл - нет типа хэша");
    if (content.hashType != kHashType)
        throw Tesvil::exception("Неправильный алгоритм хэширования: " + content.hashType);
    content.hashValue = RequiredValue(values, "hash_value", "Некорректный sign-файл - нет хэша файла");
    return {std::move(content), path};
}

bool SignFileInfo::VerifyDataFile(const std::wstring& path, const Checkpoint& checkpoint) const try {
    std::error_code absent;
    return std::filesystem::file_size(Platform::NativePath(path), absent) == m_content.size &&
           Sha256Hex(WideToAnsi(path), checkpoint) == m_content.hashValue;
} catch (const CryptoPP::Exception&) {
    return false;
}

} // namespace UpdateServerLib
