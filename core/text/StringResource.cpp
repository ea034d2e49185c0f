#include "core/text/StringResource.h"

#include "platform/programs/Resources.h"

std::wstring LoadStringResource(UINT id, HMODULE module) {
    return Platform::ResourceText(module, id);
}
