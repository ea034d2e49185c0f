#pragma once

#include "core/crypto/SignedFile.h"
#include "update/packages/SignFileInfo.h"
#include "update/packages/files/Checkpoint.h"

namespace UpdateServerLib {

/// A ".delta" file whose signature was right and whose head was read; the constructor throws otherwise. It keeps no
/// file open.
class CDeltaFile : public SignUtility::CSignedFileBase {
public:
    CDeltaFile(const std::wstring& path, const std::string& key);

    const std::string& GetFullName() const { return m_fullName; }
    const std::string& GetSourcePackage() const { return m_sourcePackage; }
    const FileHashInfo& GetTargetFile() const { return m_targetFile; }

    /// Throws unless it is the file for which the delta was made.
    void CheckSourceFile(const std::wstring& sourcePath, const Checkpoint& checkpoint = {}) const;

    /// Writes the target, at most to the size that the head states; its digest is not checked (see RestorePackage).
    /// Meanwhile the diff lies beside the delta file, under its name with ".diff". A failure throws and leaves neither.
    void ApplyDeltaFile(const std::wstring& sourcePath, const std::wstring& targetPath,
                        const Checkpoint& checkpoint = {}) const;

private:
    std::wstring m_path;
    std::string m_fullName;
    std::string m_sourcePackage;
    FileHashInfo m_sourceFile;
    FileHashInfo m_targetFile;
    std::uint32_t m_diffOffset = 0;
};

} // namespace UpdateServerLib
