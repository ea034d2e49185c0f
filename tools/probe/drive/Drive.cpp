#include "tools/probe/drive/Drive.h"

#include "core/text/Conversion.h"
#include "testing/Environment.h"
#include "testing/UpdateServer.h"
#include "tools/probe/drive/Home.h"
#include "tools/probe/drive/Installation.h"
#include "tools/probe/drive/Monkey.h"
#include "tools/probe/drive/Printing.h"
#include "tools/probe/drive/Program.h"
#include "update/engine/testing/TestStore.h"

#include <charconv>
#include <fstream>
#include <iostream>
#include <ranges>
#include <sstream>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace Probe::Drive {
namespace {

constexpr int kBadScript = 2;
constexpr WallTime kFirstTime = std::chrono::sys_days(2012y / 1 / 17) + 12h;
constexpr auto kNap = 5ms;
constexpr int kStepsPerMemoryNote = 1000;

/// With each "%XX" as its byte.
std::string Unescaped(std::string_view link) {
    std::string plain;
    for (std::size_t index = 0; index < link.size(); ++index) {
        const std::string_view digits = link.substr(index + 1, 2);
        unsigned char byte = 0;
        const bool escaped = link[index] == '%' && digits.size() == 2 &&
                             std::from_chars(digits.begin(), digits.end(), byte, 16).ptr == digits.end();
        plain += escaped ? static_cast<char>(byte) : link[index];
        index += escaped ? digits.size() : 0;
    }
    return plain;
}

/// What the process holds in memory of its own.
long MegabytesOf(int process) {
    std::ifstream sizes("/proc/" + std::to_string(process) + "/statm");
    long total = 0, resident = 0, shared = 0;
    sizes >> total >> resident >> shared;
    return (resident - shared) * sysconf(_SC_PAGESIZE) / (1 << 20);
}

bool IsAboutEnd(Action action) {
    return action == Action::ExpectExit || action == Action::AwaitExit || action == Action::AwaitRestart;
}

/// One run of a script: the steps that are done from outside the program, and the watch over how that ends.
class Session {
public:
    Session(const Options& options, const Home& home, const std::string& script, std::vector<Step> steps,
            Testing::UpdateServer* updateServer)
        : m_options(options), m_home(home), m_script(script), m_steps(std::move(steps)),
          m_installation(home.Path(), options.programs, updateServer), m_program(options, m_steps, m_children) {
        m_home.MoveIn();
        if (options.bus)
            m_helpers.push_back(m_home.StartBus(m_children));
        m_program.SetTime(kFirstTime);
    }

    bool Run() {
        for (const Step& step : m_steps) {
            try {
                ThrowIfInterrupted();
                Do(step);
            } catch (const std::exception& error) {
                Report(step, error.what());
                return false;
            }
        }
        return true;
    }

private:
    void Do(const Step& step) {
        if (NeedsProgram(step.action) && !m_program.IsRunning())
            throw std::runtime_error("the program is not running");
        if (step.action == Action::Kill)
            return m_program.Kill();
        if (step.action == Action::Start)
            Start(step.words);

        if (step.action == Action::Monkey)
            BeginMonkeyStep(step);

        const bool wasRunning = m_program.IsRunning();
        if (step.action == Action::Run)
            RunToItsEnd(step.words);
        else if (step.action == Action::Spawn)
            m_children.Spawn(step.words);
        if (m_program.IsRunning())
            m_program.Play(step);
        else if (!wasRunning)
            MoveClock(step);
        if (step.action == Action::Monkey && m_program.IsRunning())
            OpenSecondCity(step);
        AwaitLinkHandler();
        if (wasRunning && !m_program.IsRunning())
            CheckEnding(step, *m_program.GetEnding());

        if (step.action == Action::ExpectOpened)
            ExpectOpened(step.words[0]);
        else if (step.action == Action::ExpectExit || step.action == Action::AwaitExit)
            ExpectExit(step.numbers[0]);
        else if (step.action == Action::AwaitRestart)
            FollowRestart();
        else
            PlayPrintingStep(step, m_printServer, m_options.out);
        m_installation.Play(step);
        if (step.action == Action::ProgramFolder)
            InstallSamples(step.words);
    }

