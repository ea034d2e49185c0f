#pragma once

#include <cstddef>

namespace UpdateServerLib {

constexpr std::size_t kTarBlockSize = 512;

/// What a ustar file has before each entry's bytes, which fill whole blocks. Numbers are octal texts. Two blocks of
/// zeros end the file.
struct TarHeader {
    static constexpr char kFile = '0', kFolder = '5';

    char name[100];
    char mode[8], owner[8], group[8], size[12], time[12], checksum[8];
    char type;
    char linkName[100];
    char magic[6], version[2];
    char ownerName[32], groupName[32], deviceMajor[8], deviceMinor[8];
    char prefix[155];
    char padding[12];
};
static_assert(sizeof(TarHeader) == kTarBlockSize);

/// The sum of all bytes, which counts its own field as spaces.
inline unsigned TarChecksum(TarHeader header) {
    for (char& c : header.checksum)
        c = ' ';
    unsigned sum = 0;
    const auto* bytes = reinterpret_cast<const unsigned char*>(&header);
    for (std::size_t i = 0; i < sizeof header; ++i)
        sum += bytes[i];
    return sum;
}

} // namespace UpdateServerLib
