#include "testing/PrintServer.h"

#include "testing/EndProcess.h"
#include "testing/Eventually.h"
#include "testing/OutputOf.h"

#include <algorithm>
#include <array>
#include <csignal>
#include <fstream>
#include <iterator>
#include <set>
#include <span>
#include <sstream>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Testing {
namespace {

constexpr const char* kSocket = "socket";
constexpr const char* kSpool = "spool";

constexpr const char* kSettings =
    "Browsing Off\nDirtyCleanInterval 0\nLogLevel warn\nPreserveJobFiles No\nWebInterface No\n"
    "<Location />\nOrder allow,deny\nAllow all\n</Location>\n"
    "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n";
constexpr const char* kNoNewQueues = "<Limit CUPS-Create-Local-Printer>\nAuthType Default\nRequire user nobody\n"
                                     "</Limit>\n";

/// In points.
struct Paper {
    const char* name;
    double width;
    double height;
};

constexpr Paper kPapers[] = {{"A4", 595, 842}, {"A3", 842, 1191}, {"Postcard", 283, 420}};
constexpr Paper kPhotoPapers[] = {kPapers[2], {"Roll", 298, 850}, {"Strip", 306, 1134}};
/// Rounded as Debian's PDF printer rounds them.
constexpr Paper kPostScriptPapers[] = {{"A4", 595, 842}, {"A5", 421, 595}};
constexpr Paper kBookletPapers[] = {kPostScriptPapers[1]};
constexpr double kEdge = 14.17;

constexpr const char* kPdf = "application/pdf";
constexpr const char* kPostScript = "application/postscript";

constexpr const char* kFeatures = R"(*OpenGroup: General/Печать
*OpenUI *Duplex/Две стороны: PickOne
*DefaultDuplex: None
*Duplex None/Одна сторона: ""
*Duplex DuplexNoTumble/По длинному краю: ""
*Duplex DuplexTumble/По короткому краю: ""
*CloseUI: *Duplex
*OpenUI *InputSlot/Лоток: PickOne
*DefaultInputSlot: Upper
*InputSlot Upper/Верхний: ""
*InputSlot Lower/Нижний: ""
*CloseUI: *InputSlot
*OpenUI *ColorModel/Цвет: PickOne
*DefaultColorModel: RGB
*ColorModel RGB/Цветная печать: ""
*ColorModel Gray/Чёрно-белая печать: ""
*CloseUI: *ColorModel
*CloseGroup: General
*UIConstraints: *PageSize Postcard *Duplex
*UIConstraints: *InputSlot Lower *Duplex DuplexTumble
)";

void Write(const fs::path& path, const std::string& text) {
    fs::create_directories(path.parent_path());
    if (!(std::ofstream(path) << text << std::flush))
        throw std::runtime_error("can't write " + path.string());
}

std::string PrinterDescription(std::span<const Paper> papers, const char* language, const char* features = "") {
    std::ostringstream ppd;
    ppd << "*PPD-Adobe: \"4.3\"\n*FormatVersion: \"4.3\"\n*LanguageVersion: English\n*LanguageEncoding: UTF-8\n"
           "*Manufacturer: \"Vesk\"\n*ModelName: \"Test printer\"\n*NickName: \"Test printer\"\n*ColorDevice: True\n"
        << "*cupsFilter2: \"" << language << ' ' << language << " 0 -\"\n"
        << "*OpenUI *PageSize: PickOne\n*DefaultPageSize: " << papers[0].name << '\n';
    for (const auto& [name, width, height] : papers)
        ppd << "*PageSize " << name << ": \"\"\n";
    ppd << "*CloseUI: *PageSize\n";
    for (const auto& [name, width, height] : papers) {
        ppd << "*PaperDimension " << name << ": \"" << width << ' ' << height << "\"\n"
            << "*ImageableArea " << name << ": \"" << kEdge << ' ' << kEdge << ' ' << width - kEdge << ' '
            << height - kEdge << "\"\n";
    }
    ppd << features;
    return ppd.str();
}

