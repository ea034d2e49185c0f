#include "core/system/testing/ModuleWithVersion.h"

#include <elf.h>

using namespace std::literals;

std::string Testing::ModuleWithVersion(std::string_view translations, char major) {
    const std::string names = "\0.vesk.version\0"s;
    const std::string version = "\2\0"s.append({major, 0}).append("\4\0\3\0\6\0\5\0\10\0\7\0"s).append(translations);
    struct {
        Elf64_Ehdr file{.e_ident = {0x7F, 'E', 'L', 'F', ELFCLASS64}, .e_shoff = sizeof file, .e_shnum = 2};
        Elf64_Shdr sections[2];
    } head;
    head.sections[0] = {.sh_offset = sizeof head, .sh_size = names.size()};
    head.sections[1] = {.sh_name = 1, .sh_offset = sizeof head + names.size(), .sh_size = version.size()};
    return std::string(reinterpret_cast<const char*>(&head), sizeof head) + names + version;
}
