#include "api/host/CommandLine.h"

#include "api/util/ApiCall.h"
#include "core/fs/Operations.h"
#include "platform/files/Files.h"
#include "platform/objects/Object.h"

#include <deque>

using VeskCore::ICommandLine;

namespace VeskUtil {
namespace {

class VeskCommandLine final : public Object<ICommandLinePriv> {
public:
    HRESULT get_ArgumentCount(LONG* count) override {
        return ApiResult(count, [&] { return static_cast<LONG>(m_arguments.size()); });
    }

    HRESULT get_ArgumentValue(LONG position, VARIANT* value) override {
        return ApiResult(value, [&] {
            RequireArgument(position >= 0 && position < std::ssize(m_arguments));
            return m_arguments[position];
        });
    }

    Variant Front() const override { return m_arguments.empty() ? Variant() : m_arguments.front(); }

    void PopFront() override {
        if (!m_arguments.empty())
            m_arguments.pop_front();
    }

    void PushBack(const VARIANT& argument) override { m_arguments.emplace_back(argument); }

private:
    std::deque<Variant> m_arguments;
};

} // namespace
} // namespace VeskUtil

ComPtr<VeskUtil::ICommandLinePriv> CreateCommandLineInstance() {
    return MakeObject<VeskUtil::VeskCommandLine>();
}

ComPtr<VeskUtil::ICommandLinePriv> CreateCommandLineObject(std::wstring_view text) {
    const auto commandLine = CreateCommandLineInstance();
    std::wstring token;
    const auto endToken = [&] {
        if (!token.empty())
            commandLine->PushBack(Variant(std::exchange(token, {})));
    };

    bool inQuotes = false;
    for (const wchar_t character : text) {
        if (character == L'"')
            inQuotes = !inQuotes;
        else if (character == L' ' && !inQuotes)
            endToken();
        else
            token += character;
    }
    endToken();
    return commandLine;
}

ComPtr<VeskUtil::ICommandLinePriv> CopyCommandLine(ICommandLine* source) {
    if (!source)
        return nullptr;
    const auto copy = CreateCommandLineInstance();
    for (LONG position = 0, count = Ask(source, &ICommandLine::get_ArgumentCount); position < count; ++position)
        copy->PushBack(Ask(source, &ICommandLine::get_ArgumentValue, position));
    return copy;
}

std::wstring CompleteCityPath(const std::wstring& text) {
    const DWORD attributes = GetFileAttributesW(text.c_str());
    if (attributes == INVALID_FILE_ATTRIBUTES || attributes & FILE_ATTRIBUTE_DIRECTORY)
        return text;
    return Tesvil::fs::system_complete({text, Tesvil::fs::NoNameCheck}).string();
}
