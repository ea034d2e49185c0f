#pragma once

#include "feedback/drafts/DraftStore.h"
#include "platform/windows/Windows.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

class City;

namespace Feedback {

/// While the user types, the draft follows after so many milliseconds.
constexpr UINT kSavingInterval = 3000;

/// What the user has changed in one report and not sent yet. It is kept at once, under what the report is about, and
/// outlives the dialog, the city's window and the program, until the report has been sent or discarded.
class Draft {
public:
    /// The subject tells what is reported of that city. Of several kept drafts with that subject it is the youngest
    /// that fits, and a new one when there is none. Two windows that go on with the same draft each keep their own.
    Draft(City& city, const std::wstring& subject, const std::function<bool(const Draft& kept)>& fits = {});
    Draft(const Draft&) = delete;
    Draft& operator=(const Draft&) = delete;

    bool IsEmpty() const { return m_parts.empty(); }
    /// Since it was opened.
    bool HasChanged() const { return m_hasChanged; }

    // The main part has no name. A part that nobody has changed is empty.

    std::wstring Text(const std::wstring& part = {}) const;
    /// A failure only costs the draft.
    void Keep(const std::wstring& text, const std::wstring& part = {});
    /// Something that belongs to the changes but is none itself: it is kept with the first of them.
    void Note(const std::wstring& text, const std::wstring& part) { m_notes[part] = text; }

    /// The report has arrived, or the user has discarded it. What its closing dialog would still keep is dropped.
    void End();

private:
    using Parts = std::map<std::wstring, std::wstring>;

    explicit Draft(DraftStore::Place place);
    void Save(const std::wstring& text);

    DraftStore::Place m_place;
    std::wstring m_saved;
    Parts m_parts;
    Parts m_notes;
    bool m_hasChanged = false;
    bool m_hasEnded = false;
};

/// For all messages of a report's dialog. Its button "Отмена" ends the draft, and asks first if there is anything to
/// lose; Escape and the close box keep it. True when the user goes on with the report, or the dialog has gone during
/// the question: then the message is dealt with.
bool IsCancelRefused(std::shared_ptr<Draft> draft, HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

} // namespace Feedback
