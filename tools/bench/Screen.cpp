#include "tools/bench/Screen.h"

#include <fstream>
#include <set>
#include <unistd.h>

namespace Bench {

Screen::Screen() : m_folder(std::getenv("HOME")) {
    int ends[2];
    Require(pipe(ends) == 0, "can't make a pipe");
    m_server.emplace(std::vector<std::string>{"Xvfb", "-displayfd", std::to_string(ends[1]), "-noreset", "-br",
                                              "-nocursor", "-fbdir", m_folder, "-screen", "0",
                                              std::to_string(kWidth) + "x" + std::to_string(kHeight) + "x24"});
    close(ends[1]);
    std::string name = ":";
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';)
        name += digit;
    close(ends[0]);
    Require(name.size() > 1, "can't start a display");
    setenv("DISPLAY", name.c_str(), 1);
    // Or the toolkit starts helper programs on the bus.
    setenv("NO_AT_BRIDGE", "1", 1);
}

Screen::~Screen() {
    unsetenv("DISPLAY");
}

std::size_t Screen::CountColours(int left, int row) const {
    std::vector<std::uint32_t> pixels(kWidth - left);
    std::ifstream file(m_folder / "Xvfb_screen0", std::ios::binary);
    // The pixels are the end of the file.
    file.seekg(-std::streamoff(sizeof pixels[0]) * ((kHeight - row) * kWidth - left), std::ios::end);
    file.read(reinterpret_cast<char*>(pixels.data()), pixels.size() * sizeof pixels[0]);
    return std::set(pixels.begin(), pixels.end()).size();
}

} // namespace Bench
