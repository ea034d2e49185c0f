#include "update/http/Requests.h"
#include "core/text/Conversion.h"
#include "stat/files/StatDirs.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"
#include "testing/UpdateServer.h"
#include "update/http/client/CUpdHttpClient.h"
#include "update/packages/PublicKey.h"
#include "update/packages/SignFileInfo.h"
#include "update/protocol/Downloads.h"
#include "update/protocol/ListRequests.h"
#include "update/protocol/SendStatistics.h"
#include "update/protocol/SimpleRequests.h"

#include <gmock/gmock.h>

using namespace UpdateServerLib;
using namespace testing;
using Testing::ErrorOf;
using Testing::ReadBytes;
using Testing::UpdateServer;
namespace fs = std::filesystem;

namespace {

const std::string kOldCity = "Olkhovets-01.12.2011";
const std::string kCity = "Olkhovets-02.01.2012";

fs::path Published(const std::string& name) {
    return UpdateServer::SampleTree(2) / "download" / name;
}

struct Peer : UpdateServer {
    explicit Peer(int protocol) : UpdateServer(SampleTree(2), protocol) {}

    const AtlHttpClient::up_server_descr server{Url()};
};

auto IsTheSampleList() {
    return UnorderedElementsAre(kCity, "Sosnovka-01.12.2011", "Walks-1.0", "Photos-1.2", "Maintenance-1.0");
}

TEST(RequestsTest, AServerOfPlainFilesListsByTheQuery) {
    Peer peer(2);
    Ping(peer.Url(), {}, Curl::StopOnEvent(nullptr));
    EXPECT_THAT(GetInfoList(peer.server, {}, nullptr), IsTheSampleList());
    GetInfoList(peer.server, {V3::PackagePlatform(7), V3::PackageCategory::City, V3::PackageVariant::All, L"X"},
                nullptr);

    EXPECT_THAT(
        peer.TakeRequests(),
        ElementsAre(FieldsAre("GET", "/ver3/ping", "", ""), FieldsAre("GET", "/ver3/infolist?platform=win32", "", ""),
                    FieldsAre("GET", "/ver3/infolist?platform=win32&category=City&package=X&variant=all", "", "")));

    peer.Tell("/infolist status 200");
    EXPECT_EQ(ErrorOf([&] { GetInfoList(peer.server, {}, nullptr); }), "Пустой ответ на запрос /infolist");
}

TEST(RequestsTest, APreparingServerListsAndDescribes) {
    Peer peer(1);
    EXPECT_THAT(RequestInfolist(peer.server, nullptr), IsTheSampleList());
    EXPECT_THAT(RequestInfolistCurl(peer.Url(), {}, Curl::StopOnEvent(nullptr)), IsTheSampleList());
    EXPECT_THAT(GetServerInfo(peer.server, nullptr),
                FieldsAre("test", "Тестовый сервер обновлений", "Ольховец", "Kestra", "000-00-00", "Дежурный"));

    const auto packages = GetFilteredInfoList(peer.server, {kCity, "None-1"}, PackagePublicKey(), {}, nullptr);
    EXPECT_THAT(packages, ElementsAre(Field(&V3::PackageInfo::title, L"Ольховец")));
    EXPECT_THAT(peer.TakeRequests().back(),
                FieldsAre("POST", "/ver3/filteredinfolist", "",
                          "<req_pkginfo name=\"Olkhovets-02.01.2012\" />\n<req_pkginfo name=\"None-1\" />\n\n"));
}

TEST(RequestsTest, APreparingServerOffersADeltaFromWhatTheClientHolds) {
    Peer peer(1);
    const auto sign = SignFileInfo::Load(AnsiToWide(Published(kOldCity + ".sign").native()), PackagePublicKey());
    const auto& [size, hash, digest] = sign.GetContent();
    const int deltaSize = fs::file_size(Published(kCity + "-from-01.12.2011.delta"));
    const int wholeSize = fs::file_size(Published("Walks-1.0.msiz"));

    EXPECT_THAT(QueryDeltaList(peer.server, {{kOldCity, size, hash, digest}}, nullptr),
                ElementsAre(FieldsAre(kCity, "01.12.2011", deltaSize)));
    peer.Tell("/prepare prepare prepare times=1");
    EXPECT_THAT(
        PreparePackages(peer.server, {{kCity, "01.12.2011", size, hash, digest}, {"Walks-1.0"}, {"None-1"}}, nullptr),
        ElementsAre(FieldsAre(kCity, "01.12.2011", PrepareStatus::Prepare, deltaSize, ""),
                    FieldsAre("Walks-1.0", "", PrepareStatus::Ready, wholeSize, ""),
                    FieldsAre("None-1", "", PrepareStatus::Fault, 0, "no such package")));

    const std::string source =
        " src_size=\"" + std::to_string(size) + "\" hash=\"sha256\" src_hash_value=\"" + digest + "\" />\n";
    const auto requests = peer.TakeRequests();
    EXPECT_EQ(requests.at(0).body, "<req_deltadesc src_pkg=\"Olkhovets-01.12.2011\"" + source + "\n");
    EXPECT_EQ(requests.at(1).body, "<req_prepare pkg=\"Olkhovets-02.01.2012\" src_ver=\"01.12.2011\"" + source +
                                       "<req_prepare pkg=\"Walks-1.0\" />\n<req_prepare pkg=\"None-1\" />\n\n");

    EXPECT_THAT(QueryDeltaList(peer.server, {{kOldCity, size, hash, "00"}}, nullptr), IsEmpty());
}

TEST(RequestsTest, BadArgumentsFailBeforeAnythingIsSent) {
    const AtlHttpClient::up_server_descr nowhere;
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { GetInfoList(nowhere, {.variant = V3::PackageVariant(3)}, nullptr); },
         "Недопустимый тип пакета в вызове UpdateServerLib::GetInfoList"},
        {[&] { UploadStat(nowhere, StatKind(3), L"a", "b", nullptr); },
         "Недопустимый тип статистики в вызове UpdateServerLib::UploadStat"},
        {[&] { QueryDeltaList(nowhere, {}, nullptr); }, "Пустой список пакетов в запросе /querydeltalist"},
        {[&] { PreparePackages(nowhere, {}, nullptr); }, "Пустой список пакетов в запросе /prepare"},
        {[&] { GetFilteredInfoList(nowhere, {}, {}, {}, nullptr); },
         "Пустой список пакетов в запросе /filteredinfolist"},
        {[&] {
             GetPackageFileSize(nowhere, {{}, V3::PackageFileType(4)}, nullptr);
         },
         "MakePackageFileName() unknown package file type"},
    };
    for (const auto& [call, error] : cases)
        EXPECT_EQ(ErrorOf(call), error);
}

