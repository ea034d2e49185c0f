#include "app/shell/VeskMain.h"

#include "app/shell/VeskApp.h"
#include "app/shell/start/StartMessages.h"
#include "core/com/ComInitializer.h"
#include "core/system/UiLanguage.h"
#include "core/text/Conversion.h"
#include "platform/system/FreeMemory.h"

#include <cstdlib>

namespace {

int StartAndRun(VeskApp& app, const std::vector<std::wstring>& arguments) try {
    const std::optional<int> exitCode = app.InitInstance(arguments);
    return exitCode ? *exitCode : app.Run();
} catch (const std::exception& error) {
    ShowStartMessage(StartMessage::CannotStart, AnsiToWide(error.what()));
    return EXIT_FAILURE;
}

} // namespace

int VeskMain(int argc, char** argv) {
    KeepLargeBlocksApart();
    std::vector<std::wstring> arguments;
    for (int index = 1; index < argc; ++index)
        arguments.push_back(AnsiToWide(argv[index]));

    const ComInitializer objects(COINIT_APARTMENTTHREADED);
    GetUiLanguage().Apply();
    VeskApp& app = VeskApp::Instance();
    const int exitCode = StartAndRun(app, arguments);
    app.ExitInstance();
    return exitCode;
}
