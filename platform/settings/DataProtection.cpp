#include "platform/settings/DataProtection.h"

#include "platform/settings/UserSecret.h"

#include <cryptopp/aes.h>
#include <cryptopp/gcm.h>
#include <cryptopp/osrng.h>
#include <cryptopp/sha.h>

using namespace CryptoPP;

namespace {

// Protected data are this mark, the nonce, the encrypted data, and the tag that vouches for them.
constexpr std::string_view kMark = "vskprot1";
constexpr std::size_t kNonceSize = 12;
constexpr std::size_t kTagSize = 16;
constexpr std::size_t kOverhead = kMark.size() + kNonceSize + kTagSize;

const byte* BytesOf(std::string_view data) {
    return reinterpret_cast<const byte*>(data.data());
}

std::string RandomBytes(std::size_t count) {
    std::string bytes(count, 0);
    OS_GenerateRandomBlock(false, reinterpret_cast<byte*>(bytes.data()), count);
    return bytes;
}

/// Gives the cipher the user's key.
template <class Cipher>
bool TakeKey(Cipher& cipher, std::string_view nonce) {
    const auto secret = Platform::UserSecret("protection.key", RandomBytes(SHA256::DIGESTSIZE));
    if (!secret)
        return false;
    SecByteBlock key(SHA256::DIGESTSIZE);
    SHA256().CalculateDigest(key, BytesOf(*secret), secret->size());
    cipher.SetKeyWithIV(key, key.size(), BytesOf(nonce), nonce.size());
    return true;
}

} // namespace

std::optional<std::string> CryptProtectData(std::string_view data) {
    const std::string nonce = RandomBytes(kNonceSize);
    GCM<AES>::Encryption cipher;
    if (!TakeKey(cipher, nonce))
        return std::nullopt;

    std::string result = std::string(kMark) + nonce;
    result.resize(kOverhead + data.size());
    byte* const encrypted = reinterpret_cast<byte*>(result.data()) + kMark.size() + kNonceSize;
    cipher.EncryptAndAuthenticate(encrypted, encrypted + data.size(), kTagSize, BytesOf(nonce), kNonceSize, nullptr, 0,
                                  BytesOf(data), data.size());
    return result;
}

std::optional<std::string> CryptUnprotectData(std::string_view protectedData) {
    if (!Platform::IsProtectedData(protectedData))
        return std::nullopt;
    const std::string_view nonce = protectedData.substr(kMark.size(), kNonceSize);
    const std::string_view encrypted = protectedData.substr(kMark.size() + kNonceSize);
    GCM<AES>::Decryption cipher;
    if (!TakeKey(cipher, nonce))
        return std::nullopt;

    std::string data(protectedData.size() - kOverhead, 0);
    const bool isGenuine =
        cipher.DecryptAndVerify(reinterpret_cast<byte*>(data.data()), BytesOf(encrypted) + data.size(), kTagSize,
                                BytesOf(nonce), kNonceSize, nullptr, 0, BytesOf(encrypted), data.size());
    return isGenuine ? std::optional(data) : std::nullopt;
}

bool Platform::IsProtectedData(std::string_view data) {
    return data.size() >= kOverhead && data.starts_with(kMark);
}
