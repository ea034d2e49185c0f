#include "update/packages/ExistingRepository.h"

#include "testing/ErrorOf.h"
#include "update/packages/testing/SignedFiles.h"
#include "update/packages/writer/PackageTexts.h"

#include <gmock/gmock.h>

namespace UpdateServerLib::V3 {
namespace {

using namespace Testing;

std::string Describe(const std::string& fullName, DescriptionForm form = DescriptionForm::Mark) {
    return MakeDescription({.fullName = fullName, .fileName = L"own.msi"}, form);
}

TEST(ExistingRepositoryTest, TheHighestMarkOfEachPackageCountsWhoeverSignedIt) {
    WriteSignedFile("marks/a.mark", Describe("city-1.2"));
    WriteSignedFile("marks/b.mark", Describe("city~lite-1.10~first"));
    WriteSignedFile("marks/a/c.mark", Describe("city-1.10~second"));
    WriteSignedFile("marks/a/d.mark", Describe("city-1.9"));
    WriteSignedFile("marks/e.info", Describe("other-1"));
    WriteScratchFile("marks/a/0.mark", "another publisher's signature\n" + Describe("village-9"));
    WriteScratchFile("marks/a/1.mark", Signer().Sign("no description"));
    WriteSignedFile("marks/a/глубже/f.mark", Describe("town-3"));

    ExistingRepository repository(Wide(ScratchFolder() / "marks/"));
    EXPECT_THAT(repository.GetPackages(),
                testing::ElementsAre(testing::Key("city"), testing::Key("town"), testing::Key("village")));
    EXPECT_EQ(repository.GetVersions("city-2").given.GetText(), "2");
    EXPECT_EQ(repository.GetVersions("city-2").installed.GetText(), "1.10~first");
    EXPECT_EQ(repository.GetVersions("other-2").given.GetText(), "");

    std::filesystem::remove_all(ScratchFolder() / "marks/a");
    repository.Rescan();
    EXPECT_EQ(repository.Find("town"), nullptr);
}

TEST(InfoFileTest, Format2TakesTheNameOfItsFileAndAChangedFileIsRefused) {
    const auto read = [](const std::string& bytes) {
        return InfoFile(WriteScratchFile("info/city-1.0.info", bytes).string(), bytes.size(), PackagePublicKey(),
                        false);
    };
    const std::string old = Signer().Sign(Describe("city-1.0", DescriptionForm::Format2));
    EXPECT_EQ(read(old).GetFormat(), 1);
    EXPECT_EQ(read(old).GetPackage().fileName, L"city-1.0.info");
    EXPECT_EQ(read(Signer().Sign(Describe("city-1.0", DescriptionForm::Format3))).GetPackage().fileName, L"own.msi");

    EXPECT_THAT(ErrorOf([&] { read(old + '\n'); }), testing::StartsWith("Подпись файла не подтверждена: "));
    EXPECT_THAT(ErrorOf([&] { read(Signer().Sign(Describe("city-1.0"))); }), testing::EndsWith("data_size"));
}

} // namespace
} // namespace UpdateServerLib::V3
