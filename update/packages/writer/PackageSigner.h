#pragma once

#include <filesystem>
#include <iosfwd>
#include <memory>
#include <string>

namespace UpdateServerLib {

/// Makes signed files. The same key and data give the same bytes.
class PackageSigner {
public:
    /// Throws unless the file holds a private RSA key of 1024 bits in PEM form, not encrypted.
    explicit PackageSigner(const std::filesystem::path& keyFile);
    ~PackageSigner();

    /// The line, with its line feed, that signs the rest of the stream.
    std::string MakeSignatureLine(std::istream& data) const;
    /// The text behind its signature line.
    std::string Sign(const std::string& text) const;

private:
    struct Key;
    std::unique_ptr<Key> m_key;
};

} // namespace UpdateServerLib
