#include "api/rows/cards/VeskContactList.h"

#include "core/links/ProductAddresses.h"
#include "core/text/Escaping.h"
#include "data/tables/contacts/phone_text.h"

#include <algorithm>
#include <stdexcept>

using namespace VeskData;

namespace {

using Entry = VeskCOMDataRowOrgFilContactEntry;

std::wstring RequireValue(std::wstring value) {
    if (value.empty())
        throw std::logic_error("invalid record");
    return value;
}

const std::wstring& RedirectHost() {
    static const std::wstring host = GetProductAddress(ProductAddress::RedirectHost);
    return host;
}

/// Null for a record that is no contact.
std::shared_ptr<const Entry> MakeEntry(Entry::Query& record, tbl_phone_format::i_query_phone_format& formats,
                                       const data_file_options& options) try {
    switch (record.type()) {
    case Entry::Kind::contact_phone:
    case Entry::Kind::contact_fax: return std::make_shared<VeskCOMDataRowOrgFilContactPhone>(record, formats, options);
    case Entry::Kind::contact_mail:
    case Entry::Kind::contact_skype:
    case Entry::Kind::contact_jabber:
    case Entry::Kind::contact_icq: return std::make_shared<VeskCOMDataRowOrgFilContactEaddr>(record);
    case Entry::Kind::contact_web: return std::make_shared<VeskCOMDataRowOrgFilContactWww>(record);
    }
    return nullptr;
} catch (const std::exception&) {
    return nullptr;
}

} // namespace

VeskCOMDataRowOrgFilContactEntry::VeskCOMDataRowOrgFilContactEntry(Query& record)
    : m_kind(static_cast<Kind>(record.type())), m_comment(HtmlEscape(record.comment())) {}

VeskCOMDataRowOrgFilContactPhone::VeskCOMDataRowOrgFilContactPhone(Query& record,
                                                                   tbl_phone_format::i_query_phone_format& formats,
                                                                   const data_file_options& options)
    : VeskCOMDataRowOrgFilContactEntry(record), m_number(RequireValue(record.phone())) {
    const std::wstring& layout = formats.format(record.ph_format());
    m_texts = {.formatted = format_phone(m_number, layout),
               .formattedNoBreak = format_phone_html(m_number, layout),
               .dial = MakeDialNumber(m_number, options.dphcr),
               .extension = record.ph_ext()};
}

VeskCOMDataRowOrgFilContactEaddr::VeskCOMDataRowOrgFilContactEaddr(Query& record)
    : VeskCOMDataRowOrgFilContactEntry(record), m_displayName(record.eaddr_name()),
      m_address(RequireValue(record.eaddr())) {}

VeskCOMDataRowOrgFilContactWww::VeskCOMDataRowOrgFilContactWww(Query& record)
    : VeskCOMDataRowOrgFilContactEaddr(record), m_link(RequireValue(StripRedirectLink(GetValue(), RedirectHost()))) {}

VeskContactList::VeskContactList(Entry::Query& query, std::uint32_t branch,
                                 tbl_phone_format::i_query_phone_format& formats, const data_file_options& options) {
    for (bool found = query.find(branch); found; found = query.next()) {
        if (m_groups.empty() || m_groups.back().title != query.grpname())
            m_groups.push_back({query.grpname(), {}});
        if (auto entry = MakeEntry(query, formats, options))
            m_groups.back().entries.push_back(std::move(entry));
    }
    std::erase_if(m_groups, [](const VeskContactGroup& group) { return group.entries.empty(); });
}

std::wstring MakeDialNumber(std::wstring number, std::span<const phone_prefix_replacement> phoneCodes) {
    const auto code =
        std::ranges::find_if(phoneCodes, [&](const auto& code) { return number.starts_with(code.prefix); });
    if (code != phoneCodes.end())
        number = code->replacement + number.substr(code->prefix.size());

    std::erase_if(number,
                  [](wchar_t character) { return character == L' ' || character == L'(' || character == L')'; });
    return number;
}

std::wstring StripRedirectLink(const std::wstring& address, std::wstring_view redirectHost) {
    constexpr std::wstring_view kTargetMark = L"?http://";
    const std::size_t mark = address.rfind(kTargetMark);
    if (mark == address.npos || !address.starts_with(std::wstring(redirectHost) + L'/'))
        return address;
    return address.substr(mark + kTargetMark.size());
}
