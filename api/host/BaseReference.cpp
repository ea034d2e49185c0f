#include "api/host/BaseReference.h"

#include "api/host/bases/BaseFileRecord.h"
#include "api/util/ApiCall.h"
#include "core/Exceptions.h"
#include "core/text/Dates.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/format/opening_dates.h"
#include "platform/objects/GlobalInterfaceTable.h"
#include "platform/objects/Object.h"
#include "strings/StartText.h"

#include <optional>

using VeskCore::IBaseReference;
using VeskHidden::IBaseReferencePriv;

namespace {

class BaseReference final : public Object<IBaseReferencePriv, Private::IBaseReferenceInternal, IAgileObject> {
public:
    BaseReference(const BaseFileRecord& file, const VeskData::data_file_header& header, const std::wstring& checkTime)
        : m_name(header.name), m_fullName(header.name + L" (" + FormatVariantDate(header.bd, true) + L")"),
          m_issueDate(header.bd), m_minProgramDate(header.mpd), m_versionDate(header.bvd), m_path(file.GetFullPath()),
          m_lastWriteTime(file.GetFileInformation().ftLastWriteTime), m_changedSinceCheck(GetCheckTime() != checkTime) {
    }

    HRESULT get_Name(BSTR* name) override {
        return ApiResult(name, [&] { return m_name; });
    }
    HRESULT get_IssueDate(DATE* date) override {
        return ApiResult(date, [&] { return m_issueDate; });
    }
    HRESULT get_FullName(BSTR* name) override {
        return ApiResult(name, [&] { return m_fullName; });
    }
    HRESULT get_FullPath(BSTR* path) override {
        return ApiResult(path, [&] { return m_path; });
    }
    HRESULT get_MinProgramDate(DATE* date) override {
        return ApiResult(date, [&] { return m_minProgramDate; });
    }
    HRESULT get_VersionDate(DATE* date) override {
        return ApiResult(date, [&] { return m_versionDate; });
    }

    HRESULT MatchesKey(BSTR key, VARIANT_BOOL* matches) override {
        return ApiCall(matches, [&] {
            RequireArgument(key);
            *matches = ToVariantBool(IsSameBase(BaseFileRecord(key)));
            return *matches ? S_OK : S_FALSE;
        });
    }

    bool IsSameBase(const BaseFileRecord& key) const override {
        return key.IsPath(m_name) || key.IsPath(m_fullName) || key.IsFullPath(m_path);
    }

    bool IsFileUnchanged() const override {
        const BaseFileRecord file(m_path);
        return file.Exists() && file.GetFileInformation().ftLastWriteTime == m_lastWriteTime;
    }

    bool IsChangedSinceCheck() const override { return m_changedSinceCheck; }

    std::wstring GetCheckTime() const override {
        return L"(" + std::to_wstring(m_lastWriteTime.dwLowDateTime) + L", " +
               std::to_wstring(m_lastWriteTime.dwHighDateTime) + L")";
    }

private:
    const std::wstring m_name;
    const std::wstring m_fullName;
    const DATE m_issueDate;
    const DATE m_minProgramDate;
    const DATE m_versionDate;
    const std::wstring m_path;
    const FILETIME m_lastWriteTime;
    const bool m_changedSinceCheck;
};

std::optional<VeskData::data_file_header> ReadHeader(const std::wstring& path) try {
    return VeskData::vesk_data_file(path, true).get_header();
} catch (const std::exception&) {
    return std::nullopt;
}

/// The number of the text that says why the base and the program do not fit together.
std::optional<UINT> FindMismatch(const ComPtr<IBaseReferencePriv>& base) {
    switch (VeskData::find_date_fault(Ask(base, &IBaseReference::get_IssueDate),
                                      Ask(base, &IBaseReferencePriv::get_VersionDate),
                                      Ask(base, &IBaseReferencePriv::get_MinProgramDate))) {
    case VeskData::date_fault::file_too_old: return StartText::kCityTooOld;
    case VeskData::date_fault::program_too_old: return StartText::kProgramTooOld;
    case VeskData::date_fault::none: break;
    }
    return std::nullopt;
}

} // namespace

ComPtr<IBaseReferencePriv> OpenBaseReference(const BaseFileRecord& key, const std::wstring& checkTime) {
    if (!key.Exists())
        throw tstd::umsgexception(L"requested base file dose not exists");
    const auto header = ReadHeader(key.GetFullPath());
    if (!header || !(header->arch & VeskData::kArchSupported))
        throw tstd::umsgexception(L"requested base file have invalid format");
    return MakeObject<BaseReference>(key, *header, checkTime);
}

bool IsBaseCompatible(IBaseReference* base) {
    const auto own = QueryAs<IBaseReferencePriv>(base);
    return own && !FindMismatch(own);
}

void VerifyBaseCompatible(IBaseReference* base) {
    const auto own = QueryAs<IBaseReferencePriv>(base);
    if (!own)
        throw Tesvil::exception("");
    if (!PathFileExistsW(Ask(base, &IBaseReference::get_FullPath).c_str()))
        throw tstd::umsgexception(LoadStringResource(StartText::kCityMissing));
    if (const auto reason = FindMismatch(own))
        throw tstd::umsgexception(LoadStringResource(*reason));
}
