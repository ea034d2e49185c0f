#include "core/crypto/Digests.h"

#include "core/file/Bytes.h"
#include "core/text/Conversion.h"
#include "platform/files/Paths.h"

#include <cryptopp/default.h>
#include <cryptopp/files.h>
#include <cryptopp/hex.h>
#include <cryptopp/osrng.h>
#include <cryptopp/sha.h>
#include <cryptopp/zinflate.h>

// Each filter owns the one that it is given.
using namespace CryptoPP;
using Tesvil::as_bytes;

namespace {

HexEncoder* LowerHexInto(std::string& text) {
    return new HexEncoder(new StringSink(text), false);
}

void Pump(Tesvil::byte_span bytes, BufferedTransformation* filter) {
    const std::unique_ptr<BufferedTransformation> owned(filter);
    owned->PutMessageEnd(bytes.data(), bytes.size());
}

} // namespace

std::string Sha256Hex(const std::string& path, const std::function<void()>& checkpoint) {
    constexpr lword kMegabyte = 1 << 20;
    SHA256 hash;
    std::string hex;
    FileSource file(Platform::NativePath(AnsiToWide(path)).c_str(), /*pumpAll*/ false,
                    new HashFilter(hash, LowerHexInto(hex)));
    while (checkpoint && file.Pump(kMegabyte) == kMegabyte)
        checkpoint();
    file.PumpAll();
    return hex;
}

std::string Sha256HexOfString(std::string_view bytes) {
    SHA256 hash;
    std::string hex;
    Pump(as_bytes(bytes), new HashFilter(hash, LowerHexInto(hex)));
    return hex;
}

std::string HexEncode(std::size_t count) {
    std::vector<byte> bytes(count);
    OS_GenerateRandomBlock(false, bytes.data(), count);
    std::string hex;
    Pump(bytes, LowerHexInto(hex));
    return hex;
}

std::string InflateBytes(const void* bytes, std::size_t size) {
    std::string plain;
    Pump({static_cast<const byte*>(bytes), size}, new Inflator(new StringSink(plain)));
    return plain;
}

std::string EncryptString(std::string_view plain, std::string_view passphrase) {
    std::string hex;
    Pump(as_bytes(plain), new LegacyEncryptorWithMAC(as_bytes(passphrase).data(), passphrase.size(),
                                                     new HexEncoder(new StringSink(hex))));
    return hex;
}

std::string DecryptString(std::string_view hex, std::string_view passphrase) {
    std::string plain;
    Pump(as_bytes(hex), new HexDecoder(new LegacyDecryptorWithMAC(as_bytes(passphrase).data(), passphrase.size(),
                                                                  new StringSink(plain))));
    return plain;
}