std::string QueueList(PrintServer::Queues queues) {
    using enum PrintServer::Queues;
    const std::string settings = std::string("State Stopped\nAccepting ") + (queues == Rejecting ? "No\n" : "Yes\n");
    std::ostringstream list;
    if (queues == Accepting || queues == Rejecting)
        list << "<DefaultPrinter Office>\nDeviceURI ipp://[2001:db8::1]/ipp/print\n"
             << settings << "</DefaultPrinter>\n";
    if (queues == OnlyBooklet)
        list << "<Printer Booklet>\nDeviceURI socket://192.0.2.3\n" << settings << "</Printer>\n";
    if (queues <= OnlyPhoto)
        list << "<Printer Photo>\nDeviceURI dnssd://Darkroom._pdl-datastream._tcp.local/\n"
             << settings << "</Printer>\n";
    if (queues <= OnlyLaser && queues != OnlyPhoto)
        list << "<Printer Laser>\nDeviceURI socket://192.0.2.2\n" << settings << "</Printer>\n";
    return list.str();
}

std::string FileSettings(const fs::path& folder) {
    constexpr std::pair<const char*, const char*> kPlaces[] = {
        {"ServerRoot", "."},     {"RequestRoot", kSpool}, {"TempDir", "temp"},
        {"CacheDir", "cache"},   {"StateDir", "state"},   {"ErrorLog", "log"},
        {"AccessLog", "access"}, {"PageLog", "pages"},    {"Printcap", "printcap"}};
    std::ostringstream settings;
    settings << "FileDevice Yes\n";
    for (const auto& [setting, name] : kPlaces)
        settings << setting << ' ' << (folder / name).string() << '\n';
    return settings.str();
}

pid_t StartDaemon(const fs::path& folder) {
    const std::string settings = folder / "cupsd.conf";
    const std::string files = folder / "cups-files.conf";
    const pid_t daemon = fork();
    if (daemon < 0)
        throw std::system_error(errno, std::generic_category(), "can't start cupsd");
    if (daemon != 0)
        return daemon;

    prctl(PR_SET_PDEATHSIG, SIGKILL);
    execl("/usr/sbin/cupsd", "cupsd", "-f", "-c", settings.c_str(), "-s", files.c_str(), nullptr);
    _exit(EXIT_FAILURE);
}

bool IsListening(const fs::path& path) {
    sockaddr_un address{AF_UNIX, {}};
    path.string().copy(address.sun_path, sizeof address.sun_path - 1);
    const int client = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const bool connected = connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    close(client);
    return connected;
}

std::string ForShell(const fs::path& path) {
    std::string quoted = " '";
    for (const char letter : path.string())
        quoted += letter == '\'' ? std::string("'\\''") : std::string(1, letter);
    return quoted + "' ";
}

/// The document of job 7 is "d00007-001".
std::set<fs::path> Documents(const fs::path& spool) {
    std::set<fs::path> documents;
    for (const auto& entry : fs::directory_iterator(spool)) {
        if (entry.path().filename().string().starts_with('d'))
            documents.insert(entry.path());
    }
    return documents;
}

} // namespace

PrintedJob::PrintedJob(const fs::path& document) : m_document(document), m_pdf(document) {
    std::array<char, 2> start{};
    std::ifstream(document, std::ios::binary).read(start.data(), start.size());
    if (std::string_view(start.data(), start.size()) != "%!")
        return;
    m_pdf = document.parent_path() / ("converted-" + document.filename().string());
    int status = 0;
    OutputOf("ps2pdf -dPDFSETTINGS=/prepress" + ForShell(document) + ForShell(m_pdf), &status);
    if (status != 0)
        throw std::runtime_error("ps2pdf can't read the job");
}

std::string PrintedJob::Read(const std::string& command, const std::string& afterFile) const {
    int status = 0;
    std::string text = OutputOf(command + ForShell(m_pdf) + afterFile, &status);
    if (status != 0)
        throw std::runtime_error(command + " can't read the job");
    return text;
}

std::string PrintedJob::Text(int page) const {
    const std::string number = std::to_string(page);
    std::string raw = Read(page ? "pdftotext -raw -f " + number + " -l " + number : "pdftotext -raw", "-");
    constexpr std::string_view kNoBreakSpace = "\xC2\xA0";
    for (std::size_t at = 0; (at = raw.find(kNoBreakSpace, at)) != raw.npos;)
        raw.replace(at, kNoBreakSpace.size(), 1, ' ');

    std::istringstream words(raw);
    std::string text;
    for (std::string word; words >> word;)
        text.append(text.empty() ? 0 : 1, ' ').append(word);
    return text;
}

