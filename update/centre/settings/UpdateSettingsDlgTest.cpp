#include "app/shell/Switches.h"
#include "core/text/Conversion.h"
#include "platform/drawing/raster/Letters.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/drive/ScreenReader.h"
#include "testing/Eventually.h"
#include "testing/UpdateServer.h"
#include "update/centre/VeskUpdateSettingsDlg.h"
#include "update/centre/settings/SettingsCustomServerDlg.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"

#include <gmock/gmock.h>

using namespace Testing;
using testing::ElementsAre;
using testing::IsEmpty;
using UpdateUtil::UpdatePeriod;
using UpdateMode = VeskUpdateSettingsDlg::UpdateMode;

namespace {

constexpr int kSystemProxy = 1071;
constexpr int kShowNotifications = 1139;
constexpr int kRemove = 1140;
constexpr int kAlternativeServers = 1169;
constexpr int kPeriod = 1215;
constexpr int kAddress = 1232;
constexpr int kAutomatic = 1262;
constexpr int kOnlyCheck = 1263;
constexpr int kManual = 1264;
constexpr int kCheck = 1268;
constexpr int kAddServer = 1269;
constexpr int kConnectionLink = 1280;

TEST(ServerAddressTest, HasOneNormalForm) {
    const std::pair<std::wstring, std::wstring> cases[] = {
        {L"srv", L"http://srv"},
        {L"HTTP://Srv/", L"http://Srv/"},
        {L"http://Srv/", L"http://Srv"},
        {L"http://srv///", L"http://srv"},
        {L"http:///", L"http://"},
        {L"https://srv", L"http://https://srv"},
        {L"", L"http://"},
    };
    for (const auto& [typed, normal] : cases)
        EXPECT_EQ(NormalizeServerAddress(typed), normal);
}

/// The dialog on a thread of the program, where its loop runs.
class UpdateSettingsDlg : public testing::Test {
protected:
    UpdateSettingsDlg() {
        Platform::StartRecordingLetters();
        ApplySkin();
        m_program.Run([this] { m_client = std::make_unique<VeskUpdateClient>([](bool) {}); });
    }

    ~UpdateSettingsDlg() override {
        m_program.Run([this] {
            m_dialog.reset();
            m_client.reset();
        });
    }

    void Open(bool alternative, std::vector<std::wstring> servers, UpdateMode mode = {false, true, true}) {
        m_program.Run([&] {
            m_dialog = std::make_unique<VeskUpdateSettingsDlg>(*m_client->GetContext(), nullptr);
            m_dialog->SetUseAlternativeServers(alternative);
            m_dialog->SetCustomServers(std::make_shared<std::vector<std::wstring>>(std::move(servers)));
            m_dialog->SetUpdateMode(mode);
            m_dialog->SetPeriod(UpdatePeriod::Weekly);
        });
        m_program.Start([this] { m_result = m_dialog->DoModal(); });
    }

    ShownWindow Look() {
        const auto windows = Platform::ReadShownWindows([this] { m_drive.Settle(); });
        return windows.empty() ? ShownWindow() : windows.front();
    }

    bool Shows(const std::wstring& text) {
        return std::ranges::any_of(Look().texts,
                                   [&](const ShownText& each) { return each.text.find(text) != std::wstring::npos; });
    }

    /// Controls of different rows have the same ids.
    ShownPart Part(int id, std::size_t row = 0) {
        std::vector<ShownPart> parts = Look().parts;
        std::erase_if(parts, [id](const ShownPart& part) { return part.id != id || IsRectEmpty(&part.rect); });
        std::ranges::sort(parts, {}, [](const ShownPart& part) { return part.rect.top; });
        return row < parts.size() ? parts[row] : ShownPart();
    }

    void Click(int id, int row = 0) { m_drive.Click(Part(id, row).middle); }

    /// The control that has the keyboard then, and the address in its row.
    std::pair<int, std::wstring> FocusAfterTab(bool backwards = false) {
        if (backwards)
            m_drive.PressKey(VK_SHIFT);
        m_drive.TapKey(VK_TAB);
        m_drive.ReleaseKey(VK_SHIFT);
        HWND focus = nullptr;
        m_program.Run([&] { focus = GetFocus(); });
        return {GetDlgCtrlID(focus), GetDlgItemTextW(GetParent(focus), kAddress)};
    }

    void Close(int button) {
        Click(button);
        ASSERT_EQ(m_result, button);
    }

