#include "plugins/shared/server/RegistrationScript.h"

#include "platform/files/Paths.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/Resources.h"
#include "platform/settings/RegistryBatch.h"
#include "platform/text/CodePages.h"

#include <boost/algorithm/string/replace.hpp>

HRESULT RunRegistrationScript(HMODULE module, const wchar_t* name,
                              HRESULT (ATL::CRegObject::*run)(std::wstring_view) const) {
    std::wstring path =
        Platform::AskText([&](DWORD size, wchar_t* buffer) { return GetModuleFileNameW(module, buffer, size); });
    boost::replace_all(path, L"'", L"''");

    ATL::CRegObject registrar;
    registrar.AddReplacement(L"MODULE", path);
    registrar.AddReplacement(L"MODULE_DIR", path.substr(0, path.rfind(L'/')));
    const auto script = Platform::ResourceBytes(module, name, L"REGISTRY");
    // Each start writes it all.
    Platform::RegistryBatch batch;
    const HRESULT result =
        (registrar.*run)(Platform::FromUtf8({reinterpret_cast<const char*>(script.data()), script.size()}));
    return FAILED(result) ? result : HRESULT_FROM_WIN32(batch.Commit());
}
