#pragma once

#include "data/tables/contacts/contact_tables.h"
#include "data/tables/organisations/tbl_fil.h"

#include <cstdint>
#include <memory>
#include <string>

/// The contacts of a file that has no table of them: a branch's numbers, then its web address, then its mail address.
class old_contact_query : public VeskData::tbl_fil_contact::i_query_cardscan {
public:
    /// The numbers are null when the file lacks them too.
    old_contact_query(const VeskData::tbl_fil& filials, const VeskData::tbl_fil_phone* numbers)
        : m_filial(filials), m_numbers(numbers ? numbers->open_query_cardscan() : nullptr) {}

    bool find(std::uint32_t fil) override;
    bool next() override;

    std::uint32_t type() override;
    std::wstring phone() override { return m_state == state::numbers ? m_numbers->phone() : L""; }
    const wchar_t* comment() override { return m_state == state::numbers ? m_numbers->comment() : L""; }
    const wchar_t* eaddr() override;

    const wchar_t* grpname() override { return L""; }
    const wchar_t* ph_ext() override { return L""; }
    std::uint32_t ph_format() override { return 0; }
    const wchar_t* eaddr_name() override { return L""; }

private:
    enum class state { numbers, web, mail, exhausted };

    bool next_address();

    VeskData::tbl_fil::query_cardscan m_filial;
    std::unique_ptr<VeskData::tbl_fil_phone::i_query_cardscan> m_numbers;
    state m_state = state::exhausted;
};
