#include "update/http/engine/AuthObjects.h"

#include "core/text/Utf8.h"
#include "platform/net/NtlmLogon.h"
#include "update/http/engine/CUpdAtlExHttpClientT.h"
#include "update/http/engine/HttpText.h"

#define CRYPTOPP_ENABLE_NAMESPACE_WEAK 1 // that is how proxies ask for it
#include <cryptopp/base64.h>
#include <cryptopp/hex.h>
#include <cryptopp/md5.h>
#include <cryptopp/osrng.h>
#include <cryptopp/sha.h>

#include <map>
#include <sstream>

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

/// The parameters of a challenge, by their names in small letters.
std::map<std::string, std::string> ReadParameters(std::string_view text) {
    std::map<std::string, std::string> parameters;
    text.remove_prefix(std::min(text.find(' '), text.size()));
    for (std::size_t equals; (equals = text.find('=')) != text.npos;) {
        std::string name(text.substr(0, equals));
        std::erase_if(name, [](char letter) { return letter == ',' || kBlanks.find(letter) != kBlanks.npos; });
        std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
        text = TrimBlanks(text.substr(equals + 1));

        std::string& value = parameters[name];
        const bool isQuoted = text.starts_with('"');
        std::size_t end = isQuoted;
        for (; end < text.size() && text[end] != (isQuoted ? '"' : ','); ++end) {
            end += isQuoted && text[end] == '\\' && end + 1 < text.size();
            value += text[end];
        }
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parameters;
}

template <class Hash>
std::string HexDigest(const std::string& text) {
    std::string digest;
    Hash hash;
    CryptoPP::StringSource(
        text, true, new CryptoPP::HashFilter(hash, new CryptoPP::HexEncoder(new CryptoPP::StringSink(digest), false)));
    return digest;
}

std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (const char letter : text)
        quoted.append(letter == '"' || letter == '\\' ? "\\" : "").push_back(letter);
    return quoted + '"';
}

bool HasEntry(const std::string& list, const std::string& wanted) {
    std::istringstream entries(list);
    for (std::string entry; std::getline(entries, entry, ',');)
        if (EqualAsciiNoCase(TrimBlanks(entry), wanted))
            return true;
    return false;
}

std::string MakeNonce() {
    CryptoPP::AutoSeededRandomPool random;
    return std::to_string(random.GenerateWord32()) + std::to_string(random.GenerateWord32());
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

bool CDigestAuthObject::Authenticate(CUpdAtlExHttpClientT& client, std::string_view challenge) {
    client.Close();
    const std::string answer = Answer(challenge, client.GetMethod(), client.GetProxyTarget(), MakeNonce());
    return !answer.empty() && client.Retry(answer, false);
}

std::string CDigestAuthObject::Answer(std::string_view challenge, const std::string& method, const std::string& target,
                                      const std::string& ownNonce) const {
    auto given = ReadParameters(challenge);
    const std::string algorithm = given["algorithm"];
    const bool isSha = EqualAsciiNoCase(algorithm, "SHA-256");
    const bool isProtected = HasEntry(given["qop"], "auth");
    if (!(isSha || algorithm.empty() || EqualAsciiNoCase(algorithm, "MD5")) || (!isProtected && !given["qop"].empty()))
        return {};

    const auto digest = isSha ? HexDigest<CryptoPP::SHA256> : HexDigest<CryptoPP::Weak::MD5>;
    const std::string count = "00000001";
    const std::string protection = isProtected ? count + ':' + ownNonce + ":auth:" : "";
    const std::string response = digest(digest(m_login + ':' + given["realm"] + ':' + m_password) + ':' +
                                        given["nonce"] + ':' + protection + digest(method + ':' + target));

    std::string answer = "Digest username=" + Quoted(m_login) + ", realm=" + Quoted(given["realm"]) +
                         ", nonce=" + Quoted(given["nonce"]) + ", uri=" + Quoted(target) +
                         ", response=" + Quoted(response);
    if (!algorithm.empty())
        answer += ", algorithm=" + algorithm;
    if (given.contains("opaque"))
        answer += ", opaque=" + Quoted(given["opaque"]);
    if (isProtected)
        answer += ", qop=auth, nc=" + count + ", cnonce=" + Quoted(ownNonce);
    return answer;
}

} // namespace UpdATLEx
