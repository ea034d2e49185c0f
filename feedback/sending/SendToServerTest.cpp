#include "feedback/sending/SendToServer.h"

#include "app/view/connection/ConnectionOptionsContext.h"
#include "core/registry/SettingsKeys.h"
#include "core/system/PostponedExec.h"
#include "core/text/Conversion.h"
#include "platform/sync/Sync.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"
#include "testing/Eventually.h"
#include "testing/ScriptedServer.h"
#include "testing/TestFiles.h"
#include "testing/UpdateServer.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

using testing::ElementsAre;
using Then = ScriptedServer::Then;
using VeskUtil::ConnectionOptions;

const std::string kPath = "/v3/info/ ";
const std::wstring kText = L"<feedback>Опечатка: «A &amp; B»</feedback>";
constexpr const wchar_t* kPasswordDialog = L"Требуется авторизация";

class SendToServerTest : public testing::Test {
protected:
    SendToServerTest() {
        SetServer(L"127.0.0.1:" + std::to_wstring(server.Port()));
        ConnectionOptions::Set({});
        thread.Run([&] {
            uiThread = std::make_shared<VeskCommon::PostponedExec>();
            connection = ConnectionOptionsContext::MakeOptions(uiThread);
            sender.emplace(uiThread, connection.get());
        });
    }

    ~SendToServerTest() override {
        thread.Run([&] {
            sender.reset();
            uiThread->Stop();
        });
    }

    static void SetServer(const std::wstring& host) {
        VeskCommon::OpenSettingsKeyWrite(L"Common\\Feedback")->SetString(L"server", host);
    }

    void UseProxy(const std::wstring& password) const {
        ConnectionOptions::Set({ConnectionOptions::ProxyMode::Custom, L"127.0.0.1", server.Port(),
                                ConnectionOptions::AuthType::Custom, L"ivan", password});
    }

    void Start() {
        thread.Run([&] { sender->Start(kText, [this](bool sent) { Report(sent); }); });
    }

    void Report(bool sent) {
        const std::lock_guard lock(mutex);
        results.push_back(sent);
    }

    /// In real time, for the answer comes from another process.
    template <class Condition>
    bool Await(Condition holds) {
        return Testing::Eventually([&] {
            drive.Settle();
            return holds();
        });
    }

    std::vector<bool> AwaitResults() {
        Await([&] {
            const std::lock_guard lock(mutex);
            return !results.empty();
        });
        drive.Settle();
        const std::lock_guard lock(mutex);
        return std::exchange(results, {});
    }

    std::vector<bool> Send() {
        Start();
        return AwaitResults();
    }

    bool AwaitPasswordDialog() {
        return Await([] { return FindWindowW(WC_DIALOG, kPasswordDialog) != nullptr; });
    }

    /// Of the dialog that asks for the password.
    static std::wstring Message() {
        constexpr int kMessage = 1152;
        return GetDlgItemTextW(FindWindowW(WC_DIALOG, kPasswordDialog), kMessage);
    }

    Testing::UpdateServer server{Testing::ScratchFolder(), 2};
    TestDrive drive;
    WindowThread thread;
    std::shared_ptr<VeskCommon::PostponedExec> uiThread;
    std::shared_ptr<ConnectionOptions> connection;
    std::optional<Feedback::SendToServer> sender;
    std::mutex mutex;
    std::vector<bool> results;
};

TEST_F(SendToServerTest, OnlyAnArrivedReportCounts) {
    const std::string elsewhere = "redirect-to http://localhost:" + std::to_string(server.Port()) + "/v3/info/";
    for (const std::string& trouble : {std::string("status 500"), std::string("hang-up"), elsewhere}) {
        server.Tell(kPath + trouble);
        EXPECT_THAT(Send(), ElementsAre(false)) << trouble;
        server.Tell("clear");
    }
    EXPECT_THAT(server.GetReports(), ElementsAre());

    EXPECT_THAT(Send(), ElementsAre(true));
    server.Tell(kPath + "redirect");
    EXPECT_THAT(Send(), ElementsAre(true));
    EXPECT_THAT(server.GetReports(), ElementsAre(WideToAnsi(kText), WideToAnsi(kText)));

    // What follows the status may be damaged.
    server.Tell("clear");
    server.Tell(kPath + "header Content-Length none");
    EXPECT_THAT(Send(), ElementsAre(true));

    SetServer(L"127.0.0.1:1");
    EXPECT_THAT(Send(), ElementsAre(false));
}

