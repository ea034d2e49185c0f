#include "update/http/engine/HttpResponse.h"

#include "testing/Damage.h"
#include "update/http/engine/RequestUrl.h"

#include <gtest/gtest.h>

namespace UpdATLEx {
namespace {

using namespace std::string_literals;

/// The source gives `step` bytes at a time, and then ends in order or fails.
HttpResponse Read(std::string_view bytes, std::size_t step = SIZE_MAX, bool endsInOrder = true) {
    const auto source = [&](std::span<char> buffer) -> std::optional<std::size_t> {
        const std::size_t count = bytes.copy(buffer.data(), std::min(buffer.size(), step));
        bytes.remove_prefix(count);
        return count > 0 || endsInOrder ? std::optional(count) : std::nullopt;
    };
    return ReadResponse(source, {});
}

TEST(HttpResponse, IsReadAlikeInOnePieceAndByteByByte) {
    using enum ReadResult;
    const std::string ok = "HTTP/1.1 200 OK\r\n", chunked = ok + "Transfer-Encoding: Chunked\r\n\r\n";
    const std::tuple<std::string, ReadResult, std::string> cases[] = {
        {ok + "content-length: 5\r\n\r\nhello and more", Read, "hello"},
        {ok + "\r\nto the end", Read, "to the end"},
        {"HTTP/1.1 100 Continue\r\nContent-Length: 9\r\n\r\n" + ok + "Content-Length: 2\r\n\r\nab", Read, "ab"},
        {chunked + "3\r\na\0b\r\nA\r\n0123456789\r\n0\r\n\r\n"s, Read, "a\0b0123456789"s},
        {chunked + "1\r\na\r\n0\r\nLate: 1\r\n\r\n", Read, "a"},
        {chunked + "5;name=value\r\nhello\r\n0\r\n\r\n", ChunksFailed, ""},
        {chunked + "1\r\nab\r\n0\r\n\r\n", ChunksFailed, "a"},
        {chunked + "FFFFFFFFF\r\n", ChunksFailed, ""},
        {chunked + "5\r\nhel", ChunksFailed, "hel"},
        {ok + "Content-Length: 5\r\n\r\nhel", BodyFailed, "hel"},
        {ok + "Content-Length: five\r\n\r\nhello", BodyFailed, ""},
        {"HTTP/1.1 OK\r\n\r\n", BadStatusLine, ""},
        {"\r\n\r\n", BadStatusLine, ""},
        {"HTTP/1.1 99999999999\r\n\r\n", BadStatusLine, ""},
        {ok, SocketFailed, ""},
    };
    for (const auto& [bytes, result, body] : cases) {
        for (const std::size_t step : {SIZE_MAX, std::size_t{1}}) {
            const HttpResponse response = UpdATLEx::Read(bytes, step);
            EXPECT_EQ(response.result, result) << bytes;
            EXPECT_EQ(response.body, body) << bytes;
        }
    }
}

TEST(HttpResponse, ABodyWithoutALengthEndsWellOnlyByAnOrderlyClose) {
    EXPECT_EQ(Read("HTTP/1.0 200 OK\r\n\r\ncut", SIZE_MAX, false).result, ReadResult::BodyFailed);
    EXPECT_TRUE(Read("HTTP/1.0 200 OK\r\n\r\nwhole").closesConnection);
}

TEST(HttpResponse, JoinsRepeatedHeadersKeepsFoldsAndDropsOverlongOnes) {
    const HttpResponse response = Read("HTTP/1.1 204\r\nA: 1\r\nno colon\r\nLong: " + std::string(1024, 'x') +
                                       "\r\na:2\r\nFolded: one\r\n\ttwo\r\n\r\n");
    EXPECT_EQ(response.FindHeader("A"), "1,2");
    EXPECT_EQ(response.FindHeader("Long"), std::nullopt);
    EXPECT_EQ(response.FindHeader("FOLDED"), "one\r\n\ttwo");
}

TEST(HttpResponse, AnEndlessPeerIsCutOff) {
    const std::tuple<std::string, std::string, ReadResult> cases[] = {
        {"HTTP/1.1 200 OK\r\n", "A: 1\r\n", ReadResult::BadHead},
        {"", "HTTP/1.1 100 Continue\r\n\r\n", ReadResult::BadHead},
        {"HTTP/1.1 200 OK\r\n\r\n", std::string(9999, 'x'), ReadResult::BodyFailed},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n", "A: 1\r\n", ReadResult::ChunksFailed},
    };
    for (auto [next, again, result] : cases) {
        const auto source = [&next = next, &again = again](std::span<char> buffer) {
            const std::string piece = next.empty() ? again : std::exchange(next, {});
            return std::optional(piece.copy(buffer.data(), buffer.size()));
        };
        EXPECT_EQ(ReadResponse(source, {}).result, result);
    }
}

TEST(HttpResponse, DamagedAnswersHoldNoMoreThanWasSent) {
    const std::string ok = "HTTP/1.1 200 OK\r\nServer: a\r\n b\r\n";
    const std::string sound[] = {
        "HTTP/1.1 100 Continue\r\n\r\n" + ok + "Content-Length: 11\r\n\r\nhello there",
        ok + "Transfer-Encoding: chunked\r\n\r\nB\r\nhello there\r\n2\r\n!!\r\n0\r\nLate: 1\r\n\r\n"};
    for (unsigned seed = 0; seed < Testing::DamageRounds(1000); ++seed) {
        const std::string bytes = Testing::Damaged(sound[seed % 2], seed);
        EXPECT_LE(Read(bytes, 1 + seed % 40).body.size(), bytes.size()) << seed;
    }
}

std::string TextOf(const std::optional<RequestUrl>& url) {
    return url ? url->Absolute() : "none";
}

TEST(RequestUrl, EscapesThePathAndRefusesWhatIsNoHttpAddress) {
    const std::pair<std::string, std::string> cases[] = {
        {"HTTP://host:80", "http://host/"},
        {"http://u:p@[::1]:8080/я +%41?q=я+1", "http://u:p@[::1]:8080/%d1%8f%20%2b%41?q=я+1"},
        {"http://host/?a\r\nB: c", "http://host/?a%0d%0aB:%20c"},
        {"http://u:p@Велм.рф:81/я", "http://u:p@xn--b1agse.xn--p1ai:81/%d1%8f"},
        {"https://host/", "none"},
        {"http:///path", "none"},
        {"http://host:70000/", "none"},
        {"http://host/" + std::string(2048, 'a'), "none"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(TextOf(RequestUrl::ParseUnescaped(text)), expected);
}

TEST(RequestUrl, ResolvesRedirects) {
    const std::pair<std::string, std::string> cases[] = {
        {" /new ", "http://host:81/new?q"},
        {"near", "http://host:81/dir/near?q"},
        {"/new?r=a://b", "http://host:81/new?r=a://b"},
        {"http://other/a+b", "http://other/a+b"},
        {"//other/a", "http://other/a"},
        {"http://велм.рф/a", "http://xn--b1agse.xn--p1ai/a"},
        {"file:///etc/passwd", "none"},
    };
    for (const auto& [location, expected] : cases)
        EXPECT_EQ(TextOf(RequestUrl::Parse("http://host:81/dir/old?q")->ResolveRedirectTarget(location)), expected);
}

} // namespace
} // namespace UpdATLEx
