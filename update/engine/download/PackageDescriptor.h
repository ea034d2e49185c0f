#pragma once

#include "update/engine/threads/Thread.h"
#include "update/protocol/ListRequests.h"

namespace UpdateUtil {

class UpdateUtilContextInternal;

/// Asks the server, on a thread of its own, how packages would come. For the owner's thread.
class PackageDescriptor {
public:
    using Descriptions = std::vector<UpdateServerLib::prepare_packet_descr>;
    using ResultCallback = std::function<void(const Descriptions&)>;
    using ErrorCallback = std::function<void(const std::string& message, bool interrupted)>;

    explicit PackageDescriptor(UpdateUtilContextInternal& context);

    /// One of the callbacks is called later on the owner's thread, also after Stop. While it counts as running, the
    /// request is refused.
    void Describe(std::vector<std::string> fullNames, ResultCallback onResult, ErrorCallback onError);

    /// From Describe until Stop.
    bool IsRunning() const { return m_worker.IsRunning(); }
    void Stop();

    /// The same question on the caller's thread, which may be any worker's. What the server leaves out counts as one
    /// that it can't give. It throws as ServerConnection does.
    Descriptions DescribeNow(const std::vector<std::string>& fullNames, bool takesDeltas, HANDLE stopEvent) const;

private:
    struct Request {
        std::vector<std::string> fullNames;
        ResultCallback onResult;
        ErrorCallback onError;
    };

    void DescribePackagesProc() const;
    void ReportError(const ErrorCallback& onError, const std::string& message, bool interrupted) const;

    UpdateUtilContextInternal& m_context;
    Request m_request;
    Thread m_worker;
};

} // namespace UpdateUtil
