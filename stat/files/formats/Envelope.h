#pragma once

#include <optional>
#include <string>
#include <string_view>

// What table files and organisation files have in common (../README.md).

namespace Stat {

constexpr std::size_t kChecksumSize = 4;

/// The CRC-32 of the bytes, and the bytes.
std::string WithChecksum(std::string_view bytes);
/// The bytes again; nothing when they do not match the checksum.
std::optional<std::string_view> WithoutChecksum(std::string_view block);

/// A file's two parts, as they follow its magic and their sizes.
struct Envelope {
    /// With its checksum.
    std::string_view header;
    std::string_view data;
};

/// Nothing when the sizes do not fit the file.
std::optional<Envelope> OpenEnvelope(std::string_view afterMagic);
std::string MakeEnvelope(std::string_view magic, std::string_view payload, std::string_view data);

} // namespace Stat
