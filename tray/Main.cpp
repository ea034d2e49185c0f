#include "core/text/Conversion.h"
#include "tray/CVeskTrayNotifyApp.h"

int main(int argc, char** argv) {
    std::vector<std::wstring> arguments;
    for (int index = 1; index < argc; ++index)
        arguments.push_back(AnsiToWide(argv[index]));

    CVeskTrayNotifyApp app;
    const int exitCode = app.InitInstance(arguments) ? app.Run() : 0;
    app.ExitInstance();
    return exitCode;
}
