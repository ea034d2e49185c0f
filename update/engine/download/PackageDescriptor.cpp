#include "update/engine/download/PackageDescriptor.h"

#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/server/ServerConnection.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

PackageDescriptor::PackageDescriptor(UpdateUtilContextInternal& context)
    : m_context(context),
      m_worker([this] { DescribePackagesProc(); },
               std::bind_front(&UpdateUtilCallbacksWrapper::OnUndefinedError, &context.GetCallbacks())) {}

void PackageDescriptor::Describe(std::vector<std::string> fullNames, ResultCallback onResult, ErrorCallback onError) {
    if (IsRunning())
        return ReportError(onError, "Describe thread is already ran.\n", /*interrupted*/ false);

    m_request = {std::move(fullNames), std::move(onResult), std::move(onError)};
    m_worker.Start();
}

void PackageDescriptor::Stop() {
    m_worker.Stop();
    m_request = {};
}

PackageDescriptor::Descriptions PackageDescriptor::DescribeNow(const std::vector<std::string>& fullNames,
                                                               bool takesDeltas, HANDLE stopEvent) const {
    Descriptions answers = m_context.GetServerConnection()->DescribePackages(fullNames, takesDeltas, stopEvent);
    for (const std::string& fullName : fullNames)
        if (std::ranges::count(answers, fullName, &UpdateServerLib::prepare_packet_descr::pkg) == 0)
            answers.push_back({fullName, {}, UpdateServerLib::PrepareStatus::Fault, 0, {}});
    return answers;
}

void PackageDescriptor::DescribePackagesProc() const try {
    Descriptions descriptions = DescribeNow(m_request.fullNames, /*takesDeltas*/ true, m_worker.GetStopEvent());
    m_context.PostToOwnerThread(std::bind_front(m_request.onResult, std::move(descriptions)));
} catch (const InterruptedException&) {
    ReportError(m_request.onError, "DescribePackagesProc is interrupted, UpdateUtil::InterruptedException\n",
                /*interrupted*/ true);
} catch (...) {
    ReportError(m_request.onError, "Can't describe: unexpected errors.\n", /*interrupted*/ false);
}

void PackageDescriptor::ReportError(const ErrorCallback& onError, const std::string& message, bool interrupted) const {
    if (onError)
        m_context.PostToOwnerThread(std::bind_front(onError, message, interrupted));
}

} // namespace UpdateUtil
