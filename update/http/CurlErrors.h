#pragma once

#include "core/Exceptions.h"

namespace UpdateServerLib::Curl {
namespace Error {

/// These two come only after a good status.
struct Connection : Tesvil::exception {
    Connection() : exception("ошибка связи") {}
};

struct Timedout : Tesvil::exception {
    Timedout() : exception("истек таймаут") {}
};

/// The caller has asked for the stop.
struct Interruption : Tesvil::exception {
    Interruption() : exception("соединение прервано") {}
};

/// With status 0 when no answer came.
struct HttpFailed : Tesvil::exception {
    explicit HttpFailed(int status, const char* message = "request failed") : exception(message), status(status) {}

    int status;
};

struct NotFound : HttpFailed {
    NotFound() : HttpFailed(404, "страница не найдена (404)") {}
};

struct Unavailiable : HttpFailed {
    Unavailiable() : HttpFailed(503, "сервис временно недоступен") {}
};

/// Also for 305 and 401.
struct Authentication : HttpFailed {
    Authentication() : HttpFailed(407, "ошибка авторизации") {}
};

} // namespace Error

/// Returns only for 200 and 206.
void ThrowForHttpStatus(int status);

} // namespace UpdateServerLib::Curl
