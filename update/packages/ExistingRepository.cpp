#include "update/packages/ExistingRepository.h"

#include "core/log/Log.h"
#include "update/packages/files/FileHelpers.h"

using namespace UpdateServerLib::V3;

namespace {
constexpr wchar_t kChannel[] = L"ExistingRepository";
}

ExistingRepository::ExistingRepository(std::wstring folder) : m_folder(std::move(folder)) {
    Scan(m_folder);
}

void ExistingRepository::Rescan() {
    m_packages.clear();
    Scan(m_folder);
}

ExistingRepository::SharedInfo ExistingRepository::Find(const std::string& name) const {
    const auto found = m_packages.find(name);
    return found != m_packages.end() ? found->second : nullptr;
}

ExistingRepository::Versions ExistingRepository::GetVersions(const std::string& fullName) const {
    const PackageParsedName given(fullName);
    const SharedInfo installed = Find(given.name);
    return installed ? Versions{given.version, installed->GetParsedName().version} : Versions{};
}

void ExistingRepository::Scan(const std::wstring& folder) {
    for (const auto& file : EnumFiles::EnumSubFiles(folder + L"*.mark", EnumFiles::Kind::Files))
        AddMark(folder + file.cFileName);
    for (const auto& subfolder : EnumFiles::EnumSubFiles(folder + L'*', EnumFiles::Kind::Folders))
        Scan(folder + subfolder.cFileName + L'\\');
}

void ExistingRepository::AddMark(const std::wstring& path) try {
    const auto mark = std::make_shared<const InfoFile>(InfoFile::OfInstalled(ReadWholeFile(path)));
    const PackageParsedName& found = mark->GetParsedName();

    SharedInfo& kept = m_packages.try_emplace(found.name, mark).first->second;
    const PackageVersion keptVersion = kept->GetParsedName().version;
    if (found.version > keptVersion)
        kept = mark;
    else if (found.version < keptVersion)
        VeskLog::Log<VeskLog::lvl::ERROR>(kChannel) << "Mark < оставлен" << found.name << ' ' << keptVersion.GetText()
                                                    << ", игнорируется " << found.version.GetText() << " : " << path;
} catch (const std::exception&) {
    VeskLog::Log<VeskLog::lvl::ERROR>(kChannel) << "Mark x ошибка обработки " << path;
}
