#include "plugins/shared/saving/UserFiles.h"

#include "platform/files/FileContent.h"
#include "platform/files/FileInformation.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/sync/NamedLock.h"
#include "platform/system/Errors.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>

namespace {

SaveFailure Failure(const std::wstring& path) {
    return {path, GetLastError()};
}

bool MakeFolderOf(const std::wstring& path) {
    std::error_code failure;
    std::filesystem::create_directories(std::filesystem::path(Platform::NativePath(path)).parent_path(), failure);
    errno = failure.value();
    return !failure || Platform::FailWithErrno();
}

std::wstring FreeNameBeside(const std::wstring& path) {
    std::wstring name = path + L".bad";
    for (int number = 2; PathFileExistsW(name.c_str()); ++number)
        name = path + L'.' + std::to_wstring(number) + L".bad";
    return name;
}

const LongContent kNothing;

/// Whether a failed read has found no such file.
bool IsMissing() {
    return GetLastError() == ERROR_FILE_NOT_FOUND || GetLastError() == ERROR_PATH_NOT_FOUND;
}

/// Files that have got other names, and get their own back unless that is for good.
class MovedFiles {
public:
    ~MovedFiles() {
        for (const auto& [path, aside] : m_moves)
            MoveFileExW(aside.c_str(), path.c_str(), 0);
    }
    bool PutAside(const std::wstring& path) {
        const std::wstring aside = FreeNameBeside(path);
        const bool isMoved = MoveFileExW(path.c_str(), aside.c_str(), 0);
        if (isMoved)
            m_moves.emplace_back(path, aside);
        return isMoved;
    }
    /// Gives the new names.
    std::vector<std::wstring> Keep() {
        std::vector<std::wstring> names;
        for (const auto& [path, aside] : std::exchange(m_moves, {}))
            names.push_back(aside);
        return names;
    }

private:
    std::vector<std::pair<std::wstring, std::wstring>> m_moves;
};

} // namespace

SaveResult SaveUserFile(const std::wstring& path, const LongContent& content) {
    if (content.IsIn(path)) // a full disk takes nothing from it
        return std::nullopt;
    const bool isSaved = MakeFolderOf(path) && content.Replace(path);
    return isSaved ? std::nullopt : SaveResult(Failure(path));
}

std::vector<std::wstring> NamesForCity(const std::wstring& stem, std::wstring city, const std::wstring& extension) {
    std::ranges::replace(city, L'/', L'_');
    const std::wstring own = stem + L'.' + city;
    return {stem + extension, own + extension, own + L".2" + extension};
}

UserFile::UserFile(std::wstring what, const wchar_t* lock, Places places, std::shared_ptr<const UserFormat> format,
                   Tell tell)
    : m_what(std::move(what)), m_lock(lock), m_places(std::move(places)), m_format(std::move(format)),
      m_tell(std::move(tell)) {}

UserFile::Found UserFile::Look() const {
    using Owner = UserFormat::Owner;
    Found found;
    std::wstring unknown, free;
    for (const std::wstring& path : m_places.names) {
        if (Platform::ReadFileContent(path, 1)) {
            const Owner owner = m_format->OwnerOf(path);
            if (owner == Owner::ThisCity)
                found.own.push_back(path);
            else if (owner == Owner::Unknown && unknown.empty())
                unknown = path;
        } else if (!IsMissing()) {
            found.unreadable = found.unreadable ? found.unreadable : Failure(path);
        } else if (free.empty()) {
            free = path;
        }
    }
    if (found.own.empty() && !unknown.empty())
        found.own.push_back(unknown);
    found.target = found.own.empty() ? free : found.own.front();
    for (const std::wstring& path : m_places.older)
        if (Platform::ReadFileContent(path, 1) && m_format->OwnerOf(path) != Owner::OtherCity)
            found.own.push_back(path);
    return found;
}

