#pragma once

#include <string>

class City;

namespace Feedback {

/// What the user has written in a report and not sent yet. It outlives the dialog, the city's window and the program.
class Draft {
public:
    /// The name tells what is reported of that city.
    Draft(City& city, std::wstring name);

    const std::wstring& Text() const { return m_text; }
    /// An empty text ends the draft. A failure only costs the draft.
    void Save(std::wstring text);

private:
    const std::wstring m_section;
    const std::wstring m_name;
    /// As it is kept.
    std::wstring m_text;
};

} // namespace Feedback
