#include "testing/OutputOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace fs = std::filesystem;
using namespace Testing;

namespace {

int Shell(const std::string& command) {
    return std::system((command + " >/dev/null").c_str());
}

TEST(InstallTest, TheInstalledProgramRunsAndIsRemovedAgain) {
    const fs::path root = ScratchFolder() / "root folder", program = root / "opt/vesk";
    const std::string install = '\'' + SourcePath("install").string() + "' --root '" + root.string() + "' ";

    const fs::path said = ScratchFolder() / "said";
    ASSERT_EQ(Shell('(' + install + "--from '" + BuildPath("").string() + "' >'" + said.string() + "')"), 0);
    // Whatever ends it, no plug-in is newer than the program.
    EXPECT_THAT(ReadBytes(said), testing::HasSubstr("/opt/vesk\nVesk-"));
    EXPECT_TRUE(fs::exists(program / "Olkhovets.jqdat"));
    // What is written there holds once the folder is "/". Settings are in UTF-16.
    EXPECT_EQ(OutputOf("cd '" + root.string() +
                       "'; { grep -r . etc usr; strings -el var/lib/vesk/registry.db; } | grep -F '" + root.string() +
                       '\''),
              "");
    const fs::path disk = root / "disk";
    for (const bool isOnAnotherDisk : {false, true}) {
        if (isOnAnotherDisk) {
            fs::rename(program, disk);
            fs::create_symlink("../disk", program);
        }
        EXPECT_EQ(Shell("VESK_MACHINE_FOLDER='" + (root / "var/lib").string() + "' '" + (program / "vesk").string() +
                        "' -RegServer"),
                  0);
        // What a user's own file names would be gone after the removal.
        EXPECT_FALSE(fs::exists(ScratchFolder() / ".local/share/dbus-1/services/VeskCore.Vesk.service"));
    }
    fs::remove(program);
    fs::rename(disk, program);
    EXPECT_EQ(Shell("find '" + root.string() + "' -name '*.desktop' -exec desktop-file-validate {} +"), 0);

    EXPECT_EQ(fs::canonical(root / "usr/local/bin/vesk"), fs::canonical(program / "vesk"));
    const fs::path copy = ScratchFolder() / "copy";
    EXPECT_EQ(Shell("cp -a '" + root.string() + "' '" + copy.string() + "'; '" + SourcePath("install").string() +
                    "' --remove --root '" + copy.string() + '\''),
              0);
    EXPECT_FALSE(fs::exists(copy / "opt/vesk"));
    EXPECT_TRUE(fs::exists(program / "Olkhovets.jqdat"));

    EXPECT_EQ(Shell(install + "--remove"), 0);
    std::vector<std::string> left;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root))
        if (!entry.is_directory())
            left.push_back(entry.path().lexically_relative(root));
    EXPECT_THAT(left, testing::ElementsAre());
    EXPECT_NE(Shell(install + "--remove 2>&1"), 0);
}

TEST(InstallTest, ThePackagesOfAPcBringAllLibraries) {
    const std::string lacking = OutputOf("cd '" + BuildPath("bin").string() + R"(' && {
        readelf -d vesk vesk-installer vesk-run Velm* lib*.so* Plugins/*/*.so | sed -n 's/.*NEEDED.*\[\(.*\)\]/\1/p'
        printf '%s\n' libcurl.so.4 libgssapi_krb5.so.2 libidn2.so.0 libssl.so.3 # opened late
        } | sort -u | while read library; do [ -e $library ] || echo "*linux-gnu/$library"; done |
        xargs dpkg -S 2>&1 | sed 's/:.*//' |
        sort -u | while read package; do grep -qw -- "$package" ../needs.txt || echo $package; done)");
    EXPECT_EQ(lacking, "");
}

TEST(InstallTest, AnUpdateNeedsOnlyLibrariesThatDesktopsHave) {
    std::istringstream named(OutputOf("cd '" + BuildPath("bin").string() + R"(' &&
        LC_ALL=C grep -aohE '\blib[-+._[:alnum:]]+\.so\.[.[:alnum:]]+' vesk* Velm* lib*.so* Plugins/*/*.so | sort -u |
        while read library; do [ -e $library ] || echo $library; done | grep -v 'san\.so')")); // the sanitizers' own
    // Debian 12 and 13 have these under the same names (installer/LIBRARIES.md).
    EXPECT_THAT(std::vector<std::string>(std::istream_iterator<std::string>(named), {}),
                testing::IsSubsetOf({"libX11.so.6",         "libXext.so.6",        "libXi.so.6",
                                     "libbz2.so.1.0",       "libc.so.6",           "libcairo.so.2",
                                     "libcrypto.so.3",      "libcups.so.2",        "libcurl.so.4",
                                     "libfontconfig.so.1",  "libfreetype.so.6",    "libgcc_s.so.1",
                                     "libgdk-3.so.0",       "libgio-2.0.so.0",     "libglib-2.0.so.0",
                                     "libgobject-2.0.so.0", "libgssapi_krb5.so.2", "libgtk-3.so.0",
                                     "libidn2.so.0",        "libjpeg.so.62",       "liblzma.so.5",
                                     "libm.so.6",           "libpango-1.0.so.0",   "libpng16.so.16",
                                     "libsqlite3.so.0",     "libssl.so.3",         "libstdc++.so.6",
                                     "libsystemd.so.0",     "libxml2.so.2",        "libz.so.1",
                                     "libzstd.so.1",        "libXfixes.so.3",      "libwayland-client.so.0"}));
}

} // namespace
