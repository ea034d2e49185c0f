#pragma once

#include "api/idl/Bases.h"
#include "platform/objects/ComPtr.h"

#include <string>

class BaseFileRecord;

// A base is a city's data file. A reference to one never changes, so any thread may use it.

namespace VeskHidden {

struct IBaseReferencePriv : VeskCore::IBaseReference {
    static constexpr IID kIid{0x1BC50C75, 0x5F56, 0x4EC2, {0xAC, 0x56, 0xD4, 0xDB, 0xA2, 0xCF, 0x13, 0xF9}};
    using Base = VeskCore::IBaseReference;

    /// The issue date of the oldest program that may open the base.
    virtual HRESULT get_MinProgramDate(DATE* date) = 0;
    /// The date of the file's format.
    virtual HRESULT get_VersionDate(DATE* date) = 0;
    /// S_OK for the base's name, full name or path, S_FALSE for any other text.
    virtual HRESULT MatchesKey(BSTR key, VARIANT_BOOL* matches) = 0;
};

} // namespace VeskHidden

namespace Private {

struct IBaseReferenceInternal : IUnknown {
    static constexpr IID kIid{0x2384EFEF, 0xEA9B, 0x4D79, {0xB7, 0x30, 0x11, 0x42, 0x8C, 0xA3, 0xFB, 0x6F}};

    /// By name or full name in any letter case, or by its file's path.
    virtual bool IsSameBase(const BaseFileRecord& key) const = 0;
    /// Whether the file is still there, and not written since the reference was made.
    virtual bool IsFileUnchanged() const = 0;
    /// Whether the file was written after its last complete verification, or never had one.
    virtual bool IsChangedSinceCheck() const = 0;
    /// The time of the file's last writing, as the list of known bases stores it.
    virtual std::wstring GetCheckTime() const = 0;
};

} // namespace Private

/// Reads the file's header. The check time is that of its last complete verification, or empty. Throws
/// tstd::umsgexception when there is no such file or it is no city.
ComPtr<VeskHidden::IBaseReferencePriv> OpenBaseReference(const BaseFileRecord& key, const std::wstring& checkTime);

/// Whether this program may open it; false for null and for a reference of somebody else's making.
bool IsBaseCompatible(VeskCore::IBaseReference* base);

/// Throws tstd::umsgexception with the reason, for the user, why the base cannot be opened.
void VerifyBaseCompatible(VeskCore::IBaseReference* base);
