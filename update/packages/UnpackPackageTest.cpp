#include "update/packages/UnpackPackage.h"

#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "update/packages/testing/InstallerPackages.h"
#include "update/packages/writer/PackageTexts.h"
#include "update/packages/writer/Streams.h"
#include "update/packages/writer/WriteDeltaFile.h"

#include <gmock/gmock.h>

namespace UpdateServerLib {
namespace {

namespace fs = std::filesystem;
using namespace Testing;
using testing::StartsWith;

std::string NumbersFrom(int first) {
    std::string text;
    for (int number = first; text.size() < 300'000; ++number)
        text += std::to_string(number) + " is a number\n";
    return text;
}

std::string Gzipped(const std::string& bytes) {
    const fs::path packed = WriteScratchFile("packed", "");
    AppendGzipped(packed, {WriteScratchFile("plain", bytes)});
    return ReadBytes(packed);
}

class UnpackPackageTest : public testing::Test {
protected:
    /// These give the error, having checked that the store holds the right package or the former one, and no litter.
    std::string Unpack(const std::string& packed, const Checkpoint& checkpoint = {}) {
        const std::wstring path = Wide(WriteScratchFile("store/download", packed));
        return Attempt(
            [&](const std::wstring& package) { UnpackPackage(path, package, m_fullName, m_sign, checkpoint); });
    }

    std::string Restore(const std::string& delta, const Checkpoint& checkpoint = {}) {
        const std::wstring path = Wide(WriteScratchFile("store/download", delta));
        return Attempt([&](const std::wstring& package) {
            RestorePackage(CDeltaFile(path, PackagePublicKey()), Wide(m_source), package, m_fullName, m_sign,
                           checkpoint);
        });
    }

    std::string Delta() {
        WriteDeltaFile(ScratchFolder() / "delta", m_name, m_source, m_target, Signer());
        return ReadBytes(ScratchFolder() / "delta");
    }

    std::string Head() { return MakeDeltaHead(m_name, HashFile(Wide(m_source)), m_sign.GetContent()); }

    const V3::PackageParsedName m_name = V3::ParsePackageFullName("a~b-2-from-1");
    std::string m_fullName = "a~b-2";
    const std::string m_bytes = Package(m_fullName, {{"files/numbers", NumbersFrom(500)}});
    const fs::path m_source = WriteScratchFile("старый", NumbersFrom(0));
    const fs::path m_target = WriteScratchFile("новый", m_bytes);
    const SignFileInfo m_sign =
        SignFileInfo::Load(WriteSignedFile("sign", MakeSignFileText(HashFile(Wide(m_target)))), PackagePublicKey());

private:
    std::string Attempt(const std::function<void(const std::wstring&)>& make) {
        const fs::path package = WriteScratchFile("store/package.msi", "former");
        const std::string error = ErrorOf([&] { make(Wide(package)); });
        EXPECT_TRUE(ReadBytes(package) == (error.empty() ? m_bytes : "former")) << error;
        EXPECT_EQ(std::distance(fs::directory_iterator(package.parent_path()), {}), 2) << error;
        return error;
    }
};

TEST_F(UnpackPackageTest, OnlyTheSignedBytesBecomeThePackage) {
    const std::string packed = Gzipped(m_bytes);
    EXPECT_EQ(Unpack(packed), "");
    EXPECT_THAT(Unpack(Gzipped('x' + m_bytes.substr(1))), StartsWith("Пакет не соответствует sign-файлу"));
    EXPECT_THAT(Unpack(Gzipped(m_bytes + 'x')), StartsWith("Превышен допустимый размер файла"));
    EXPECT_THAT(Unpack(packed.substr(0, packed.size() - 1)), StartsWith("Gunzip: "));
    EXPECT_THAT(Unpack(m_bytes), StartsWith("Gunzip: "));
    EXPECT_THAT(Unpack(""), StartsWith("Gunzip: "));
}

TEST_F(UnpackPackageTest, AnotherSignedPackageIsRefused) {
    m_fullName = "a~b-3";
    EXPECT_THAT(Unpack(Gzipped(m_bytes)), StartsWith("Под этим именем пришёл другой пакет"));
    EXPECT_THAT(Restore(Delta()), StartsWith("Под этим именем пришёл другой пакет"));
}

TEST_F(UnpackPackageTest, ADeltaRestoresThePackageOnlyFromItsSource) {
    const std::string bytes = Delta();
    EXPECT_LT(bytes.size(), 3000u);
    EXPECT_EQ(Restore(bytes), "");
    EXPECT_THAT(Restore(bytes + 'x'), StartsWith("Подпись файла не подтверждена"));

    const CDeltaFile delta(Wide(ScratchFolder() / "delta"), PackagePublicKey());
    EXPECT_EQ(delta.GetFullName() + ' ' + delta.GetSourcePackage(), "a~b-2-from-1 a~b-1");
    const auto check = [&] { return ErrorOf([&] { delta.CheckSourceFile(Wide(m_source)); }); };
    EXPECT_EQ(check(), "");

    WriteScratchFile("старый", ReadBytes(m_source).replace(100'000, 1, "!"));
    EXPECT_EQ(check(), "неправильный хэш файла");
    EXPECT_THAT(Restore(bytes), StartsWith("Пакет не соответствует sign-файлу"));

    WriteScratchFile("старый", "short");
    EXPECT_EQ(check(), "неправильный размер файла");
    EXPECT_EQ(Restore(bytes), "read beyond EOF");
}

TEST_F(UnpackPackageTest, AWellSignedDeltaIsStillNotTrusted) {
    const auto headWith = [&](std::string_view from, std::string_view to) {
        return Head().replace(Head().rfind(from), from.size(), to);
    };
    std::string endlessCopies = "$DF3$\x3C";
    for (int i = 0; i < 20; ++i)
        endlessCopies += "\xFF\x7F\x01";

    const std::pair<std::string, std::string> cases[] = {
        {"<other/>", "не найден элемент package_delta"},
        {headWith("<dst_file", "<file"), "не найден элемент dst_file"},
        {headWith("hash_value", "value"), "не найден атрибут hash_value"},
        {headWith("\n", "\r\n"), "не найден конец элемента package_delta"},
        {headWith("size=\"", "size=\"1"), "Пакет не соответствует sign-файлу"},
        {Head() + Gzipped(endlessCopies), "Превышен допустимый размер файла"},
        {Head() + Gzipped(std::string(3'000'000, '\0')), "Превышен допустимый размер файла"}};
    for (const auto& [body, error] : cases)
        EXPECT_THAT(Restore(Signer().Sign(body)), StartsWith(error));
}

TEST_F(UnpackPackageTest, TheCheckpointStopsTheWorkMidway) {
    int calls = 0;
    const Checkpoint stop = [&] {
        if (++calls % 3 == 0)
            throw std::runtime_error("stopped");
    };
    EXPECT_EQ(Unpack(Gzipped(m_bytes), stop), "stopped");
    EXPECT_EQ(Restore(Delta(), stop), "stopped");
}

TEST_F(UnpackPackageTest, DamagedDownloadsGiveAnErrorOrTheRightPackage) {
    const std::string packed = Gzipped(m_bytes), delta = Delta();
    const std::string body = delta.substr(delta.find('\n') + 1);
    for (unsigned seed = 0; seed < DamageRounds(60); ++seed) {
        Unpack(Damaged(packed, seed));
        Restore(Signer().Sign(Damaged(body, seed)));
    }
}

} // namespace
} // namespace UpdateServerLib
