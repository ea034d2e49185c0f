#include "platform/settings/Hive.h"

#include "platform/files/FileContent.h"
#include "platform/files/LockPlace.h"
#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/settings/RegistryBatch.h"
#include "platform/settings/SettingsTrouble.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <atomic>
#include <chrono>
#include <fcntl.h>
#include <fstream>
#include <functional>
#include <glib.h>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <sqlite3.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Platform {
namespace {

// A key's path and a value's folded name are FoldedName texts; names are UTF-16, so that they come back exactly.
constexpr const char* kSchema[] = {
    "CREATE TABLE IF NOT EXISTS keys(parent BLOB, folded BLOB, name BLOB, PRIMARY KEY(parent, folded))",
    "CREATE TABLE IF NOT EXISTS entries(path BLOB, folded BLOB, name BLOB, type INTEGER, data BLOB,"
    " UNIQUE(path, folded))",
};
constexpr int kBusyTimeoutMs = 30'000;
/// For changes that can be made later: nobody's window stands still longer for another process, and only once.
constexpr int kPatienceMs = 3000;
constexpr int kPauseMs = 5;
/// Whether such changes wait.
std::atomic<bool> areChangesDelayed = false;

using Arguments = std::initializer_list<std::string_view>;
using RowHandler = std::function<void(sqlite3_stmt*)>;

/// What the file holds is no registry, or no longer a whole one.
struct DamagedFile : RegistryFailure {};

bool MayWrite(const fs::path& path) {
    return faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0;
}

fs::path FileIn(const fs::path& dataFolder) {
    return dataFolder.empty() ? dataFolder : dataFolder / "vesk/registry.db";
}

/// Only the user's own settings are worth telling of.
bool IsUsersFile(const fs::path& file) {
    return !file.empty() && file == FileIn(UserDataFolder());
}

/// Such a file is never changed: the machine's, which every user may read, for a reader's lock could hold up a change
/// for ever; and one that can't be locked.
bool IsOnlyReplaced(const fs::path& file) {
    return !IsUsersFile(file) || !HasLocks(file.parent_path());
}

DWORD ErrorFrom(int number) {
    errno = number;
    FailWithErrno();
    return GetLastError();
}

[[noreturn]] void FailToWrite(const fs::path& file, DWORD error) {
    if (IsUsersFile(file))
        NoteUnsavedSettings(file, error);
    throw RegistryFailure{error};
}

enum class Purpose { Reading, Writing, WritingSoon };

int PatienceMs(Purpose purpose) {
    if (purpose != Purpose::WritingSoon)
        return kBusyTimeoutMs;
    return areChangesDelayed ? 0 : kPatienceMs;
}

[[noreturn]] void FailFor(Purpose purpose, const fs::path& file, DWORD error) {
    if (purpose == Purpose::WritingSoon && error == ERROR_BUSY)
        areChangesDelayed = true;
    else if (purpose != Purpose::Reading)
        FailToWrite(file, error);
    throw RegistryFailure{error};
}

class Connection {
public:
    /// Falls back to reading when the file may not be written.
    Connection(const fs::path& file, Purpose purpose) : m_file(file), m_purpose(purpose) {
        sqlite3* database = nullptr;
        const int result = sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READWRITE,
                                           HasLocks(file.parent_path()) ? nullptr : "unix-none");
        m_database.reset(database);
        if (result != SQLITE_OK)
            Fail(result);
        sqlite3_busy_handler(database, Pause, this);
    }

    /// Reads the bytes of a file, which must outlive it.
    explicit Connection(std::string& bytes) : Connection(":memory:", Purpose::Reading) {
        const auto size = static_cast<sqlite3_int64>(bytes.size());
        Check(sqlite3_deserialize(m_database.get(), "main", reinterpret_cast<unsigned char*>(bytes.data()), size, size,
                                  SQLITE_DESERIALIZE_READONLY));
    }

