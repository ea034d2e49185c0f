#pragma once

namespace jqMap {

/// A view that can put off its flights, as JQMapViewImpl does.
class IJourneyView {
public:
    /// From now on the view is at once wherever it is sent, but nothing of that is drawn until EndJourney, which has it
    /// fly there from where it was, once.
    virtual void BeginJourney() = 0;
    virtual void EndJourney() = 0;

protected:
    ~IJourneyView() = default;
};

} // namespace jqMap
