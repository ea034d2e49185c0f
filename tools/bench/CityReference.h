#pragma once

#include "api/host/RootObject.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "core/text/Conversion.h"
#include "tools/bench/Benchmark.h"

#include <filesystem>

namespace Bench {

/// The city as the program's root knows it. A view that is opened by the file's path alone lacks what plug-ins ask for:
/// they fail to start, and then say so in a dialog.
inline ComPtr<VeskCore::IBaseReference> ReferenceTo(const City& city) {
    using namespace VeskCore;
    const std::wstring path = AnsiToWide(std::filesystem::absolute(city.path).native());
    return Ask(Ask(CreateInternalRoot(), &IVesk::get_BaseCollection), &IBaseCollection::FindBase, path);
}

} // namespace Bench
