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

} // namespace UpdATLEx