    void Run(const char* sql, Arguments arguments = {}, const RowHandler& onRow = {}) const {
        const std::lock_guard lock(m_mutex);
        sqlite3_stmt* const prepared = Prepare(sql);
        const Statement running(prepared, sqlite3_reset);
        int index = 0;
        for (const std::string_view bytes : arguments)
            Check(sqlite3_bind_blob64(prepared, ++index, bytes.data(), bytes.size(), SQLITE_STATIC));
        while (Check(sqlite3_step(prepared)) == SQLITE_ROW)
            if (onRow)
                onRow(prepared);
    }

    int Changes() const { return sqlite3_changes(m_database.get()); }

    /// The file as it is, however damaged. To open it once more would drop the locks that other threads hold on it.
    std::string ReadBytes(sqlite3_int64 most = INT_MAX) const {
        sqlite3_file* file = nullptr;
        sqlite3_file_control(m_database.get(), "main", SQLITE_FCNTL_FILE_POINTER, &file);
        sqlite3_int64 size = 0;
        Check(file->pMethods->xFileSize(file, &size));
        std::string bytes(static_cast<std::size_t>(std::min(size, most)), '\0');
        Check(file->pMethods->xRead(file, bytes.data(), static_cast<int>(bytes.size()), 0));
        return bytes;
    }

    /// Others may have the file open meanwhile.
    void Empty() const {
        sqlite3_db_config(m_database.get(), SQLITE_DBCONFIG_RESET_DATABASE, 1, nullptr);
        Run("VACUUM");
        sqlite3_db_config(m_database.get(), SQLITE_DBCONFIG_RESET_DATABASE, 0, nullptr);
    }

private:
    using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;

    /// Answers whether to try again. SQLite's own pauses grow, so that among many writers some never get their turn.
    static int Pause(void* connection, int pauses) {
        auto* waiting = static_cast<Connection*>(connection);
        const auto now = std::chrono::steady_clock::now();
        if (pauses == 0)
            waiting->m_patienceEnd = now + std::chrono::milliseconds(PatienceMs(waiting->m_purpose));
        if (now >= waiting->m_patienceEnd)
            return false;
        usleep(kPauseMs * 1000);
        return true;
    }

    sqlite3_stmt* Prepare(const char* sql) const {
        if (const auto known = m_statements.find(sql); known != m_statements.end())
            return known->second.get();
        sqlite3_stmt* prepared = nullptr;
        Check(sqlite3_prepare_v2(m_database.get(), sql, -1, &prepared, nullptr));
        m_statements.emplace(sql, Statement(prepared, sqlite3_finalize));
        return prepared;
    }

    int Check(int result) const {
        if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE)
            return result;
        if (IsDamage(result))
            throw DamagedFile{Failure()};
        Fail(result);
    }

    /// All statements fit a sound file. One whose header names a later format is only read by SQLite.
    bool IsDamage(int result) const {
        const bool looksNewer = sqlite3_extended_errcode(m_database.get()) == SQLITE_READONLY && MayWrite(m_file);
        return result == SQLITE_CORRUPT || result == SQLITE_NOTADB || result == SQLITE_ERROR ||
               result == SQLITE_TOOBIG || looksNewer;
    }

    [[noreturn]] void Fail(int result) const { FailFor(m_purpose, m_file, ErrorOf(result)); }

    DWORD ErrorOf(int result) const {
        switch (result) {
        case SQLITE_READONLY: return MayWrite(m_file) ? ERROR_ACCESS_DENIED : ErrorFrom(errno);
        case SQLITE_FULL: return ERROR_DISK_FULL;
        case SQLITE_BUSY: return ERROR_BUSY;
        }
        const int number = sqlite3_system_errno(m_database.get());
        return number == 0 ? Failure() : ErrorFrom(number);
    }

    DWORD Failure() const { return m_purpose == Purpose::Reading ? ERROR_CANTREAD : ERROR_CANTWRITE; }

    std::unique_ptr<sqlite3, decltype(&sqlite3_close)> m_database{nullptr, sqlite3_close};
    mutable std::map<const char*, Statement> m_statements;
    mutable std::mutex m_mutex; ///< Threads share what reads a Copy.
    fs::path m_file;
    Purpose m_purpose;
    std::chrono::steady_clock::time_point m_patienceEnd;
};

