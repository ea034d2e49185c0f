#include "platform/sync/SharedState.h"

#include "platform/files/LockPlace.h"
#include "platform/files/ShellFolders.h"
#include "platform/sync/InputWatch.h"
#include "platform/system/Errors.h"

#include <cerrno>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Platform {
namespace {

constexpr std::wstring_view kGlobalPrefix = L"Global\\";
constexpr std::wstring_view kLocalPrefix = L"Local\\";
constexpr std::string_view kGlobalFilePrefix = "vesk-global-";
constexpr std::string_view kLocalFilePrefix = "vesk-local-";

/// The bytes of the file that are locked.
enum LockedByte {
    kGuard,    ///< Exclusively, for the moment of reading or writing the record.
    kPresence, ///< Shared, by all who have the object open.
    kOwnership ///< Exclusively, by a mutex's holder.
};

bool LockByte(int file, int command, short type, LockedByte byte) {
    flock range{.l_type = type, .l_whence = SEEK_SET, .l_start = byte, .l_len = 1};
    int result = 0;
    do
        result = fcntl(file, command, &range);
    while (result != 0 && errno == EINTR);
    return result == 0;
}

class Guard {
public:
    explicit Guard(int file) : m_file(file) { LockByte(m_file, F_OFD_SETLKW, F_WRLCK, kGuard); }
    ~Guard() { LockByte(m_file, F_OFD_SETLK, F_UNLCK, kGuard); }

private:
    int m_file;
};

std::string Escaped(std::wstring_view name) {
    std::string escaped;
    for (const wchar_t unit : name) {
        const bool plain = (unit >= 'a' && unit <= 'z') || (unit >= 'A' && unit <= 'Z') || (unit >= '0' && unit <= '9');
        escaped += plain ? std::string(1, static_cast<char>(unit)) : '_' + std::to_string(unit) + '_';
    }
    return escaped;
}

bool IsOwn(int file) {
    struct stat status {};
    return fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_uid == geteuid();
}

/// Whoever can open an object's file can hold its locks for ever, so no other user may. Global objects lie beside the
/// settings, which all of the user's sessions share, with a runtime folder or without.
std::filesystem::path OwnFolder(bool global) {
    const char* chosen = std::getenv("VESK_OBJECTS_FOLDER");
    return LockFolderFor(chosen ? chosen : (global ? UserDataFolder() / "vesk" : UserRuntimeFolder()) / "vesk-objects");
}

bool MakeOwnFolder(const std::filesystem::path& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder.parent_path(), error);
    errno = error.value();
    return !error && (mkdir(folder.c_str(), S_IRWXU) == 0 || errno == EEXIST);
}

std::nullptr_t NoState(DWORD error) {
    SetLastError(error);
    return nullptr;
}

} // namespace

std::string SharedState::PathOf(std::wstring_view name) {
    const bool global = name.starts_with(kGlobalPrefix);
    if (global || name.starts_with(kLocalPrefix))
        name.remove_prefix((global ? kGlobalPrefix : kLocalPrefix).size());
    const std::string file = std::string(global ? kGlobalFilePrefix : kLocalFilePrefix) + Escaped(name);
    if (name.empty() || name.find(L'\\') != name.npos || file.size() > NAME_MAX)
        return {};
    return OwnFolder(global) / file;
}

std::unique_ptr<SharedState> SharedState::Open(const std::string& path, Record initial, bool create) {
    constexpr int kFlags = O_RDWR | O_CLOEXEC | O_NOFOLLOW;
    const auto tryOpen = [&] { return open(path.c_str(), create ? kFlags | O_CREAT : kFlags, S_IRUSR | S_IWUSR); };
    int file = tryOpen();
    if (file < 0 && errno == ENOENT && create && MakeOwnFolder(std::filesystem::path(path).parent_path()))
        file = tryOpen();
    if (file < 0) {
        FailWithErrno();
        return nullptr;
    }
    std::unique_ptr<SharedState> state(new SharedState(file));
    const DWORD error = IsOwn(file) ? state->Join(initial, create) : ERROR_ACCESS_DENIED;
    if (error != ERROR_SUCCESS)
        return NoState(error);
    return state;
}

SharedState::~SharedState() {
    close(m_file);
}

DWORD SharedState::Join(Record initial, bool create) {
    const Guard guard(m_file);
    m_isNew = LockByte(m_file, F_OFD_SETLK, F_WRLCK, kPresence);
    DWORD error = ERROR_SUCCESS;
    if (m_isNew && !create)
        error = ERROR_FILE_NOT_FOUND;
    else if (m_isNew && !Write(initial))
        error = (FailWithErrno(), GetLastError());
    else if (Read().kind != initial.kind)
        error = ERROR_INVALID_HANDLE;
    else if (m_isNew && initial.kind == Kind::Mutex && initial.flag)
        TryHold();
    const bool isLocked = LockByte(m_file, F_OFD_SETLK, error == ERROR_SUCCESS ? F_RDLCK : F_UNLCK, kPresence);
    return isLocked || error != ERROR_SUCCESS ? error : (FailWithErrno(), GetLastError());
}

SharedState::Record SharedState::Update(const std::function<void(Record&)>& change) {
    const Guard guard(m_file);
    const Record before = Read();
    Record after = before;
    change(after);
    if (after.flag != before.flag)
        Write(after);
    return before;
}

bool SharedState::WakeOnChange() const {
    return Platform::WakeOnChange(m_file);
}

bool SharedState::TryHold() {
    return LockByte(m_file, F_OFD_SETLK, F_WRLCK, kOwnership);
}

void SharedState::LetGo() {
    LockByte(m_file, F_OFD_SETLK, F_UNLCK, kOwnership);
}

SharedState::Record SharedState::Read() const {
    Record record{};
    return pread(m_file, &record, sizeof record, 0) == sizeof record ? record : Record{};
}

bool SharedState::Write(Record record) const {
    return pwrite(m_file, &record, sizeof record, 0) == sizeof record;
}

} // namespace Platform
