#include "core/system/SystemHelpers.h"

#include "core/fs/Operations.h"
#include "core/registry/RegistryRead.h"
#include "core/text/StringResource.h"
#include "platform/windows/MessageBox.h"

bool ReadRegisteredPath(const std::wstring& key, std::wstring& path) try {
    path = VeskCommon::RegistryRead(HKEY_CLASSES_ROOT, key).GetString(L"");
    if (path.starts_with(L'"')) {
        path.erase(0, 1);
        if (path.ends_with(L'"'))
            path.pop_back();
    }
    return !path.empty() && FileExists(path);
} catch (const std::exception&) {
    return false;
}

bool FindOldUpdateClientPath(std::wstring* path) {
    std::wstring found;
    if (!ReadRegisteredPath(kOldUpdateClientKey, found))
        return false;
    if (path)
        *path = std::move(found);
    return true;
}

bool UserHasAdminRights() {
    return IsUserAnAdmin();
}

bool MakeNullDaclSecurityAttributes(SECURITY_ATTRIBUTES& attributes, SECURITY_DESCRIPTOR& descriptor) {
    descriptor = {.Revision = SECURITY_DESCRIPTOR_REVISION, .DaclPresent = TRUE, .Dacl = nullptr};
    attributes = {.nLength = sizeof attributes, .lpSecurityDescriptor = &descriptor, .bInheritHandle = FALSE};
    return true;
}

int ShowResourceMessage(UINT textId, UINT captionId, const wchar_t* detail) {
    static const std::wstring caption = LoadStringResource(captionId);
    std::wstring text = LoadStringResource(textId);
    if (detail)
        text.append(L"\n\n").append(detail);
    return MessageBoxW(nullptr, text.c_str(), caption.c_str(), MB_OK | MB_TASKMODAL | MB_ICONWARNING);
}
