"""plugin_kit.py KIT GENERATED PLATFORM SUPPORT API: fills the folder KIT; a file that is current is left alone."""

import re
import shutil
import sys
from pathlib import Path

SOURCE = Path(__file__).resolve().parent.parent
PUBLIC_AREAS = ["", "drawing", "files", "net", "objects", "programs", "settings", "sync", "system", "text", "windows"]
# The program's own affairs lie among the public ones. What a plug-in can use has to stay as it is (FROZEN.md).
NOT_PUBLIC = {
    "drawing": "BatchShapes Cells FinePictures Internal Picture PicturePixels PictureText WinImage",
    "files": "Abandoned FileObject FileRights LockPlace ReadAhead WholeSystem",
    "net": "KdeSettings NtlmLogon Socks TlsClient",
    "objects": "Additions Guest IncomingCalls LocalInterface SystemService",
    "programs": "DesktopEntry DesktopTools EmbeddedResources LateLibrary OwnEnvironment ProgramFile SpawnProgram",
    "settings": "Autostart DesktopHandlers Hive SettingsTrouble UserSecret",
    "sync": "BriefWait InputWatch Scheduler SharedState SharedWork Visit Waitable",
    "system": "FreeMemory",
    "windows": "DisabledWindows ProgramDrive ScreenContent ScreenPicture SecondClickGuard Swipe TestDrive WindowPlane",
}
# These were one folder, "system", from which the sources of older plug-ins include them.
ONCE_IN_SYSTEM = ["files", "programs", "settings", "sync", "text"]
BESIDE_THE_PLATFORM = ["api/util/ApiCall.h", "api/idl/VeskHStat.h"]


def headers_of(area):
    return [each for each in (SOURCE / "platform" / area).glob("*.h") if each.stem not in NOT_PUBLIC.get(area, "").split()]


def public_headers():
    """With all that they include."""
    waiting = [str(each.relative_to(SOURCE)) for area in PUBLIC_AREAS for each in headers_of(area)] + BESIDE_THE_PLATFORM
    found = set()
    while waiting:
        header = waiting.pop()
        if header not in found:
            found.add(header)
            waiting += re.findall(r'^#include "(.+)"', (SOURCE / header).read_text(), re.M)
    return found


def types_header():
    """Our own headers count on the precompiled one; in the kit, the one that all include stands in for it."""
    standard = re.findall(r"^#include <\w+>\n", (SOURCE / "cmake/Precompiled.h").read_text(), re.M)
    return (SOURCE / "platform/Types.h").read_text() + "\n" + "".join(standard) + '#include "platform/PluginCalls.h"\n'


def headers_in_system():
    return {f"include/platform/system/{each.name}": f'#include "platform/{area}/{each.name}"\n'
            for area in ONCE_IN_SYSTEM for each in headers_of(area)}


def copy(source, target):
    if not target.exists() or target.stat().st_mtime_ns != source.stat().st_mtime_ns:
        target.parent.mkdir(parents=True, exist_ok=True)
        shutil.copy2(source, target)


def main(kit, generated, platform, support, api):
    files = {f"include/{each}": SOURCE / each for each in public_headers()}
    files |= {f"include/api/idl/{each.name}": each for each in (generated / "api/idl").glob("*.h")}
    files |= {f"idl/{each.name}": each for each in (SOURCE / "api/idl").glob("*.idl")}
    files |= {f"idl/generator/{each.name}": each for each in (SOURCE / "api/idl/generator").glob("*.py")}
    files |= {f"lib/{each.name}": each for each in (platform, support, api)}
    files |= {"exports.map": SOURCE / "cmake/exports.map"}
    del files["include/platform/Types.h"]
    for name, source in files.items():
        copy(source, kit / name)

    # One name for the linker, which reads a text file in place of a library.
    texts = {"include/platform/Types.h": types_header(),
             "lib/libvesk.so": f"INPUT({support.name} {api.name} {platform.name})\n"} | headers_in_system()
    for name, text in texts.items():
        if not (kit / name).exists() or (kit / name).read_text() != text:
            (kit / name).write_text(text)

    for stale in [each for each in kit.rglob("*") if each.is_file() and str(each.relative_to(kit)) not in files | texts]:
        stale.unlink()


main(*map(Path, sys.argv[1:]))