UserFile::Opened UserFile::Open() {
    Found found = Look();
    const bool isMoved = found.own.size() > 1 || (!found.own.empty() && found.own.front() != found.target);
    if (isMoved) {
        const Platform::NamedLock lock(m_lock);
        if (const SaveResult failure = Write({}))
            TellFailure(*failure, L"Часть сохранённого раньше появится, когда город откроется снова.");
        found = Look();
    }
    m_former.clear();
    const bool isThere = !found.own.empty() && found.own.front() == found.target;
    if (auto content = isThere ? LongContent::Read(found.target) : std::nullopt) {
        m_former.emplace(found.target, std::move(*content));
        return {found.target, isMoved};
    }
    if (isThere)
        found.unreadable = Failure(found.target);
    if (found.unreadable)
        TellFailure(*found.unreadable, L"Файл останется как есть. Новое сохранится отдельно, и потом они соединятся.");
    return {.isMoved = isMoved, .isUnreadable = found.unreadable.has_value()};
}

void UserFile::Refuse(const std::wstring& path) {
    constexpr const wchar_t* kConsequence = L"Файл останется как есть.";
    const Platform::NamedLock lock(m_lock);
    const bool isOwn = m_former.erase(path) > 0;
    const auto present = LongContent::Read(path);
    if (!present)
        return TellFailure(Failure(path), kConsequence);
    MovedFiles moved;
    const bool isDamaged = !m_format->Join(path, *present, {}, {});
    if (!isDamaged || !isOwn || !moved.PutAside(path))
        TellFailure({path, isDamaged ? ERROR_READ_FAULT : ERROR_NOT_ENOUGH_MEMORY}, kConsequence);
    for (const std::wstring& aside : moved.Keep())
        TellDamage(aside);
}

SaveResult UserFile::Save(LongContent own) {
    const Platform::NamedLock lock(m_lock);
    return Write(std::move(own));
}

SaveResult UserFile::Write(LongContent own) {
    const Found found = Look();
    if (found.target.empty())
        return found.unreadable ? found.unreadable : SaveFailure{m_places.names.back(), ERROR_FILE_EXISTS};
    MovedFiles moved;
    LongContent joined;
    const LongContent* all = &own;
    for (const std::wstring& path : found.own) {
        const LongContent& former = m_former[path];
        if (own.Size() > 0 && former.IsIn(path))
            continue;
        const auto present = LongContent::Read(path);
        // Elsewhere may lie a newer file than the one that this window knows: what it lacks has not been deleted.
        const LongContent& base = path == found.target ? former : kNothing;
        auto both = present ? m_format->Join(path, *present, base, *all) : std::nullopt;
        if (!present || (!both && !moved.PutAside(path)))
            return Failure(path);
        if (both)
            all = &(joined = std::move(*both));
    }
    if (all->Size() > 0)
        if (SaveResult failure = SaveUserFile(found.target, *all))
            return failure;
    for (const std::wstring& aside : moved.Keep())
        TellDamage(aside);
    RemoveOthers(found);
    m_former.insert_or_assign(found.target, std::move(own));
    return std::nullopt;
}

void UserFile::RemoveOthers(const Found& found) {
    for (const std::wstring& path : found.own)
        if (path != found.target) {
            DeleteFileW(path.c_str());
            m_former.erase(path);
        }
}

bool UserFile::IsUnchanged() const {
    const Found found = Look();
    const auto former = m_former.find(found.target);
    return found.own.size() == 1 && former != m_former.end() && former->second.IsIn(found.own.front());
}

void UserFile::TellFailure(const SaveFailure& failure, const std::wstring& consequence) const {
    m_tell(L"Не удалось загрузить " + m_what + L":\n" + failure.path + L"\n" + Platform::ErrorText(failure.error) +
           L"\n\n" + consequence);
}

void UserFile::TellDamage(const std::wstring& aside) const {
    m_tell(L"Не удалось загрузить " + m_what + L": файл испорчен. Теперь он лежит здесь:\n" + aside);
}
