#pragma once

#include "platform/Types.h"
#include "plugins/shared/saving/Descent.h"

#include <functional>
#include <optional>
#include <vector>

/// Which file could not be read or written, and the error's number.
struct SaveFailure {
    std::wstring path;
    DWORD error = 0;
    /// What alone is missing on the disk, to complete "Не удалось сохранить"; empty when nothing has been saved.
    std::wstring detail = {};
};

/// Nothing when all is on the disk.
using SaveResult = std::optional<SaveFailure>;

/// Puts the content in the file's place in one step, and makes its folder. After a failure the file is as it was.
SaveResult SaveUserFile(const std::wstring& path, const LongContent& content);
/// The same where there is no file yet: else it fails with ERROR_ALREADY_EXISTS.
SaveResult CreateUserFile(const std::wstring& path, const LongContent& content);

/// Where a city's file may lie in the folder, which ends with a separator. The preferred place comes first: it may be
/// another city's, and the next one unreadable. The last ones are for who can't wait until others have saved.
std::vector<std::wstring> NamesForCity(const std::wstring& folder, const std::wstring& baseName,
                                       const std::wstring& city, const std::wstring& extension);

/// What is known of the contents of one kind of files, which are XML.
class UserFormat {
public:
    virtual ~UserFormat() = default;

    enum class Owner { ThisCity, OtherCity, Unknown };
    /// For whom a file was made, as it says itself. It may be damaged.
    virtual Owner OwnerOf(const std::wstring& path) const = 0;

    /// Gives the present content of a file with what a window has changed between `former` and `own`. When `own` is
    /// empty, it has nothing yet; when `former` is, nothing has been deleted, and what either has stays. Nothing when
    /// the present content is damaged.
    virtual std::optional<LongContent> Join(const std::wstring& path, const LongContent& present,
                                            const LongContent& former, const LongContent& own) const = 0;
};

/// What the user makes in one city, as one window has it on the disk. Other windows and processes save there too, and
/// other cities whose files have the same name. Nothing is replaced or removed that this window hasn't read or written
/// as it is: whatever differs is joined. An older copy that somebody puts in the file's place deletes nothing. One
/// thread at a time may use it.
class UserFile {
public:
    struct Places {
        /// Where the file may lie, the preferred place first. The first of several cities takes that.
        std::vector<std::wstring> names;
        /// Where older versions have left something, which is to move.
        std::vector<std::wstring> older;
    };
    /// Takes a text for the user, on any thread.
    using Tell = std::function<void(const std::wstring& text)>;

    /// `what` completes "Не удалось загрузить". Who works on the same files has the same lock.
    UserFile(std::wstring what, const wchar_t* lock, Places places, std::shared_ptr<const UserFormat> format,
             Tell tell);

    struct Opened {
        /// The city has had nothing so far.
        bool IsNew() const { return path.empty() && !isMoved && !isUnreadable; }

        /// What the window now reads; empty when there is none, or it can't be read.
        std::wstring path;
        /// It has just been joined from several places, or moved from an older one.
        bool isMoved = false;
        bool isUnreadable = false;
    };
    /// The user hears of damaged files, which are put aside, and when his own can't be read. While others save, all
    /// files stay where they are.
    Opened Open();
    /// The window could make nothing of a file, and the user hears why. If it is what Open gave, and damaged, it is put
    /// aside.
    void Refuse(const std::wstring& path);

    /// Gives what is to be saved, once nobody else saves there: so it may also store what belongs to that.
    using Describe = std::function<LongContent()>;
    /// After a failure all is as it was. It is ERROR_SHARING_VIOLATION while others go on saving, unless
    /// `isLastChance`: then the file gets one beside it, which the next Open joins. `onAlone` is called, before others
    /// save, when the file holds nothing but this.
    SaveResult Save(const Describe& describe, bool isLastChance, const std::function<void()>& onAlone = {});
    /// Whether the file holds what this window has read or written last.
    bool IsUnchanged() const;

private:
    struct Found {
        /// This city's, the preferred one first.
        std::vector<std::wstring> own;
        /// Where to save; empty when there is no place.
        std::wstring target;
        SaveResult unreadable;
    };
    Found Look() const;
    /// The city's file as this window knows it.
    struct Known {
        const LongContent& All() const { return joined ? *joined : own; }
        /// False for nothing.
        bool Take(std::optional<LongContent> both);

        /// What the window has read, or would have written by itself.
        LongContent own;
        /// That with the work of others, if there is any.
        std::optional<LongContent> joined = {};
    };
    struct State {
        Descent descent;
        LongContent content;
    };
    /// What is to be saved.
    struct Draft {
        Known content;
        Descent descent;
        /// That of what lies at the target.
        Descent present = {};
    };
    SaveResult Write(LongContent own);
    SaveResult Store(const std::wstring& path, Draft& draft);
    SaveResult SaveBeside(const LongContent& own);
    // Each takes up what a file has. False when that is damaged.
    bool JoinTarget(const std::wstring& path, LongContent present, Draft& draft);
    bool JoinOther(const std::wstring& path, const LongContent& present, Draft& draft);
    /// The latest state that both sides come from. Nothing when it isn't known: then neither has deleted anything.
    const LongContent& CommonOf(const Descent& one, const Descent& other) const;
    void Remember(State state);
    /// What all of them hold is at the target.
    void Clear(const Found& found);
    void TellFailure(const SaveFailure& failure, const std::wstring& consequence) const;
    void TellDamage(const std::wstring& aside) const;

    const std::wstring m_what;
    const wchar_t* const m_lock;
    const Places m_places;
    const std::shared_ptr<const UserFormat> m_format;
    const Tell m_tell;
    /// Wherever it lay: the next save may find another place.
    Known m_known;
    /// What the file has held before: whoever has read that may have deleted some of it.
    std::vector<State> m_past;
    Descent::Writer m_self;
};
