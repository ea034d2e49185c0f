// vesk-run LIBRARY,FUNCTION [ARGUMENT...]: calls a function that a plug-in's library exports for other programs. It has
// no parameters, and finds the arguments in the command line. The library's path counts from this program's folder.

#include "platform/files/Paths.h"
#include "platform/programs/Libraries.h"
#include "platform/text/CodePages.h"

#include <filesystem>
#include <iostream>

namespace {

int Fail(const std::string& reason) {
    std::cerr << "vesk-run: " << reason << '\n';
    return 1;
}

} // namespace

int main(int argc, char** argv) {
    const std::string target = argc > 1 ? argv[1] : "";
    const std::size_t comma = target.rfind(',');
    if (comma == std::string::npos) {
        std::cerr << "usage: vesk-run LIBRARY,FUNCTION [ARGUMENT...]\n";
        return 2;
    }

    const std::filesystem::path program = Platform::ToUtf8(
        Platform::AskText([](DWORD size, wchar_t* path) { return GetModuleFileNameW(nullptr, path, size); }));
    const std::wstring library = Platform::FromUtf8((program.parent_path() / target.substr(0, comma)).native());
    const HMODULE module = LoadLibraryW(library.c_str());
    if (!module)
        return Fail(Platform::ToUtf8(library + L": " + Platform::LastLoadFailure()));
    const auto function = reinterpret_cast<void (*)()>(GetProcAddress(module, target.c_str() + comma + 1));
    if (!function)
        return Fail("the library has no function " + target.substr(comma + 1));
    function();
}
