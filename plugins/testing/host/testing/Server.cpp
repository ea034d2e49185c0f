// The test plug-in as a registered class, named "Test.Plugin".
//   server library   registers the library beside this program as that class
//   server program   registers this program
//   server unload    has the library unloaded if it may be, and uses an interface that it has declared
//   server           serves the library's objects on the bus, until its last client has gone

#include "api/idl/Library.h"
#include "platform/objects/BusServer.h"
#include "platform/objects/ClassLibraries.h"
#include "platform/objects/TypeLibrary.h"
#include "platform/settings/Registry.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Messages.h"

#include <unistd.h>

using namespace Platform;

namespace {

constexpr char kName[] = "Test.Plugin";
const std::wstring kClass = L"{7E3A1C54-92B0-4D6F-A8E1-5B7C0D2F4A96}";

void Register(const std::wstring& path, const std::wstring& text) {
    HKEY key = nullptr;
    const std::wstring fullPath = L"Software\\Classes\\" + path;
    const std::string bytes = ToUtf16Bytes(text + L'\0');
    if (RegCreateKeyExW(HKEY_CURRENT_USER, fullPath.c_str(), 0, nullptr, 0, KEY_WRITE, nullptr, &key, nullptr) ||
        RegSetValueExW(key, nullptr, 0, REG_SZ, reinterpret_cast<const BYTE*>(bytes.data()), DWORD(bytes.size())))
        throw std::runtime_error("can't register the class");
    RegCloseKey(key);
}

void Serve(const std::filesystem::path& library) {
    std::ofstream(library.parent_path() / "pid.txt") << getpid();
    AddTypeLibrary(VeskCore::GetTypeLibrary());

    const BusServer server(kName, {.factory = FactoryInLibrary(FromUtf8(library.native()), {}),
                                   .onLastClientGone = [] { PostQuitMessage(0); }});
    for (MSG message; GetMessageW(&message, nullptr, 0, 0) > 0;)
        DispatchMessageW(&message);
}

} // namespace

int main(int argc, char** argv) {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    const std::filesystem::path library = program.parent_path() / "Test.so";
    if (argc < 2) {
        Serve(library);
        return 0;
    }

    if (argv[1] == std::string_view("unload")) {
        FactoryInLibrary(FromUtf8(library.native()), {});
        CoFreeUnusedLibraries();
        return FindInterface("TestPluginApi.ITestPlugin")->members.empty();
    }

    Register(FromUtf8(kName) + L"\\CLSID", kClass);
    Register(L"CLSID\\" + kClass + L"\\VersionIndependentProgID", FromUtf8(kName));
    if (argv[1] == std::string_view("program"))
        return FAILED(BusServiceFile(kName, {program}).Write());
    Register(L"CLSID\\" + kClass + L"\\InprocServer32", FromUtf8(library.native()));
}
