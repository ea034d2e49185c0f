#include "platform/windows/MaskEdit.h"

#include "platform/windows/ClipboardText.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/HeldKeys.h"

#include <algorithm>

namespace {

constexpr wchar_t kBlank = L' ';

bool IsDigit(wchar_t character) {
    return character >= L'0' && character <= L'9';
}

} // namespace

bool MaskEdit::Attach(HWND edit, std::wstring_view mask) {
    if (!SubclassWindow(edit))
        return false;
    SetMask(mask);
    return true;
}

void MaskEdit::SetMask(std::wstring_view mask) {
    m_places.clear();
    m_empty.clear();
    m_alignsRight = mask.starts_with(L'!');
    mask.remove_prefix(m_alignsRight ? 1 : 0);
    for (std::size_t at = 0; at < mask.size() && mask[at] != L';'; ++at) {
        const bool digit = mask[at] == L'0' || mask[at] == L'9';
        m_places.push_back(!digit ? Place::Sign : mask[at] == L'0' ? Place::Digit : Place::OptionalDigit);
        at += mask[at] == L'\\' && at + 1 < mask.size() ? 1 : 0;
        m_empty += digit ? kBlank : mask[at];
    }
    if (!m_places.empty())
        SetWindowTextW(Handle(), GetWindowTextW(Handle()).c_str());
}

bool MaskEdit::IsComplete() const {
    const std::wstring text = GetWindowTextW(Handle());
    for (std::size_t place = 0; place < m_places.size(); ++place)
        if (m_places[place] == Place::Digit && (place >= text.size() || !IsDigit(text[place])))
            return false;
    return true;
}

LRESULT MaskEdit::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (m_places.empty())
        return WindowObject::OnMessage(message, wParam, lParam);
    switch (message) {
    case WM_SETTEXT: {
        const std::wstring text = Fitted(lParam ? reinterpret_cast<const wchar_t*>(lParam) : L"");
        return WindowObject::OnMessage(message, wParam, reinterpret_cast<LPARAM>(text.c_str()));
    }
    case WM_CHAR:
        if (wParam < L' ')
            break;
        Type(std::wstring(1, static_cast<wchar_t>(wParam)));
        return 0;
    case WM_KEYDOWN:
        if (wParam != VK_BACK && (wParam != VK_DELETE || IsKeyHeld(VK_SHIFT)))
            break;
        Erase(wParam == VK_DELETE);
        return 0;
    case WM_PASTE: Type(ReadClipboardText(Handle())); return 0;
    case WM_CUT: WindowObject::OnMessage(WM_COPY, 0, 0); [[fallthrough]];
    case WM_CLEAR: Apply(WithoutSelection()); return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

std::size_t MaskEdit::SkipSigns(std::size_t place) const {
    while (place < m_places.size() && IsSign(place))
        ++place;
    return place;
}

MaskEdit::Group MaskEdit::GroupAt(std::size_t place) const {
    Group group{place, place, false};
    while (group.start > 0 && !IsSign(group.start - 1))
        --group.start;
    while (group.end < m_places.size() && !IsSign(group.end))
        ++group.end;
    const auto places = m_places.begin();
    group.growsLeft = m_alignsRight && std::count(places + group.start, places + group.end, Place::OptionalDigit) > 0;
    return group;
}

/// A text that is too short lacks its leading blanks.
std::wstring MaskEdit::Fitted(std::wstring text) const {
    if (text.size() < m_places.size() && !text.empty())
        text.insert(0, m_places.size() - text.size(), kBlank);
    std::wstring fitted = m_empty;
    for (std::size_t place = 0; place < fitted.size() && place < text.size(); ++place)
        if (!IsSign(place) && IsDigit(text[place]))
            fitted[place] = text[place];
    AlignGroups(fitted);
    return fitted;
}

void MaskEdit::AlignGroups(std::wstring& text) const {
    for (std::size_t place = SkipSigns(0); place < m_places.size();) {
        const Group group = GroupAt(place);
        if (group.growsLeft)
            std::stable_partition(text.begin() + group.start, text.begin() + group.end, std::not_fn(IsDigit));
        place = SkipSigns(group.end);
    }
}

MaskEdit::State MaskEdit::Current() const {
    DWORD end = 0;
    SendMessageW(Handle(), EM_GETSEL, 0, reinterpret_cast<LPARAM>(&end));
    return {GetWindowTextW(Handle()), end};
}

/// As one step that can be undone.
void MaskEdit::Apply(State state) {
    if (GetWindowLongPtrW(Handle(), GWL_STYLE) & ES_READONLY)
        return;
    AlignGroups(state.text);
    if (state.text != GetWindowTextW(Handle())) {
        SendMessageW(Handle(), EM_SETSEL, 0, -1);
        SendMessageW(Handle(), EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(state.text.c_str()));
    }
    SendMessageW(Handle(), EM_SETSEL, state.caret, static_cast<LPARAM>(state.caret));
}

MaskEdit::State MaskEdit::WithoutSelection() const {
    State state = Current();
    DWORD start = 0;
    DWORD end = 0;
    SendMessageW(Handle(), EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    if (start != end) {
        state.text.replace(start, end - start, m_empty, start, end - start);
        state.caret = start;
    }
    return state;
}

void MaskEdit::Type(std::wstring_view characters) {
    State state = WithoutSelection();
    for (const wchar_t character : characters) {
        IsDigit(character) ? TypeDigit(state, character) : TypeSign(state, character);
        AlignGroups(state.text);
    }
    Apply(std::move(state));
}

/// A group that grows to the left begins anew when the caret comes to its start, and is left when it is full.
void MaskEdit::TypeDigit(State& state, wchar_t digit) const {
    auto& [text, caret] = state;
    if (caret > 0 && !IsSign(caret - 1)) {
        const Group group = GroupAt(caret - 1);
        if (group.growsLeft && caret == group.end && text[group.start] == kBlank) {
            text.erase(group.start, 1);
            text.insert(group.end - 1, 1, digit);
            caret = text[group.start] == kBlank ? caret : SkipSigns(caret);
            return;
        }
    }
    const std::size_t place = SkipSigns(caret);
    if (place == m_places.size())
        return;
    const Group group = GroupAt(place);
    if (group.growsLeft && place == group.start && group.end - group.start > 1) {
        text.replace(group.start, group.end - group.start, group.end - group.start, kBlank);
        text[group.end - 1] = digit;
        caret = group.end;
    } else {
        text[place] = digit;
        caret = SkipSigns(place + 1);
    }
}

/// Leads to the next group, unless the caret is at the beginning of one: there the sign was passed already.
void MaskEdit::TypeSign(State& state, wchar_t sign) const {
    const bool known = m_empty.find(sign == L',' ? L'.' : sign) != m_empty.npos;
    if (known && state.caret > 0 && !IsSign(state.caret - 1))
        state.caret = SkipSigns(GroupAt(state.caret - 1).end);
}

void MaskEdit::Erase(bool forwards) {
    const State before = Current();
    State state = WithoutSelection();
    if (state.text == before.text && state.caret == before.caret) {
        std::size_t place = forwards ? SkipSigns(state.caret) : state.caret;
        while (!forwards && place > 0 && IsSign(place - 1))
            --place;
        if (place == (forwards ? m_places.size() : 0))
            return;
        place -= forwards ? 0 : 1;
        state.text[place] = kBlank;
        state.caret = forwards || GroupAt(place).growsLeft ? place + 1 : place;
    }
    Apply(std::move(state));
}
