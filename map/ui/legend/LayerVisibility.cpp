#include "map/ui/legend/LayerVisibility.h"

#include "core/registry/SettingsKeys.h"

namespace {

std::wstring Section() {
    return std::wstring(VeskCommon::kCommonSection) + L"\\LayerVisibility";
}

} // namespace

bool ReadLayerVisibleState(const std::wstring& name) try {
    return VeskCommon::OpenSettingsKeyRead(Section())->GetDword(name, 1) != 0;
} catch (const std::exception&) {
    return true;
}

void WriteLayerVisibleState(const std::wstring& name, bool visible) {
    const auto key = VeskCommon::OpenSettingsKeyWrite(Section());
    if (visible)
        key->DeleteValue(name);
    else
        key->SetDword(name, 0);
}
