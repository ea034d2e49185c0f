#include "update/packages/UnpackPackage.h"

#include "core/Exceptions.h"
#include "core/file/UniqueHandle.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/text/Conversion.h"
#include "platform/files/FileInformation.h"
#include "update/packages/PackageMark.h"
#include "update/packages/files/GunzipFile.h"

namespace UpdateServerLib {
namespace {

[[noreturn]] void ThrowMismatch(const std::wstring& packagePath) {
    throw Tesvil::exception("Пакет не соответствует sign-файлу: " + WideToAnsi(packagePath));
}

bool PutOnDisk(const std::wstring& path) {
    const Tesvil::unique_handle file(
        CreateFileW(path.c_str(), GENERIC_WRITE, 0, nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr));
    return file.get() != INVALID_HANDLE_VALUE && FlushFileBuffers(file.get());
}

template <class Writer>
void MakePackage(const std::wstring& packagePath, const std::string& fullName, const SignFileInfo& sign,
                 const Checkpoint& checkpoint, Writer write) {
    const std::wstring unfinished = packagePath + kUnfinishedSuffix;
    SilentScopedDeleteFiles guard;
    guard.Add(unfinished);

    write(unfinished);
    if (!sign.VerifyDataFile(unfinished, checkpoint))
        ThrowMismatch(packagePath);
    if (!HoldsPackage(unfinished, fullName))
        throw Tesvil::exception("Под этим именем пришёл другой пакет: " + fullName);
    if (!PutOnDisk(unfinished) || !MoveFileExW(unfinished.c_str(), packagePath.c_str(), MOVEFILE_REPLACE_EXISTING))
        throw Tesvil::exception("Невозможно сохранить пакет: " + WideToAnsi(packagePath));
    guard.Dismiss();
}

} // namespace

void UnpackPackage(const std::wstring& packedPath, const std::wstring& packagePath, const std::string& fullName,
                   const SignFileInfo& sign, const Checkpoint& checkpoint) {
    MakePackage(packagePath, fullName, sign, checkpoint,
                [&](const std::wstring& path) { GunzipFile(packedPath, path, sign.GetContent().size, checkpoint); });
}

void RestorePackage(const CDeltaFile& delta, const std::wstring& sourcePath, const std::wstring& packagePath,
                    const std::string& fullName, const SignFileInfo& sign, const Checkpoint& checkpoint) {
    const FileHashInfo& promised = delta.GetTargetFile();
    if (promised.size != sign.GetContent().size || promised.hashValue != sign.GetContent().hashValue)
        ThrowMismatch(packagePath);

    MakePackage(packagePath, fullName, sign, checkpoint,
                [&](const std::wstring& path) { delta.ApplyDeltaFile(sourcePath, path, checkpoint); });
}

} // namespace UpdateServerLib
