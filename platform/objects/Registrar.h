#pragma once

#include "platform/objects/ComError.h"
#include "platform/settings/Registry.h"

#include <map>
#include <string>
#include <vector>

namespace ATL {

/// Writes to the registry what a script says, and takes it out again:
///
///     HKCU {
///         NoRemove Software {
///             ForceRemove 'My key' = s 'default value of %NAME%' { val Count = d '7' }
///             Delete Outdated
///         }
///     }
///
/// Words are parted by blanks. Inside quotes, two quotes stand for one. Values are texts (s), numbers (d), pairs of hex
/// digits (b), or texts parted by "\0" (m). "ForceRemove" clears a key before it is written; "NoRemove" keeps it when
/// the script is unregistered, and so do sub-keys that others have added to a key without a mark.
///
/// One thread uses a registrar. A script that cannot be read gives DISP_E_EXCEPTION, and changes nothing.
class CRegObject {
public:
    /// The value stands for "%KEY%", in any case; "%%" is a percent sign. A later value replaces an earlier one.
    void AddReplacement(std::wstring_view key, std::wstring_view value);

    HRESULT StringRegister(std::wstring_view script) const;
    HRESULT StringUnregister(std::wstring_view script) const;

protected:
    struct Value {
        std::wstring name;
        DWORD type;
        std::string data;
    };

    struct Key {
        enum class Mark { None, ForceRemove, NoRemove, Delete };

        Mark mark = Mark::None;
        std::wstring name;
        std::vector<Value> values;
        std::vector<Key> keys;
    };

    struct Root {
        HKEY handle;
        Key contents;
    };

    /// Throws _com_error.
    std::vector<Root> Parse(std::wstring_view script) const;

private:
    class Parser;

    std::wstring Expand(std::wstring_view script) const;
    static void Write(HKEY parent, const Key& key);
    static void Remove(HKEY parent, const Key& key);

    std::map<std::string, std::wstring> m_replacements;
};

} // namespace ATL
