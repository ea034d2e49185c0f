#include "update/protocol/RequestExecutor.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/sync/Clock.h"
#include "update/protocol/CurrentServerHolder.h"
#include "update/protocol/Downloads.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

using AtlHttpClient::auth_error_exception;
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;

namespace {

constexpr int kAttempts = 5;
constexpr DWORD kPauseBetweenAttempts = 1000;
/// A try that has brought less counts as a failure.
constexpr std::uint32_t kSignOfLife = 64 << 10;

struct Repeater {
    void Execute(const RequestExecutor::Request& request) const {
        const bool isDispensable = target && target->isDispensable;
        std::uint32_t received = CountReceived();
        for (int failures = 0; failures < kAttempts; ++failures) {
            if (failures > 0)
                PauseUnlessStopped(kPauseBetweenAttempts, stopEvent);
            const DWORD start = GetTickCount();
            if (Succeeds(request))
                return;

            if (CountReceived() >= received + kSignOfLife) {
                received = CountReceived();
                failures = 0;
            } else if (isDispensable && GetTickCount() - start >= target->longestSilence) {
                throw SilentServerException();
            }
        }

        if (isDispensable)
            throw Tesvil::exception("the server does not give the file");
        holder.MarkCurrentServerFailed(true);
        const std::wstring url = holder.GetCurrentServer(stopEvent).url;
        ErrorLog(L"Попытки обратиться к серверу")
            << L"Ошибка при выполнении запроса, временно исключим текущий сервер " << url;
        throw ServerFailedException();
    }

    bool Succeeds(const RequestExecutor::Request& request) const try {
        const AtlHttpClient::up_server_descr server = holder.GetCurrentServer(stopEvent);
        try {
            request(server);
        } catch (const auth_error_exception&) {
            // Without a proxy, it is the server that pretends to be one.
            if (!ResolveProxy(server.proxy, server.url).host.empty())
                throw;
            return false;
        }
        return true;
    } catch (...) {
        RethrowUnlessServersFault();
        // A stopped transfer fails like a broken one, but is not the server's fault.
        ThrowIfStopped(stopEvent);
        return false;
    }

    std::uint32_t CountReceived() const { return target ? UpdateServerLib::GetReceivedSize(*target) : 0; }

    CurrentServerHolder& holder;
    HANDLE stopEvent;
    const UpdateServerLib::DownloadTarget* target;
};

struct Authorizer {
    void Execute(const std::function<void()>& request) const {
        for (;;) {
            try {
                return request();
            } catch (const auth_error_exception&) {
                if (holder.RefreshAuthentication(stopEvent))
                    continue;
                ErrorLog(L"Соединение с сервером Authorizer") << L"Ошибка обновления AuthData";
                throw;
            }
        }
    }

    CurrentServerHolder& holder;
    HANDLE stopEvent;
};

struct ErrorSignaller {
    void Execute(const std::function<void()>& request) const try {
        request();
    } catch (const auth_error_exception& error) {
        context.ReportAuthenticationFailure(holder.GetCurrentServer(stopEvent), AnsiToWide(error.what()));
        throw;
    } catch (const InterruptedException&) {
        throw;
    } catch (const Tesvil::disk_full_exception&) {
        context.ReportFullDisk();
        throw;
    } catch (const Tesvil::exception& error) {
        context.ReportConnectionFailure(holder.GetCurrentServer(stopEvent), AnsiToWide(error.what()));
        throw;
    }

    IRequestContext& context;
    CurrentServerHolder& holder;
    HANDLE stopEvent;
};

} // namespace

void RethrowUnlessServersFault() try { throw; } catch (const auth_error_exception&) {
    throw;
} catch (const InterruptedException&) {
    throw;
} catch (const Tesvil::disk_full_exception&) {
    throw;
} catch (...) {
    // The server's.
}

AtlHttpClient::up_server_descr RequestExecutor::GetCurrentServer(HANDLE stopEvent) const {
    return m_holder.GetCurrentServer(stopEvent);
}

void RequestExecutor::ExecuteForFile(const Request& request, HANDLE stopEvent,
                                     const UpdateServerLib::DownloadTarget* target) const {
    bool isMissing = false;
    const auto ask = [&](const AtlHttpClient::up_server_descr& server) {
        try {
            request(server);
        } catch (const AtlHttpClient::not_found_exception&) {
            isMissing = true;
        }
    };
    Run(ask, stopEvent, target);
    if (isMissing)
        throw AtlHttpClient::not_found_exception();
}

void RequestExecutor::ExecuteDispensable(const Request& request, HANDLE stopEvent, DWORD longestSilence) const {
    const UpdateServerLib::DownloadTarget nowhere{.isDispensable = true, .longestSilence = longestSilence};
    ExecuteForFile(request, stopEvent, &nowhere);
}

void RequestExecutor::Run(const Request& request, HANDLE stopEvent,
                          const UpdateServerLib::DownloadTarget* target) const {
    // Without a server there is nothing to try or to report.
    GetCurrentServer(stopEvent);

    const auto repeated = [&] { Repeater{m_holder, stopEvent, target}.Execute(request); };
    const auto authorized = [&] { Authorizer{m_holder, stopEvent}.Execute(repeated); };
    ErrorSignaller{m_context, m_holder, stopEvent}.Execute(authorized);
}

} // namespace UpdateUtil
