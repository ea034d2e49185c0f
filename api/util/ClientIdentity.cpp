#include "api/util/ClientIdentity.h"

#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "strings/ProxyLoginText.h"

std::wstring COMClientInternal::GetProxyAuthPrompt() const {
    return LoadStringResource(ProxyLoginText::kForProgram);
}

std::wstring COMClientPlugin::GetProxyAuthPrompt() const {
    std::wstring prompt = LoadStringResource(ProxyLoginText::kForPlugin);
    ReplaceAll(prompt, L"{plugin_name}", m_name);
    return prompt;
}
