#include "plugins/notes/controls/Resources.h"

#include "api/idl/Factory.h"
#include "api/util/ApiCall.h"
#include "platform/objects/SafeArray.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/Resources.h"

using namespace VeskCore;

namespace LumoNotes {

HMODULE Module() {
    static const char anchor = 0;
    return Platform::ModuleAt(&anchor);
}

std::wstring LoadResourceString(UINT number) {
    return Platform::ResourceText(Module(), number);
}

ComPtr<IRaster> LoadPngRaster(IBaseViewThread* view, int number, const wchar_t* type) {
    const auto bytes = Platform::ResourceBytes(Module(), MAKEINTRESOURCEW(static_cast<WORD>(number)), type);
    if (bytes.empty())
        return nullptr;
    const std::unique_ptr<SAFEARRAY, decltype(&SafeArrayDestroy)> array(
        SafeArrayCreateVector(VT_UI1, 0, static_cast<ULONG>(bytes.size())), SafeArrayDestroy);
    void* data = nullptr;
    ThrowIfFailed(SafeArrayAccessData(array.get(), &data));
    std::ranges::copy(bytes, static_cast<BYTE*>(data));
    return Ask(Ask(view, &IBaseViewThread::get_Factory), &IVeskObjectFactory::CreateRasterFromMemory, array.get());
}

} // namespace LumoNotes
