#include "app/shell/VeskMain.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/window/CityWindow.h"
#include "app/view/window/Texts.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/ScreenPicture.h"

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <optional>

namespace {

constexpr int kBadUsage = 2;

struct CommandLine {
    std::filesystem::path city;
    std::filesystem::path picture; ///< empty: a real window if there is a display
};

std::optional<CommandLine> Parse(const std::vector<std::string>& words) {
    CommandLine line;
    for (auto word = words.begin(); word != words.end(); ++word) {
        if (*word == "--png" && word + 1 != words.end())
            line.picture = *++word;
        else if (word->starts_with("--") || !line.city.empty())
            return std::nullopt;
        else
            line.city = *word;
    }
    return line.city.empty() ? std::nullopt : std::optional(line);
}

std::string Text(CityWindowText id) {
    return WideToAnsi(LoadStringResource(id));
}

int Fail(CityWindowText what, const std::filesystem::path& path, const std::exception* error = nullptr) {
    TellFailure(nullptr, LoadStringResource(what) + L"\n" + AnsiToWide(path.string()), error);
    return EXIT_FAILURE;
}

int SavePicture(const CityWindow& window, const CommandLine& line) {
    const auto path = line.picture.empty() ? line.city.parent_path() / "vesk.png" : line.picture;
    SettleWindows();
    if (!CaptureWindow(window.Handle()).SavePng(path.string()))
        return Fail(kTextPictureNotWritten, path);
    if (line.picture.empty())
        std::cout << Text(kTextNoDisplay) << '\n';
    std::cout << path.string() << '\n';
    return window.GetView().HasDrawingFailed() ? Fail(kTextMapNotRead, line.city) : EXIT_SUCCESS;
}

int Run(const CommandLine& line) try {
    if (std::error_code unknown; !std::filesystem::exists(line.city, unknown) && !unknown)
        return Fail(kTextCityNotFound, line.city);
    BaseViewThreadContext context(AnsiToWide(line.city.string()));
    const CityWindow window(context);
    return HasDisplay() ? RunMessageLoop() : SavePicture(window, line);
} catch (const std::exception& error) {
    return Fail(kTextCityNotOpened, line.city, &error);
}

} // namespace

int VeskMain(int argc, char** argv) {
    const auto line = Parse({argv + 1, argv + argc});
    if (!line) {
        std::cerr << Text(kTextUsage) << '\n';
        return kBadUsage;
    }
    // The picture is the same on every machine, and no window flashes up for it.
    if (!line->picture.empty())
        unsetenv("DISPLAY");
    return Run(*line);
}
