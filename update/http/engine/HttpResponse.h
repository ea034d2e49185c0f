#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace UpdATLEx {

/// What a peer may make us keep in memory: of the heads of one answer together, and of a body.
constexpr std::size_t kLongestHead = 64 << 10;
constexpr std::size_t kLongestKeptBody = 16 << 20;

namespace HttpStatus {
constexpr int kNone = -1;
constexpr int kContinue = 100;
constexpr int kOk = 200;
constexpr int kNoContent = 204;
constexpr int kPartialContent = 206;
constexpr int kMovedPermanently = 301;
constexpr int kSeeOther = 303;
constexpr int kNotModified = 304;
constexpr int kUseProxy = 305;
constexpr int kBadRequest = 400;
constexpr int kUnauthorized = 401;
constexpr int kNotFound = 404;
constexpr int kProxyAuthenticationRequired = 407;
constexpr int kServiceUnavailable = 503;
} // namespace HttpStatus

enum class ReadResult {
    Read = 0,
    BadStatusLine = 2,
    BadHead = 3,
    SocketFailed = 4,
    BodyFailed = 5,
    ChunksFailed = 6,
    NothingRead = 7,
};

/// The answer to one request, as far as it could be read.
struct HttpResponse {
    struct Header {
        std::string name;
        std::string value;
    };

    /// The values of all headers of that name in any letter case, in their order.
    std::vector<std::string_view> FindHeaders(std::string_view name) const;
    /// The same, joined by ",".
    std::optional<std::string> FindHeader(std::string_view name) const;
    bool HeaderIs(std::string_view name, std::string_view valueInAnyCase) const;

    /// Whether the body is what was asked for, or a range of it.
    bool HasContent() const { return status == HttpStatus::kOk || status == HttpStatus::kPartialContent; }

    ReadResult result = ReadResult::NothingRead;
    int status = HttpStatus::kNone;
    std::string statusLine;
    std::vector<Header> headers;
    std::string body;
    /// The connection serves no further request.
    bool closesConnection = false;
};

/// Gets the body of an answer that HasContent as it comes: first no bytes, then each piece. False ends the transfer.
using BodyCallback = std::function<bool(const HttpResponse& head, std::string_view bytes)>;

struct BodyHandling {
    bool expected = true; ///< not after "HEAD"
    BodyCallback callback;
    bool kept = true; ///< False leaves to the callback what it gets, of any length.
};

/// Fills the buffer with at least one byte. 0 at the orderly end; nothing on failure.
using ByteSource = std::function<std::optional<std::size_t>(std::span<char> buffer)>;

/// Reads one final answer. Whatever the source gives, it ends, and within the bounds above.
HttpResponse ReadResponse(const ByteSource& source, const BodyHandling& handling);

} // namespace UpdATLEx
