#include "update/client/ProxyLogin.h"

#include "app/view/connection/ConnectionOptionsContext.h"

using VeskUtil::ConnectionOptions;

std::shared_ptr<ConnectionOptions> ProxyLogin::MakeOptions() {
    const auto options = std::make_shared<ConnectionOptions>(shared_from_this());
    m_options = options;
    return options;
}

bool ProxyLogin::AskCredentials(const ConnectionOptions::IClientIdentity& identity, const std::wstring& reason) {
    if (m_options.expired())
        return false;
    if (!m_isOpen && m_owner.isUserLooking()) {
        ConnectionOptionsContext dialog(m_executor, [this] { return m_options.lock(); });
        const bool isAnswered = dialog.AskCredentials(identity, reason);
        m_isOpen = !isAnswered;
        return isAnswered;
    }
    if (!std::exchange(m_isOpen, true))
        m_owner.tellOfQuestion();
    return false;
}
