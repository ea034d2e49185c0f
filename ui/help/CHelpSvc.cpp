#include "ui/help/CHelpSvc.h"

#include "app/view/OpenFrames.h"
#include "chm/ChmFile.h"
#include "core/file/FileRead.h"
#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/files/Files.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "strings/EngineText.h"
#include "strings/HelpText.h"
#include "ui/help/CHelpRefFile.h"
#include "ui/help/window/HelpWindow.h"

namespace {

constexpr std::uint32_t kLargestFile = 256 << 20;
constexpr std::string_view kPageMark = "::/";

std::shared_ptr<const std::string> ReadImage(const std::wstring& path) {
    const Tesvil::file_read_win32<> file(path);
    const std::uint32_t size = file.file_size();
    if (size > kLargestFile)
        throw std::runtime_error("help file is too large");

    const auto image = std::make_shared<std::string>(size, '\0');
    Tesvil::read_exact(file, 0, image->data(), size);
    return image;
}

} // namespace

CHelpSvc::CHelpSvc() = default;
CHelpSvc::~CHelpSvc() = default;

std::string CHelpSvc::GetProgramHelpPath() {
    return WideToAnsi(ProgramFolder()) + "/vesk.chm";
}

bool CHelpSvc::ShowHelp(const wchar_t* topic, const std::string& helpFile) {
    const std::size_t end = helpFile.find(kPageMark);
    const std::wstring path = AnsiToWide(helpFile.substr(0, end));
    std::wstring page = topic ? topic : L"";
    if (page.empty() && end != helpFile.npos)
        page = AnsiToWide(helpFile.substr(end + kPageMark.size()));
    if (GetFileAttributesW(path.c_str()) == INVALID_FILE_ATTRIBUTES) {
        MessageBoxW(GetActiveWindow(), LoadStringResource(HelpText::kFileMissing).c_str(),
                    LoadStringResource(EngineText::kProgramName).c_str(), MB_TASKMODAL | MB_ICONERROR);
        return false;
    }
    return HelpWindow::TellingFailure(GetActiveWindow(), [&] { return Show(page, ReadImage(path), HelpText::kTitle); });
}

bool CHelpSvc::ShowHelpImage(const wchar_t* topic, std::shared_ptr<const std::string> image) {
    return HelpWindow::TellingFailure(
        GetActiveWindow(), [&] { return Show(topic ? topic : L"", std::move(image), HelpText::kAdvertTitle); });
}

bool CHelpSvc::ShowArticle(const VeskData::table_set& tables, std::uint32_t fileId, const std::wstring& topic) {
    if (fileId == 0 || topic.empty())
        return false;

    auto file = m_articles.Find(fileId);
    if (!file) {
        file = CHelpRefFile::FromDataStore(tables, fileId);
        m_articles.Insert(fileId, file);
    }
    return file->ShowTopic(*this, topic);
}

bool CHelpSvc::Show(const std::wstring& topic, std::shared_ptr<const std::string> image, UINT title) {
    const auto file = std::make_shared<ChmFile>(std::move(image));

    // A new window is kept only once it has a page.
    auto made = GetWindow() ? nullptr : std::make_unique<HelpWindow>();
    if (!(made ? made : m_window)->ShowTopic(file, topic, title))
        return false;
    if (made)
        m_window = std::move(made);

    const HWND window = GetWindow();
    ShowWindow(window, IsIconic(window) ? SW_RESTORE : SW_SHOW);
    SetForegroundWindow(window);
    return true;
}

void CHelpSvc::KeepHelpWindow() {
    if (GetWindow())
        OpenFrames::Instance().KeepHelpWindow(shared_from_this());
}

HWND CHelpSvc::GetWindow() const {
    return m_window ? m_window->Handle() : nullptr;
}