/// The machine's file is readable for all, whatever the umask of who writes it first; a user's is private.
void EnsureFile(const fs::path& file, bool shared) {
    std::error_code error;
    if (fs::create_directories(file.parent_path(), error) && shared)
        chmod(file.parent_path().c_str(), 0755);
    if (error)
        FailToWrite(file, ErrorFrom(error.value()));
    // Not open and close: closing a descriptor would drop the locks that other threads hold on the file.
    const bool isNew = mknod(file.c_str(), S_IFREG | 0600, 0) == 0;
    if (!isNew && errno != EEXIST)
        FailToWrite(file, ErrorFrom(errno));
    if (isNew && shared)
        chmod(file.c_str(), 0644);
}

/// Held by the one process that replaces a registry file, or puts it aside. No other user may open it.
class WriterLock {
public:
    WriterLock(const fs::path& file, Purpose purpose) : m_path(PathFor(file)) {
        for (int waited = 0; !TryLock(); waited += kPauseMs) {
            if (waited >= PatienceMs(purpose))
                FailFor(purpose, file, ERROR_BUSY);
            usleep(kPauseMs * 1000);
        }
    }
    WriterLock(const WriterLock&) = delete;
    WriterLock& operator=(const WriterLock&) = delete;
    ~WriterLock() {
        unlink(m_path.c_str());
        close(m_file);
    }

private:
    static fs::path PathFor(const fs::path& file) {
        if (HasLocks(file.parent_path()))
            return file.native() + ".lock";
        const fs::path folder = LocalLockFolder();
        if (folder.empty())
            FailToWrite(file, ErrorFrom(errno));
        return folder / ToUtf8(FileNameOf(FromUtf8(file.native()), L".lock"));
    }

    bool TryLock() {
        m_file = open(m_path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
        if (m_file < 0)
            throw RegistryFailure{ErrorFrom(errno)};
        // Its last holder may have deleted the file since.
        struct stat locked {};
        struct stat named {};
        const bool isLocked = flock(m_file, LOCK_EX | LOCK_NB) == 0 && fstat(m_file, &locked) == 0 &&
                              stat(m_path.c_str(), &named) == 0 && locked.st_ino == named.st_ino;
        if (!isLocked)
            close(m_file);
        return isLocked;
    }

    const fs::path m_path;
    int m_file = -1;
};

/// Nobody may read the new file before it is complete. Needs the file's WriterLock.
class Replacement {
public:
    explicit Replacement(const fs::path& file) : m_file(file), m_new(file.native() + ".new") {
        unlink(m_new.c_str());
        Require(mknod(m_new.c_str(), S_IFREG | 0600, 0) == 0);
    }
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;
    ~Replacement() { unlink(m_new.c_str()); }

    const fs::path& Path() const { return m_new; }

    void CopyContent() const {
        const std::string bytes = Connection(m_file, Purpose::Reading).ReadBytes();
        Require(static_cast<bool>(std::ofstream(m_new, std::ios::binary) << bytes << std::flush));
    }

    void Commit() const {
        Require(IsUsersFile(m_file) || chmod(m_new.c_str(), 0644) == 0);
        Require(rename(m_new.c_str(), m_file.c_str()) == 0);
    }

private:
    void Require(bool done) const {
        if (!done)
            FailToWrite(m_file, ErrorFrom(errno));
    }

