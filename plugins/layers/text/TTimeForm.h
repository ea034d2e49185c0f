#pragma once

#include "plugins/layers/document/ObjectValues.h"
#include "plugins/layers/forms/Form.h"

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
    void OnCommand(int id, int event) override;
};

/// "05.06.2008 10:30".
std::wstring DateTimeText(DATE time);

} // namespace LumoLayer
