#include "plugins/layers/kml/TKMZHelper.h"

#include "platform/system/CodePages.h"
#include "platform/system/FileContent.h"
#include "platform/system/FileDraft.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "plugins/layers/kml/Pictures.h"
#include "plugins/layers/kml/TextValues.h"

#include <fstream>

#include <zip.h>

using Platform::NativePath;

namespace LumoLayer {
namespace {

constexpr const char* kDocument = "doc.kml";
constexpr const char* kFiles = "files/";
const std::wstring kDescription = L"_HTMLDESC_";

/// What each file counts at least, or else an archive could hold any number of empty ones.
constexpr std::uint64_t kBlock = 4096;

struct ZipDeleter {
    void operator()(zip* archive) const { zip_discard(archive); }
    void operator()(zip_file* file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip, ZipDeleter>;

/// Takes what it unpacks from `room`, and fails when there is not enough.
bool Unpack(zip_file* file, std::ostream& target, std::uint64_t& room) {
    char block[kBlock];
    while (room >= kBlock) {
        room -= kBlock;
        const zip_int64_t count = zip_fread(file, block, sizeof block);
        if (count <= 0)
            return count == 0 && target.flush();
        target.write(block, count);
    }
    return false;
}

bool Extract(zip* archive, std::uint64_t index, const std::wstring& path, std::uint64_t& room) {
    const std::unique_ptr<zip_file, ZipDeleter> file(zip_fopen_index(archive, index, 0));
    if (!file)
        return false;
    std::ofstream target(NativePath(path), std::ios::binary);
    return Unpack(file.get(), target, room) || (DeleteFileW(path.c_str()), false);
}

bool AddToArchive(zip* archive, const std::wstring& path, const std::string& name) {
    zip_source* source = zip_source_file(archive, NativePath(path).c_str(), 0, -1);
    const zip_int64_t index = source ? zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0)
        zip_source_free(source);
    return index >= 0 && zip_set_file_compression(archive, index, ZIP_CM_DEFLATE, 9) == 0;
}

} // namespace

TKMZHelper::TKMZHelper(std::wstring folder) : m_folder(std::move(folder)) {
    if (m_folder.empty() || !CreateDirectoryW(StagedFile({}).c_str(), nullptr))
        throw std::runtime_error("no folder for temporary files");
}

bool TKMZHelper::Open(const std::wstring& archivePath, std::uint64_t room) {
    Clear();
    const Archive archive(zip_open(NativePath(archivePath).c_str(), ZIP_RDONLY, nullptr));
    const zip_int64_t document = archive ? zip_name_locate(archive.get(), kDocument, ZIP_FL_NOCASE) : -1;
    if (document < 0)
        return false;
    PrepareDocFile();
    if (!Extract(archive.get(), document, m_docFile, room))
        return false;
    ExtractOthers(archive.get(), document, room);
    return true;
}

void TKMZHelper::ExtractOthers(zip* archive, std::int64_t document, std::uint64_t room) {
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    for (zip_int64_t index = 0; index < count && room >= kBlock; ++index) {
        const char* path = index != document ? zip_get_name(archive, index, 0) : nullptr;
        const std::wstring name = ExtractBareFileName(Platform::FromUtf8(path ? path : ""));
        if (!name.empty() && Extract(archive, index, StagedFile(name), room))
            m_names.insert(name);
    }
}

void TKMZHelper::Clear() {
    for (const std::wstring& name : m_names)
        DeleteFileW(StagedFile(name).c_str());
    m_names.clear();
    if (!m_docFile.empty())
        DeleteFileW(m_docFile.c_str());
    m_docFile.clear();
}

void TKMZHelper::PrepareDocFile() {
    Clear();
    m_docFile = m_folder + L"/KMLDoc__.kml";
}

bool TKMZHelper::AddFile(const std::wstring& sourcePath, const std::wstring& name) {
    const std::wstring bareName = ExtractBareFileName(name);
    if (bareName.empty() || !CopyPicture(sourcePath, StagedFile(bareName)))
        return false;
    m_names.insert(bareName);
    return true;
}

std::wstring TKMZHelper::AddDescriptionPicture(const std::wstring& path) {
    const std::wstring bareName = ExtractBareFileName(path);
    std::wstring name = bareName;
    // Pictures from several folders may have one name.
    for (int copy = 2; m_names.contains(kDescription + name); ++copy) {
        if (Platform::ReadFileContent(StagedFile(kDescription + name)) == Platform::ReadFileContent(path))
            return name;
        name = std::to_wstring(copy) + L"_" + bareName;
    }
    return AddFile(path, kDescription + name) ? name : path;
}

std::wstring TKMZHelper::CopyEmbeddedFiles(const std::wstring& sourceName, const std::wstring& destFolder,
                                           bool replaces) const {
    std::wstring start = sourceName;
    const auto copyOf = [&](const std::wstring& name) {
        return destFolder + start + name.substr(kDescription.size() - 1);
    };
    const auto isTaken = [&](const std::wstring& name) {
        const auto other = name.starts_with(kDescription) ? Platform::ReadFileContent(copyOf(name)) : std::nullopt;
        return other && other != Platform::ReadFileContent(StagedFile(name));
    };
    for (int copy = 2; !replaces && std::ranges::any_of(m_names, isTaken); ++copy)
        start = std::to_wstring(copy) + L'_' + sourceName;

    for (const std::wstring& name : m_names) {
        if (name.starts_with(kDescription))
            CopyContent(StagedFile(name), copyOf(name));
        else if (!sourceName.empty() && name.starts_with(sourceName))
            CopyContent(StagedFile(name), destFolder + name);
    }
    return start;
}

bool TKMZHelper::SaveKMZ(const std::wstring& archivePath) {
    const bool isSaved = Pack(archivePath);
    Clear();
    return isSaved;
}

std::wstring TKMZHelper::StagedFile(const std::wstring& name) const {
    return m_folder + L"/KMZHelperFiles/" + name;
}

bool TKMZHelper::Pack(const std::wstring& archivePath) const {
    Platform::FileDraft draft(archivePath);
    if (draft.Path().empty())
        return false;
    Archive archive(zip_open(NativePath(draft.Path()).c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr));
    const auto add = [&](const std::wstring& name) {
        return AddToArchive(archive.get(), StagedFile(name), kFiles + Platform::ToUtf8(name));
    };
    if (!archive || !AddToArchive(archive.get(), m_docFile, kDocument) || !std::ranges::all_of(m_names, add) ||
        zip_close(archive.get()) != 0)
        return false;
    archive.release(); // closing has freed it
    return draft.Commit();
}

} // namespace LumoLayer
