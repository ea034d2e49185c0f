#include "update/http/engine/AuthObjects.h"

#include "core/text/Utf8.h"
#include "platform/net/NtlmLogon.h"
#include "update/http/engine/CUpdAtlExHttpClientT.h"
#include "update/http/engine/HttpText.h"

#include <cryptopp/base64.h>

namespace UpdATLEx {
namespace {

constexpr std::string_view kNtlm = "NTLM ";
constexpr std::string_view kBasic = "Basic ";
constexpr std::size_t kLongestCredentials = 511;

std::string Through(CryptoPP::BufferedTransformation&& coder, std::string_view bytes) {
    std::string result;
    coder.Attach(new CryptoPP::StringSink(result));
    coder.PutMessageEnd(reinterpret_cast<const CryptoPP::byte*>(bytes.data()), bytes.size());
    return result;
}

std::string Authorization(std::string_view scheme, std::string_view bytes) {
    return std::string(scheme) + Through(CryptoPP::Base64Encoder(nullptr, false), bytes);
}

/// Empty when the proxy has sent none.
std::string NtlmChallengeOf(const HttpResponse& response) {
    for (const std::string_view value : response.FindHeaders("Proxy-Authenticate")) {
        if (EqualAsciiNoCase(value.substr(0, kNtlm.size()), kNtlm))
            return Through(CryptoPP::Base64Decoder(), value.substr(kNtlm.size()));
    }
    return {};
}

/// The realm plays no part, and may be left out; but the word alone is no sound challenge.
bool ReadRealm(std::string_view challenge) {
    constexpr std::string_view kRealm = "realm";
    const std::string_view rest = TrimBlanks(challenge.substr(kBasic.size() - 1));
    return !EqualAsciiNoCase(rest.substr(0, kRealm.size()), kRealm) ||
           TrimBlanks(rest.substr(kRealm.size())).starts_with('=');
}

} // namespace

/// The proxy ties its challenge to the connection, which must therefore outlast the first message.
bool CNTLMAuthObject::Authenticate(CUpdAtlExHttpClientT& client, std::string_view) {
    NtlmLogon logon(client.GetProxyHost());
    const std::optional<std::string> first = logon.NextMessage({});
    if (!first || !client.Retry(Authorization(kNtlm, *first), true))
        return false;
    if (client.GetResponse().status != HttpStatus::kProxyAuthenticationRequired)
        return true;

    const std::string challenge = NtlmChallengeOf(client.GetResponse());
    const std::optional<std::string> second = challenge.empty() ? std::nullopt : logon.NextMessage(challenge);
    return second && client.Retry(Authorization(kNtlm, *second), false);
}

bool CBasicAuthObject::Authenticate(CUpdAtlExHttpClientT& client, std::string_view challenge) {
    client.Close();
    return ReadRealm(challenge) && Utf8ToWide(m_credentials).size() <= kLongestCredentials &&
           client.Retry(Authorization(kBasic, m_credentials), false);
}

} // namespace UpdATLEx