    const fs::path m_file;
    const fs::path m_new;
};

/// A file's connection for changes, which nobody else can make meanwhile.
class Writer {
public:
    Writer(const fs::path& file, Purpose purpose) {
        const bool isReplaced = IsOnlyReplaced(file);
        if (isReplaced) {
            m_lock.emplace(file, purpose);
            m_replacement.emplace(file);
            m_replacement->CopyContent();
        }
        m_connection.emplace(isReplaced ? m_replacement->Path() : file, purpose);
        if (isReplaced) // an unfinished copy is of no use
            m_connection->Run("PRAGMA journal_mode = MEMORY");
        m_connection->Run("BEGIN IMMEDIATE");
        m_connection->ReadBytes(); // page by page, they would come slowly from a distant disk
        for (const char* table : kSchema)
            m_connection->Run(table);
    }

    const Connection& Get() const { return *m_connection; }

    void Commit() const {
        m_connection->Run("COMMIT");
        if (m_replacement)
            m_replacement->Commit();
    }

private:
    std::optional<WriterLock> m_lock;
    std::optional<Replacement> m_replacement;
    std::optional<Connection> m_connection;
};

/// What a file held at some time.
class Copy {
public:
    /// Shared by all who read the file until it changes, so that a distant disk is asked for little. Null for one
    /// without contents.
    static std::shared_ptr<const Copy> Of(const fs::path& file) {
        static auto& mutex = *new std::mutex; // threads may still read at exit
        static auto& copies = *new std::map<std::string, std::shared_ptr<const Copy>>;
        if (access(file.c_str(), F_OK) != 0)
            return nullptr;

        const Connection opened(file, Purpose::Reading);
        std::unique_lock lock(mutex);
        std::shared_ptr<const Copy> copy = copies[file.native()];
        lock.unlock(); // who waits for a writer must not stop others
        if (!copy || copy->m_state != StateOf(file, opened)) {
            copy = std::make_shared<Copy>(file, opened);
            lock.lock();
            copies[file.native()] = copy;
        }
        return copy->m_hasTables ? copy : nullptr;
    }

    Copy(const fs::path& file, const Connection& opened) {
        constexpr int kFormatEnd = 20;
        if (opened.ReadBytes(kFormatEnd).ends_with('\2')) // a tool has made it keep its latest changes beside it
            opened.Run("PRAGMA journal_mode = DELETE");
        opened.Run("BEGIN");
        opened.Run("PRAGMA schema_version"); // locks the file
        m_state = StateOf(file, opened);
        m_bytes = opened.ReadBytes();
        m_content.emplace(m_bytes);
        m_content->Run("SELECT 1 FROM sqlite_master", {}, [&](sqlite3_stmt*) { m_hasTables = true; });
    }

    const Connection& Content() const { return *m_content; }

private:
    using State = std::tuple<ino_t, time_t, long, std::string>;

    /// The header counts the changes; a file put in its place has another time.
    static State StateOf(const fs::path& file, const Connection& opened) {
        constexpr int kHeaderSize = 100;
        struct stat status {};
        stat(file.c_str(), &status);
        return {status.st_ino, status.st_mtim.tv_sec, status.st_mtim.tv_nsec, opened.ReadBytes(kHeaderSize)};
    }

    State m_state;
    std::string m_bytes;
    std::optional<Connection> m_content;
    bool m_hasTables = false; ///< Its first writer may still be at work.
};

/// The files that one call, or one batch of calls, has open. What is not committed at its end is undone.
class Session {
public:
    explicit Session(Purpose writing) : purpose(writing) {}

    /// Null for a file without contents.
    const Connection* ForReading(const fs::path& file) {
        if (const auto writer = m_writers.find(file.native()); writer != m_writers.end())
            return &writer->second.Get();

        const auto [reader, isNew] = m_readers.try_emplace(file.native());
        if (isNew)
            reader->second = Copy::Of(file);
        return reader->second ? &reader->second->Content() : nullptr;
    }