int PrintedJob::PageCount() const {
    constexpr std::string_view kLabel = "\nPages:";
    const std::string facts = Read("pdfinfo");
    return std::stoi(facts.substr(facts.find(kLabel) + kLabel.size()));
}

void PrintedJob::SavePictures(const fs::path& prefix, int dotsPerInch) const {
    Read("pdftoppm -png -r " + std::to_string(dotsPerInch), ForShell(prefix));
}

std::string PrintedJob::Attribute(const std::string& name) const {
    // "c00007" has the request as it came: a value's kind, then its name and itself, each after two bytes of length.
    constexpr char kInteger = 0x21;
    const std::string document = m_document.filename();
    const fs::path path = m_document.parent_path() / std::string(1, 'c').append(document, 1, document.find('-') - 1);
    std::string request;
    const auto read = [&] {
        std::ifstream file(path, std::ios::binary);
        request.assign(std::istreambuf_iterator<char>(file), {});
        return !request.empty();
    };
    if (!Eventually(read))
        throw std::runtime_error("the job has no request");

    const std::size_t at = request.find(std::string{'\0', static_cast<char>(name.size())} + name);
    if (at == request.npos)
        return {};
    const auto twoBytes = [&](std::size_t index) {
        return static_cast<unsigned char>(request.at(index)) << 8 | static_cast<unsigned char>(request.at(index + 1));
    };
    const std::size_t value = at + name.size() + 4;
    return request[at - 1] == kInteger ? std::to_string(twoBytes(value + 2))
                                       : request.substr(value, twoBytes(value - 2));
}

PrintServer::PrintServer() {
    char name[] = "/tmp/vesk-cups-XXXXXX";
    if (!mkdtemp(name))
        throw std::system_error(errno, std::generic_category(), "can't make a folder for cupsd");
    m_folder = name;
    for (const char* folder : {kSpool, "temp", "cache", "state"})
        fs::create_directory(m_folder / folder);

    Write(m_folder / "cups-files.conf", FileSettings(m_folder));
    Write(m_folder / "ppd/Office.ppd", PrinterDescription(kPapers, kPdf, kFeatures));
    Write(m_folder / "ppd/Photo.ppd", PrinterDescription(kPhotoPapers, kPdf));
    Write(m_folder / "ppd/Booklet.ppd", PrinterDescription(kBookletPapers, kPdf));
    Write(m_folder / "ppd/Laser.ppd", PrinterDescription(kPostScriptPapers, kPostScript));

    setenv("CUPS_SERVER", (m_folder / kSocket).c_str(), 1);
    setenv("CUPS_SERVERROOT", m_folder.c_str(), 1); // not /etc/cups, whose lpoptions may name a default printer
    for (const char* ownDefault : {"LPDEST", "PRINTER"})
        unsetenv(ownDefault);
}

/// The variable goes on naming the socket, so that the machine's own printers stay out of reach.
PrintServer::~PrintServer() {
    Stop();
    std::error_code ignored;
    fs::remove_all(m_folder, ignored);
}

void PrintServer::Start(Queues queues) {
    Stop();
    Write(m_folder / "cupsd.conf", std::string(kSettings) + (queues == Queues::Rejecting ? kNoNewQueues : "") +
                                       "</Policy>\nListen " + (m_folder / kSocket).string() + '\n');
    Write(m_folder / "printers.conf", QueueList(queues));
    m_daemon = StartDaemon(m_folder);
    if (!Eventually([this] { return IsListening(m_folder / kSocket); }))
        throw std::runtime_error("cupsd has not started");
}

void PrintServer::Stop() {
    if (const int daemon = std::exchange(m_daemon, 0)) {
        kill(daemon, SIGCONT);
        EndProcess(daemon);
    }
}

void PrintServer::FallSilent() const {
    kill(m_daemon, SIGSTOP);
}

void PrintServer::WakeUp() const {
    kill(m_daemon, SIGCONT);
}

int PrintServer::JobCount() const {
    return static_cast<int>(Documents(m_folder / kSpool).size());
}

PrintedJob PrintServer::Job(int number) const {
    const std::set<fs::path> documents = Documents(m_folder / kSpool);
    if (number < 1 || number > std::ssize(documents))
        throw std::runtime_error("there is no job " + std::to_string(number));
    return PrintedJob(*std::next(documents.begin(), number - 1));
}

} // namespace Testing