TEST(RequestsTest, TheSizeOfAFileIsZeroWhenTheServerDoesNotTell) {
    Peer peer(2);
    const V3::PackageDownloadInfo file{V3::PackageParsedName(kCity), V3::PackageFileType::Msiz};
    EXPECT_EQ(GetPackageFileSize(peer.server, file, nullptr), fs::file_size(Published(kCity + ".msiz")));
    EXPECT_THAT(peer.TakeRequests(), ElementsAre(FieldsAre("HEAD", "/ver3/download/" + kCity + ".msiz", "", "")));
    EXPECT_THROW(GetPackageFileSize(peer.server, {file.name, V3::PackageFileType::Delta}, nullptr),
                 AtlHttpClient::not_found_exception);

    peer.TakeRequests();
    EXPECT_ANY_THROW(GetPackageFileSize(peer.server, {V3::PackageParsedName("C# %41-1"), file.type}, nullptr));
    EXPECT_THAT(peer.TakeRequests(), ElementsAre(FieldsAre("HEAD", "/ver3/download/C%23%20%2541-1.msiz", "", "")));

    peer.Tell("* header Content-Length ''");
    EXPECT_EQ(GetPackageFileSize(peer.server, file, nullptr), 0u);
}

TEST(RequestsTest, ATricklingServerCountsAsSilent) {
    Peer peer(2);
    peer.Tell("* rate 20");
    constexpr DWORD kPatience = 300;
    const std::wstring url = peer.Url() + L"/infolist";

    AtlHttpClient::CUpdHttpClient client({url}, nullptr);
    EXPECT_FALSE(client.PerformRequest(WideToAnsi(url), {.timeout = kPatience}));

    CurlHttpRequester check(url, Curl::StopOnEvent(nullptr));
    check.SetLongestSilence(kPatience);
    EXPECT_THROW(check.PerformGet(), Tesvil::exception);
}

