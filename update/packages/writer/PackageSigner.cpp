#include "update/packages/writer/PackageSigner.h"

#include "core/Exceptions.h"

#include <fstream>
#include <sstream>

// GCC 12 sees copies out of bounds where the library puts its algorithms' names together.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Warray-bounds"
#pragma GCC diagnostic ignored "-Wstringop-overflow"
#pragma GCC diagnostic ignored "-Wstringop-overread"
#include <cryptopp/base64.h>
#include <cryptopp/files.h>
#include <cryptopp/hex.h>
#include <cryptopp/osrng.h>
#include <cryptopp/rsa.h>
#include <cryptopp/sha.h>
#pragma GCC diagnostic pop

namespace UpdateServerLib {
namespace {

constexpr unsigned kKeyBits = 1024;

CryptoPP::RSA::PrivateKey ReadKey(const std::filesystem::path& keyFile) {
    std::ifstream file(keyFile);
    std::string opening, body;
    while (std::getline(file, opening) && !opening.starts_with("-----BEGIN "))
        continue;
    if (!std::getline(file, body, '-'))
        throw Tesvil::exception("can't read a key from " + keyFile.string());

    CryptoPP::StringSource bytes(body, true, new CryptoPP::Base64Decoder);
    CryptoPP::RSA::PrivateKey key;
    if (opening.starts_with("-----BEGIN RSA "))
        key.BERDecodePrivateKey(bytes, false, bytes.MaxRetrievable());
    else
        key.Load(bytes);

    if (key.GetModulus().BitCount() != kKeyBits)
        throw Tesvil::exception("the key has not 1024 bits: " + keyFile.string());
    return key;
}

} // namespace

struct PackageSigner::Key {
    CryptoPP::RSASS<CryptoPP::PKCS1v15, CryptoPP::SHA256>::Signer signer;
};

PackageSigner::PackageSigner(const std::filesystem::path& keyFile) : m_key(new Key{{ReadKey(keyFile)}}) {}

PackageSigner::~PackageSigner() = default;

std::string PackageSigner::MakeSignatureLine(std::istream& data) const {
    using namespace CryptoPP;
    AutoSeededRandomPool blinding;
    std::string digits;
    const FileSource source(data, true,
                            new SignerFilter(blinding, m_key->signer, new HexEncoder(new StringSink(digits))));
    return R"(<signature hash="sha256" cipher="rsa1024" value=")" + digits + "\"/>\n";
}

std::string PackageSigner::Sign(const std::string& text) const {
    std::istringstream data(text);
    return MakeSignatureLine(data) + text;
}

} // namespace UpdateServerLib
