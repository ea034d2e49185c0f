#pragma once

#include <iosfwd>
#include <string>

// A signed file is one signature line (SignatureTemplate.h), a line feed, and the signed data. A key is the hexadecimal
// text of an RSA public key in X.509 DER form.

/// Whether the signature (PKCS#1 v1.5 over SHA-256, hexadecimal) is that of the rest of the stream. It is never that of
/// an empty key; a malformed one throws.
bool VerifyFileSignature(const std::string& key, std::istream& data, const std::string& signature);

/// Whether that is a key whose signatures fit into a signature line.
bool IsSigningKey(const std::string& key);

/// Throws Tesvil::exception unless the line is well-formed and signs the rest of the stream.
void CheckSignLine(const std::string& key, std::istream& data, const std::string& line);

namespace SignUtility {

/// Exists only for a file whose signature was right when it was read; the constructors throw otherwise.
class CSignedFileBase {
public:
    /// Its errors are Tesvil::exception and end with the path. The file is closed again.
    CSignedFileBase(const std::string& path, const std::string& key);
    /// Reads from the stream's position to its end.
    CSignedFileBase(std::istream& stream, const std::string& key);
    virtual ~CSignedFileBase() = default;

    /// Empty for a stream.
    const std::string& Path() const { return m_path; }
    /// The offset of the signed data.
    unsigned HeaderLength() const { return static_cast<unsigned>(m_line.size()) + 1; }

private:
    void Check(std::istream& stream, const std::string& key);

    std::string m_path;
    std::string m_line;
};

} // namespace SignUtility
