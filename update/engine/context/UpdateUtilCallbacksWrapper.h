#pragma once

#include "update/engine/ErrorCallbacks.h"
#include "update/protocol/IRequestContext.h"

namespace UpdateUtil {

/// Carries the errors of any thread to the owner's callbacks.
class UpdateUtilCallbacksWrapper {
public:
    UpdateUtilCallbacksWrapper(IRequestContext& context, ErrorCallbacks callbacks)
        : m_context(context), m_callbacks(std::move(callbacks)) {}

    void OnAuthenticationFailed(const AtlHttpClient::up_server_descr& server, const std::wstring& text) const {
        Post(m_callbacks.onAuthenticationFailed, server, text);
    }

    void OnConnectionFailed(const AtlHttpClient::up_server_descr& server, const std::wstring& text) const {
        Post(m_callbacks.onConnectionFailed, server, text);
    }

    void OnUndefinedError(const std::string& text) const { Post(m_callbacks.onUndefinedError, text); }

private:
    void Post(const auto& callback, const auto&... arguments) const {
        if (callback)
            m_context.PostToOwnerThread(std::bind_front(callback, arguments...));
    }

    IRequestContext& m_context;
    const ErrorCallbacks m_callbacks;
};

} // namespace UpdateUtil
