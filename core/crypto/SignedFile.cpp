#include "core/crypto/SignedFile.h"

#include "core/Exceptions.h"
#include "core/crypto/SignatureTemplate.h"
#include "core/text/Conversion.h"
#include "platform/files/Paths.h"

#include <fstream>

// GCC 12 sees copies out of bounds where the library puts its algorithms' names together.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Warray-bounds"
#pragma GCC diagnostic ignored "-Wstringop-overflow"
#pragma GCC diagnostic ignored "-Wstringop-overread"
#include <cryptopp/hex.h>
#include <cryptopp/rsa.h>
#include <cryptopp/sha.h>
#pragma GCC diagnostic pop

namespace {

using Verifier = CryptoPP::RSASS<CryptoPP::PKCS1v15, CryptoPP::SHA256>::Verifier;

constexpr std::size_t kLongestLine = 1023;
constexpr std::size_t kSignatureSize = 128; // "rsa1024"
constexpr std::size_t kChunkSize = 64 * 1024;

CryptoPP::SecByteBlock FromHex(const std::string& hex) {
    CryptoPP::StringSource decoded(hex, true, new CryptoPP::HexDecoder);
    CryptoPP::SecByteBlock bytes(decoded.MaxRetrievable());
    decoded.Get(bytes, bytes.size());
    return bytes;
}

std::string ReadSignLine(std::istream& stream, const std::string& path) {
    std::string line;
    for (char byte; stream.get(byte); line += byte) {
        if (byte == '\n')
            return line;
        if (line.size() == kLongestLine)
            throw Tesvil::exception("Некорректная подпись в файле (выход за максимальный размер): " + path);
    }
    throw Tesvil::exception("Некорректный файл (не найдена подпись): " + path);
}

} // namespace

bool VerifyFileSignature(const std::string& key, std::istream& data, const std::string& signature) {
    if (key.empty())
        return false;
    CryptoPP::StringSource keyBytes(key, true, new CryptoPP::HexDecoder);
    const Verifier verifier(keyBytes);
    const CryptoPP::SecByteBlock signatureBytes = FromHex(signature);
    if (signatureBytes.size() != verifier.SignatureLength())
        return false;

    const std::unique_ptr<CryptoPP::PK_MessageAccumulator> message(verifier.NewVerificationAccumulator());
    verifier.InputSignature(*message, signatureBytes, signatureBytes.size());
    std::vector<char> chunk(kChunkSize);
    while (data.read(chunk.data(), kChunkSize).gcount() > 0)
        message->Update(reinterpret_cast<const CryptoPP::byte*>(chunk.data()), data.gcount());
    return data.eof() && !data.bad() && verifier.VerifyAndRestart(*message);
}

bool IsSigningKey(const std::string& key) try {
    CryptoPP::StringSource keyBytes(key, true, new CryptoPP::HexDecoder);
    return Verifier(keyBytes).SignatureLength() == kSignatureSize;
} catch (const CryptoPP::Exception&) {
    return false;
}

void CheckSignLine(const std::string& key, std::istream& data, const std::string& line) {
    CSignatureInfo info;
    CSignatureTemplate matcher(&info);
    for (const char character : line)
        matcher.Feed(character);
    info.CheckComplete();
    if (!VerifyFileSignature(key, data, info.Sign()))
        throw Tesvil::exception("Подпись файла не подтверждена");
}

namespace SignUtility {

CSignedFileBase::CSignedFileBase(const std::string& path, const std::string& key) : m_path(path) {
    std::ifstream file(Platform::NativePath(AnsiToWide(path)), std::ios::binary);
    if (!file)
        throw Tesvil::exception("Не могу открыть подписанный файл для чтения: " + path);
    try {
        Check(file, key);
    } catch (const std::exception& error) {
        throw Tesvil::exception(error.what() + (": " + path));
    }
}

CSignedFileBase::CSignedFileBase(std::istream& stream, const std::string& key) {
    Check(stream, key);
}

void CSignedFileBase::Check(std::istream& stream, const std::string& key) {
    m_line = ReadSignLine(stream, m_path);
    CheckSignLine(key, stream, m_line);
}

} // namespace SignUtility
