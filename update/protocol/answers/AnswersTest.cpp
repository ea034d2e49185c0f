#include "core/file/CompressedWriter.h"
#include "core/text/Conversion.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"
#include "testing/UpdateServer.h"
#include "update/packages/PublicKey.h"
#include "update/packages/writer/PackageSigner.h"
#include "update/protocol/answers/InfoPackagesFile.h"
#include "update/protocol/answers/LineAnswers.h"
#include "update/protocol/answers/XmlAnswers.h"

#include <boost/algorithm/string/replace.hpp>
#include <gmock/gmock.h>

using namespace UpdateServerLib;
using namespace testing;
using Testing::ErrorOf;
namespace fs = std::filesystem;

namespace {

const std::string kServerInfo = "<server_info><tag>t</tag><name>n</name><city>c</city><organization>o</organization>"
                                "<contact_info><phone>1</phone><person>p</person></contact_info></server_info>";

std::string Description(const std::string& fullName) {
    return Testing::ReadBytes(Testing::UpdateServer::SampleTree(1) / "format2" / (fullName + ".info"));
}

std::string AnswerOf(const std::vector<std::string>& descriptions) {
    std::string answer;
    Tesvil::append_compressed_integral(answer, descriptions.size());
    for (const std::string& description : descriptions)
        Tesvil::append_compressed_integral(answer, description.size());
    return std::accumulate(descriptions.begin(), descriptions.end(), answer);
}

TEST(AnswersTest, LinesAreReadUpToTheFirstEmptyOne) {
    EXPECT_THAT(ParseInfolistAnswer("\n"), IsEmpty());
    EXPECT_THAT(ParseInfolistAnswer("<rv_il full_name=\"a-1\" />\n<rv_il />\n\ngarbage\n\n"), ElementsAre("a-1", ""));
    EXPECT_THAT(ParseDeltaListAnswer("<rv_deltadesc pkg=\"a-2\" src_ver=\"1\" delta_size=\"12abc\" />\n"
                                     "<rv_deltadesc pkg=\"b-2\" />\n\n"),
                ElementsAre(FieldsAre("a-2", "1", 12), FieldsAre("b-2", "", 0)));
    EXPECT_THAT(ParsePrepareAnswer("<rv_prepare pkg=\"a-2\" status=\"download\" size=\"7\" msg=\"wait\" />\n\n"),
                ElementsAre(FieldsAre("a-2", "", PrepareStatus::Download, 7, "wait")));
}

TEST(AnswersTest, EachFaultHasItsText) {
    const auto without = [](const char* part) { return boost::replace_all_copy(kServerInfo, part, ""); };
    const std::string info = "Ошибка при разборе server info: ";
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[] { ParseInfolistAnswer(""); }, "Пустой ответ на запрос /infolist"},
        {[] { ParseInfolistAnswer("<rv_il />\r\n\r\n"); }, "Ответ на запрос /infolist не завершается пустой строкой"},
        {[] { ParseInfolistAnswer("<html>\n\n"); }, "Неправильный тэг начала инфо-строки: rv_il; в строке: <html>"},
        {[] { ParseDeltaListAnswer("no line"); }, "Пустой ответ на запрос /querydeltalist"},
        {[] { ParsePrepareAnswer("<rv_prepare />\n"); }, "Ответ на запрос /prepare не завершается пустой строкой"},
        {[] { ParsePrepareAnswer("<rv_prepare status=\"Ready\" />\n\n"); }, "Некорректный статус пакета: Ready"},
        {[] { ParsePackagesXml("<a><b></a>"); }, "Ошибка при разборе packages: Ошибка при разборе XML: <a><b></a>"},
        {[] { ParsePackagesXml("<package/>"); }, "Ошибка при разборе packages: не найден базовый элемент packages"},
        {[] { ParseServerInfo("<a><b></a>"); }, info + "ошибка при разборе XML: <a><b></a>"},
        {[] { ParseServerInfo("<a/>"); }, info + "не найден базовый элемент server_info"},
        {[&] { ParseServerInfo(without("1")); }, info + "элемент не найден или пустой: phone"},
        {[&] { ParseServerInfo(without("contact_")); }, info + "не найден элемент contact_info"},
        {[] { V3::ReadInfoPackagesFile("\x02", {}, {}); }, "read beyond EOF"},
        {[] { V3::ReadInfoPackagesFile("\x01\x03zz", {}, {}); }, "Неправильный формат файла информационных пакетов"},
    };
    for (const auto& [call, error] : cases)
        EXPECT_EQ(ErrorOf(call), error);
}

