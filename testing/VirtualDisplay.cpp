#include "testing/VirtualDisplay.h"

#include "testing/EndProcess.h"
#include "testing/OutputOf.h"
#include "testing/TestFiles.h"

#include <arpa/inet.h>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <unistd.h>

namespace Testing {
namespace {

constexpr const char* kNameVariable = "VESK_TEST_DISPLAY";
constexpr const char* kFolderVariable = "VESK_TEST_DISPLAY_FOLDER";

// The screen's file: a header of big-endian words, a table of colours, then rows of 32-bit pixels.
constexpr int kHeaderSizeWord = 0;
constexpr int kRowSizeWord = 12;
constexpr int kColourCountWord = 19;
constexpr int kColourSize = 12;

constexpr const char* kWindowManagerSettings =
    "<openbox_config xmlns='http://openbox.org/3.4/rc'><focus><focusNew>yes</focusNew></focus>"
    "<theme><name>Clearlooks</name><titleLayout>NLIMC</titleLayout></theme></openbox_config>";

/// The server writes its display's number and a line end to `report` when it is ready. Keys don't repeat: on a loaded
/// machine a second may pass before one that xdotool has pressed is released. A Wayland desktop's X server has no
/// screen saver either.
pid_t StartServer(const std::filesystem::path& folder, int report) {
    const std::string reportText = std::to_string(report);
    const pid_t server = fork();
    if (server != 0)
        return server;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    fcntl(report, F_SETFD, 0);
    dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
    execlp("Xvfb", "Xvfb", "-displayfd", reportText.c_str(), "-screen", "0", "1280x800x24", "-fbdir", folder.c_str(),
           "-nolisten", "tcp", "-noreset", "-r", "-extension", "MIT-SCREEN-SAVER", nullptr);
    _exit(EXIT_FAILURE);
}

std::string ReadLine(int file) {
    std::string line;
    for (char byte = 0; read(file, &byte, 1) == 1 && byte != '\n';)
        line += byte;
    return line;
}

void RunCurrentTestAgain(const std::string& environment) {
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    int status = 0;
    const std::string output = OutputOf(environment + " '" + program + "' --gtest_filter='" + test.test_suite_name() +
                                            '.' + test.name() + "' 2>&1",
                                        &status);
    EXPECT_EQ(status, 0) << output;
}

} // namespace

VirtualDisplay::VirtualDisplay() {
    static int count = 0;
    m_folder = ScratchFolder() / ("display" + std::to_string(++count));
    std::filesystem::create_directory(m_folder);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("can't make a pipe");
    m_server = StartServer(m_folder, ends[1]);
    close(ends[1]);
    m_name = ':' + ReadLine(ends[0]);
    close(ends[0]);
    if (m_name == ":")
        throw std::runtime_error("can't start Xvfb");
}

VirtualDisplay::VirtualDisplay(std::string name, std::filesystem::path folder)
    : m_name(std::move(name)), m_folder(std::move(folder)) {}

VirtualDisplay::~VirtualDisplay() {
    if (m_server > 0)
        EndProcess(m_server);
}

std::unique_ptr<VirtualDisplay> VirtualDisplay::Enter() {
    if (const char* name = std::getenv(kNameVariable)) {
        setenv("DISPLAY", name, 1);
        return std::unique_ptr<VirtualDisplay>(new VirtualDisplay(name, std::getenv(kFolderVariable)));
    }
    const VirtualDisplay display;
    RunCurrentTestAgain(display.Environment() + kNameVariable + '=' + display.m_name + ' ' + kFolderVariable + "='" +
                        display.m_folder.string() + '\'');
    return nullptr;
}

void VirtualDisplay::Kill() const {
    kill(m_server, SIGKILL);
}

std::string VirtualDisplay::Run(const std::string& command) const {
    return OutputOf(Environment() + command);
}

void VirtualDisplay::RunUntilDone(const std::string& command) const {
    EXPECT_TRUE(Eventually([&] { return !Run(command + " && echo done").empty(); })) << command;
}

void VirtualDisplay::StartWindowManager() const {
    const std::filesystem::path ready = m_folder / "ready", settings = m_folder / "openbox.xml";
    std::ofstream(settings) << kWindowManagerSettings;
    Run("openbox --sm-disable --config-file " + settings.string() + " --startup 'touch " + ready.string() +
        "' >/dev/null 2>&1 &");
    EXPECT_TRUE(Eventually([&] { return std::filesystem::exists(ready); }));
}

std::string VirtualDisplay::Environment() const {
    return "export DISPLAY=" + m_name + "; ";
}

std::uint32_t VirtualDisplay::PixelAt(int x, int y) const {
    std::ifstream screen(m_folder / "Xvfb_screen0", std::ios::binary);
    const auto readAt = [&](std::size_t offset) {
        std::uint32_t word = 0;
        if (!screen.seekg(static_cast<std::streamoff>(offset)).read(reinterpret_cast<char*>(&word), sizeof word))
            throw std::runtime_error("can't read the screen");
        return word;
    };
    const auto header = [&](int index) { return ntohl(readAt(index * sizeof(std::uint32_t))); };
    const std::size_t pixels = header(kHeaderSizeWord) + header(kColourCountWord) * kColourSize;
    return readAt(pixels + y * header(kRowSizeWord) + x * sizeof(std::uint32_t)) & 0xFFFFFF;
}

} // namespace Testing