TEST_F(SendToServerTest, ALoginPageIsNotTheServer) {
    const struct {
        ScriptedServer::Answer answer;
        bool hasArrived;
    } cases[] = {
        {HttpAnswer(200, "", "<html><body><FORM action='/login'>"), false},
        {HttpAnswer(200, "Content-Type: text/plain\r\n", "<html><form\nmethod=post>"), false},
        {HttpAnswer(200, "", "<meta content=\"0; URL=http://wifi.test/?a=1\" http-equiv='Refresh'>"), false},
        {HttpAnswer(200, "", "<html><script>top.location.href = '/login'</script>"), false},
        {HttpAnswer(200, "", "<script>window.location.replace(\"/login\")</script>"), false},
        {HttpAnswer(200, "", "<body onload=\"location='/login'\">"), false},
        {HttpAnswer(200, "", "<script>\nvar u = '/login'\nlocation = u\n</script>"), false},
        {HttpAnswer(200, "", "<script>if (1) window['location']='/login'</script>"), false},
        {HttpAnswer(200, "", "<script>location . href = '/login'</script>"), false},
        {HttpAnswer(200, "", "<meta http-equiv=\"refresh\" content=\"0;http://wifi.test/\">"), false},
        {HttpAnswer(200, "", "<frameset><frame src='/login'></frameset>"), false},
        {HttpAnswer(200, "",
                    "<script>if (location.href != '/') open('/', '', 'location=no, menubar=no')</script>"
                    "<a href='/?a=1&amp;location=5'><a href='/#location=msk'>"),
         true},
        {HttpAnswer(200, "", "<meta http-equiv=\"refresh\" content=\"300\">Спасибо!"), true},
        {HttpAnswer(200, "Content-Type: text/html\r\n", "<html>Спасибо! <a href='/?location=5'>Ещё</a></html>"), true},
        {HttpAnswer(200, "", "<?xml version='1.0'?><answer id='1' location='here'><format/></answer>"), true},
        {HttpAnswer(200), true},
        {{"HTTP/1.1 200 OK\r\nContent-Length: 90\r\n\r\n<html>", Then::Reset}, true},
        {{"HTTP/1.1 200 OK\r\nContent-Le", Then::Close}, true},
        {{"HTTP/1.1 200", Then::Reset}, true},
        {{"HTTP/1.1 20", Then::Close}, false},
        {{"HTTP/1.1 500 Error\r\nContent-Le", Then::Close}, false},
    };
    for (const auto& [answer, hasArrived] : cases) {
        const ScriptedServer network({answer});
        SetServer(network.Url().substr(7));
        EXPECT_THAT(Send(), ElementsAre(hasArrived)) << answer.bytes;
    }
}

TEST_F(SendToServerTest, AStoppedSendFailsAtOnceAndTheNextOneArrives) {
    server.Tell(kPath + "silent");
    Start();
    ASSERT_TRUE(Await([&] { return !server.TakeRequests().empty(); }));
    thread.Run([&] { sender->Stop(); });
    EXPECT_THAT(AwaitResults(), ElementsAre(false));

    server.Tell("clear");
    EXPECT_THAT(Send(), ElementsAre(true));
}

TEST_F(SendToServerTest, AfterAWrongPasswordTheUserIsAskedUntilHeGivesUp) {
    UseProxy(L"wrong");
    server.Tell(kPath + "proxy-login ivan:right");
    Start();
    ASSERT_TRUE(AwaitPasswordDialog());
    drive.TapKey(VK_TAB);
    drive.TypeText(L"right");
    drive.TapKey(VK_RETURN);
    EXPECT_THAT(AwaitResults(), ElementsAre(true));

    UseProxy(L"wrong");
    Start();
    ASSERT_TRUE(AwaitPasswordDialog());
    drive.TapKey(VK_ESCAPE);
    EXPECT_THAT(AwaitResults(), ElementsAre(false));
    EXPECT_EQ(server.GetReports().size(), 1u);
}

TEST_F(SendToServerTest, AProxyThatUnexpectedlyWantsALoginGetsOne) {
    ConnectionOptions::Set({ConnectionOptions::ProxyMode::Custom, L"127.0.0.1", server.Port()});
    server.Tell(kPath + "proxy-login ivan:right");
    Start();
    ASSERT_TRUE(AwaitPasswordDialog());
    EXPECT_EQ(Message().find(L"Ошибка авторизации"), std::wstring::npos);
    drive.TypeText(L"ivan");
    drive.TapKey(VK_RETURN);
    ASSERT_TRUE(Await([&] { return Message().starts_with(L"Ошибка авторизации"); }));
    drive.TapKey(VK_TAB);
    drive.TypeText(L"right");
    drive.TapKey(VK_RETURN);
    EXPECT_THAT(AwaitResults(), ElementsAre(true));
}

TEST_F(SendToServerTest, AStoppedSendAsksForNoPassword) {
    UseProxy(L"wrong");
    server.Tell(kPath + "proxy-login ivan:right");
    Start();
    thread.Run([&] {
        // Time for the proxy's refusal to come, while nobody can be asked yet.
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        sender->Stop();
    });
    EXPECT_THAT(AwaitResults(), ElementsAre(false));
    EXPECT_FALSE(FindWindowW(WC_DIALOG, kPasswordDialog));
}

} // namespace