    const Connection& ForWriting(const fs::path& file, bool shared) {
        if (const auto writer = m_writers.find(file.native()); writer != m_writers.end())
            return writer->second.Get();
        if (file.empty()) // SQLite would write to a temporary file
            throw RegistryFailure{ERROR_ACCESS_DENIED};

        EnsureFile(file, shared);
        return m_writers.try_emplace(file.native(), file, purpose).first->second.Get();
    }

    void Commit() {
        m_readers.clear();
        for (const auto& [file, writer] : std::exchange(m_writers, {}))
            writer.Commit();
    }

    const Purpose purpose;
    /// The file in which a batch has come upon damage.
    fs::path damaged;

private:
    std::map<std::string, std::shared_ptr<const Copy>> m_readers;
    std::map<std::string, Writer> m_writers;
};

/// Owned by the thread's outermost RegistryBatch.
thread_local Session* batchSession = nullptr;

/// What can't be saved is kept for later.
bool IsKept(const fs::path& file) {
    return !batchSession && IsUsersFile(file);
}

Purpose PurposeOfChange(const fs::path& file) {
    return IsKept(file) ? Purpose::WritingSoon : Purpose::Writing;
}

std::string_view Column(sqlite3_stmt* row, int index) {
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(row, index));
    return {bytes, static_cast<std::size_t>(sqlite3_column_bytes(row, index))};
}

bool IsDamaged(const fs::path& file) try {
    if (access(file.c_str(), F_OK) != 0)
        return false;
    const Connection connection(file, Purpose::Reading);
    connection.Run("BEGIN IMMEDIATE");
    for (const char* table : kSchema)
        connection.Run(table);
    connection.Run("SELECT parent, folded, name FROM keys LIMIT 1");
    connection.Run("SELECT path, folded, name, type, data FROM entries LIMIT 1");
    bool isSound = false;
    connection.Run("PRAGMA integrity_check(1)", {},
                   [&](sqlite3_stmt* row) { isSound = Column(row, 0) == std::string_view("ok"); });
    return !isSound;
} catch (const DamagedFile&) {
    return true;
} catch (const RegistryFailure&) {
    return false; // busy, or not to be read at all
}

fs::path FreeNameBeside(const fs::path& file) {
    fs::path free = file.native() + ".damaged";
    for (int number = 2; access(free.c_str(), F_OK) == 0; ++number)
        free = file.native() + ".damaged" + std::to_string(number);
    return free;
}

/// Whoever comes second finds a sound file. The user's file itself stays, for others may have it open. False when
/// nothing can be done.
bool PutAsideIfDamaged(const fs::path& file) try {
    std::optional<WriterLock> lock(std::in_place, file, PurposeOfChange(file));
    if (!IsDamaged(file))
        return true;
    const fs::path aside = FreeNameBeside(file);
    const Connection connection(file, Purpose::Writing);
    if (!ReplaceFileContent(FromUtf8(aside.native()), connection.ReadBytes()))
        return false;
    if (IsOnlyReplaced(file))
        Replacement(file).Commit();
    else
        connection.Empty();
    lock.reset(); // the note is a change too
    if (IsUsersFile(file))
        NoteDamagedSettings(aside);
    return true;
} catch (const RegistryFailure&) {
    return false;
}

/// Takes the step once more, in a new file, if it has come upon damage, and answers whether it has. A batch is not to
/// be torn, so it fails; the next one succeeds.
bool Repairing(const fs::path& file, const std::function<void()>& step) try {
    step();
    return false;
} catch (const DamagedFile&) {
    if (batchSession)
        batchSession->damaged = file;
    if (batchSession || !PutAsideIfDamaged(file))
        throw;
    step();
    return true;
}

