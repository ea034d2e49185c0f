#include "update/http/engine/HttpResponse.h"

#include "update/http/engine/HttpText.h"

#include <cstring>

namespace UpdATLEx {
namespace {

constexpr std::string_view kHeadEnd = "\r\n\r\n";
constexpr std::size_t kBlockSize = 64 << 10;
/// A header whose name or value has this length is dropped.
constexpr std::size_t kHeaderLimit = 1024;

class Input {
public:
    explicit Input(const ByteSource& source) : m_source(source) {}

    /// What comes before the mark, which is taken too. The limit is for both, and shrinks by what is taken.
    std::optional<std::string> TakeUntil(std::string_view mark, std::size_t& limit) {
        std::size_t found = 0;
        while ((found = m_held.find(mark)) == m_held.npos) {
            if (m_held.size() >= limit || !Fill())
                return std::nullopt;
        }
        if (found + mark.size() > limit)
            return std::nullopt;

        limit -= found + mark.size();
        const std::string_view taken = m_held.substr(0, found);
        m_held.remove_prefix(found + mark.size());
        return std::string(taken);
    }

    /// At most that many bytes, valid until the next call; empty at the end and on failure.
    std::string_view TakeSome(std::size_t most) {
        if (m_held.empty())
            Fill();
        const std::string_view taken = m_held.substr(0, most);
        m_held.remove_prefix(taken.size());
        return taken;
    }

    std::string_view Held() const { return m_held; }
    bool HasEndedInOrder() const { return m_lastRead == 0u; }
    bool HasBroken() const { return m_lastRead.value_or(0) == 0; }

private:
    bool Fill() {
        const std::size_t kept = m_held.size();
        if (kept > 0)
            std::memmove(m_buffer.data(), m_held.data(), kept);
        m_buffer.resize(std::max(m_buffer.size(), kept + kBlockSize));
        m_lastRead = m_source(std::span(m_buffer).subspan(kept));
        m_held = {m_buffer.data(), kept + m_lastRead.value_or(0)};
        return !HasBroken();
    }

    const ByteSource& m_source;
    std::string m_buffer;
    std::string_view m_held; ///< What is read and not yet taken.
    std::optional<std::size_t> m_lastRead = 1;
};

std::optional<int> StatusOf(std::string_view line) {
    line = TrimBlanks(line.substr(std::min(line.find_first_of(kBlanks), line.size())));
    const auto status = ParseNumber(line.substr(0, line.find_first_not_of("0123456789")));
    return status && *status <= INT32_MAX ? std::optional<int>(*status) : std::nullopt;
}

/// A line that begins with a blank goes on with the one before it.
std::size_t LengthOfHeaderLine(std::string_view lines) {
    std::size_t end = lines.find(kLineEnd);
    const auto goesOn = [&](std::size_t next) {
        return next < lines.size() && (lines[next] == ' ' || lines[next] == '\t');
    };
    while (end != lines.npos && goesOn(end + kLineEnd.size()))
        end = lines.find(kLineEnd, end + kLineEnd.size());
    return std::min(end, lines.size());
}

class ResponseReader {
public:
    ResponseReader(const ByteSource& source, const BodyHandling& handling) : m_input(source), m_handling(handling) {}

    HttpResponse Read() {
        do {
            m_response = {};
            m_response.result = ReadHead();
        } while (m_response.result == ReadResult::Read && m_response.status == HttpStatus::kContinue);

        if (m_response.result == ReadResult::Read)
            m_response.result = ReadBody();
        m_response.closesConnection = m_input.HasBroken() || m_response.HeaderIs("Connection", "close") ||
                                      m_response.HeaderIs("Proxy-Connection", "close");
        return std::move(m_response);
    }

private:
    ReadResult ReadHead() {
        const std::optional<std::string> head = m_input.TakeUntil(kHeadEnd, m_roomForHeads);
        if (!head) {
            // By then the peer has taken what was sent.
            if (StatusOf(m_input.Held()) == HttpStatus::kOk)
                m_response.status = HttpStatus::kOk;
            return m_input.HasBroken() ? ReadResult::SocketFailed : ReadResult::BadHead;
        }

        std::string_view lines = *head;
        m_response.statusLine = TrimBlanks(lines.substr(0, lines.find('\n')));
        const std::optional<int> status = StatusOf(m_response.statusLine);
        if (!status)
            return ReadResult::BadStatusLine;
        m_response.status = *status;

        lines.remove_prefix(std::min(lines.find('\n'), lines.size() - 1) + 1);
        while (!lines.empty()) {
            const std::size_t length = LengthOfHeaderLine(lines);
            StoreHeaderLine(lines.substr(0, length));
            lines.remove_prefix(std::min(length + kLineEnd.size(), lines.size()));
        }
        return ReadResult::Read;
    }

