#include "testing/TestFiles.h"
#include "update/packages/InfoFile.h"
#include "update/packages/PackageDependencyResolver.h"
#include "update/packages/PublicKey.h"

#include <boost/algorithm/string.hpp>

#include <fstream>
#include <gmock/gmock.h>

namespace fs = std::filesystem;

namespace {

using testing::UnorderedElementsAre;

constexpr fs::perms kForAll = fs::perms::others_read | fs::perms::others_exec;

/// The script ./install, in a source tree of its own, with a build folder that holds little more than the installer and
/// the service.
class FirstInstallation : public testing::Test {
protected:
    void SetUp() override {
        fs::create_directories(build / "bin");
        for (const char* file : {"bin/VelmUpdateService", "bin/libvesk-platform.so", "bin/packagemaker",
                                 "bin/publisher.conf", "bin/vesk-installer", "keys", "updates"})
            fs::create_symlink(Testing::BuildPath(file), build / file);
        fs::create_directories(source);
        for (const char* file : {"install", "installer", "scripts"})
            fs::create_symlink(Testing::SourcePath(file), source / file);
        for (const char* file : {"kept/Olkhovets-02.01.2012.msi", "download/Olkhovets-02.01.2012.sign"})
            fs::copy(Testing::BuildPath("updates/2/ver3") / file, Testing::ScratchFolder());
        ASSERT_TRUE(Run('\'' + (source / "installer/needs.sh").string() + "' '" + build.string() + '\''));
    }

    bool Run(const std::string& command) const {
        return std::system(("root='" + root.string() + "'; " + command + " > '" + log.string() + "' 2>&1").c_str()) ==
               0;
    }

    bool Install(const std::string& arguments) const {
        // Some administrators keep what they make to themselves.
        return Run("umask 077; '" + (source / "install").string() + "' --root \"$root\" " + arguments);
    }

    /// By the installed installer, as a user's update is. The sample server's key signed it.
    bool Update() const {
        return Run("VESK_MACHINE_FOLDER=\"$root/var/lib\" \"$root/opt/vesk/vesk-installer\" /qn /i '" +
                   (Testing::ScratchFolder() / "Olkhovets-02.01.2012.msi").string() + '\'');
    }

    const fs::path build = Testing::ScratchFolder() / "build";
    const fs::path source = Testing::ScratchFolder() / "source";
    const fs::path root = Testing::ScratchFolder() / "another root";
    const fs::path log = Testing::ScratchFolder() / "log";
    const fs::path program = root / "opt/vesk";
};

TEST_F(FirstInstallation, CanBeRepeatedAfterUpdatesAndUndone) {
    const std::string fromBuild = "--from '" + build.string() + '\'';
    ASSERT_TRUE(Install(fromBuild)) << Testing::ReadBytes(log);
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root))
        EXPECT_TRUE(!entry.is_directory() || (entry.status().permissions() & kForAll) == kForAll) << entry.path();
    const std::string firstCity = Testing::ReadBytes(program / "Olkhovets.jqdat");

    // The key that lies in the source tree is nothing to an installed program, unless it is the publisher's.
    EXPECT_FALSE(Update());
    EXPECT_TRUE(Testing::ReadBytes(program / "Olkhovets.jqdat") == firstCity);
    const std::string publisher =
        "update_servers = http://a.test/ver3\n" + Testing::ReadBytes(Testing::BuildPath("bin/publisher.conf"));
    std::ofstream(source / "publisher.conf") << publisher;
    ASSERT_TRUE(Install(fromBuild)) << Testing::ReadBytes(log);
    ASSERT_TRUE(Update()) << Testing::ReadBytes(log);
    const std::string city = Testing::ReadBytes(program / "Olkhovets.jqdat");
    EXPECT_FALSE(city == firstCity);

    // Another source tree, which names no publisher.
    fs::remove(source / "publisher.conf");
    fs::remove(program / "VelmUpdateService");
    EXPECT_TRUE(Install(fromBuild)) << Testing::ReadBytes(log);
    EXPECT_THAT(Testing::ReadBytes(log), testing::HasSubstr("a newer version is installed: Olkhovets-02.01.2012"));
    EXPECT_EQ(Testing::ReadBytes(program / "publisher.conf"), publisher);
    EXPECT_TRUE(fs::exists(program / "VelmUpdateService"));
    EXPECT_TRUE(Testing::ReadBytes(program / "Olkhovets.jqdat") == city);

    EXPECT_TRUE(Install("--remove")) << Testing::ReadBytes(log);
    std::vector<std::string> left;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root))
        if (!entry.is_directory())
            left.push_back(entry.path().filename());
    EXPECT_THAT(left, UnorderedElementsAre());
    EXPECT_FALSE(Install("--remove"));
}

