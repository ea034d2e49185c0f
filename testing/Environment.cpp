#include "testing/Environment.h"

#include "testing/TestFiles.h"

#include <algorithm>
#include <cstdlib>
#include <unistd.h>
#include <vector>

namespace Testing {
namespace {

/// Those for the tests themselves and their sanitizers, by their beginnings.
constexpr std::string_view kKept[] = {"ASAN_", "GTEST_", "LD_", "LSAN_", "TMPDIR=", "UBSAN_", "VESK_"};

/// The fonts that packages.txt names, chosen as Debian chooses them where there are no others.
constexpr std::string_view kFonts = R"(<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "urn:fontconfig:fonts.dtd">
<fontconfig>
  <dir>/usr/share/fonts/truetype/dejavu</dir>
  <dir>/usr/share/fonts/truetype/liberation</dir>
  <cachedir>/var/cache/fontconfig</cachedir>
  <cachedir prefix="xdg">fontconfig</cachedir>
  <include ignore_missing="yes">/usr/share/fontconfig/conf.avail/10-hinting-slight.conf</include>
  <include ignore_missing="yes">/usr/share/fontconfig/conf.avail/30-metric-aliases.conf</include>
  <include ignore_missing="yes">/usr/share/fontconfig/conf.avail/45-latin.conf</include>
  <include ignore_missing="yes">/usr/share/fontconfig/conf.avail/49-sansserif.conf</include>
  <include ignore_missing="yes">/usr/share/fontconfig/conf.avail/60-latin.conf</include>
</fontconfig>
)";

void ClearEnvironment() {
    std::vector<std::string> kept;
    for (char** entry = environ; *entry; ++entry)
        if (std::ranges::any_of(kKept, [&](auto start) { return std::string_view(*entry).starts_with(start); }))
            kept.emplace_back(*entry);
    clearenv();
    for (const std::string& entry : kept) {
        const std::size_t equals = entry.find('=');
        setenv(entry.substr(0, equals).c_str(), entry.substr(equals + 1).c_str(), 1);
    }
}

} // namespace

void CloseEnvironment() {
    const std::filesystem::path& home = ScratchFolder();
    const std::pair<const char*, std::string> variables[] = {
        {"HOME", home},
        {"LANG", "C.UTF-8"},
        {"TZ", "UTC"},
        {"PATH", "/usr/bin:/bin:/usr/sbin:/sbin"}, // Debian's programs, not those that somebody has added
        {"XDG_CONFIG_DIRS", home / ".no-settings"},
        {"XDG_DATA_DIRS", "/usr/share"},
        {"FONTCONFIG_FILE", WriteScratchFile(".fonts.conf", kFonts)},
        {"GSETTINGS_BACKEND", "memory"},
        {"NO_AT_BRIDGE", "1"},
        {"CUPS_SERVER", home / ".no-printers"},
        {"DBUS_SYSTEM_BUS_ADDRESS", "unix:path=" + (home / ".no-bus").string()},
        {"PYTHONDONTWRITEBYTECODE", "1"}, // the scripts lie in the source tree
        {"VESK_MACHINE_FOLDER", home / ".machine"},
        {"VESK_OBJECTS_FOLDER", home},
    };
    ClearEnvironment();
    for (const auto& [name, value] : variables)
        setenv(name, value.c_str(), 1);
    tzset();
}

} // namespace Testing
