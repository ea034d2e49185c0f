#include "update/protocol/RequestExecutor.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "update/http/Requests.h"
#include "update/protocol/CurrentServerHolder.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

using AtlHttpClient::auth_error_exception;
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;

namespace {

constexpr int kAttempts = 5;
constexpr DWORD kPauseBetweenAttempts = 1000;

struct Repeater {
    void Execute(const RequestExecutor::Request& request) const {
        for (int attempt = 1; attempt <= kAttempts; ++attempt) {
            if (attempt > 1)
                PauseUnlessStopped(kPauseBetweenAttempts, stopEvent);
            if (Succeeds(request))
                return;
        }

        if (!excludes)
            throw Tesvil::exception("the server does not give the file");
        holder.MarkCurrentServerFailed(true);
        const std::wstring url = holder.GetCurrentServer(stopEvent).url;
        ErrorLog(L"Попытки обратиться к серверу")
            << L"Ошибка при выполнении запроса, временно исключим текущий сервер " << url;
        throw ServerFailedException();
    }

    bool Succeeds(const RequestExecutor::Request& request) const try {
        request(holder.GetCurrentServer(stopEvent));
        return true;
    } catch (...) {
        RethrowUnlessServersFault();
        // A stopped transfer fails like a broken one, but is not the server's fault.
        ThrowIfStopped(stopEvent);
        return false;
    }

    CurrentServerHolder& holder;
    HANDLE stopEvent;
    bool excludes;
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

void RequestExecutor::ExecuteForFile(const Request& request, bool isDispensable, HANDLE stopEvent) const {
    bool isMissing = false;
    const auto ask = [&](const AtlHttpClient::up_server_descr& server) {
        try {
            request(server);
        } catch (const AtlHttpClient::not_found_exception&) {
            isMissing = true;
        }
    };
    Run(ask, stopEvent, /*excludes*/ !isDispensable);
    if (isMissing)
        throw AtlHttpClient::not_found_exception();
}

void RequestExecutor::Run(const Request& request, HANDLE stopEvent, bool excludes) const {
    // Without a server there is nothing to try or to report.
    GetCurrentServer(stopEvent);

    const auto repeated = [&] { Repeater{m_holder, stopEvent, excludes}.Execute(request); };
    const auto authorized = [&] { Authorizer{m_holder, stopEvent}.Execute(repeated); };
    ErrorSignaller{m_context, m_holder, stopEvent}.Execute(authorized);
}

} // namespace UpdateUtil
