#pragma once

#include "plugins/layers/document/ObjectValues.h"
#include "plugins/layers/forms/Form.h"

#include <chrono>

namespace LumoLayer {

/// Asks for a begin and an end.
class TTimeForm : public Form {
public:
    struct Limit {
        DATE begin;
        DATE end;
    };
    /// What the span must lie in.
    std::optional<Limit> Parent;
    /// What must lie in the span.
    std::optional<Limit> Children;

    // Of an object, or of the filter of the layers. False when the user cancels. `FullDay` is the state of the check
    // box, before and after.
    bool EditSpan(HWND owner, bool& FullDay, DATE start, DATE end);
    bool EditFilter(HWND owner, bool& FullDay, DATE start, DATE end);

    // The answer
    DATE Start = 0;
    DATE End = 0;

private:
    using Moment = std::chrono::sys_seconds;

    /// A moment with the controls that show it.
    struct Field {
        int dateId;
        int timeId;
        Moment value;
    };

    bool Edit(HWND owner, bool& fullDay, DATE start, DATE end);

    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    void OnInitDialog();
    void OnDate(int id);
    void OnTime(Field& field, int event);
    void OnFullDay();
    void OnOk();

    void Show(const Field& field);
    bool ShowsListedTime(const Field& field) const;
    void TakeTypedTime(Field& field);
    void ScrollTimes(const Field& field);
    void EnableTimes();
    void ShowError();
    /// Empty when the moments are in order.
    const wchar_t* FindError() const;

    bool m_isFilter = false;
    bool m_fullDay = false;
    Field m_start;
    Field m_end;
};

} // namespace LumoLayer
