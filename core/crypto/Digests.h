#pragma once

#include <functional>
#include <string>
#include <string_view>

/// SHA-256 as 64 lower-case hexadecimal digits. A file that cannot be read throws.
/// `checkpoint`, if any, is called after each megabyte of the file, and may end the work by throwing.
std::string Sha256Hex(const std::string& path, const std::function<void()>& checkpoint = {});
std::string Sha256HexOfString(std::string_view bytes);

/// That many unpredictable bytes as lower-case hexadecimal digits.
std::string HexEncode(std::size_t count);

/// Decompresses a raw DEFLATE stream, without zlib or gzip header. Throws when it is damaged or cut off.
std::string InflateBytes(const void* bytes, std::size_t size);

/// Encrypts and authenticates the text; the result is upper-case hexadecimal and is kept in users' settings.
std::string EncryptString(std::string_view plain, std::string_view passphrase);

/// Throws when the passphrase is wrong or the text has been changed.
std::string DecryptString(std::string_view hex, std::string_view passphrase);
