#pragma once

#include "platform/objects/Registrar.h"

namespace ATLEx {

/// A registrar that can also tell whether there is anything to do.
class CRegChkObject : public ATL::CRegObject {
public:
    /// Whether the registry holds every key and value just as the script has them, and no key that it deletes. False
    /// also for a script that cannot be read. Nothing is changed.
    bool StringCheck(std::wstring_view script) const;

private:
    static bool HoldsKey(HKEY parent, const Key& key);
    static bool HoldsValue(HKEY key, const Value& value);
};

} // namespace ATLEx
