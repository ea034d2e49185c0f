#include "update/engine/store/FilesForRoot.h"

#include "platform/files/Drives.h"
#include "platform/files/Paths.h"
#include "update/packages/files/PlainFiles.h"

#include <fstream>

namespace UpdateUtil {

FilesForRoot::FilesForRoot(const std::wstring& package, const std::wstring& sign, const std::wstring& log)
    : m_usersLog(log),
      m_folder(Platform::IsClosedToRoot(package) ? std::optional<Platform::TempFolder>(std::in_place, kHandOverFolder)
                                                 : std::nullopt),
      package(HandOver(package)), sign(HandOver(sign)), log(InFolder(log)) {}

FilesForRoot::~FilesForRoot() {
    if (m_folder && !log.empty())
        std::ofstream(Platform::NativePath(m_usersLog), std::ios::app)
            << std::ifstream(Platform::NativePath(log)).rdbuf();
}

std::wstring FilesForRoot::InFolder(const std::wstring& file) const {
    return m_folder && !file.empty() ? m_folder->Path() + file.substr(file.find_last_of(L"/\\")) : file;
}

std::wstring FilesForRoot::HandOver(const std::wstring& file) const {
    using namespace UpdateServerLib;
    const std::wstring place = InFolder(file);
    if (m_folder) {
        const Platform::Descriptor source = OpenPlainFile(Platform::NativePath(file));
        CopyPart(source, 0, SizeOf(source), Platform::NativePath(place), kPrivateMode);
    }
    return place;
}

} // namespace UpdateUtil