TEST_F(FirstInstallation, NeedsNeitherTheSourcesNorBuildTools) {
    const std::string withoutTools = "cd '" + Testing::ScratchFolder().string() +
                                     "'; mkdir -p tools; ln -sf /usr/bin/* tools; rm tools/strip; PATH=$PWD/tools; ";
    ASSERT_TRUE(Run(withoutTools + "source/install --pack packed --from build")) << Testing::ReadBytes(log);
    fs::remove_all(source);
    ASSERT_TRUE(Run(withoutTools + "packed/install --root \"$root\"")) << Testing::ReadBytes(log);
    for (const char* file : {"VelmUpdateService", "Olkhovets.jqdat", "publisher.conf"})
        EXPECT_TRUE(fs::exists(program / file)) << file;

    // This folder names no publisher, so the machine keeps its own.
    const std::string publisher = Testing::ReadBytes(Testing::BuildPath("bin/publisher.conf"));
    std::ofstream(program / "publisher.conf") << publisher;
    EXPECT_TRUE(Run(withoutTools + "packed/install --root \"$root\"")) << Testing::ReadBytes(log);
    EXPECT_EQ(Testing::ReadBytes(program / "publisher.conf"), publisher);

    EXPECT_TRUE(Run(withoutTools + "packed/install --root \"$root\" --remove")) << Testing::ReadBytes(log);
    EXPECT_FALSE(fs::exists(program));

    // One changed byte
    EXPECT_TRUE(Run(withoutTools + "printf x | dd of=$(ls packed/packages/Vesk-*.msi) bs=1 seek=9999 conv=notrunc"));
    EXPECT_FALSE(Run(withoutTools + "packed/install --root \"$root\""));
    EXPECT_THAT(Testing::ReadBytes(log), testing::ContainsRegex("has FAILED: Vesk-[0-9.]+ was not installed"));
    EXPECT_TRUE(Run(withoutTools + "packed/install --root \"$root\" --remove")) << Testing::ReadBytes(log);
    EXPECT_FALSE(fs::exists(program));
}

TEST_F(FirstInstallation, ComesFromAnybodysCheckoutByAnyStickToALaterDebian) {
    const std::string inScratch = "cd '" + Testing::ScratchFolder().string() + "'; umask 077; ";
    ASSERT_TRUE(Run(inScratch + "cp --remove-destination \"$(realpath source/install)\" source; " +
                    "source/install --pack packed --from build"))
        << Testing::ReadBytes(log);
    EXPECT_TRUE(Run(inScratch + "find packed ! -perm -444 -o -type d ! -perm -111 -o -type l"));
    EXPECT_EQ(Testing::ReadBytes(log), "") << "not everybody can use it, or a stick can't hold it";

    ASSERT_TRUE(Run(inScratch + "find packed -type f -exec chmod a-x {} +"));
    // Older builds have no third line.
    for (const std::string edit : {"1s/.*/99/; 3d", "1s/.*/7/; $ a alpha"}) {
        EXPECT_FALSE(Run(inScratch + "sed -i '" + edit + "' packed/needs.txt; sh packed/install --root \"$root\""));
        EXPECT_THAT(Testing::ReadBytes(log),
                    testing::ContainsRegex("/packed was made for Debian (99|7 on alpha).*, and doesn't fit"));
        EXPECT_FALSE(fs::exists(root));
    }

    ASSERT_TRUE(Run(inScratch + "sed -i 3d packed/needs.txt; sh packed/install --root \"$root\""))
        << Testing::ReadBytes(log);
    EXPECT_TRUE(fs::exists(program / "VelmUpdateService"));
    EXPECT_TRUE(Run(inScratch + "sh packed/install --root \"$root\" --remove")) << Testing::ReadBytes(log);
    EXPECT_FALSE(fs::exists(program));
}

TEST_F(FirstInstallation, RunsNothingInTheFolderForTemporaryFiles) {
    if (!Run("unshare -rm true"))
        GTEST_SKIP() << "this system lets nobody mount a disk for a test";
    EXPECT_TRUE(
        Run("cd '" + Testing::ScratchFolder().string() + "'; mkdir tmp; export root; " + R"sh(unshare -rm sh -ec '
        mount -t tmpfs -o noexec none tmp
        export TMPDIR="$PWD/tmp"
        source/install --pack packed --from build
        chmod a-x packed/bin/* # as on a stick
        sh packed/install --root "$root"
        source/install --from build --root "$root"')sh"))
        << Testing::ReadBytes(log);
}

TEST_F(FirstInstallation, TellsAptOfPackagesThatItKnows) {
    // Tests need them too, so that all are installed here.
    ASSERT_TRUE(Run("cd '" + Testing::ScratchFolder().string() +
                    "'; bash -ec '. source/scripts/common.sh; work=.; pack_needs $(sed -n 2p build/needs.txt)'; " +
                    "apt-get -qq -s install ./vesk-needs.deb"))
        << Testing::ReadBytes(log);
    EXPECT_THAT(Testing::ReadBytes(log), testing::Not(testing::ContainsRegex("Inst [^v]")));
}

TEST_F(FirstInstallation, NeedsAptOnlyForWhatIsMissing) {
    if (geteuid() != 0)
        GTEST_SKIP() << "sudo would take this computer's own list of packages";
    // Another program's package lacks something, as after "dpkg -i", so that apt installs nothing. One source has gone.
    const std::string broken = "cd '" + Testing::ScratchFolder().string() + "'; " + R"sh(
        mkdir -p dpkg/info dpkg/updates dpkg/triggers apt/lists/partial apt/archives/partial
        cp /var/lib/dpkg/status dpkg
        printf '\nPackage: %s\nStatus: %s\nVersion: 1\nArchitecture: all\nDepends: %s\n' \
            foreign "install ok unpacked" nowhere >>dpkg/status
        echo "deb file:/gone ./" >sources.list
        echo "Dir::State '$PWD/apt'; Dir::State::status '$PWD/dpkg/status'; Dir::Cache '$PWD/apt';
            Dir::Etc::sourcelist '$PWD/sources.list'; Dir::Etc::sourceparts '/dev/null';" | tr "'" '"' >apt.conf
        export APT_CONFIG="$PWD/apt.conf" DPKG_ADMINDIR="$PWD/dpkg"
        )sh";
    EXPECT_TRUE(Run(broken + "bash -ec '. source/scripts/common.sh; work=.; " +
                    "keep_packages $(sed -n 2p build/needs.txt); dpkg-query -W vesk-needs'"))
        << Testing::ReadBytes(log);

    // The installer itself runs here, wherever it installs.
    EXPECT_FALSE(Run(broken + "sed -i '/^Package: gss-ntlmssp$/,/^$/s/^Arch.*/Architecture: alpha/' dpkg/status; " +
                     "source/install --from build --root \"$root\""));
    EXPECT_THAT(Testing::ReadBytes(log), testing::ContainsRegex("E: .*gss-ntlmssp")) << "it has given up before";
}

