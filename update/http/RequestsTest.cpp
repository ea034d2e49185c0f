#include "update/http/Requests.h"

#include "core/text/Conversion.h"
#include "platform/sync/Sync.h"
#include "testing/FreshProcess.h"
#include "testing/ScriptedServer.h"
#include "testing/TestFiles.h"
#include "update/http/CurlHttpRequester.h"
#include "update/http/client/LocalPortPool.h"
#include "update/http/engine/AuthObjects.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace std::string_view_literals;

namespace AtlHttpClient {
namespace {

using namespace UpdateServerLib;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using Then = ScriptedServer::Then;

const std::string kAgent = "User-Agent: Microsoft-ATL-Native/8.00\r\n\r\n";
const std::string kNoAnswer = "Невозможно запросить URL", kWrongAnswer = "Ошибка при запросе";
const std::string kRefused = "ошибка авторизации";

std::string ErrorOf(const std::function<void()>& request) try {
    request();
    return "none";
} catch (const Tesvil::exception& error) {
    return error.what();
}

up_server_descr Behind(const ScriptedServer& proxy, bool ntlm = false) {
    return {L"http://far.test:8080/ver3",
            {.host = L"127.0.0.1",
             .port = proxy.Port(),
             .use_auth = true,
             .use_ntlm = ntlm,
             .login = L"юзер",
             .password = L"p"}};
}

/// Sets the event once the server has been asked.
std::jthread StopWhenAsked(const ScriptedServer& server, HANDLE event) {
    return std::jthread([&server, event](std::stop_token ended) {
        while (server.Requests().empty() && !ended.stop_requested())
            std::this_thread::yield();
        SetEvent(event);
    });
}

TEST(UpdHttpRequest, WritesItsLinesInTheirOrder) {
    const ScriptedServer server({HttpAnswer(200, "", "one"), HttpAnswer(206), HttpAnswer(200)});
    const up_server_descr direct{L"http://localhost:" + std::to_wstring(server.Port()) + L"/ver3"};
    EXPECT_EQ(UpdHttpRequest(direct, nullptr).Post(L"/stat", "data"), "one");
    ServerRequest::Get(direct, L"/a b", nullptr, nullptr, 1000);
    ServerRequest::Head(Behind(server), L"/file", nullptr);

    const auto requests = server.Requests();
    EXPECT_EQ(requests[0].text, "POST /ver3/stat HTTP/1.1\r\nContent-Length: 4\r\nContent-Type: text/plain\r\n"
                                "Host: localhost\r\n" +
                                    kAgent + "data");
    EXPECT_EQ(requests[1].text, "GET /ver3/a%20b HTTP/1.1\r\nRange: bytes=1000-\r\nConnection: close\r\n"
                                "Host: localhost\r\n" +
                                    kAgent);
    EXPECT_EQ(requests[2].text, "HEAD http://far.test:8080/ver3/file HTTP/1.1\r\nHost: far.test:8080\r\n"
                                "Connection: close\r\n" +
                                    kAgent);
}

TEST(UpdHttpRequest, EachKindOfRequestHasItsErrors) {
    const struct {
        ScriptedServer::Answer answer;
        std::string get, post, serverGet, check;
    } cases[] = {
        {HttpAnswer(200), "none", "none", "none", "none"},
        {HttpAnswer(204), kWrongAnswer, kWrongAnswer, kWrongAnswer, "request failed"},
        {HttpAnswer(206), "none", kWrongAnswer, kWrongAnswer, "none"},
        {HttpAnswer(302), kWrongAnswer, kWrongAnswer, kWrongAnswer, "request failed"},
        {HttpAnswer(401), kNoAnswer, kNoAnswer, kWrongAnswer, kRefused},
        {HttpAnswer(404), kNoAnswer, kNoAnswer, "Resource Not Found", "страница не найдена (404)"},
        {HttpAnswer(407), kRefused, kRefused, kRefused, kRefused},
        {HttpAnswer(503), kNoAnswer, kNoAnswer, kWrongAnswer, "сервис временно недоступен"},
        {{"", Then::Close}, kNoAnswer, kNoAnswer, kNoAnswer, "request failed"},
        {{"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\ncut", Then::Close},
         kNoAnswer,
         kNoAnswer,
         kNoAnswer,
         "ошибка связи"},
    };
    for (const auto& [answer, get, post, serverGet, check] : cases) {
        SCOPED_TRACE(answer.bytes);
        const ScriptedServer server(std::vector(5, answer));
        const UpdHttpRequest request({server.Url()}, nullptr);
        const ProxyParams ntlmProxy{.host = L"127.0.0.1", .port = server.Port(), .use_auth = true, .use_ntlm = true};
        EXPECT_EQ(ErrorOf([&] { request.Get(L"/"); }), get);
        EXPECT_EQ(ErrorOf([&] { request.Post(L"/", "x"); }), post);
        EXPECT_EQ(ErrorOf([&] { ServerRequest::Get({server.Url()}, L"/", nullptr); }), serverGet);
        EXPECT_EQ(ErrorOf([&] { CurlHttpGet(server.Url(), {}, Curl::StopOnEvent(nullptr), 0); }), check);
        EXPECT_EQ(ErrorOf([&] { CurlHttpGet(L"http://far.test", ntlmProxy, Curl::StopOnEvent(nullptr), 0); }), check);
    }
}

TEST(UpdHttpRequest, ARedirectHasTheResultOfItsLastExchange) {
    const ScriptedServer far({HttpAnswer(200, "", "there"), {"HTTP/1.1 200 OK\r\n\r\ncut", Then::Reset}});
    const std::string away = HttpAnswer(301, "Location: " + WideToAnsi(far.Url()) + "/away\r\n");
    const ScriptedServer near({HttpAnswer(302, "Location: /new\r\n", "moved"), away, away});

    EXPECT_EQ(UpdHttpRequest({near.Url()}, nullptr).Post(L"/old?q", "data"), "there");
    EXPECT_THAT(near.Requests()[1].text, StartsWith("POST /new?q "));
    EXPECT_EQ(near.Requests()[1].connection, 1);
    EXPECT_THAT(far.Requests()[0].text, testing::EndsWith("data"));
    EXPECT_EQ(ErrorOf([&] { ServerRequest::Get({near.Url()}, L"/", nullptr); }), kNoAnswer);
}

std::string RedirectTo(const std::string& address) {
    return HttpAnswer(302, "Location: " + address + "\r\n");
}

/// By a proxy, which knows all hosts.
TEST(UpdHttpRequest, NoServerOfTheInternetLeadsIntoAPrivateNetwork) {
    const std::string inner = "10.1.1.1", outer = "8.8.8.8", far = "9.9.9.9";
    const std::string inside[] = {
        "127.0.0.1", "10.0.0.1",  "172.16.0.1",      "192.168.1.1",      "169.254.1.1",     "100.64.0.1",
        "0.0.0.0",   "224.0.0.1", "[::1]",           "[fe80::1]",        "[fd00::1]",       "[::ffff:10.0.0.1]",
        "[::]",      "localhost", "[2002:a00:1::1]", "[64:ff9b::a00:1]", "255.255.255.255",
    };
    const auto follows = [](const std::string& from, const std::vector<std::string>& path) {
        std::vector<ScriptedServer::Answer> answers;
        for (const std::string& host : path)
            answers.emplace_back(RedirectTo("http://" + host + "/"));
        answers.emplace_back(HttpAnswer(200));
        const ScriptedServer proxy(answers);
        const up_server_descr server{L"http://" + AnsiToWide(from), {.host = L"127.0.0.1", .port = proxy.Port()}};
        return ErrorOf([&] { UpdHttpRequest(server, nullptr).Get(L"/"); }) == "none";
    };
    for (const std::string& host : inside) {
        EXPECT_FALSE(follows(outer, {host})) << host;
        EXPECT_TRUE(follows(inner, {host})) << host;
    }
    for (const std::string host : {"172.32.0.1", "[2600::1]", "[::ffff:9.9.9.9]", "[64:ff9b::909:909]"})
        EXPECT_TRUE(follows(outer, {host})) << host;
    EXPECT_TRUE(follows(inner, {far}));
    EXPECT_FALSE(follows(inner, {far, inner})) << "by a detour";
}

TEST(UpdHttpRequest, WhatIsPostedStaysOnItsHost) {
    const ScriptedServer server({RedirectTo("http://localhost/"), RedirectTo("/new"), HttpAnswer(200)});
    const UpdHttpRequest request({server.Url()}, nullptr);
    EXPECT_EQ(ErrorOf([&] { request.Post(L"/", "data"); }), kNoAnswer);
    EXPECT_EQ(ErrorOf([&] { request.Post(L"/", "data"); }), "none");
}

TEST(UpdHttpRequest, WhatIsDeliveredNeedsOnlyTheStatus) {
    const auto deliver = [](const std::string& status, std::size_t size) {
        ScriptedServer::Answer answer("HTTP/1.1 " + status + "\r\nContent-Length: 9\r\n\r\ncut", Then::Reset);
        answer.awaitsBody = size < 100;
        const ScriptedServer server({answer});
        try {
            UpdHttpRequest({server.Url()}, nullptr).Deliver(L"/", std::string(size, 'x'));
            return "arrived";
        } catch (const no_answer_exception&) {
            return "no answer";
        } catch (const std::exception&) {
            return "refused";
        }
    };
    EXPECT_STREQ(deliver("200 OK", 10), "arrived");
    EXPECT_STREQ(deliver("501 Not Implemented", 10), "refused");
    // They fit in no socket's buffer, and the server has read nothing of them.
    EXPECT_STREQ(deliver("413 Too Large", 16 << 20), "refused");
    EXPECT_STREQ(deliver("200 OK", 16 << 20), "no answer");

    // Nobody waits for the rest.
    const ScriptedServer slow({"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\ncut"});
    const VirtualClock clock;
    const DWORD start = GetTickCount();
    UpdHttpRequest({slow.Url()}, nullptr).Deliver(L"/", "data");
    EXPECT_EQ(GetTickCount() - start, 0u);
}

TEST(UpdHttpRequest, RussianNamesTravelInTheirAsciiForm) {
    const ScriptedServer proxy({HttpAnswer(200), HttpAnswer(200)});
    const std::wstring url = L"http://велм.рф/ver3";
    UpdHttpRequest({url, {.host = L"127.0.0.1", .port = proxy.Port()}}, nullptr).Get(L"/");
    CurlHttpGet(url, {L"127.0.0.1", proxy.Port()}, Curl::StopOnEvent(nullptr), 0);
    for (const ScriptedServer::Request& request : proxy.Requests()) {
        EXPECT_THAT(request.text, StartsWith("GET http://xn--b1agse.xn--p1ai/ver3"));
        EXPECT_THAT(request.text, HasSubstr("\r\nHost: xn--b1agse.xn--p1ai\r\n"));
    }
}

TEST(UpdHttpRequest, FollowsTwentyRedirects) {
    const ScriptedServer server(std::vector<ScriptedServer::Answer>(25, HttpAnswer(302, "Location: /again\r\n")));
    EXPECT_NE(ErrorOf([&] { UpdHttpRequest({server.Url()}, nullptr).Get(L"/"); }), "none");
    EXPECT_EQ(server.Requests().size(), 21u);
}

TEST(FileWriteListener, GoesOnWithARangeAndStartsAnewWithAWholeBody) {
    const std::tuple<ScriptedServer::Answer, std::string, std::string> cases[] = {
        {HttpAnswer(206, "Content-Range: bytes 3-5/6\r\n", "def"), "none", "abcdef"},
        {HttpAnswer(200, "", "uvwxyz"), "none", "uvwxyz"},
        {HttpAnswer(200), "none", ""},
        {{"HTTP/1.1 206 OK\r\nTransfer-Encoding: chunked\r\n\r\n2\r\nde\r\n9\r\nf", Then::Close}, kNoAnswer, "abcdef"},
        {HttpAnswer(206, "Content-Range: bytes 0-2/6\r\n", "abc"), kNoAnswer, "abc"},
        {HttpAnswer(206, "", "too long"), kNoAnswer, "no file"},
        {HttpAnswer(416, "", "no"), kWrongAnswer, "abc"},
    };
    for (const auto& [answer, error, content] : cases) {
        SCOPED_TRACE(answer.bytes);
        const auto path = Testing::WriteScratchFile("file.part", "abc");
        const ScriptedServer server({answer});
        const auto download = [&] {
            FileWriteListener file(AnsiToWide(path.string()), nullptr, 6);
            EXPECT_EQ(ServerRequest::Get({server.Url()}, L"/", nullptr, &file, 3).GetBody(), "");
        };
        EXPECT_EQ(ErrorOf(download), error);
        EXPECT_EQ(exists(path) ? Testing::ReadBytes(path) : "no file", content);
    }
}

TEST(ProxyAuthentication, BasicAnswersTheProxyOnceAndNeverAServer) {
    const std::string challenge =
        HttpAnswer(407, "Proxy-Authenticate: NTLM\r\nProxy-Authenticate: Basic realm=\"a\", charset=\"UTF-8\"\r\n");
    const ScriptedServer proxy({challenge, HttpAnswer(200, "", "in"), challenge, challenge,
                                HttpAnswer(401, "WWW-Authenticate: Basic realm=\"a\"\r\n")});
    const UpdHttpRequest request(Behind(proxy), nullptr);
    EXPECT_EQ(request.Get(L"/"), "in");
    EXPECT_THAT(proxy.Requests()[0].text, Not(HasSubstr("Authorization")));
    EXPECT_THAT(proxy.Requests()[1].text, HasSubstr("\r\nProxy-Authorization: Basic 0Y7Qt9C10YA6cA==\r\n"));
    EXPECT_EQ(ErrorOf([&] { request.Get(L"/"); }), kRefused);
    EXPECT_EQ(ErrorOf([&] { request.Get(L"/"); }), kNoAnswer);
    EXPECT_EQ(proxy.Requests().size(), 5u);

    const ScriptedServer impostor({challenge});
    up_server_descr direct = Behind(proxy);
    direct.url = impostor.Url();
    direct.proxy.host.clear();
    EXPECT_EQ(ErrorOf([&] { UpdHttpRequest(direct, nullptr).Get(L"/"); }), kRefused);
    EXPECT_EQ(impostor.Requests().size(), 1u);
}

TEST(ProxyAuthentication, AProxyMayRefuseAPasswordAsAServerWould) {
    const std::string challenge = "-Authenticate: Basic realm=\"Tinyproxy\"\r\n";
    const ScriptedServer proxy({HttpAnswer(407, "Proxy" + challenge), HttpAnswer(401, "WWW" + challenge)});
    EXPECT_EQ(ErrorOf([&] { UpdHttpRequest(Behind(proxy), nullptr).Get(L"/"); }), kRefused);
}

TEST(ProxyAuthentication, AnswersAProxyThatHangsUpWithTheDataUnread) {
    ScriptedServer::Answer challenge("HTTP/1.0 407 Who\r\nProxy-Authenticate: Basic\r\n\r\n<html>", Then::Reset);
    challenge.awaitsBody = false;

    // The first has been sent whole when the reset comes; the second fits in no socket's buffer.
    for (const std::size_t size : {10, 16 << 20}) {
        const ScriptedServer proxy({challenge, HttpAnswer(200, "", "in")});
        EXPECT_EQ(UpdHttpRequest(Behind(proxy), nullptr).Post(L"/", std::string(size, 'x')), "in");
    }
}

TEST(UpdHttpRequest, FollowsARedirectOfAPeerThatClosesUnannounced) {
    const ScriptedServer proxy({{HttpAnswer(302, "Location: /new\r\n"), Then::Close}, HttpAnswer(200, "", "there")});
    EXPECT_EQ(UpdHttpRequest(Behind(proxy), nullptr).Get(L"/old"), "there");

    const std::string old = "HTTP/1.0 302 Found\r\nLocation: /new\r\nContent-Length: 0\r\n\r\n";
    const ScriptedServer server({{old, Then::Close}, HttpAnswer(200, "", "there")});
    EXPECT_EQ(UpdHttpRequest({server.Url()}, nullptr).Get(L"/old"), "there");
}

TEST(ProxyAuthentication, NtlmSendsBothMessagesOverOneConnection) {
    const auto users = Testing::WriteScratchFile("ntlm-users", "DOMAIN:user:secret\n");
    const std::string challenge =
        "TlRMTVNTUAACAAAAAgACADAAAAAFgokAMTIzNDU2NzgAAAAAAAAAABAAEAAyAAAARAACAAIARAABAAIARAAAAAAA";
    setenv("NTLM_USER_FILE", users.c_str(), 1);
    const ScriptedServer proxy({HttpAnswer(407, "Proxy-Authenticate: NTLM\r\n"),
                                HttpAnswer(407, "Proxy-Authenticate: NTLM " + challenge + "\r\n"),
                                HttpAnswer(200, "", "in")});
    EXPECT_EQ(ServerRequest::Get(Behind(proxy, true), L"/", nullptr).GetBody(), "in");
    unsetenv("NTLM_USER_FILE");

    const auto requests = proxy.Requests();
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_THAT(requests[1].text, HasSubstr("Proxy-Connection: Keep-Alive\r\nProxy-Authorization: NTLM TlRMTVNTUAAB"));
    EXPECT_THAT(requests[2].text, HasSubstr("Connection: close\r\nProxy-Authorization: NTLM TlRMTVNTUAAD"));
    EXPECT_EQ(requests[1].connection, requests[2].connection);
}

TEST(UpdHttpRequest, AStopEndsAWaitForASilentPeer) {
    const std::pair<std::function<void(const ScriptedServer&, HANDLE)>, std::string> cases[] = {
        {[](auto& server, HANDLE stop) { UpdHttpRequest({server.Url()}, stop).Get(L"/"); }, kNoAnswer},
        {[](auto& server, HANDLE stop) { CurlHttpGet(server.Url(), {}, Curl::StopOnEvent(stop), 0); },
         "соединение прервано"},
        {[](auto& server, HANDLE stop) {
             CurlHttpGet(L"http://far.test", {L"127.0.0.1", server.Port(), {}, {}, true, true}, Curl::StopOnEvent(stop),
                         0);
         },
         "соединение прервано"},
    };
    for (const auto& [request, error] : cases) {
        const ScriptedServer server({});
        const Tesvil::unique_handle stop(CreateEventW(nullptr, TRUE, FALSE, nullptr));
        const std::jthread stopper = StopWhenAsked(server, stop.get());
        const DWORD start = GetTickCount();
        EXPECT_EQ(ErrorOf([&] { request(server, stop.get()); }), error);
        EXPECT_LT(GetTickCount() - start, 30'000u);
    }
}

/// The example of RFC 7616, and one without a kind of protection, worked out with md5sum.
TEST(CDigestAuthObject, AnswersAsTheStandardsExamplesDo) {
    const std::string challenge = "Digest realm=\"http-auth@example.org\", qop=\"auth, auth-int\", algorithm=MD5, "
                                  "nonce=\"7ypf/xlj9XXwfDPEoM4URrv/xwf94BcCAzFZH4GiTo0v\", "
                                  "opaque=\"FQhe/qaU925kfnzjCev0ciny7QMkPqMAFRtzCUYo5tdS\"";
    const std::string nonce = "f2/wE4q74E6zIJEtWaHKaf5wv/H5QzzpXusqGemxURZJ";
    const UpdATLEx::CDigestAuthObject mufasa("Mufasa", "Circle of Life");
    EXPECT_THAT(mufasa.Answer(challenge, "GET", "/dir/index.html", nonce),
                HasSubstr("response=\"8ca523f5e9506fed4657c9700eebdbec\""));

    std::string sha = challenge;
    sha.replace(sha.find("MD5"), 3, "SHA-256");
    EXPECT_THAT(mufasa.Answer(sha, "GET", "/dir/index.html", nonce),
                HasSubstr("response=\"753927fa0e85d155564e2e272a28d1802ca10daf4496794697cf8db5856cb6c1\""));
    EXPECT_EQ(mufasa.Answer("Digest realm=\"a\", nonce=\"b\", algorithm=MD5-sess", "GET", "/", nonce), "");
}

TEST(UpdHttpRequest, LogsInAtAProxyThatWantsADigest) {
    const ScriptedServer proxy(
        {HttpAnswer(407, "Proxy-Authenticate: Digest realm=\"r\", nonce=\"n\"\r\n"), HttpAnswer(200, "", "text")});
    EXPECT_EQ(UpdHttpRequest(Behind(proxy), nullptr).Get(L"/a"), "text");
    EXPECT_THAT(proxy.Requests()[1].text,
                HasSubstr("Proxy-Authorization: Digest username=\"юзер\", realm=\"r\", nonce=\"n\", "
                          "uri=\"http://far.test:8080/ver3/a\", response=\""));
}

TEST(ProxyAuthentication, NoPasswordGoesOutInTheClearIfTheProxyAlsoTakesADigest) {
    const std::string basic = "Basic realm=\"a, b\", charset=\"UTF-8\"", digest = "Digest realm=\"r\", nonce=\"n\"",
                      unknown = "Digest realm=\"r\", nonce=\"n\", algorithm=SHA-512-256";
    const std::string header = "\r\nProxy-Authenticate: ";
    const std::pair<std::string, bool> cases[] = {
        {basic + header + digest, true},           {digest + header + basic, true}, {basic + ", " + digest, true},
        {digest + " , " + basic + ", NTLM", true}, {unknown + ", " + digest, true}, {basic + ", " + unknown, false},
    };
    for (const auto& [challenges, isKnown] : cases) {
        const std::string refusal = HttpAnswer(407, "Proxy-Authenticate: " + challenges + "\r\n");
        const ScriptedServer proxy(std::vector<ScriptedServer::Answer>(10, refusal));
        const up_server_descr server = Behind(proxy);
        EXPECT_EQ(ErrorOf([&] { UpdHttpRequest(server, nullptr).Get(L"/"); }), kRefused);
        EXPECT_EQ(proxy.Requests().size(), isKnown ? 2u : 1u) << challenges;
        const ProxyParams params{server.proxy.host, proxy.Port(), L"юзер", L"p", true};
        EXPECT_EQ(ErrorOf([&] { CurlHttpGet(server.url, params, Curl::StopOnEvent(nullptr), 0); }), kRefused);
        for (const ScriptedServer::Request& request : proxy.Requests())
            EXPECT_THAT(request.text, Not(HasSubstr("Proxy-Authorization: Basic"))) << challenges;
    }
}

/// Whatever it gets. It may have zeros.
ScriptedServer::Answer Bytes(std::string_view bytes) {
    ScriptedServer::Answer answer{std::string(bytes)};
    answer.awaitsBody = false;
    return answer;
}

TEST(UpdHttpRequest, GoesThroughASocksProxy) {
    const auto wantsLogin = Bytes("\5\2"sv), letsIn = Bytes("\1\0"sv), refuses = Bytes("\1\1"sv);
    const auto reaches = Bytes("\5\0\0\1\0\0\0\0\0\0"sv), reachesNothing = Bytes("\5\4\0\1\0\0\0\0\0\0"sv);
    const ScriptedServer proxy({wantsLogin, letsIn, reaches, HttpAnswer(200, "", "text"), wantsLogin, refuses,
                                Bytes("\5\xFF"sv), wantsLogin, letsIn, reachesNothing, wantsLogin, refuses});
    up_server_descr server = Behind(proxy);
    server.proxy.host = L"socks5h://127.0.0.1";
    const auto get = [&] { return UpdHttpRequest(server, nullptr).Get(L"/a"); };
    EXPECT_EQ(get(), "text");
    const auto requests = proxy.Requests();
    EXPECT_EQ(requests[0].text, "\5\2\0\2"sv);
    EXPECT_EQ(requests[1].text, "\1\10юзер\1p");
    EXPECT_EQ(requests[2].text, "\5\1\0\3\10far.test\x1F\x90"sv);
    EXPECT_THAT(requests[3].text, StartsWith("GET /ver3/a HTTP/1.1\r\n"));

    EXPECT_EQ(ErrorOf(get), kRefused);
    EXPECT_EQ(ErrorOf(get), kRefused) << "no way to log in that we know";
    EXPECT_EQ(ErrorOf(get), kNoAnswer);
    const ProxyParams params{server.proxy.host, proxy.Port(), L"юзер", L"p", true};
    EXPECT_EQ(ErrorOf([&] { CurlHttpGet(server.url, params, Curl::StopOnEvent(nullptr), 0); }), kRefused);
}

/// Its certificate is for 127.0.0.1.
TEST(UpdHttpRequest, SpeaksOverTlsOnlyWithAProxyThatIsVouchedFor) {
    const std::string folder = Testing::ScratchFolder();
    ASSERT_EQ(std::system(("cd " + folder +
                           " && openssl req -x509 -newkey rsa:2048 -nodes -keyout key -out certificate "
                           "-subj /CN=proxy -addext subjectAltName=IP:127.0.0.1 2>/dev/null")
                              .c_str()),
              0);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> proxy(
        popen(("cd " + folder +
               " && exec openssl s_server -www -naccept 3 -accept 127.0.0.1:0 -key key "
               "-cert certificate 2>/dev/null")
                  .c_str(),
              "r"),
        pclose);
    int port = 0;
    while (std::fscanf(proxy.get(), "ACCEPT 127.0.0.1:%d", &port) == 0)
        std::fgetc(proxy.get());

    const auto ask = [&](const std::wstring& host) {
        return ErrorOf([&] { UpdHttpRequest({L"http://far.test", {L"https://" + host, port}}, nullptr).Get(L"/"); });
    };
    EXPECT_EQ(ask(L"127.0.0.1"), kNoAnswer);
    setenv("SSL_CERT_FILE", (folder + "/certificate").c_str(), 1);
    EXPECT_EQ(ask(L"localhost"), kNoAnswer);
    EXPECT_EQ(ask(L"127.0.0.1"), "none");
    unsetenv("SSL_CERT_FILE");
}

TEST(UpdHttpRequest, GivesUpAfterAMinuteOfSilence) {
    const ScriptedServer server({});
    const VirtualClock clock;
    const DWORD start = GetTickCount();
    EXPECT_EQ(ErrorOf([&] { UpdHttpRequest({server.Url()}, nullptr).Get(L"/"); }), kNoAnswer);
    EXPECT_EQ(GetTickCount() - start, 60'000u);
}

TEST(CurlHttpRequester, CollectsHeadersAndBodyAndIgnoresTheEnvironmentsProxy) {
    const std::string answer = HttpAnswer(200, "Date: first\r\nDate: second\r\n", "list");
    const ScriptedServer server({answer.substr(0, answer.size() - 4), answer});
    std::map<std::string, std::string> headers;
    std::ostringstream body;

    setenv("http_proxy", "http://127.0.0.1:1", 1);
    CurlHttpHead(server.Url(), {}, Curl::StopOnEvent(nullptr), Curl::HttpHeadersCollector(headers), 0);
    CurlHttpGet(server.Url(), {}, Curl::StopOnEvent(nullptr), 0, Curl::SaveDataToStream(body));
    unsetenv("http_proxy");
    EXPECT_EQ(headers["Date"], "first\r\n");
    EXPECT_EQ(body.str(), "list");
}

TEST(CurlHttpRequester, SilenceEndsACheckThatHasNoTimeLimit) {
    const ScriptedServer server({});
    CurlHttpRequester requester(server.Url(), Curl::StopOnEvent(nullptr));
    requester.SetLongestSilence(50);
    EXPECT_THROW(requester.PerformGet(), Curl::Error::HttpFailed);
}

TEST(CurlHttpRequester, NamesTheLibraryThatTheSystemLacks) {
    const auto folder = Testing::WriteScratchFile("libraries/libcurl.so.4", "no library").parent_path();
    setenv("LD_LIBRARY_PATH", folder.c_str(), 1); // for the process that is started now
    Testing::InFreshProcess([] { EXPECT_THAT(Curl::FindMissingLibrary(), HasSubstr("libcurl.so.4")); });
    unsetenv("LD_LIBRARY_PATH");
}

TEST(LocalPortPool, ServesItsPortsInTurnAndWaitsWhenAllAreTaken) {
    const Tesvil::unique_handle stopped(CreateEventW(nullptr, TRUE, TRUE, nullptr));
    LocalPortPool pool(5000, 5001);
    EXPECT_EQ(pool.Acquire(nullptr), 5000);
    EXPECT_EQ(pool.Acquire(nullptr), 5001);
    EXPECT_EQ(pool.Acquire(stopped.get()), std::nullopt);

    const std::jthread other([&] { pool.Release(5001); });
    EXPECT_EQ(pool.Acquire(nullptr), 5001);
    EXPECT_THROW(LocalPortPool(2, 1), Tesvil::exception);
}

TEST(UpdHttpRequest, BindsItsEndAsTheDescriptionSays) {
    const std::uint16_t freePort = ScriptedServer({}).Port();
    const ScriptedServer server({HttpAnswer(200)});
    EXPECT_EQ(ErrorOf([&] { ServerRequest::Head({server.Url(), {}, "no address"}, L"/", nullptr); }), kNoAnswer);
    ServerRequest::Head({server.Url(), {}, "127.0.0.77", freePort, freePort}, L"/", nullptr);
    EXPECT_EQ(server.Requests()[0].peerPort, freePort);
}

} // namespace
} // namespace AtlHttpClient