template <class Read>
auto Query(const fs::path& file, const char* sql, Arguments arguments, const Read& read) {
    std::vector<decltype(read(nullptr))> rows;
    Repairing(file, [&] {
        rows.clear();
        Session own(Purpose::Reading);
        if (const Connection* connection = (batchSession ? *batchSession : own).ForReading(file))
            connection->Run(sql, arguments, [&](sqlite3_stmt* row) { rows.push_back(read(row)); });
    });
    return rows;
}

using Change = std::function<void(const Connection&)>;

/// Answers as Repairing does.
bool Transact(const fs::path& file, bool shared, const Change& change) {
    return Repairing(file, [&] {
        Session own(PurposeOfChange(file));
        change((batchSession ? *batchSession : own).ForWriting(file, shared));
        own.Commit();
    });
}

/// Those of the user's settings, in their order, that the file has not taken yet.
struct UnsavedChanges {
    std::recursive_mutex mutex; ///< A damaged file notes its own trouble in the new one.
    std::vector<Change> changes;
};

UnsavedChanges& Unsaved() {
    static auto& unsaved = *new UnsavedChanges; // threads may still write at exit
    return unsaved;
}

bool TransactUnsaved(const fs::path& file) {
    std::vector<Change>& changes = Unsaved().changes;
    const bool isNewFile = Transact(file, false, [&](const Connection& connection) {
        for (const Change& change : changes)
            change(connection);
    });
    changes.clear();
    areChangesDelayed = false;
    return isNewFile;
}

/// The change may come later, and so must own what it needs. Answers as Repairing does.
bool Make(const fs::path& file, bool shared, const Change& change) {
    if (!IsKept(file))
        return Transact(file, shared, change);
    const std::lock_guard lock(Unsaved().mutex);
    Unsaved().changes.push_back(change);
    return TransactUnsaved(file);
}

std::string FoldedPath(std::span<const std::wstring> names) {
    std::string path;
    for (const std::wstring& name : names)
        path += '\\' + FoldedName(name);
    return path;
}

RegistryValue ValueOf(sqlite3_stmt* row) {
    return {FromUtf16Bytes(Column(row, 0)), static_cast<DWORD>(sqlite3_column_int64(row, 1)),
            std::string(Column(row, 2))};
}

} // namespace

std::string FoldedName(std::wstring_view name) {
    std::string folded;
    for (const wchar_t unit : name)
        AppendUtf8(folded, g_unichar_tolower(unit));
    return folded;
}

Hive::Hive(const fs::path& dataFolder, bool shared) : m_file(FileIn(dataFolder)), m_shared(shared) {}

Hive Hive::OfUser() {
    return {UserDataFolder(), false};
}

Hive Hive::OfMachine() {
    return {MachineDataFolder(), true};
}

void Hive::RequireWritable() const {
    if (IsUsersFile(m_file)) // or its changes would not be kept for later
        return;
    fs::path existing = m_file;
    while (existing.has_relative_path() && access(existing.c_str(), F_OK) != 0)
        existing = existing.parent_path();
    if (!MayWrite(existing))
        throw RegistryFailure{ERROR_ACCESS_DENIED};
}

void Hive::SaveUnsaved() {
    const std::lock_guard lock(Unsaved().mutex);
    areChangesDelayed = false; // at the end it is worth waiting again
    if (!Unsaved().changes.empty())
        TransactUnsaved(OfUser().m_file);
}

void Hive::SaveDelayed() try {
    if (!areChangesDelayed)
        return;
    const std::lock_guard lock(Unsaved().mutex);
    TransactUnsaved(OfUser().m_file);
} catch (const RegistryFailure&) {
    // They wait on.
}

bool Hive::HasKey(const KeyPath& key) const {
    return key.empty() || !Query(m_file, "SELECT 1 FROM keys WHERE parent = ? AND folded = ?",
                                 {FoldedPath({key.begin(), key.end() - 1}), FoldedName(key.back())},
                                 [](sqlite3_stmt*) { return true; })
                               .empty();
}

