#pragma once

#include "core/links/ContactLinkWriter.h"
#include "data/format/data_file_options.h"
#include "data/tables/contacts/contact_tables.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

// The contacts of a branch; ContactLines.h writes them. Texts are plain unless they are said to be HTML.

/// An entry is made from the record that the query stands on. It throws "invalid record" when that has no value.
class VeskCOMDataRowOrgFilContactEntry {
public:
    using Kind = VeskData::tbl_fil_contact::contact_type;
    using Query = VeskData::tbl_fil_contact::i_query_cardscan;

    virtual ~VeskCOMDataRowOrgFilContactEntry() = default;

    Kind GetKind() const { return m_kind; }
    /// HTML.
    const std::wstring& GetComment() const { return m_comment; }
    /// The address, or the formatted number.
    virtual const std::wstring& GetValue() const = 0;

protected:
    explicit VeskCOMDataRowOrgFilContactEntry(Query& record);

private:
    Kind m_kind;
    std::wstring m_comment;
};

/// A telephone or a fax.
class VeskCOMDataRowOrgFilContactPhone final : public VeskCOMDataRowOrgFilContactEntry {
public:
    VeskCOMDataRowOrgFilContactPhone(Query& record, VeskData::tbl_phone_format::i_query_phone_format& formats,
                                     const VeskData::data_file_options& options);

    const std::wstring& GetValue() const override { return m_texts.formatted; }
    /// As stored.
    const std::wstring& GetNumber() const { return m_number; }
    const ContactPhoneTexts& GetTexts() const { return m_texts; }

private:
    std::wstring m_number;
    ContactPhoneTexts m_texts;
};

/// A mail address, or a name in a messenger.
class VeskCOMDataRowOrgFilContactEaddr : public VeskCOMDataRowOrgFilContactEntry {
public:
    explicit VeskCOMDataRowOrgFilContactEaddr(Query& record);

    const std::wstring& GetValue() const override { return m_address; }
    const std::wstring& GetDisplayText() const { return m_displayName.empty() ? m_address : m_displayName; }
    /// Where it leads in the end.
    virtual const std::wstring& GetLink() const { return m_address; }

private:
    std::wstring m_displayName;
    std::wstring m_address;
};

/// A site. Its value may lead through the maker's redirect; its link does not.
class VeskCOMDataRowOrgFilContactWww final : public VeskCOMDataRowOrgFilContactEaddr {
public:
    explicit VeskCOMDataRowOrgFilContactWww(Query& record);

    const std::wstring& GetLink() const override { return m_link; }

private:
    std::wstring m_link;
};

struct VeskContactGroup {
    /// May be empty.
    std::wstring title;
    /// Never empty.
    std::vector<std::shared_ptr<const VeskCOMDataRowOrgFilContactEntry>> entries;
};

/// Records of an unknown kind, and those without a value, are left out.
class VeskContactList {
public:
    VeskContactList(VeskCOMDataRowOrgFilContactEntry::Query& query, std::uint32_t branch,
                    VeskData::tbl_phone_format::i_query_phone_format& formats,
                    const VeskData::data_file_options& options);

    const std::vector<VeskContactGroup>& GetGroups() const { return m_groups; }

private:
    std::vector<VeskContactGroup> m_groups;
};

/// With the first prefix that fits replaced, and without blanks and brackets.
std::wstring MakeDialNumber(std::wstring number, std::span<const VeskData::phone_prefix_replacement> phoneCodes);

/// The site that an address on the redirect host leads to; any other address as it is.
std::wstring StripRedirectLink(const std::wstring& address, std::wstring_view redirectHost);