TEST(RequestsTest, ALyingServerGetsNoDescriptionAccepted) {
    Peer peer(1);
    for (const char* lie : {"flip -20", "replace Прогулки Подделка", "file download/Walks-1.0.sign", "endless"}) {
        for (const char* way : {"slow 0", "redirect"}) {
            peer.Tell("clear");
            peer.Tell(std::string("* ") + lie);
            peer.Tell(std::string("* ") + way);

            std::vector<V3::PackageInfo> packages;
            ErrorOf(
                [&] { packages = GetFilteredInfoList(peer.server, {"Walks-1.0"}, PackagePublicKey(), {}, nullptr); });
            EXPECT_THAT(packages, IsEmpty()) << lie << ", " << way;
        }
    }
}

/// For each protocol.
class TransfersTest : public TestWithParam<int> {
protected:
    void Download() {
        const DownloadTarget target{AnsiToWide(m_part.native()), static_cast<std::uint32_t>(m_whole.size())};
        if (GetParam() == 1)
            DownloadFile(m_peer.server, kCity + ".msiz", target, nullptr);
        else
            DownloadPackageFile(m_peer.server, {V3::PackageParsedName(kCity), V3::PackageFileType::Msiz}, target,
                                nullptr);
    }

    void BeginAnew(const std::string& rule) {
        fs::remove(m_part);
        m_peer.Tell("clear");
        m_peer.Tell(rule);
    }

    Peer m_peer{GetParam()};
    const std::string m_whole = ReadBytes(Published(kCity + ".msiz"));
    const fs::path m_part = Testing::ScratchFolder() / "city.part";
};

INSTANTIATE_TEST_SUITE_P(Protocol, TransfersTest, Values(1, 2));

TEST_P(TransfersTest, ACutDownloadGoesOnWhereItStopped) {
    for (const char* manner : {"* slow 0", "* redirect", "* chunked", "* no-ranges"}) {
        SCOPED_TRACE(manner);
        BeginAnew(manner);
        m_peer.Tell("*.msiz cut 70000 times=1");
        EXPECT_EQ(ErrorOf([&] { Download(); }), "Невозможно запросить URL");
        EXPECT_EQ(fs::file_size(m_part), 70000u);

        Download();
        EXPECT_TRUE(ReadBytes(m_part) == m_whole);
        EXPECT_EQ(m_peer.TakeRequests().back().range, "bytes=70000-");
    }
}

TEST_P(TransfersTest, EndlessDataEndAtTheDescribedSize) {
    for (const char* manner : {"* slow 0", "* redirect", "* chunked"}) {
        BeginAnew(manner);
        m_peer.Tell("*.msiz endless");
        EXPECT_THROW(Download(), Tesvil::exception) << manner;
        EXPECT_FALSE(fs::exists(m_part)) << manner;
    }
}

TEST_P(TransfersTest, ARefusalLeavesThePartAsItWas) {
    Testing::WriteScratchFile("city.part", "begun");
    m_peer.Tell("* status 500");
    EXPECT_THROW(Download(), Tesvil::exception);
    EXPECT_EQ(ReadBytes(m_part), "begun");
}

TEST_P(TransfersTest, WaitingStatisticsArriveOnce) {
    const auto send = [&] { return UpdateUtil::SendStatistics(m_peer.server, ProtocolVersion(GetParam()), nullptr); };
    const std::string bytes("\0packed\xFF", 8);
    const std::string folder = WideToAnsi(UpdateUtil::GetStatUploadDir());
    Testing::WriteScratchFile(folder + "/20120102_7.ulstat", bytes);
    Testing::WriteScratchFile(folder + "/20120102_8.ulstat", bytes);

    m_peer.Tell("* hang-up times=1");
    EXPECT_FALSE(send());
    EXPECT_THAT(m_peer.TakeRequests(), SizeIs(1));

    m_peer.Tell("* status 501 times=1");
    EXPECT_TRUE(send()) << "a refusal is an answer";
    EXPECT_THAT(m_peer.TakeRequests(), SizeIs(1));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2);

    EXPECT_TRUE(send());
    EXPECT_TRUE(send());
    const auto target = [](const char* name) {
        return GetParam() == 1 ? std::string("/ver3/upload/ustat?") + name : "/ver3/stat";
    };
    EXPECT_THAT(m_peer.TakeRequests(), ElementsAre(FieldsAre("POST", target("20120102_8.ulstat"), "", bytes),
                                                   FieldsAre("POST", target("20120102_7.ulstat"), "", bytes)));
}

} // namespace
