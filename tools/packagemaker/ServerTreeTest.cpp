#include "tools/packagemaker/ServerTree.h"

#include "testing/ErrorOf.h"
#include "update/packages/InfoFile.h"
#include "update/packages/PackageLists.h"
#include "update/packages/UnpackPackage.h"
#include "update/packages/testing/SignedFiles.h"

#include <gmock/gmock.h>

namespace PackageMaker {
namespace {

namespace fs = std::filesystem;
using namespace Testing;
using namespace UpdateServerLib;
using testing::HasSubstr;

/// Runs in the scratch folder, with the build folder in $build.
bool Shell(const std::string& script) {
    const std::string prelude = "set -eo pipefail; cd \"$1\"; build=$2\n";
    const auto quoted = [](const fs::path& path) { return " '" + path.string() + '\''; };
    const std::string command =
        "bash" + quoted(WriteScratchFile("script", prelude + script)) + quoted(ScratchFolder()) + quoted(BuildPath(""));
    return std::system(command.c_str()) == 0;
}

std::string Publish(const std::string& fullName, const std::string& folder, std::vector<V3::TitledId> categories = {}) {
    const V3::PackageInfo package{
        .fullName = fullName, .categories = std::move(categories), .parsedName = V3::ParsePackageFullName(fullName)};
    ServerTree tree(ScratchFolder() / (folder + "-tree"), Signer());
    return ErrorOf([&] { tree.Publish(package, ScratchFolder() / folder, 3); });
}

TEST(ServerTreeTest, TarGzipAndOpensslAcceptWhatIsPublished) {
    WriteScratchFile("tools/empty", "");
    WriteScratchFile("tools/" + std::string(90, 'd') + "/город " + std::string(80, 'f'), std::string(1024, 'x'));
    fs::permissions(WriteScratchFile("tools/program", "#!"), fs::perms::owner_all | fs::perms::set_uid);
    ASSERT_EQ(Publish("a-1", "tools"), "");

    EXPECT_TRUE(Shell(R"sh(
        mkdir out
        gzip -d <tools-tree/download/a-1.msiz >a.msi
        tar -xpf a.msi -C out
        diff -r tools out/files
        [ "$(tar -tf a.msi | sed -n 1p)" = package.mark ]
        [ "$(stat -c %a out/files/program out/files/empty | xargs)" = "755 644" ]
        grep -q "size=\"$(stat -c %s a.msi)\".*$(sha256sum a.msi | cut -c -64)" tools-tree/download/a-1.sign
        for file in out/package.mark tools-tree/*/a-1.{info,sign}; do
            head -1 $file | cut -d '"' -f 6 | basenc --base16 -d >signature
            tail -n +2 $file | openssl sha256 -verify "$build/bin/publisher.conf" -signature signature
        done >/dev/null)sh"));
}

TEST(ServerTreeTest, WhatClientsCouldNotUseIsRefusedAndNotListed) {
    WriteScratchFile("refused/file", "x");
    ASSERT_EQ(Publish("a-01.12.2011", "refused"), "");

    EXPECT_THAT(Publish("a-01.01.2012", "refused"), HasSubstr("is not above a-01.12.2011"));
    WriteScratchFile("refused/file", "y");
    EXPECT_THAT(Publish("a-01.12.2011", "refused"), HasSubstr("another a-01.12.2011 is published already"));
    for (const char* name : {"../b-1", "b-2-from-1", "b-", "b~-1"})
        EXPECT_THAT(Publish(name, "refused"), HasSubstr("no package can be named"));
    fs::create_symlink("file", ScratchFolder() / "refused/link");
    EXPECT_THAT(Publish("b-1", "refused"), HasSubstr("neither a plain file nor a folder"));

    EXPECT_EQ(ReadBytes(ScratchFolder() / "refused-tree/infolist"),
              "<packages>\n<package full_name=\"a-01.12.2011\"/>\n</packages>\n");
}

TEST(ServerTreeTest, WhoWasInterruptedPublishesTheSameAgain) {
    WriteScratchFile("again/file", "x");
    ASSERT_EQ(Publish("a-1", "again"), "");
    const fs::path infolist = ScratchFolder() / "again-tree/infolist";
    const std::string listed = ReadBytes(infolist);
    fs::remove(infolist);
    EXPECT_EQ(Publish("a-1", "again"), "");
    EXPECT_EQ(ReadBytes(infolist), listed);
}

TEST(ServerTreeTest, APublishersFileByWhichNoPcCouldBeUpdatedIsRefused) {
    EXPECT_TRUE(Shell(R"sh(
        for bits in 1024 2048; do
            openssl genpkey -quiet -algorithm RSA -pkeyopt rsa_keygen_bits:$bits -out $bits.pem
            openssl pkey -in $bits.pem -pubout -out $bits.pub
        done
        openssl pkey -in "$build/keys/private.pem" -pubout -out other.pub
        refuses() { ! "$build/bin/packagemaker" --check publisher 2>said && grep -q "$1" said; }
        servers="update_servers = http://a.test/ver3"
        echo "$servers" >publisher
        refuses "no public key"
        cat - 2048.pub <<<"$servers" >publisher
        refuses "1024 bits"
        printf '%s\n' "$servers" "private_key = 1024.pem" | cat - other.pub >publisher
        refuses "not the other half"
        cat 1024.pem 1024.pub >publisher
        refuses "holds a private key"
        cat - 1024.pub <<<"$servers https://b.test/ver3" >publisher
        refuses "https://b.test/ver3 doesn't begin with"
        cat - 1024.pub <<<"update_servers =" >publisher
        refuses "no update_servers"
        cat - 1024.pub <<<"update_server = http://a.test/ver3" >publisher
        refuses '"update_server" means nothing'
        printf '%s\n' "$servers" "private_key = 1024.pem" | cat - 1024.pub >publisher
        [ "$("$build/bin/packagemaker" --check publisher)" = 1024.pem ])sh"));
}

TEST(ServerTreeTest, ACityThatDoesNotOpenIsRefused) {
    const std::string town = ReadBytes(BuildPath("cities/town.jqdat"));
    WriteScratchFile("cut/Town.jqdat", town.substr(0, town.size() / 2));
    EXPECT_THAT(Publish("a-1", "cut"), HasSubstr("Town.jqdat doesn't open: file is too short"));
    EXPECT_FALSE(fs::exists(ScratchFolder() / "cut-tree/infolist"));

    WriteScratchFile("whole/Town.jqdat", town);
    EXPECT_EQ(Publish("a-1", "whole"), "");
}

TEST(ServerTreeTest, ACitysPackageWithoutACityIsRefused) {
    WriteScratchFile("outer/inner/Town.jqdat", ReadBytes(BuildPath("cities/town.jqdat")));
    EXPECT_THAT(Publish("a-1", "outer", {{L"City", L"Города"}}), HasSubstr("outer has no city"));
    EXPECT_EQ(Publish("a-1", "outer/inner", {{L"City", L"Города"}}), "");
}

TEST(ServerTreeTest, ADescriptionWithBlanksToFillInIsRefused) {
    WriteScratchFile("whole/Town.jqdat", ReadBytes(BuildPath("cities/town.jqdat")));
    WriteScratchFile("City.xml", ReadBytes(SourcePath("tools/packagemaker/sample/City.xml")));
    EXPECT_TRUE(Shell(R"sh(
        publish() { "$build/bin/packagemaker" blanks City.xml whole --key "$build/keys/private.pem" 2>said; }
        ! publish
        grep -q "City.xml still has @NAME@" said
        [ ! -e blanks/infolist ]
        sed -i 's/@NAME@/Town/; s/@DATE@/01.12.2011/; s/@TITLE@/Ольховец/' City.xml
        publish)sh"));
}

TEST(ServerTreeTest, WebServersCanReadWhatACarefulPublisherMakes) {
    WriteScratchFile("private/file", "x");
    WriteScratchFile("private.xml", ReadBytes(SourcePath("tools/packagemaker/sample/Walks.xml")));
    EXPECT_TRUE(Shell(R"sh(
        umask 077
        "$build/bin/packagemaker" web private.xml private --key "$build/keys/private.pem"
        [ -z "$(find web ! -perm -444)" ])sh"));
}

TEST(SampleTreeTest, TheNewestCityIsListedAndComesWholeOrFromEitherEarlierIssue) {
    const fs::path tree = BuildPath("updates/3/ver3");
    const std::string name = "Olkhovets-03.02.2012", download = tree / "download" / name;
    EXPECT_THAT(ReadBytes(tree / "infolist"), testing::AllOf(HasSubstr(name), testing::Not(HasSubstr("02.01.2012"))));

    for (const char* folder : {"download", "format2"}) {
        const V3::InfoFile info(ReadBytes(tree / folder / (name + ".info")), PackagePublicKey(), false);
        EXPECT_EQ(info.GetPackage().title + L", " + GetIssueText(info.GetPackage()), L"Ольховец, февраль 2012");
        EXPECT_EQ(info.GetPackage().dataSize, fs::file_size(download + ".msiz"));
    }

    const SignFileInfo sign = SignFileInfo::Load(Wide(download + ".sign"), PackagePublicKey());
    const fs::path package = ScratchFolder() / "city.msi";
    UnpackPackage(Wide(download + ".msiz"), Wide(package), name, sign);
    EXPECT_TRUE(ReadBytes(package) == ReadBytes(tree / "kept" / (name + ".msi")));

    for (const std::string version : {"01.12.2011", "02.01.2012"}) {
        const fs::path delta = WriteScratchFile("city.delta", ReadBytes(download + "-from-" + version + ".delta"));
        EXPECT_LT(fs::file_size(delta), fs::file_size(download + ".msiz") / 5);
        const fs::path source = tree / "kept" / ("Olkhovets-" + version + ".msi");
        EXPECT_NO_THROW(
            RestorePackage(CDeltaFile(Wide(delta), PackagePublicKey()), Wide(source), Wide(package), name, sign));
    }
}

} // namespace
} // namespace PackageMaker