    /// The first word is the program's folder.
    void InstallSamples(const std::vector<std::string>& words) {
        for (const std::string& package : std::span(words).subspan(1)) {
            RunToItsEnd({"tar", "-xmf", Testing::SampleFile("kept/" + package + ".msi"), "-C", words[0],
                         "--strip-components=1", "files/"});
            const int child = m_children.Fork([&] { Testing::InstallSample(package); });
            AwaitInRealTime(package, [&] { return m_children.EndingOf(child).has_value(); });
        }
    }

    void Start(const std::vector<std::string>& arguments) {
        if (m_program.IsRunning())
            throw std::runtime_error("the program is running already");
        m_program.Start(arguments, m_helpers, [this] { m_installation.MoveIn(); });
        m_installation.ForgetUpdates();
    }

    void BeginMonkeyStep(const Step& step) {
        const int number = step.numbers[1];
        if (number == 0)
            PrintLinesBefore(step.line);
        if (number % kStepsPerMemoryNote == 0 && m_program.IsRunning())
            std::cout << "# Step " << number << ": " << MegabytesOf(m_program.Id()) << " MB" << std::endl;
        if (m_program.IsRunning())
            return;
        std::cout << "start $CITY" << std::endl;
        Start({fs::absolute(m_options.city).lexically_normal()});
        m_program.Settle();
        if (!m_program.IsRunning())
            CheckEnding(step, *m_program.GetEnding());
    }

    void OpenSecondCity(const Step& step) {
        const fs::path city = m_home.Path() / "second.jqdat";
        if (!m_options.bus || !OpensSecondCity(step.numbers[0], step.numbers[1]) || !fs::exists(city))
            return;
        std::cout << "run $BIN/vesk $HOME/second.jqdat" << std::endl;
        RunToItsEnd({m_options.programs / "vesk", city});
    }

    /// They belong to the script that the monkey prints; its own line does not.
    void PrintLinesBefore(int line) {
        for (std::string text; m_linesRead < line && std::getline(m_script, text);)
            if (++m_linesRead < line)
                std::cout << text << '\n';
    }

    /// The program has ended.
    void FollowRestart() {
        std::optional<std::vector<std::string>> arguments;
        AwaitInRealTime("the program's restart",
                        [&] { return (arguments = m_installation.TakeRestart()).has_value(); });
        Start(*arguments);
    }

    void MoveClock(const Step& step) {
        if (step.action == Action::Date)
            m_program.SetTime(step.time);
        else if (step.action == Action::Wait)
            m_program.SetTime(m_program.GetTime() + std::chrono::milliseconds(step.numbers[0]));
    }

    void AwaitInRealTime(const std::string& name, const std::function<bool()>& hasEnded) {
        const auto deadline = std::chrono::steady_clock::now() + m_options.patience;
        for (; !hasEnded(); std::this_thread::sleep_for(kNap)) {
            ThrowIfInterrupted();
            if (std::chrono::steady_clock::now() > deadline)
                throw std::runtime_error(name + " hangs: it has not ended in " +
                                         std::to_string(m_options.patience.count()) + " seconds");
        }
    }

    void RunToItsEnd(const std::vector<std::string>& command) {
        const int child = m_children.Spawn(command);
        AwaitInRealTime(command[0], [&] {
            if (m_program.IsRunning())
                m_program.Settle();
            return m_children.EndingOf(child).has_value();
        });
        if (const Ending ending = *m_children.EndingOf(child); ending.code != 0)
            throw std::runtime_error(command[0] + ' ' + ending.Describe());
    }

    /// The program doesn't wait for it. It may have outlived the program, and be ours now.
    void AwaitLinkHandler() {
        const auto mayBeHandler = [this](int process) {
            const std::string line = CommandLineOf(process);
            return line.empty() || line.find(m_home.LinkHandler()) != line.npos;
        };
        const int parent = m_program.IsRunning() ? m_program.Id() : getpid();
        AwaitInRealTime("the link handler", [&] { return std::ranges::none_of(ChildrenOf(parent), mayBeHandler); });
    }

    /// The script's last quit when there is no other.
    Action NextUseOfProgram(const Step& step) const {
        for (const Step& later : std::span(&step + 1, m_steps.data() + m_steps.size()))
            if (IsAboutEnd(later.action) || later.action == Action::Start || NeedsProgram(later.action))
                return later.action;
        return Action::QuitIfRunning;
    }

