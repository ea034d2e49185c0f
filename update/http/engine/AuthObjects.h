#pragma once

#include <string>
#include <string_view>

namespace UpdATLEx {

class CUpdAtlExHttpClientT;

/// One way to log in at a proxy.
class CUpdAtlExBaseAuthObject {
public:
    virtual ~CUpdAtlExBaseAuthObject() = default;

    /// Has the client send its request again with credentials. True when that was answered, however.
    virtual bool Authenticate(CUpdAtlExHttpClientT& client, std::string_view challenge) = 0;
};

/// With the logged-on user's own credentials.
class CNTLMAuthObject final : public CUpdAtlExBaseAuthObject {
public:
    bool Authenticate(CUpdAtlExHttpClientT& client, std::string_view challenge) override;
};

/// With a login and a password, both UTF-8.
class CBasicAuthObject final : public CUpdAtlExBaseAuthObject {
public:
    CBasicAuthObject(const std::string& login, const std::string& password) : m_credentials(login + ':' + password) {}

    bool Authenticate(CUpdAtlExHttpClientT& client, std::string_view challenge) override;

private:
    std::string m_credentials;
};

/// With a login and a password, both UTF-8, of which only a digest is sent.
class CDigestAuthObject final : public CUpdAtlExBaseAuthObject {
public:
    CDigestAuthObject(std::string login, std::string password)
        : m_login(std::move(login)), m_password(std::move(password)) {}

    bool Authenticate(CUpdAtlExHttpClientT& client, std::string_view challenge) override;

    /// What answers the challenge for a request. Empty when its kind of digest is unknown. `ownNonce` is any text.
    std::string Answer(std::string_view challenge, const std::string& method, const std::string& target,
                       const std::string& ownNonce) const;

private:
    std::string m_login;
    std::string m_password;
};

} // namespace UpdATLEx
