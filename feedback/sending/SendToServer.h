#pragma once

#include <functional>
#include <memory>
#include <string>

class BaseViewThreadContext;

namespace Feedback {

/// Posts one text at a time to the feedback server, in the background. It belongs to the UI thread, and ends without
/// waiting for the server.
class SendToServer {
public:
    /// True when the text has arrived. Called exactly once for each Start, on any thread.
    using ResultCallback = std::function<void(bool sent)>;

    explicit SendToServer(BaseViewThreadContext& context) : m_context(context) {}
    SendToServer(const SendToServer&) = delete;
    SendToServer& operator=(const SendToServer&) = delete;
    ~SendToServer() { Stop(); }

    /// Stops the send before. When it throws, the callback has heard of the failure.
    void Start(const std::wstring& text, ResultCallback onResult);
    /// A running send fails at once, and asks the user for nothing any more.
    void Stop();

private:
    class SendWorker;

    BaseViewThreadContext& m_context;
    std::weak_ptr<SendWorker> m_worker;
};

} // namespace Feedback