    TestDrive m_drive;
    WindowThread m_program;
    std::unique_ptr<VeskUpdateClient> m_client;
    std::unique_ptr<VeskUpdateSettingsDlg> m_dialog;
    INT_PTR m_result = 0;
};

TEST_F(UpdateSettingsDlg, TellsWhetherServersAnswer) {
    UpdateServer plain(UpdateServer::SampleTree(1), 2);
    UpdateServer preparing(UpdateServer::SampleTree(1), 1);
    Open(true, {plain.Url(), preparing.Url(), L"http://127.0.0.1:1"});
    const std::wstring answers[] = {L"Сервер обновлений версии 3", L"Тестовый сервер обновлений",
                                    L"<Ошибка подключения к серверу>"};
    for (const std::wstring& answer : answers) {
        FocusAfterTab();
        FocusAfterTab();
        m_drive.TapKey(VK_RETURN);
        EXPECT_TRUE(Eventually([&] { return Shows(answer); }));
    }
    Close(IDOK);
    EXPECT_FALSE(m_dialog->IsChanged() || m_dialog->AreServersChanged());
}

TEST_F(UpdateSettingsDlg, AnAnswerForARemovedRowFindsNobody) {
    UpdateServer server(UpdateServer::SampleTree(1), 2);
    Open(true, {server.Url(), L"http://other"});
    const HWND check = WindowFromPoint(Part(kCheck).middle);
    const HWND remove = WindowFromPoint(Part(kRemove).middle);
    m_program.Run([&] {
        SendMessageW(check, BM_CLICK, 0, 0);
        // After the start of the check.
        m_client->GetContext()->Post([remove] {
            Sleep(1); // until the other threads have nothing to do: the answer waits for this one
            SendMessageW(remove, BM_CLICK, 0, 0);
        });
    });
    Close(IDOK);
    EXPECT_THAT(*m_dialog->GetCustomServers(), ElementsAre(L"http://other"));
    EXPECT_TRUE(m_dialog->IsChanged() && m_dialog->AreServersChanged() && m_dialog->UsesCustomServers());
}

TEST_F(UpdateSettingsDlg, KeepsTheAddressesThatWereFilledIn) {
    Open(false, {});
    EXPECT_FALSE(Part(kAddServer).enabled);
    Click(kAlternativeServers);
    EXPECT_EQ(FocusAfterTab(), std::pair(kAddServer, std::wstring()));
    m_drive.TapKey(VK_RETURN);
    Click(kAddServer);
    m_drive.TypeText(L"two/ver3/");
    Click(kAddress);
    m_drive.TypeText(L"One/");
    // Neither ends the settings from there.
    m_drive.TapKey(VK_RETURN);
    m_drive.TapKey(VK_ESCAPE);
    Close(IDOK);
    EXPECT_THAT(*m_dialog->GetCustomServers(), ElementsAre(L"http://One", L"http://two/ver3"));
    EXPECT_TRUE(m_dialog->UsesCustomServers());

    Open(false, {});
    Click(kAlternativeServers);
    Click(kAddServer);
    Close(IDOK);
    EXPECT_THAT(*m_dialog->GetCustomServers(), IsEmpty());
    EXPECT_TRUE(!m_dialog->UsesCustomServers() && m_dialog->AreServersChanged());
}

TEST_F(UpdateSettingsDlg, TabLeadsThroughTheRowsAndOnToTheWayOfUpdating) {
    Open(true, {L"http://one", L"http://two"});
    std::vector<std::pair<int, std::wstring>> stops{
        {kAddress, L"http://one"}, {kCheck, L"http://one"}, {kAddress, L"http://two"}, {kCheck, L"http://two"}};
    for (const auto& stop : stops)
        EXPECT_EQ(FocusAfterTab(), stop);
    EXPECT_EQ(FocusAfterTab().first, kOnlyCheck);
    std::ranges::reverse(stops);
    for (const auto& stop : stops)
        EXPECT_EQ(FocusAfterTab(true), stop);
    EXPECT_EQ(FocusAfterTab(true).first, kAlternativeServers);
    Close(IDCANCEL);
}

TEST_F(UpdateSettingsDlg, GivesWhatTheUserHasChosen) {
    struct Case {
        UpdateMode before;
        std::vector<int> clicks;
        UpdateMode after;
        bool isChanged;
    };
    const Case cases[] = {
        {{true, true, false}, {}, {true, true, false}, false},
        {{true, false, true}, {kShowNotifications}, {true, true, false}, true},
        {{true, true, true}, {kManual}, {false, false, true}, true},
        {{false, true, false}, {kAutomatic}, {true, true, false}, true},
        {{false, false, true}, {kOnlyCheck, kManual}, {false, false, true}, false},
        // These are not for the user who only looks for updates.
        {{false, true, true}, {kShowNotifications, kPeriod}, {false, true, true}, false},
    };
    for (const Case& each : cases) {
        Open(false, {}, each.before);
        for (const int button : each.clicks)
            Click(button);
        EXPECT_EQ(Part(kShowNotifications).enabled, each.after.autoInstall);
        Close(IDOK);
        const UpdateMode mode = m_dialog->GetUpdateMode();
        EXPECT_EQ(std::tuple(mode.autoInstall, mode.autoCheck, mode.showNotifications),
                  std::tuple(each.after.autoInstall, each.after.autoCheck, each.after.showNotifications));
        EXPECT_EQ(m_dialog->IsChanged(), each.isChanged);
        EXPECT_FALSE(m_dialog->AreServersChanged());
    }
}

TEST_F(UpdateSettingsDlg, ASecondLookAtTheConnectionKeepsItsChange) {
    Open(false, {});
    Click(kConnectionLink);
    Click(kSystemProxy);
    Click(IDOK);
    Click(kConnectionLink);
    Click(IDOK);
    Close(IDCANCEL);
    EXPECT_TRUE(m_dialog->IsConnectionChanged());
}

TEST_F(UpdateSettingsDlg, ThePeriodCountsOnlyInAutomaticMode) {
    Open(false, {}, {true, true, true});
    Click(kPeriod);
    m_drive.TapKey(VK_DOWN);
    m_drive.TapKey(VK_RETURN);
    Close(IDOK);
    EXPECT_EQ(m_dialog->GetPeriod(), UpdatePeriod::Monthly);
    EXPECT_TRUE(m_dialog->IsChanged());
}

} // namespace