    void StoreHeaderLine(std::string_view line) {
        const std::size_t colon = line.find(':');
        if (colon >= kHeaderLimit)
            return;
        if (const std::string_view value = TrimBlanks(line.substr(colon + 1)); value.size() < kHeaderLimit)
            m_response.headers.push_back({std::string(line.substr(0, colon)), std::string(value)});
    }

    ReadResult ReadBody() {
        if (!m_handling.expected || m_response.status == HttpStatus::kNoContent ||
            m_response.status == HttpStatus::kNotModified)
            return ReadResult::Read;
        if (!Deliver({}))
            return ReadResult::BodyFailed;
        if (m_response.HeaderIs("Transfer-Encoding", "chunked"))
            return DecodeChunkedBody() ? ReadResult::Read : ReadResult::ChunksFailed;
        return ReadPlainBody() ? ReadResult::Read : ReadResult::BodyFailed;
    }

    bool ReadPlainBody() {
        if (const auto announced = m_response.FindHeader("Content-Length")) {
            const auto length = ParseNumber(*announced);
            return length && DeliverExactly(*length);
        }
        for (std::string_view bytes; !(bytes = m_input.TakeSome(kBlockSize)).empty();) {
            if (!Deliver(bytes))
                return false;
        }
        return m_input.HasEndedInOrder();
    }

    bool DecodeChunkedBody() {
        for (;;) {
            std::size_t room = kHeaderLimit;
            const auto size = ParseNumber(m_input.TakeUntil(kLineEnd, room).value_or(""), 16);
            if (size == 0u)
                return ReadTrailer();
            if (room = kLineEnd.size(); !size || !DeliverExactly(*size) || !m_input.TakeUntil(kLineEnd, room))
                return false;
        }
    }

    /// The body is whole by now, so a peer may close in place of the last empty line.
    bool ReadTrailer() {
        while (const auto line = m_input.TakeUntil(kLineEnd, m_roomForHeads)) {
            if (line->empty())
                return true;
            StoreHeaderLine(*line);
        }
        return m_input.HasEndedInOrder();
    }

    bool DeliverExactly(std::size_t length) {
        while (length > 0) {
            const std::string_view bytes = m_input.TakeSome(length);
            if (bytes.empty() || !Deliver(bytes))
                return false;
            length -= bytes.size();
        }
        return true;
    }

    bool Deliver(std::string_view bytes) {
        const bool isWanted = m_handling.callback && m_response.HasContent();
        if (isWanted && !m_handling.callback(m_response, bytes))
            return false;
        if (isWanted && !m_handling.kept)
            return true;
        if (m_response.body.size() + bytes.size() > kLongestKeptBody)
            return false;
        m_response.body += bytes;
        return true;
    }

    Input m_input;
    const BodyHandling& m_handling;
    HttpResponse m_response;
    std::size_t m_roomForHeads = kLongestHead;
};

} // namespace

std::vector<std::string_view> HttpResponse::FindHeaders(std::string_view name) const {
    std::vector<std::string_view> values;
    for (const Header& header : headers) {
        if (EqualAsciiNoCase(header.name, name))
            values.push_back(header.value);
    }
    return values;
}

std::optional<std::string> HttpResponse::FindHeader(std::string_view name) const {
    std::optional<std::string> joined;
    for (const std::string_view value : FindHeaders(name))
        (joined ? joined->append(",") : joined.emplace()).append(value);
    return joined;
}

bool HttpResponse::HeaderIs(std::string_view name, std::string_view valueInAnyCase) const {
    return EqualAsciiNoCase(FindHeader(name).value_or(""), valueInAnyCase);
}

HttpResponse ReadResponse(const ByteSource& source, const BodyHandling& handling) {
    return ResponseReader(source, handling).Read();
}

} // namespace UpdATLEx
