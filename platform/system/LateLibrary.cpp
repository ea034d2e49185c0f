#include "platform/system/LateLibrary.h"

#include <dlfcn.h>
#include <filesystem>
#include <stdexcept>

namespace Platform {
namespace {

void* Require(void* found) {
    return found ? found : throw std::runtime_error(dlerror());
}

} // namespace

LateLibrary::LateLibrary(const char* name) : m_library(Require(dlopen(name, RTLD_LAZY))) {}

LateLibrary LateLibrary::Own(const std::string& name) {
    Dl_info platform{};
    dladdr(reinterpret_cast<const void*>(&Require), &platform);
    return LateLibrary(std::filesystem::path(platform.dli_fname).replace_filename("libvesk-" + name + ".so").c_str());
}

LateLibrary::Symbol LateLibrary::operator[](const char* symbol) const {
    return {Require(dlsym(m_library, symbol))};
}

} // namespace Platform
