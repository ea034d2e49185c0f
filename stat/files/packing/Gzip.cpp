#include "stat/files/packing/Gzip.h"

#include <cryptopp/gzip.h>

std::string Stat::Gzip(std::string_view bytes) {
    constexpr unsigned kLevel = 6, kWindowBits = 15;
    std::string packed;
    CryptoPP::Gzip gzip(new CryptoPP::StringSink(packed), kLevel, kWindowBits);
    gzip.Put(reinterpret_cast<const CryptoPP::byte*>(bytes.data()), bytes.size());
    gzip.MessageEnd();
    return packed;
}