    /// The last step, up to this one, that did something to the program.
    Action LastUseOfProgram(const Step& step) const {
        for (const Step& earlier : std::span(m_steps.data(), &step + 1) | std::views::reverse)
            if (earlier.action == Action::Start || NeedsProgram(earlier.action))
                return earlier.action;
        return Action::Start;
    }

    /// Any exit is expected when the script goes on to ask for its code. Without that it must be a clean one that the
    /// script has brought about, or after which it starts anew.
    void CheckEnding(const Step& step, const Ending& ending) const {
        if (step.action == Action::Monkey && ending.code == 0) {
            std::cout << "expect-exit 0" << std::endl;
            return;
        }
        const bool quits =
            step.action == Action::Quit || step.action == Action::QuitIfRunning || step.action == Action::EndSession;
        const Action next = IsAboutEnd(step.action) ? step.action : NextUseOfProgram(step);
        if (!quits && !ending.bySignal && (next == Action::ExpectExit || next == Action::AwaitExit))
            return;

        const bool closedForGood = LastUseOfProgram(step) == Action::Close && next == Action::QuitIfRunning;
        if (ending.code == 0 && (quits || closedForGood || next == Action::Start || next == Action::AwaitRestart))
            return;
        throw std::runtime_error("the program " + ending.Describe() +
                                 (ending.bySignal || quits ? "" : " unexpectedly"));
    }

    void ExpectOpened(const std::string& wanted) const {
        const std::optional<std::string> link = m_home.LastOpenedLink();
        if (!link)
            throw std::runtime_error("no link was opened");
        if (link->find(wanted) == link->npos && Unescaped(*link).find(wanted) == link->npos)
            throw std::runtime_error("the last link opened is " + *link);
    }

    void ExpectExit(int code) const {
        const std::optional<Ending>& ending = m_program.GetEnding();
        if (!ending)
            throw std::runtime_error(m_program.IsRunning() ? "the program is still running" : "no program was started");
        if (ending->code != code)
            throw std::runtime_error("the program " + ending->Describe());
    }

    void Report(const Step& step, const std::string& reason) const {
        std::cerr << m_options.script.string() << ':' << step.line << ": " << reason << '\n' << m_program.LastTexts();
        std::error_code ignored;
        fs::create_directories(m_options.out, ignored);
        const fs::path picture = m_options.out / "failed.png";
        if (!m_program.LastPicture().SavePng(picture))
            std::cerr << "can't write " << picture.string() << '\n';
    }

    const Options& m_options;
    const Home& m_home;
    std::istringstream m_script;
    int m_linesRead = 0; ///< Of the script, for the monkey.
    const std::vector<Step> m_steps;
    Children m_children;
    Testing::PrintServer m_printServer;
    Installation m_installation;
    Program m_program;
    std::vector<int> m_helpers;
};

int ReadAndRun(Options options) try {
    std::ifstream file(options.script);
    if (!file || fs::is_directory(options.script)) {
        std::cerr << options.script.string() << ": can't be read\n";
        return kBadScript;
    }
    const std::string script(std::istreambuf_iterator<char>(file), {});
    file.close();

    options.out = fs::absolute(options.out);
    const Home home(options.home);
    std::optional<Testing::UpdateServer> updateServer;
    Places places{fs::absolute(options.city).lexically_normal(), home.Path(), options.programs};
    if (script.find("$SERVER") != script.npos) {
        updateServer.emplace(Testing::UpdateServer::SampleTree(1), /*protocol*/ 1);
        places.server = WideToAnsi(updateServer->Url());
        places.updates = Testing::UpdateServer::SampleTree(1).parent_path().parent_path();
    }
    return Session(options, home, script, ParseScript(script, places), updateServer ? &*updateServer : nullptr).Run()
               ? EXIT_SUCCESS
               : EXIT_FAILURE;
} catch (const SyntaxError& error) {
    std::cerr << options.script.string() << ':' << error.line << ": " << error.what() << '\n';
    return kBadScript;
} catch (const std::exception& error) {
    std::cerr << options.script.string() << ": " << error.what() << '\n';
    return EXIT_FAILURE;
}

} // namespace

int RunScript(const Options& options) {
    // It makes the scratch folder. Who does that also deletes it, and the guarded process ends without that.
    Testing::CloseEnvironment();
    return RunGuarded([&] { return ReadAndRun(options); });
}

} // namespace Probe::Drive
