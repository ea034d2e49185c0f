#include "api/util/ClientIdentity.h"

#include "core/text/Replace.h"
#include "core/text/StringResource.h"

namespace {

constexpr UINT kPluginProxyPrompt = 566;
constexpr UINT kProgramProxyPrompt = 719;

} // namespace

std::wstring COMClientInternal::GetProxyAuthPrompt() const {
    return LoadStringResource(kProgramProxyPrompt);
}

std::wstring COMClientPlugin::GetProxyAuthPrompt() const {
    std::wstring prompt = LoadStringResource(kPluginProxyPrompt);
    ReplaceAll(prompt, L"{plugin_name}", m_name);
    return prompt;
}
