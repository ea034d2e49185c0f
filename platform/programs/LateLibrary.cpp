#include "platform/programs/LateLibrary.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <filesystem>
#include <stdexcept>

namespace Platform {
namespace {

void* Require(void* found) {
    return found ? found : throw std::runtime_error(dlerror());
}

std::string PathOfOwn(const std::string& name) {
    Dl_info platform{};
    dladdr(reinterpret_cast<const void*>(&Require), &platform);
    return std::filesystem::path(platform.dli_fname).replace_filename("libvesk-" + name + ".so");
}

} // namespace

LateLibrary::LateLibrary(const char* name) : m_library(Require(dlopen(name, RTLD_LAZY))) {}

LateLibrary::Symbol LateLibrary::operator[](const char* symbol) const {
    return {Require(dlsym(m_library, symbol))};
}

OwnLateLibrary::OwnLateLibrary(const std::string& name)
    : m_path(PathOfOwn(name)), m_file(open(m_path.c_str(), O_RDONLY | O_CLOEXEC)) {}

LateLibrary OwnLateLibrary::Load() const {
    const std::string kept = "/proc/self/fd/" + std::to_string(m_file);
    return LateLibrary(std::filesystem::exists(kept) ? kept.c_str() : m_path.c_str());
}

} // namespace Platform
