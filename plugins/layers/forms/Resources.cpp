#include "plugins/layers/forms/Resources.h"

#include "platform/programs/Libraries.h"
#include "platform/programs/Resources.h"

namespace LumoLayer {

HMODULE Module() {
    static const char inThisLibrary = 0;
    return Platform::ModuleAt(&inThisLibrary);
}

TPicture ResourcePicture(const std::wstring& name) {
    const auto bytes = Platform::ResourceBytes(Module(), name.c_str(), RT_RCDATA);
    return bytes.empty() ? nullptr : MakePicture({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

} // namespace LumoLayer
