#pragma once

#include "app/connection/ConnectionOptions.h"

/// Asks for the proxy's login, but never by itself: only a user who looks at the update centre is asked, and after a
/// refusal only one who tries again. For the UI thread, except where its base says otherwise.
class ProxyLogin final : public VeskUtil::ConnectionOptions::IExtContext,
                         public std::enable_shared_from_this<ProxyLogin> {
public:
    struct Owner {
        std::function<bool()> isUserLooking;
        /// Once for each time that the user may be asked, if that is not possible.
        std::function<void()> tellOfQuestion;
    };

    ProxyLogin(std::shared_ptr<VeskCommon::PostponedExec> executor, Owner owner)
        : m_executor(std::move(executor)), m_owner(std::move(owner)) {}

    /// Connection options that ask in this way. Once they are gone nobody is asked any more.
    std::shared_ptr<VeskUtil::ConnectionOptions> MakeOptions();

    std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const override { return m_executor; }
    bool AskCredentials(const VeskUtil::ConnectionOptions::IClientIdentity& identity,
                        const std::wstring& reason) override;

    /// The user tries again.
    void AllowQuestion() { m_isOpen = false; }
    /// The proxy wants a login that the user has not given.
    bool IsQuestionOpen() const { return m_isOpen; }

private:
    const std::shared_ptr<VeskCommon::PostponedExec> m_executor;
    const Owner m_owner;
    std::weak_ptr<VeskUtil::ConnectionOptions> m_options;
    bool m_isOpen = false;
};
