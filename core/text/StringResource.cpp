#include "core/text/StringResource.h"

#include "platform/system/Resources.h"

std::wstring LoadStringResource(UINT id, HMODULE module) {
    return Platform::ResourceText(module, id);
}
