#include "core/crypto/SignedFile.h"

#include "core/crypto/Digests.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using SignUtility::CSignedFileBase;
using Testing::ErrorOf;
using namespace std::literals;

namespace {

// Made with the openssl command, from a key that was then thrown away.
const std::string kKey = "30819f300d06092a864886f70d010101050003818d0030818902818100ba1ab922bd9a65579a703b5ee29d52"
                         "dde8b139df1cfdd2aefc66fab9e04884e7d073558cffa4070bf5ed9f1e685c50d83c7c42b20468dd7b40b9bc"
                         "7e96437542f8f498e09b6e08a2f476ff199012208f4bc53c824f48d077c4742fb9b835435a3c561b7df02d04"
                         "ba8e762c3b6dc27569bbe9b01e37a59a096dd738e3d9ad25530203010001";
const std::string kSignature =
    "5850c2d83fd734229d58a7ca65fd05b6b11db4c45848c9112e54fc5a5b0a1238656fefef96c331cf556530ee"
    "0eddb30bb745e88efe42e51655b02bdf6ff8a9bca7142767bab0e8a4f7d2f6043085c4e470868424f1e0eb85"
    "c0600510c959950aef51c0c83be2902803ef5d8277abe8f3f4d99ba962cd5df2e8ec98a70b5857af";
const std::string kData = "signed\r\ndata";

std::string Line(const std::string& sign, const std::string& hash = "sha256", const std::string& cipher = "rsa1024") {
    return "<signature hash=\"" + hash + "\" cipher=\"" + cipher + "\" value=\"" + sign + "\"/>";
}

std::string CheckError(const std::string& bytes) {
    std::istringstream stream(bytes);
    return ErrorOf([&] { CSignedFileBase(stream, kKey); });
}

TEST(SignedFile, AcceptsTheSignedDataAndNamesABadFile) {
    const std::string good = Testing::WriteScratchFile("пакет", Line(kSignature) + '\n' + kData);
    EXPECT_EQ(CSignedFileBase(good, kKey).HeaderLength(), Line(kSignature).size() + 1);
    EXPECT_NE(ErrorOf([&] { CSignedFileBase(good, kKey.substr(0, 100)); }), "");

    const std::string bare = Testing::WriteScratchFile("bare", "x");
    EXPECT_EQ(ErrorOf([&] { CSignedFileBase(bare, kKey); }),
              "Некорректный файл (не найдена подпись): " + bare + ": " + bare);
    EXPECT_EQ(ErrorOf([] { CSignedFileBase("/absent", kKey); }),
              "Не могу открыть подписанный файл для чтения: /absent");
}

TEST(SignedFile, EachFaultHasItsText) {
    const std::string line = Line(kSignature);
    const std::pair<std::string, std::string> cases[] = {
        {line.substr(0, line.size() - 3), ""},
        {line + '\r', "Неправильная сигнатура (выход за границы шаблона)"},
        {' ' + line, "Неправильная сигнатура (несовпадение с шаблоном)"},
        {Line(kSignature, "SHA256"), "Недопустимое значение алгоритма хэширования"},
        {Line(kSignature, "sha"), "Недопустимое значение алгоритма хэширования"},
        {Line(kSignature, "sha256", "rsa2048"), "Недопустимое значение алгоритма шифрования"},
        {Line(""), "Недопустимое значение подписи"},
        {Line(kSignature + "00"), "Подпись файла не подтверждена"},
        {Line(std::string(256, 'F')), "Подпись файла не подтверждена"},
        {line + "\nmore", "Подпись файла не подтверждена"},
        {std::string(1023, 'x'), "Неправильная сигнатура (несовпадение с шаблоном)"},
        {std::string(1024, 'x'), "Некорректная подпись в файле (выход за максимальный размер): "},
    };
    for (const auto& [header, error] : cases)
        EXPECT_EQ(CheckError(header + '\n' + kData), error) << header;
}

TEST(SignedFile, DamagedDataNeverPass) {
    for (unsigned seed = 0; seed < Testing::DamageRounds(200); ++seed) {
        const std::string bytes = Testing::Damaged(Line(kSignature) + '\n' + kData, seed);
        EXPECT_TRUE(!CheckError(bytes).empty() || bytes.ends_with('\n' + kData)) << seed;
    }
}

TEST(Digests, KnownValues) {
    const std::string abc = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad";
    EXPECT_EQ(Sha256HexOfString("abc"), abc);
    EXPECT_EQ(Sha256Hex(Testing::WriteScratchFile("абв", "abc")), abc);
    EXPECT_NE(ErrorOf([] { Sha256Hex("/absent"); }), "");
    EXPECT_THAT(HexEncode(16), testing::AllOf(testing::MatchesRegex("[0-9a-f]{32}"), testing::Ne(HexEncode(16))));

    const std::string deflated = "\x4B\x4C\x4A\x4E\x84\x21\x00"s;
    EXPECT_EQ(InflateBytes(deflated.data(), deflated.size()), "abcabcabcabc");
    EXPECT_NE(ErrorOf([&] { InflateBytes(deflated.data(), 3); }), "");
}

TEST(Digests, OnlyThePassphraseOpensAnUnchangedText) {
    const std::string hex = EncryptString("пароль", "phrase");
    // Salt, key check, and the text with its 20-byte code, padded to blocks of 8.
    EXPECT_THAT(hex, testing::MatchesRegex("[0-9A-F]{112}"));
    EXPECT_EQ(DecryptString(hex, "phrase"), "пароль");
    EXPECT_NE(ErrorOf([&] { DecryptString(hex, "other"); }), "");
    for (const std::string& cut : {""s, hex.substr(0, 10), hex.substr(0, 32), hex.substr(0, 96)})
        EXPECT_NE(ErrorOf([&] { DecryptString(cut, "phrase"); }), "") << cut;
    for (unsigned seed = 0; seed < Testing::DamageRounds(20); ++seed)
        ErrorOf([&] { EXPECT_EQ(DecryptString(Testing::Damaged(hex, seed), "phrase"), "пароль"); });
}

} // namespace
