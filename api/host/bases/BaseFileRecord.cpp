#include "api/host/bases/BaseFileRecord.h"

#include "core/file/UniqueHandle.h"
#include "core/fs/Path.h"
#include "core/system/Module.h"
#include "core/text/RussianCase.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace {

std::wstring CompleteAgainstProgram(std::wstring text) {
    std::ranges::replace(text, L'\\', L'/');
    if (!Tesvil::fs::path(text, Tesvil::fs::NoNameCheck).is_complete())
        text = ProgramFolder() + L"/" + text;
    return Platform::AskText(
        [&](DWORD size, wchar_t* buffer) { return GetFullPathNameW(text.c_str(), size, buffer, nullptr); });
}

} // namespace

BaseFileRecord::BaseFileRecord(std::wstring path) : m_path(std::move(path)) {
    std::wstring fullPath = CompleteAgainstProgram(m_path);
    const Tesvil::unique_handle file(CreateFileW(fullPath.c_str(), 0,
                                                 FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                                                 OPEN_EXISTING, 0, nullptr));
    if (GetFileInformationByHandle(file.get(), &m_information))
        m_fullPath = std::move(fullPath);
}

bool BaseFileRecord::IsPath(std::wstring_view text) const {
    return EqualNoCase(m_path, text);
}
