#pragma once

#include <functional>
#include <memory>
#include <string>

namespace VeskCommon {
class PostponedExec;
}

namespace VeskUtil {
class ConnectionOptions;
}

namespace Feedback {

/// Posts one text at a time to the feedback server, in the background. It belongs to the UI thread, and ends without
/// waiting for the server.
class SendToServer {
public:
    /// True when the text has arrived. Called exactly once for each Start, on any thread.
    using ResultCallback = std::function<void(bool sent)>;

    /// Start throws without connection options.
    SendToServer(std::shared_ptr<VeskCommon::PostponedExec> uiThread, const VeskUtil::ConnectionOptions* connection)
        : m_uiThread(std::move(uiThread)), m_connection(connection) {}
    SendToServer(const SendToServer&) = delete;
    SendToServer& operator=(const SendToServer&) = delete;
    ~SendToServer() { Stop(); }

    /// Stops the send before. When it throws, the callback has heard of the failure.
    void Start(const std::wstring& text, ResultCallback onResult);
    /// A running send fails at once, and asks the user for nothing any more.
    void Stop();

private:
    class SendWorker;

    std::shared_ptr<VeskCommon::PostponedExec> m_uiThread;
    const VeskUtil::ConnectionOptions* m_connection;
    std::weak_ptr<SendWorker> m_worker;
};

} // namespace Feedback
