#include "platform/programs/Version.h"

#include "platform/files/Paths.h"
#include "platform/programs/EmbeddedResources.h"
#include "platform/system/Errors.h"

#include <cstring>
#include <elf.h>
#include <fstream>
#include <optional>

using namespace Platform;

namespace {

// A block is the size of the module's version section as a DWORD, then that section.
constexpr std::size_t kLargestSection = 0xFFFF;
constexpr std::size_t kTranslationSize = 2 * sizeof(WORD);

bool ReadAt(std::istream& file, std::uint64_t offset, void* buffer, std::size_t size) {
    file.clear();
    return file.seekg(static_cast<std::streamoff>(offset)).read(static_cast<char*>(buffer), size).good();
}

std::optional<Elf64_Shdr> FindSection(std::istream& file, std::string_view wanted) {
    Elf64_Ehdr header;
    if (!ReadAt(file, 0, &header, sizeof header) || std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 ||
        header.e_ident[EI_CLASS] != ELFCLASS64)
        return std::nullopt;
    const auto readSection = [&](unsigned index, Elf64_Shdr& section) {
        return ReadAt(file, header.e_shoff + index * sizeof section, &section, sizeof section);
    };
    Elf64_Shdr names, section;
    if (!readSection(header.e_shstrndx, names))
        return std::nullopt;
    std::string name(wanted.size() + 1, 0);
    for (unsigned index = 0; index < header.e_shnum && readSection(index, section); ++index)
        if (ReadAt(file, names.sh_offset + section.sh_name, name.data(), name.size()) && name.c_str() == wanted)
            return section;
    return std::nullopt;
}

/// Empty on failure.
std::string ReadBlock(const wchar_t* path) {
    std::ifstream file(NativePath(path), std::ios::binary);
    SetLastError(file ? ERROR_RESOURCE_DATA_NOT_FOUND : ERROR_FILE_NOT_FOUND);
    const auto section = FindSection(file, Resources::kVersionSection);
    if (!section || section->sh_size < sizeof(VS_FIXEDFILEINFO) || section->sh_size > kLargestSection)
        return {};
    const auto size = static_cast<DWORD>(section->sh_size);
    std::string block(sizeof size + size, 0);
    std::memcpy(block.data(), &size, sizeof size);
    if (!ReadAt(file, section->sh_offset, block.data() + sizeof size, size))
        return {};
    SetLastError(ERROR_SUCCESS);
    return block;
}

} // namespace

DWORD GetFileVersionInfoSizeW(const wchar_t* path, DWORD*) {
    return static_cast<DWORD>(ReadBlock(path).size());
}

BOOL GetFileVersionInfoW(const wchar_t* path, DWORD, DWORD size, void* block) {
    const std::string bytes = ReadBlock(path);
    if (bytes.empty())
        return FALSE;
    if (bytes.size() > size)
        return Fail(ERROR_INSUFFICIENT_BUFFER);
    std::memcpy(block, bytes.data(), bytes.size());
    return TRUE;
}

BOOL VerQueryValueW(const void* block, const wchar_t* name, const void** value, UINT* size) {
    DWORD sectionSize;
    std::memcpy(&sectionSize, block, sizeof sectionSize);
    const BYTE* fixed = static_cast<const BYTE*>(block) + sizeof sectionSize;
    const std::size_t translations = (sectionSize - sizeof(VS_FIXEDFILEINFO)) / kTranslationSize;

    if (name == std::wstring_view(L"\\")) {
        *value = fixed;
        *size = sizeof(VS_FIXEDFILEINFO);
        return TRUE;
    }
    if (name != std::wstring_view(L"\\VarFileInfo\\Translation") || translations == 0)
        return Fail(ERROR_RESOURCE_NAME_NOT_FOUND);
    *value = fixed + sizeof(VS_FIXEDFILEINFO);
    *size = static_cast<UINT>(translations * kTranslationSize);
    return TRUE;
}
