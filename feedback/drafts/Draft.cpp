#include "feedback/drafts/Draft.h"

#include "city/City.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "feedback/drafts/PackedText.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "strings/FeedbackText.h"

#include <algorithm>
#include <ranges>

namespace Feedback {
namespace {

using Parts = std::map<std::wstring, std::wstring>;

/// What no user types: begins the text of packed parts, and numbers the drafts with one subject. A text that begins
/// otherwise is a main part.
constexpr wchar_t kSeparator = L'\x1F';

std::wstring Pack(Parts parts) {
    PackedText packed;
    std::size_t count = parts.size();
    packed.Size(count);
    for (auto& [part, text] : parts) {
        std::wstring name = part;
        packed.Values(name, text);
    }
    return kSeparator + packed.Text();
}

Parts Unpack(const std::wstring& text) try {
    if (text.empty())
        return {};
    if (text.front() != kSeparator)
        return {{L"", text}};
    PackedText packed(text.substr(1));
    Parts parts;
    std::size_t count = 0;
    for (packed.Size(count); count > 0; --count) {
        std::wstring name, value;
        packed.Values(name, value);
        parts[name] = value;
    }
    return parts;
} catch (const std::exception&) {
    return {};
}

} // namespace

Draft::Draft(DraftStore::Place place)
    : m_place(std::move(place)), m_saved(DraftStore::Get().Load(m_place)), m_parts(Unpack(m_saved)) {}

Draft::Draft(City& city, const std::wstring& subject, const std::function<bool(const Draft& kept)>& fits)
    : m_place{city.GetDataFile().get_header().name, ToLowerRu(subject)} {
    for (const std::wstring& name : std::views::reverse(DraftStore::Get().GetNames(m_place.city))) {
        if (name != m_place.name && !name.starts_with(m_place.name + kSeparator))
            continue;
        Draft kept({m_place.city, name});
        if (fits && !fits(kept))
            continue;
        m_place = kept.m_place;
        m_saved = kept.m_saved;
        m_parts = kept.m_parts;
        return;
    }
}

void Draft::Save(const std::wstring& text) {
    if (DraftStore::Get().Replace(m_place, m_saved, text)) {
        m_saved = text;
        return;
    }
    // Another report has that name, or another window has gone on with this one.
    if (text.empty())
        return;
    const std::wstring subject = m_place.name.substr(0, m_place.name.find(kSeparator));
    for (int number = 2; !DraftStore::Get().Replace(m_place, {}, text); ++number)
        m_place.name = subject + kSeparator + std::to_wstring(number);
    m_saved = text;
}

std::wstring Draft::Text(const std::wstring& part) const {
    for (const Parts* parts : {&m_parts, &m_notes})
        if (const auto found = parts->find(part); found != parts->end())
            return found->second;
    return {};
}

void Draft::Keep(const std::wstring& text, const std::wstring& part) {
    if (m_hasEnded || text == Text(part))
        return;
    m_hasChanged = true;
    if (text.empty())
        m_parts.erase(part);
    else
        m_parts[part] = text;
    Parts all = m_parts;
    all.insert(m_notes.begin(), m_notes.end());
    Save(m_parts.empty() ? L"" : Pack(std::move(all)));
}

void Draft::End() {
    if (!std::exchange(m_parts, {}).empty())
        Save({});
    m_hasEnded = true;
}

bool IsCancelRefused(std::shared_ptr<Draft> draft, HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isButton = message == WM_COMMAND && LOWORD(wParam) == IDCANCEL && lParam;
    if (!isButton)
        return false;
    const auto isSure = [&] {
        return MessageBoxW(dialog, LoadStringResource(FeedbackText::kDiscard).c_str(),
                           GetWindowTextW(GetAncestor(dialog, GA_ROOT)).c_str(),
                           MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
    };
    if (!draft->IsEmpty() && !isSure())
        return true;
    draft->End();
    return !IsWindow(dialog);
}

} // namespace Feedback
