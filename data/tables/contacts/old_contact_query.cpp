#include "data/tables/contacts/old_contact_query.h"

using VeskData::tbl_fil_contact;

bool old_contact_query::find(std::uint32_t fil) {
    m_state = state::exhausted;
    if (!m_filial.go_to(fil))
        return false;
    m_state = state::numbers;
    return (m_numbers && m_numbers->find(fil)) || next_address();
}

bool old_contact_query::next() {
    return (m_state == state::numbers && m_numbers->next()) || next_address();
}

bool old_contact_query::next_address() {
    if (m_state < state::web && *m_filial.http())
        m_state = state::web;
    else if (m_state < state::mail && *m_filial.mailto())
        m_state = state::mail;
    else
        m_state = state::exhausted;
    return m_state != state::exhausted;
}

std::uint32_t old_contact_query::type() {
    if (m_state == state::numbers)
        return m_numbers->type() == 0 ? tbl_fil_contact::contact_phone : tbl_fil_contact::contact_fax;
    return m_state == state::web ? tbl_fil_contact::contact_web : tbl_fil_contact::contact_mail;
}

const wchar_t* old_contact_query::eaddr() {
    switch (m_state) {
    case state::web: return m_filial.http();
    case state::mail: return m_filial.mailto();
    default: return L"";
    }
}