void Hive::CreateKey(const KeyPath& key) const try {
    Make(m_file, m_shared, [key](const Connection& connection) {
        for (auto name = key.begin(); name != key.end(); ++name)
            connection.Run("INSERT OR IGNORE INTO keys VALUES(?, ?, ?)",
                           {FoldedPath({key.begin(), name}), FoldedName(*name), ToUtf16Bytes(*name)});
    });
} catch (const RegistryFailure&) {
    if (!IsKept(m_file)) // or its values would not even be tried
        throw;
}

void Hive::DeleteKey(const KeyPath& key) const {
    // The paths below "a" are those from "a\" up to "a]", the next character.
    const std::string path = FoldedPath(key);
    const std::string first = path + '\\';
    const std::string end = path + ']';
    Make(m_file, m_shared, [=](const Connection& connection) {
        connection.Run("DELETE FROM entries WHERE path = ? OR (path >= ? AND path < ?)", {path, first, end});
        connection.Run("DELETE FROM keys WHERE parent = ? OR (parent >= ? AND parent < ?)", {path, first, end});
        connection.Run("DELETE FROM keys WHERE parent = ? AND folded = ?",
                       {FoldedPath({key.begin(), key.end() - 1}), FoldedName(key.back())});
    });
}

std::vector<std::wstring> Hive::SubKeys(const KeyPath& key) const {
    return Query(m_file, "SELECT name FROM keys WHERE parent = ? ORDER BY folded", {FoldedPath(key)},
                 [](sqlite3_stmt* row) { return FromUtf16Bytes(Column(row, 0)); });
}

std::optional<RegistryValue> Hive::Value(const KeyPath& key, std::wstring_view name) const {
    const auto found = Query(m_file, "SELECT name, type, data FROM entries WHERE path = ? AND folded = ?",
                             {FoldedPath(key), FoldedName(name)}, ValueOf);
    return found.empty() ? std::nullopt : std::optional(found.front());
}

std::vector<RegistryValue> Hive::Values(const KeyPath& key) const {
    return Query(m_file, "SELECT name, type, data FROM entries WHERE path = ? ORDER BY rowid", {FoldedPath(key)},
                 ValueOf);
}

void Hive::SetValue(const KeyPath& key, const RegistryValue& value) const {
    const bool isNewFile = Make(m_file, m_shared, [key, value](const Connection& connection) {
        connection.Run("INSERT INTO entries VALUES(?, ?, ?, CAST(? AS INTEGER), ?)"
                       " ON CONFLICT DO UPDATE SET type = excluded.type, data = excluded.data",
                       {FoldedPath(key), FoldedName(value.name), ToUtf16Bytes(value.name), std::to_string(value.type),
                        value.data});
    });
    if (isNewFile)
        CreateKey(key);
}

bool Hive::DeleteValue(const KeyPath& key, std::wstring_view name) const {
    const auto isDeleted = std::make_shared<bool>();
    Make(m_file, m_shared, [=, folded = FoldedName(name)](const Connection& connection) {
        connection.Run("DELETE FROM entries WHERE path = ? AND folded = ?", {FoldedPath(key), folded});
        *isDeleted = connection.Changes() > 0;
    });
    return *isDeleted;
}

RegistryBatch::RegistryBatch() : m_isOutermost(!batchSession) {
    if (m_isOutermost)
        batchSession = new Session(Purpose::Writing);
}

RegistryBatch::~RegistryBatch() {
    if (!m_isOutermost)
        return;
    const fs::path damaged = batchSession->damaged;
    delete std::exchange(batchSession, nullptr);
    if (!damaged.empty())
        PutAsideIfDamaged(damaged);
}

LSTATUS RegistryBatch::Commit() try {
    if (m_isOutermost)
        batchSession->Commit();
    return ERROR_SUCCESS;
} catch (const RegistryFailure& failure) {
    return failure.error;
}

} // namespace Platform
