#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// The client's side of one NTLM exchange for the logged-on user, whose credentials come from winbind or from the file
/// that NTLM_USER_FILE names. Messages are raw bytes.
class NtlmLogon {
public:
    /// The name of the host that asks.
    explicit NtlmLogon(const std::string& host);
    ~NtlmLogon();

    /// The message to send: the first one for an empty text, then the answer to the host's challenge. Nothing when the
    /// user has no credentials, or the challenge is damaged.
    std::optional<std::string> NextMessage(std::string_view challenge);

private:
    struct State;
    std::unique_ptr<State> m_state;
};
