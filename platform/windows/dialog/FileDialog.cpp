#include "platform/windows/FileDialog.h"

#include "platform/files/Paths.h"
#include "platform/settings/Registry.h"
#include "platform/text/CodePages.h"
#include "platform/windows/DisabledWindows.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/dialog/FileQuestions.h"
#include "platform/windows/tree/Window.h"

#include <filesystem>
#include <sstream>

namespace fs = std::filesystem;
using namespace Platform;

namespace {

/// Guarded by the scheduler's lock.
struct Answer {
    DWORD asker = GetCurrentThreadId();
    std::optional<std::string> path;
};

/// Of the dialogs that a test drive may answer; guarded by the scheduler's lock.
std::vector<std::shared_ptr<Answer>>& Awaited() {
    static auto& awaited = *new std::vector<std::shared_ptr<Answer>>;
    return awaited;
}

/// Needs the lock.
void Give(Answer& answer, const std::string& path) {
    answer.path = path;
    if (ThreadQueue* queue = FindQueue(answer.asker))
        Post(*queue, StampMessage(nullptr, WM_NULL));
}

/// False when nobody could answer.
bool Pose(const FileQuestion& question, const std::shared_ptr<Answer>& answer) {
    if (TheDisplay().IsReal()) {
        TheDisplay().AskForFile(question, [answer](std::optional<std::string> path) {
            const Lock lock = LockScheduler();
            Give(*answer, path.value_or(""));
        });
        return true;
    }
    const Lock lock = LockScheduler();
    if (Screen().driven)
        Awaited().push_back(answer);
    return Screen().driven;
}

/// Empty when cancelled.
std::string Ask(const FileQuestion& question) {
    const auto answer = std::make_shared<Answer>();
    DisabledWindows disabled(question.owner ? std::vector{question.owner} : std::vector<HWND>());
    if (!Pose(question, answer))
        return {};

    const auto isOpen = [&] {
        if (question.owner && !IsWindow(question.owner))
            return false;
        const Lock lock = LockScheduler();
        return !answer->path;
    };
    WaitInLoop({.goesOn = isOpen, .owner = question.owner});
    disabled.Enable();
    // The file dialog was none of our windows. Its keys may have gone to nobody, or to a window that is disabled.
    SetActiveWindow(question.owner);
    const Lock lock = LockScheduler();
    std::erase(Awaited(), answer);
    return answer->path.value_or("");
}

std::vector<FileQuestion::Filter> ReadFilters(const wchar_t* texts) {
    const auto next = [&] {
        const std::wstring_view text = texts;
        texts += text.size() + 1;
        return ToUtf8(text);
    };
    std::vector<FileQuestion::Filter> filters;
    while (texts && *texts) {
        FileQuestion::Filter& filter = filters.emplace_back(next());
        std::istringstream patterns(next());
        for (std::string pattern; std::getline(patterns, pattern, ';');)
            filter.patterns.push_back(pattern == "*.*" ? "*" : pattern);
    }
    return filters;
}

fs::path Completed(const std::string& chosen, const OPENFILENAMEW& dialog, bool saving) {
    std::error_code ignored;
    fs::path path = fs::absolute(chosen, ignored).lexically_normal();
    const bool standsForItself = fs::is_directory(path, ignored) || (!saving && fs::exists(path, ignored));
    if (dialog.lpstrDefExt && !path.has_extension() && !standsForItself)
        path.replace_extension(ToUtf8(dialog.lpstrDefExt));
    return path;
}

/// Tells the user what is wrong with it.
bool Accepts(const fs::path& path, const FileQuestion& question, DWORD flags) {
    const auto tell = [&](const wchar_t* text, UINT buttons) {
        const std::wstring message = FromUtf8(path.native()) + L"\n" + text;
        return MessageBoxW(question.owner, message.c_str(), FromUtf8(question.title).c_str(), buttons | MB_ICONWARNING);
    };
    std::error_code ignored;
    const bool exists = fs::exists(path, ignored);
    const wchar_t* fault = nullptr;
    if (fs::is_directory(path, ignored))
        fault = L"Это папка, а не файл.";
    else if (flags & OFN_PATHMUSTEXIST && !fs::is_directory(path.parent_path(), ignored))
        fault = L"Папка не существует.";
    else if (flags & OFN_FILEMUSTEXIST && !exists)
        fault = L"Файл не найден.";
    if (fault) {
        tell(fault, MB_OK);
        return false;
    }
    const bool asks = question.saving && exists && flags & OFN_OVERWRITEPROMPT;
    return !asks || tell(L"Файл уже существует. Заменить его?", MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

constexpr const wchar_t* kSettings = L"Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\ComDlg32";
constexpr const wchar_t* kLastFolder = L"LastFolder";

/// Where the user has chosen a file last; his home when there is none, or it is no more.
fs::path LastFolder() {
    const char* home = std::getenv("HOME");
    HKEY key = nullptr;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, kSettings, 0, KEY_READ, &key) != ERROR_SUCCESS)
        return home ? home : "";
    DWORD size = 0;
    RegQueryValueExW(key, kLastFolder, nullptr, nullptr, nullptr, &size);
    std::string bytes(size, 0);
    RegQueryValueExW(key, kLastFolder, nullptr, nullptr, reinterpret_cast<BYTE*>(bytes.data()), &size);
    RegCloseKey(key);
    std::error_code ignored;
    const fs::path folder = ToUtf8(FromUtf16Bytes(bytes).c_str());
    return fs::is_directory(folder, ignored) ? folder : fs::path(home ? home : "");
}

void RememberFolder(const fs::path& folder) {
    HKEY key = nullptr;
    if (folder == LastFolder() || RegCreateKeyExW(HKEY_CURRENT_USER, kSettings, 0, nullptr, REG_OPTION_NON_VOLATILE,
                                                  KEY_WRITE, nullptr, &key, nullptr) != ERROR_SUCCESS)
        return;
    const std::string bytes = ToUtf16Bytes(FromUtf8(folder.native()) + L'\0');
    RegSetValueExW(key, kLastFolder, 0, REG_SZ, reinterpret_cast<const BYTE*>(bytes.data()),
                   static_cast<DWORD>(bytes.size()));
    RegCloseKey(key);
}

BOOL Choose(OPENFILENAMEW* dialog, bool saving) {
    if (!dialog || !dialog->lpstrFile || dialog->nMaxFile == 0)
        return Fail(ERROR_INVALID_PARAMETER);
    FileQuestion question{.owner = dialog->hwndOwner ? GetAncestor(dialog->hwndOwner, GA_ROOT) : nullptr,
                          .title = saving ? "Сохранить как" : "Открыть",
                          .saving = saving,
                          .proposal = LastFolder() / (*dialog->lpstrFile ? NativePath(dialog->lpstrFile) : ""),
                          .filters = ReadFilters(dialog->lpstrFilter)};
    for (std::string chosen; !(chosen = Ask(question)).empty();) {
        // A test drive may leave the folder to the dialog.
        question.proposal = Completed(fs::path(question.proposal).parent_path() / chosen, *dialog, saving);
        if (!Accepts(question.proposal, question, dialog->Flags))
            continue;
        RememberFolder(fs::path(question.proposal).parent_path());
        const bool fits = CopyOut(FromUtf8(question.proposal), dialog->lpstrFile, dialog->nMaxFile) < dialog->nMaxFile;
        return fits || Fail(ERROR_INSUFFICIENT_BUFFER);
    }
    return Fail(ERROR_SUCCESS);
}

} // namespace

bool Platform::AnswerFileQuestion(const std::string& path) {
    const Lock lock = LockScheduler();
    if (Awaited().empty())
        return false;
    Give(*Awaited().back(), path);
    Awaited().pop_back();
    return true;
}

bool Platform::IsFileQuestionOpen() {
    const Lock lock = LockScheduler();
    return !Awaited().empty();
}

BOOL GetOpenFileNameW(OPENFILENAMEW* dialog) {
    return Choose(dialog, false);
}

BOOL GetSaveFileNameW(OPENFILENAMEW* dialog) {
    return Choose(dialog, true);
}