TEST_F(FirstInstallation, SaysWhoMayInstallWhereThereIsNoSudo) {
    EXPECT_FALSE(
        Run("cd '" + source.string() + "'; bash -c '. scripts/common.sh; id() { echo 1000; }; PATH=; as_root true'"));
    EXPECT_THAT(Testing::ReadBytes(log), testing::HasSubstr("needs the rights of root"));
}

TEST_F(FirstInstallation, TakesThePublishersFileFromAnyEditor) {
    const std::string key = Testing::ReadBytes(Testing::BuildPath("bin/publisher.conf"));
    const std::string servers = "update_servers = http://a.test/ver3\n";
    const std::string privateKey = "\xEF\xBB\xBF private_key = " + (build / "keys/private.pem").string();
    std::ofstream(build / "build.ninja") << "build programs: phony\n";
    const auto publish = [&](const std::string& publisher) {
        std::ofstream(source / "publisher.conf") << publisher;
        return Run("cd '" + Testing::ScratchFolder().string() +
                   "'; source/installer/publish.sh build tree --publisher source/publisher.conf");
    };
    // The programs would not find a key that begins amid a line.
    EXPECT_FALSE(publish(privateKey + '\n' + servers + "# " + key));

    ASSERT_TRUE(publish(boost::replace_all_copy(privateKey + " \n" + servers + key, "\n", "\r\n")))
        << Testing::ReadBytes(log);
    ASSERT_TRUE(Run("tar -xOf '" + Testing::ScratchFolder().string() + "'/tree/kept/Vesk-*.msi files/publisher.conf"));
    EXPECT_EQ(Testing::ReadBytes(log), boost::replace_all_copy(servers + key, "\n", "\r\n"));
}

TEST_F(FirstInstallation, PublishesPluginsThatComeOnlyWithTheirProgram) {
    fs::create_directories(build / "bin/Plugins/Walks");
    std::ofstream(build / "bin/Plugins/Walks/Walks.jqxpi") << "<name>Прогулки</name>";
    ASSERT_TRUE(Run("cd '" + Testing::ScratchFolder().string() +
                    "'; source/installer/publish.sh build tree --publisher build/bin/publisher.conf --key " +
                    "build/keys/private.pem"))
        << Testing::ReadBytes(log);
    UpdateServerLib::V3::PackageMap offered;
    for (const fs::directory_entry& entry : fs::directory_iterator(Testing::ScratchFolder() / "tree/download"))
        if (entry.path().extension() == ".info") {
            const UpdateServerLib::V3::InfoFile file(Testing::ReadBytes(entry), UpdateServerLib::PackagePublicKey(),
                                                     false);
            offered[file.GetParsedName().name] = file.GetPackage();
        }
    const std::string program = offered.at("Vesk").fullName, plugin = offered.at("Walks").fullName;

    UpdateServerLib::V3::PackageMap installed = offered;
    for (auto& [name, package] : installed)
        package.parsedName = UpdateServerLib::V3::PackageParsedName(package.fullName = name + "-0.1");
    const auto choose = [&] {
        PackageDependencyResolver resolver;
        resolver.ReloadLists(std::make_shared<UpdateServerLib::V3::PackageMap>(offered),
                             std::make_shared<UpdateServerLib::V3::PackageMap>(installed), nullptr);
        PackageDependencyResolver::Names changed;
        resolver.ChangeSelectionMany(changed, {plugin}, true);
        return resolver.GetSelectedInInstallOrder();
    };
    EXPECT_THAT(choose(), testing::ElementsAre(program, plugin));
    offered.erase("Vesk");
    EXPECT_THAT(choose(), testing::IsEmpty());
}

} // namespace
