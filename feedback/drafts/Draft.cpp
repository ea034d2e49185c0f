#include "feedback/drafts/Draft.h"

#include "city/City.h"
#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "data/file/vesk_data_file.h"

namespace Feedback {
namespace {

std::wstring Load(const std::wstring& section, const std::wstring& name) try {
    return VeskCommon::OpenSettingsKeyRead(section)->GetString(name, L"");
} catch (const std::exception&) {
    return {}; // nothing has been kept for this city
}

} // namespace

Draft::Draft(City& city, std::wstring name)
    : m_section(L"Common\\Feedback\\Drafts\\" + city.GetDataFile().get_header().name), m_name(std::move(name)),
      m_text(Load(m_section, m_name)) {}

void Draft::Save(std::wstring text) try {
    if (text == m_text)
        return;
    const auto key = VeskCommon::OpenSettingsKeyWrite(m_section);
    if (text.empty())
        key->DeleteValue(m_name);
    else if (key->SetString(m_name, text) != ERROR_SUCCESS)
        return;
    m_text = std::move(text);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Feedback") << "can't keep a draft: " << error.what();
}

} // namespace Feedback