TEST(AnswersTest, AFloodOfTinyEntriesIsRefusedUnread) {
    constexpr int kFlood = 30'000;
    std::string attributes, endTags, lines;
    for (int i = 0; i < kFlood; ++i) {
        attributes += " a" + std::to_string(i) + "=''";
        endTags += "</a>";
        lines += "<rv_il />\n";
    }

    EXPECT_ANY_THROW(ParsePackagesXml("<packages" + attributes + "/>"));
    EXPECT_ANY_THROW(ParsePackagesXml(endTags + "<packages/>"));
    EXPECT_ANY_THROW(ParseInfolistAnswer(lines + '\n'));
    EXPECT_ANY_THROW(V3::ReadInfoPackagesFile(AnswerOf(std::vector<std::string>(kFlood)), PackagePublicKey(), {}));
}

TEST(AnswersTest, ANameThatCouldChangeAPathIsLeftOut) {
    for (const std::string bad : {"../a-1", "a\\b-1", "a-*", "a-?", "a\x01-1"}) {
        SCOPED_TRACE(bad);
        EXPECT_THAT(ParseInfolistAnswer("<rv_il full_name=\"" + bad + "\" />\n<rv_il full_name=\"b-1\" />\n\n"),
                    ElementsAre("b-1"));
        EXPECT_THAT(ParsePackagesXml("<packages><package full_name=\"" + bad +
                                     "\"/><package/><package full_name=\"b-1\"/></packages>"),
                    ElementsAre("b-1"));
        for (const std::string& pairs : {"pkg=\"" + bad + '"', "pkg=\"a-2\" src_ver=\"" + bad + '"'}) {
            EXPECT_THAT(ParseDeltaListAnswer("<rv_deltadesc " + pairs + " />\n\n"), IsEmpty());
            EXPECT_THAT(ParsePrepareAnswer("<rv_prepare status=\"ready\" " + pairs + " />\n\n"), IsEmpty());
        }
    }
}

TEST(AnswersTest, OnlySignedDescriptionsWithSafeNamesAreStored) {
    const std::string good = Description("Photos-1.2");
    const std::string forged = boost::replace_all_copy(Description("Walks-1.0"), "Прогулки", "Подделка");
    const std::string escaping = PackageSigner(Testing::BuildPath("keys/private.pem"))
                                     .Sign(boost::replace_all_copy(good.substr(good.find('\n') + 1), "Photos", "../P"));
    const fs::path stored = Testing::WriteScratchFile("store/Info/Photos-1.2.info", good + "older and longer");
    const std::wstring folder = AnsiToWide(stored.parent_path().native()) + L'/';

    const auto packages = V3::ReadInfoPackagesFile(AnswerOf({forged, escaping, good}), PackagePublicKey(), folder);
    EXPECT_THAT(packages, ElementsAre(Field(&V3::PackageInfo::fullName, "Photos-1.2")));
    EXPECT_EQ(Testing::ReadBytes(stored), good);
    EXPECT_THAT(std::vector<fs::path>(fs::recursive_directory_iterator(Testing::ScratchFolder() / "store"), {}),
                ElementsAre(stored.parent_path(), stored));

    EXPECT_THAT(V3::ReadInfoPackagesFile(AnswerOf({good}), PackagePublicKey(), folder + L"missing/"), SizeIs(1));
}

TEST(AnswersTest, DamagedAnswersGiveAResultOrAnError) {
    const std::pair<std::string, std::function<void(const std::string&)>> readers[] = {
        {"<rv_prepare pkg=\"a-2\" src_ver=\"1\" status=\"ready\" size=\"7\" msg=\"\" />\n\n", ParsePrepareAnswer},
        {"<packages>\n<package full_name=\"Ольховец-1\"/>\n</packages>\n", ParsePackagesXml},
        {kServerInfo, ParseServerInfo},
        {AnswerOf({Description("Photos-1.2"), "x"}),
         [](const std::string& answer) { V3::ReadInfoPackagesFile(answer, PackagePublicKey(), {}); }},
    };
    for (const auto& [answer, read] : readers)
        for (unsigned seed = 0; seed < Testing::DamageRounds(200); ++seed)
            ErrorOf(std::bind_front(read, Testing::Damaged(answer, seed)));
}

} // namespace
