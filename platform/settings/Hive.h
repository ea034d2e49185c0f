#pragma once

#include "platform/Types.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

/// What the registry's inner functions throw and its calls return.
struct RegistryFailure {
    DWORD error;
};

struct RegistryValue {
    std::wstring name;
    DWORD type;
    std::string data;
};

/// The names from the top of a hive down to a key.
using KeyPath = std::vector<std::wstring>;

/// Names that differ only in case give the same text.
std::string FoldedName(std::wstring_view name);

/// One registry file, which is never held open between calls outside a RegistryBatch. A file that does not exist
/// yet reads as empty. A damaged one is copied aside under another name and begun anew. What the user's file can't take
/// fails, but outside a batch goes along with the next change that it takes.
class Hive {
public:
    static Hive OfUser();
    static Hive OfMachine();

    /// For the user's settings.
    static void SaveUnsaved();
    /// The same for those that wait for another process: tries it now and then, without waiting itself. Quick when
    /// there are none.
    static void SaveDelayed();

    const std::filesystem::path& File() const { return m_file; }

    /// Throws ERROR_ACCESS_DENIED if the machine's file may not be written.
    void RequireWritable() const;

    bool HasKey(const KeyPath& key) const;
    /// Also succeeds when the user's file will only take it later.
    void CreateKey(const KeyPath& key) const;
    /// With all that lies below it.
    void DeleteKey(const KeyPath& key) const;
    std::vector<std::wstring> SubKeys(const KeyPath& key) const;

    std::optional<RegistryValue> Value(const KeyPath& key, std::wstring_view name) const;
    /// Oldest first.
    std::vector<RegistryValue> Values(const KeyPath& key) const;
    void SetValue(const KeyPath& key, const RegistryValue& value) const;
    /// False when there was none.
    bool DeleteValue(const KeyPath& key, std::wstring_view name) const;

private:
    Hive(const std::filesystem::path& dataFolder, bool shared);

    /// Empty when there is no place for it.
    std::filesystem::path m_file;
    bool m_shared;
};

} // namespace Platform
