#include "update/packages/SignFileInfo.h"

#include "testing/ErrorOf.h"
#include "update/packages/testing/SignedFiles.h"
#include "update/packages/writer/PackageTexts.h"

#include <gmock/gmock.h>

namespace UpdateServerLib {
namespace {

using namespace Testing;

SignFileInfo Load(const std::string& content) {
    return SignFileInfo::Load(WriteSignedFile("a.sign", content), PackagePublicKey());
}

TEST(SignFileInfoTest, OnlyTheStatedFileVerifies) {
    const SignFileInfo sign = Load(R"(<data_file name="x" size="3" hash="sha256" hash_value=")"
                                   "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad\" />\n");
    EXPECT_TRUE(sign.VerifyDataFile(Wide(WriteScratchFile("пакет", "abc"))));
    EXPECT_FALSE(sign.VerifyDataFile(Wide(WriteScratchFile("пакет", "abd"))));
    EXPECT_FALSE(sign.VerifyDataFile(Wide(WriteScratchFile("пакет", "abcd"))));
    EXPECT_FALSE(sign.VerifyDataFile(Wide(ScratchFolder() / "missing")));
}

TEST(SignFileInfoTest, TheCheckpointEndsALongDigestButDoesNotChangeIt) {
    const std::wstring path = Wide(WriteScratchFile("big", std::string(3 << 20, 'x')));
    const SignFileInfo sign = Load(MakeSignFileText(HashFile(path)));
    EXPECT_TRUE(sign.VerifyDataFile(path, [] {}));
    EXPECT_EQ(ErrorOf([&] { sign.VerifyDataFile(path, [] { throw std::runtime_error("stopped"); }); }), "stopped");
}

TEST(SignFileInfoTest, EachFaultHasItsMessage) {
    const std::pair<std::string, std::string> cases[] = {
        {"", "Некорректный sign-файл - нет размера файла"},
        {"<file", "Неправильный тэг начала инфо-строки"},
        {R"(<data_file size="-1")", "bad lexical cast"},
        {R"(<data_file size="4294967296")", "bad lexical cast"},
        {R"(<data_file size="3")", "Некорректный sign-файл - нет типа хэша"},
        {R"(<data_file size="3" hash="md5")", "Неправильный алгоритм хэширования: md5"},
        {R"(<data_file size="3" hash="sha256")", "Некорректный sign-файл - нет хэша файла"}};
    for (const auto& [content, error] : cases)
        EXPECT_THAT(ErrorOf([&] { Load(content); }), testing::StartsWith(error));

    const std::wstring changed = Wide(WriteScratchFile("b.sign", Signer().Sign("<data_file") + ' '));
    EXPECT_EQ(ErrorOf([&] { SignFileInfo::Load(changed, PackagePublicKey()); }), "Подпись файла не подтверждена");
    EXPECT_NE(ErrorOf([&] { SignFileInfo::Load(changed + L"x", PackagePublicKey()); }), "");
}

} // namespace
} // namespace UpdateServerLib
